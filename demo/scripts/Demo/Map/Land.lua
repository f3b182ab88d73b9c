-- The contents of tiles, from the files that makers/map_files.cpp makes, and the places of tiles.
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

local function bars(thing) return thing == Land.water or thing == Land.mountain end

local function isBarred(u, v)
  local value = Store.GetTileSprite(u + v * Land.size)
  if value >= 0 then return bars(value) end
  for i = 0, Store.GetTileSpriteLength(value) - 1 do
    if bars(Store.GetTileSpriteByIndex(value, i)) then return true end
  end
end

-- Whether the straight way between two places meets neither water nor a mountain.
function Land.IsOpen(from, to)
  local steps = 2 * math.max(math.abs(to.u - from.u), math.abs(to.v - from.v))
  for i = 1, steps - 1 do
    local u, v = from.u + (to.u - from.u) * i / steps, from.v + (to.v - from.v) * i / steps
    if isBarred(math.floor(u + 0.5), math.floor(v + 0.5)) or isBarred(math.ceil(u), math.ceil(v)) then return false end
  end
  return true
end

-- Returns from 1 to `count`, always the same for the same numbers.
function Land.Among(count, a, b)
  local bits = (a * 73856093 ~ b * 19349663) * 0x2545F4914F6CDD1D
  return (bits >> 33) % count + 1
end

return Land
