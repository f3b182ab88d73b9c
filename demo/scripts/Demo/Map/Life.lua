-- All that stands and moves on the terrain: towns' names and smoke, armies, the sky, and the menu after a tap.
local Life = {}

local Eye, Marches, Ring = require "Demo.Map.Eye", require "Demo.Map.Marches", require "Demo.Map.Ring"
local Sky, Towns = require "Demo.Map.Sky", require "Demo.Map.Towns"

local picturesPerSecond = 7
local root
local seconds, picture = 0, nil

local function framesOf(name, count)
  local frames = {}
  for i = 1, count do frames[i] = CS.Engine.Ambrel.Asseter.LoadAsset("Map/Life/life", name .. "." .. i, root) end
  return frames
end

-- Loads the picture that all figures are cut from, and keeps it as long as `holder` lives.
function Life.Load(holder, done)
  CS.AsseterEx.LoadAssetAsync("Map/Life/life", holder, done)
end

-- For when the picture and the land have loaded.
function Life.Open()
  root = CS.AsseterEx.LoadAssetAndInst("Map/Life/root", nil)
  Towns.Open(root)
  Marches.Open(root, framesOf)
  Sky.Open(root, framesOf)
  Eye.onTap = function(x, y)
    local place = Towns.Under(x, y)
    if place then Ring.Open(place) end
  end
  Eye.onPress = Ring.Close
end

Life.Refresh = Towns.Refresh -- called when the view has changed

function Life.Update(delta)
  seconds = seconds + delta
  local now = math.floor(seconds * picturesPerSecond)
  if now == picture then return end
  picture = now
  Marches.Gallop(now)
  Sky.Flap(now)
end

function Life.Show(shown)
  Ring.Close()
  root:SetActive(shown)
end

return Life
