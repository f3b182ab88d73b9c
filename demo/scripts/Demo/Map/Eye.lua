-- The map's camera: it follows a dragging finger, glides on, and stops above the sea at the rim.
local Eye = {}

local Land = require "Demo.Map.Land"
local AsseterEx, Display, SceneObject, Vec3 = CS.AsseterEx, CS.MiniGame.XScreen, CS.platform.SceneObject, CS.platform.Vec3

local rim = 22 -- tiles that the middle of the view keeps from the map's edge
local aside = -2.6 -- from the place shown to the eye, as panels cover the left
local eye, mover, ground

Eye.camera = nil
function Eye.onPress() end -- a finger touches the land
function Eye.onTap(x, y) end -- a finger lifts without having dragged

-- Returns the view's middle, half its width and half its height.
function Eye.View()
  local place, half = eye:Position(), Eye.camera.orthographicSize
  return place.x, place.y, half * Display.width / Display.height, half
end

-- Glides until a place lies within a part of the view. The four numbers are margins, in units of the screen.
function Eye.BringWithin(x, y, left, right, bottom, top)
  local eyeX, eyeY, halfWidth, halfHeight = Eye.View()
  local unit = math.min(halfWidth / 640, halfHeight / 360)
  local function beyond(way, low, high) return math.min(way - low, 0) + math.max(way - high, 0) end
  local moveX = beyond(x - eyeX, left * unit - halfWidth, halfWidth - right * unit)
  local moveY = beyond(y - eyeY, bottom * unit - halfHeight, halfHeight - top * unit)
  if moveX == 0 and moveY == 0 then return end
  mover:Clear()
  mover:SetMoveTragetValue(eyeX + moveX, eyeY + moveY, 0)
end

-- Glides to a tile and marks it with a sparkle, which goes back to its pool by itself.
function Eye.LookAt(u, v)
  local x, y = Land.PlaceOf(u, v)
  mover:Clear()
  mover:SetMoveTragetValue(x + aside, y, 0)
  CS.TolvekAmbrel.Resource.ResourcesManager.Instance.PoolMg:LoadObjectFromPool("Effects/sparkle", function(sparkle)
    sparkle:SetPosition(Vec3(x, y + 0.4, 0))
    sparkle:SetActive(true)
  end, "defaultPool")
end

function Eye.Show(shown)
  eye:SetActive(shown)
  ground:SetActive(shown)
end

local function listen(listener)
  local dragged
  listener.onDown = function()
    dragged = false
    mover:Clear()
    Eye.onPress()
  end
  listener.onDrag = function(_, finger)
    dragged = true
    local place, pixel = eye:Position(), 2 * Eye.camera.orthographicSize / Display.height
    mover:AddMoveTragetValue(place.x - finger.delta.x * pixel, place.y - finger.delta.y * pixel, 0)
  end
  listener.onDragEnd = function() mover:DoInertia() end
  listener.onClick = function(_, finger)
    local place = Eye.camera:ScreenToWorld(Vec3(finger.position.x, finger.position.y, 0))
    if not dragged then Eye.onTap(place.x, place.y) end
  end
end

-- `onMoved` is called after every unit of a movement, and at its end.
function Eye.Open(onMoved)
  eye = AsseterEx.LoadAssetAndInst("Map/Life/eye", nil)
  eye.name = "Eye"
  eye:SetPosition(Vec3(aside, 0, 0))
  Eye.camera = eye:Child("Lens"):GetComponent("Camera")

  local limit = CS.LerpMoveLimitDiamondMapping()
  limit:SetDiamondMapping(2.56, 1.28)
  limit.tileDataUMaxNum, limit.tileDataVMaxNum = Land.size - 2 * rim, Land.size - 2 * rim
  mover = eye:GetComponent("LerpMove")
  mover.moveLimit, mover.onMoveChangeEvent, mover.onMoveEndEvent = limit, onMoved, onMoved

  ground = AsseterEx.LoadAssetAndInst("Map/Life/ground", SceneObject.Find("QirUIArea/UICanvas/UIRoot/SceneLayer"))
  ground:SetSiblingIndex(0)
  listen(ground:GetComponent("EventTriggerListener"))
end

return Eye
