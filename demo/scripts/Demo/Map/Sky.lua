-- Clouds and birds. They drift out of sight and come back from the other side.
local Sky = {}

local Eye, Land = require "Demo.Map.Eye", require "Demo.Map.Land"
local AsseterEx, Vec3 = CS.AsseterEx, CS.platform.Vec3

-- Where they start, from the middle of the view.
local clouds = {{3.2, 5.2}, {-3.4, -3.6}, {-11, 1}, {1, -9}, {-7, 10}, {6, 10.5}}
local flocks = {{0.2, -2.6}, {-11, 7}}
local farthest = 14.8 -- the program calls bringBack beyond 15

local birds, wings = {}, nil
local returns = 0

local function bringBack(effect, index)
  local x, y = Eye.View()
  local place = effect:Position()
  returns = returns + 1
  local angle = math.atan(y - place.y, x - place.x) + math.rad(Land.Among(100, index, returns) - 50)
  effect:SetPosition(Vec3(x + math.cos(angle) * farthest, y + math.sin(angle) * farthest, 0))
end

local function release(template, start, index, parent)
  local x, y = Eye.View()
  local effect = AsseterEx.LoadAssetAndInst(template, parent)
  effect:SetPosition(Vec3(x + start[1], y + start[2], 0))
  local drift = effect:GetComponent("MapEffectMove")
  drift.index, drift.CameraTransform = index, Eye.camera:Object()
  return effect
end

function Sky.Flap(number)
  for _, flock in ipairs(birds) do flock.sprite = wings[number % #wings + 1] end
end

function Sky.Open(root, framesOf)
  local shapes = framesOf("cloud", 2)
  for i, start in ipairs(clouds) do
    local cloud = release("Map/Life/cloud", start, i, root:Child("Sky"))
    for _, part in ipairs {cloud, cloud:Child("Shadow")} do part:GetComponent("SpriteRenderer").sprite = shapes[i % 2 + 1] end
  end
  for i, start in ipairs(flocks) do
    birds[i] = release("Map/Life/birds", start, #clouds + i, root:Child("Sky")):GetComponent("SpriteRenderer")
  end
  wings = framesOf("birds", 4)
  CS.MapEffectMove._ReSetObjPosition = bringBack
end

return Sky
