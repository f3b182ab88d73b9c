-- What lies where: the files that makers/map_files.cpp makes, and the places of their tiles.
local Land = {size = 1500, sand = 1, water = 2, field = 3, forest = 10, grove = 11, rocks = 12, mountain = 13,
              town = 20, village = 21}

local Store, Setting = CS.MapTileDataManager, CS.TiledMapSetting

function Land.Load(done)
  Store.LoadAll("Map/Land/areas", "Map/Land/tiles", done)
end

function Land.PlaceOf(u, v)
  local place = Setting.CalculateUVToXY(u, v)
  return place.x, place.y
end

function Land.TileAt(x, y)
  local tile = Setting.CalculateXYToUV(x, y)
  return tile.u, tile.v
end

-- From 1 to `count`, and always the same for the same numbers.
function Land.Among(count, a, b)
  local bits = (a * 73856093 ~ b * 19349663) * 0x2545F4914F6CDD1D
  return (bits >> 33) % count + 1
end

return Land
