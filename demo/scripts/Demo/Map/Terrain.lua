-- Draws the land in view: ground, shores, realms' borders and what stands on them. Its pieces are made by
-- makers/terrain.cpp and makers/scenery.cpp.
local Terrain = {}

local Land = require "Demo.Map.Land"
local Helper, Store, To = CS.TiledMapRendererHelper, CS.MapTileDataManager, CS.eTileDirection
local addTile, addCovered, decorate = Helper.AddTerrainUV, Helper.AddTerrainEdgeUV, Helper.AddDecorateUV

local ids = {} -- draw ids by the names of the settings' elements
local loading = {} -- pieces that can't draw yet, with their tests
local missingSettings = 0

-- ---- loading ----

-- A piece starts loading at its first draw, which shows nothing. Drawing each once now avoids bare tiles later.
local function warm(piece, isLoaded)
  if not piece or loading[piece] then return end
  loading[piece] = isLoaded
  piece:AddDraw(0, 0)
end

local function hasMesh(piece) return piece.uvLength > 0 and piece.tiledDrawMeshRenderDrawer:TryLoad() end
local function hasPool(piece) return piece.pool:TryLoad() end

local function warmAll(pieces)
  for _, piece in pairs(pieces) do warm(piece, hasMesh) end
end

-- Our tiles fit their neighbours at the corners alone, so each mask gets the piece for the corners that lie wholly
-- inside the terrain.
local corners = {To.LU | To.Left | To.Up, To.LD | To.Left | To.Down, To.RU | To.Right | To.Up,
                 To.RD | To.Right | To.Down}
local function chooseByCorners(pieces)
  for mask = 0, To.Full do
    local whole = 0
    for _, corner in ipairs(corners) do
      if mask & corner == corner then whole = whole | corner end
    end
    pieces[mask] = pieces[whole]
  end
end

local prepare = {}

function prepare.terrains(id)
  local pieces = CS.TiledMapTerrain.tiledDrawsTerrainMap[id]
  chooseByCorners(pieces)
  warmAll(pieces)
end

function prepare.edges(id)
  local tables = CS.TiledMapTerrainEdge.tiledDrawsTerrainMap[id]
  warmAll(tables.edge)
  warmAll(tables.corner)
end

function prepare.decorations(id, element)
  warm(CS.TiledMapDecorate.tiledDrawsDecorateMap[id], element.isSort and hasMesh or hasPool)
end

local function loadSetting(name)
  missingSettings = missingSettings + 1
  Helper.LoadAsset("Map/Terrain/" .. name, function(setting)
    setting:Init(Helper.parentRoot)
    for i = 0, setting:GetElementCount() - 1 do
      local id = setting:GetElementDrawId(i)
      ids[setting:GetElementName(i)] = id
      if prepare[name] then prepare[name](id, name == "decorations" and setting.elements[i]) end
    end
    if name == "terrains" then setting:SetCuttingDrawId(ids.sand, ids.waterline, 0) end -- darkens the sand near water
    missingSettings = missingSettings - 1
  end)
end

function Terrain.Load()
  for _, name in ipairs {"terrains", "edges", "decorations", "litter"} do loadSetting(name) end
end

function Terrain.IsLoaded()
  for piece, isLoaded in pairs(loading) do
    if not isLoaded(piece) then return false end
    loading[piece] = nil
  end
  return missingSettings == 0
end

-- ---- a pass ----

local slots = {}

local function decorateWithOneOf(count, name, u, v)
  decorate(ids[name .. Land.Among(count, u, v)], u, v)
end

local function wood(name)
  return function(u, v)
    addTile(slots.grass, u, v)
    decorateWithOneOf(4, name, u, v)
  end
end

local function settlement(name)
  return function(u, v) Helper.AddDecorateUVAndSetSort(ids[name], u, v, 1000 + u + v) end
end

local draw = {
  [Land.sand] = function(u, v)
    addTile(slots.sand, u, v)
  end,
  [Land.water] = function(u, v)
    addTile(slots.water, u, v)
    addTile(slots.waterline, u, v)
    addCovered(slots.shore, u, v)
  end,
  [Land.field] = function(u, v) addTile(slots.field, u, v) end,
  [Land.forest] = wood "forest",
  [Land.grove] = wood "grove",
  [Land.rocks] = function(u, v) decorateWithOneOf(2, "rocks", u, v) end,
  [Land.mountain] = function(u, v) decorateWithOneOf(3, "mountain", u, v) end,
  [Land.town] = settlement "town",
  [Land.village] = settlement "village",
}

local function drawTile(u, v)
  local point = u + v * Land.size
  local value = Store.GetTileSprite(point)
  addTile(slots.ground, u, v)
  if value > 0 then
    draw[value](u, v)
  elseif value < 0 then
    for i = 0, Store.GetTileSpriteLength(value) - 1 do draw[Store.GetTileSpriteByIndex(value, i)](u, v) end
  elseif Land.Among(7, v, u) == 1 then
    decorateWithOneOf(2, "flowers", u, v)
  end

  -- A border lies outside what its slot covers. Covering all other land puts it inside the realm.
  local realm = Store.GetAreaId(point)
  for color = 0, 3 do
    if realm == 0 or realm % 4 ~= color then addCovered(slots[color], u, v) end
  end
end

local function takeSlots()
  local blended, plain = CS.eTileBlendType.Full, CS.eTileBlendType.None
  slots.ground = Helper.SpawnTerrainTypeIndex(ids.ground, plain, 0)
  slots.waterline = Helper.SpawnTerrainTypeIndex(ids.waterline, blended, 1)
  for _, name in ipairs {"grass", "field", "sand", "water"} do
    slots[name] = Helper.SpawnTerrainTypeIndex(ids[name], blended, 0)
  end
  slots.shore = Helper.SpawnTerrainEdgeTypeIndex(ids.shore, 1, 0)
  for color = 0, 3 do slots[color] = Helper.SpawnTerrainEdgeTypeIndex(ids["border" .. color], 1, 0) end
end

-- Draws all tiles up to `columns` half tiles beside the centre, and `rows` above and below it.
function Terrain.Draw(centreU, centreV, columns, rows)
  Helper.ClearDraw()
  Helper.BeginDraw(centreU, centreV)
  takeSlots()
  for row = -rows, rows do
    for column = -columns + (columns + row) % 2, columns, 2 do
      local u, v = centreU + (row + column) // 2, centreV + (row - column) // 2
      if u >= 0 and v >= 0 and u < Land.size and v < Land.size then drawTile(u, v) end
    end
  end
  Helper.BlendCurrentTerrainDatas()
  Helper.OverlayFull(slots.sand, slots.water) -- deep water hides the sand below it
  Helper.DrawCurrentTerrainDatas()
end

return Terrain
