-- The world map under the town's screen: loads the land, draws the part in view, and adds what moves on it.
local Map = {}

local Eye, Land, Life = require "Demo.Map.Eye", require "Demo.Map.Land", require "Demo.Map.Life"
local Terrain = require "Demo.Map.Terrain"
local Helper, Setting = CS.TiledMapRendererHelper, CS.TiledMapSetting

-- The margin round the view, in half tiles: the eye moves between two passes, mountains reach into the view, and the
-- outermost tiles lack neighbours.
local marginColumns, marginRows = 5, 8
local root, whenOpen
local hasLand, hasLife, isOpen, isShown, isStale = false, false, false, true, true
local drawnWidth, drawnHeight -- half the size of the view that was drawn

local function markStale() isStale = true end

local function hasNewSize()
  local _, _, halfWidth, halfHeight = Eye.View()
  return halfWidth ~= drawnWidth or halfHeight ~= drawnHeight
end

local function draw()
  isStale = false
  local x, y, halfWidth, halfHeight = Eye.View()
  drawnWidth, drawnHeight = halfWidth, halfHeight
  local u, v = Land.TileAt(x, y)
  Terrain.Draw(u, v, math.ceil(2 * halfWidth / Setting.tileWidth) + marginColumns,
    math.ceil(2 * halfHeight / Setting.tileHeight) + marginRows)
  Life.Refresh()
end

-- `done` is called when the first view is complete.
function Map.Open(done)
  root, whenOpen = CS.platform.SceneObject.Create("Land"), done
  Helper.Init(Land.size, Land.size, 0)
  Helper.parentRoot, Helper.loadFinishChange = root, markStale
  Eye.Open(markStale)
  Terrain.Load()
  Land.Load(function() hasLand = true end)
  Life.Load(root, function() hasLife = true end)
end

function Map.Update(delta)
  if not (root and isShown) then return end
  if not isOpen then
    if not (hasLand and hasLife and Terrain.IsLoaded()) then return end
    isOpen = true
    Life.Open()
    draw()
    whenOpen()
  end
  if isStale or hasNewSize() then draw() end
  Helper.UpdateRenderer()
  Life.Update(delta)
end

function Map.Show(shown)
  isShown = shown
  root:SetActive(shown)
  Eye.Show(shown)
  if isOpen then Life.Show(shown) end
end

return Map
