-- Zooming and panning with a mouse, as the camera's service only zooms with two fingers. The wheel moves the camera
-- along its line of sight and a drag moves it aside, never beyond what the rig sees from its place.
local Mouse = {}

local Display, Vec3 = CS.MiniGame.XScreen, CS.platform.Vec3

local perNotch, nearest, toGround = 8, 40, 76 -- units

local function dollyOf(flow)
  local camera = flow.scene.CameraService.Camera
  return camera and camera:Object():Parent(), camera
end

local function within(value, least, most)
  return math.max(least, math.min(value, most))
end

function Mouse.Reset(flow)
  local dolly = dollyOf(flow)
  if dolly then dolly:SetLocalPosition(Vec3(0, 0, 0)) end
end

-- The service makes a new surface for each run; the old one stays until the frame ends.
local function newestSurface(root)
  for i = root:ChildCount() - 1, 0, -1 do
    if root:Child(i).name == "ZoomEvent" then return root:Child(i) end
  end
end

function Mouse.Listen(flow)
  local dolly, camera = dollyOf(flow)
  local surface = newestSurface(flow.screen.nodes.trans_Field)
  if not (dolly and surface) then return end

  local function move(pixelsX, pixelsY, notches)
    local at, slope = dolly:LocalPosition(), math.tan(math.rad(camera.fieldOfView / 2))
    local depth, pixel = within(at.z + notches * perNotch, 0, nearest), 2 * slope * (toGround - at.z) / Display.height
    local high = depth * slope
    local wide = high * Display.width / Display.height
    dolly:SetLocalPosition(Vec3(within(at.x - pixelsX * pixel, -wide, wide), within(at.y - pixelsY * pixel, -high, high), depth))
  end
  local listener = surface:AddComponent("EventTriggerListener") -- besides the service's own
  listener.onScroll = function(_, pointer) move(0, 0, pointer.scrollDelta.y) end
  listener.onDrag = function(_, pointer)
    if pointer.pointerId < 0 then move(pointer.delta.x, pointer.delta.y, 0) end
  end
end

return Mouse
