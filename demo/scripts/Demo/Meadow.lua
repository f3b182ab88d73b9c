-- The land before the gates: tiles, trees, towns and a patrol, seen by one camera.
local Meadow = {}

local SceneObject, Asseter = CS.platform.SceneObject, CS.Engine.Ambrel.Asseter
local Vec3, Color, Range, Curve = CS.platform.Vec3, CS.platform.Color, CS.platform.FloatRange, CS.platform.AnimationCurve
local Gradient, Key = CS.platform.ColorGradient, CS.platform.ColorKey

-- Places are given as on the map, which is 500 by 250.
Meadow.towns = {{name = "北城 Lv.7", x = 145, y = 170}, {name = "铁矿城 Lv.5", x = 295, y = 135},
                {name = "石料城 Lv.3", x = 375, y = 75}}

local aside = Vec3(-1.3, 0, -10) -- from what is looked at to the eye: panels cover the left
local eye, patrol

local function inWorld(x, y)
  return math.min(x, 500) / 50 - 5, math.min(y, 250) / 50 - 2.5
end

local function chance(u, v)
  return math.abs(math.sin(u * 12.9898 + v * 78.233) * 43758.5453) % 1
end

local function show(sprite, x, y, order, parent)
  local object = SceneObject.Create(sprite, parent)
  object:SetLocalPosition(Vec3(x, y, 0))
  local renderer = object:AddComponent("SpriteRenderer")
  renderer.sprite = Asseter.LoadAsset("Pictures/world", sprite, renderer)
  renderer.sortingOrder = order or 1000 - math.floor(y * 100) -- nearer ones cover those behind
  return object
end

local function addGround(land)
  for row = -24, 24 do
    for column = -24, 24 do
      if (row + column) % 2 == 0 then
        local u, v = (row + column) / 2, (row - column) / 2
        local x, y = column * 0.64, -row * 0.32
        local river = math.abs(math.sin(u * 0.5) * 2 + v * 0.9 - 4.5)
        local grass = "grass." .. 1 + math.floor(chance(u, v) * 3)
        show(river < 1.3 and "water" or river < 2.1 and "sand" or grass, x, y, 0, land)
        if river > 2.6 and chance(v, u) < 0.13 then
          show(chance(u + 1, v) < 0.5 and "tree.1" or "tree.2", x - 0.2, y + 0.05, nil, land)
          show("tree.1", x + 0.18, y - 0.08, nil, land)
        end
      end
    end
  end
end

local function addHouse(x, y)
  show("house", x, y)
  local chimney = SceneObject.Create("chimney")
  chimney:SetLocalPosition(Vec3(x + 0.14, y + 0.5, 0))
  chimney:SetAngles(Vec3(-80, 20, 0)) -- particles leave along z: upward, with the wind
  local smoke = chimney:AddComponent("ParticleSystem")
  smoke.sprite = Asseter.LoadAsset("Pictures/ui", "glow", smoke)
  smoke.sortingOrder = 1300
  smoke.rate, smoke.radius, smoke.angle = 5, 0.02, 8
  smoke.lifetime, smoke.speed = Range(2.5, 3.5), Range(0.15, 0.25)
  smoke.size = Range(0.25, 0.35)
  smoke.startColor = Color(0.85, 0.85, 0.88, 0.5)
  smoke.otherStartColor = Color(0.7, 0.7, 0.75, 0.4)
  smoke.sizeOverLife = Curve.Linear(0, 0.4, 1, 1.6)
  smoke.colorOverLife = Gradient {Key(0, Color(1, 1, 1, 0)), Key(0.15, Color(1, 1, 1, 1)), Key(1, Color(1, 1, 1, 0))}
  smoke:Simulate(3) -- it has burnt for a while
  smoke:Play()
end

-- Names stand on a canvas in the world, whose units are a hundredth of the world's.
local function addNames()
  local canvas = SceneObject.Create("names")
  canvas:SetLocalScale(Vec3(0.01, 0.01, 0.01))
  local surface = canvas:AddComponent("Canvas")
  surface.mode, surface.sortingOrder = CS.platform.CanvasMode.World, 1400
  for _, town in ipairs(Meadow.towns) do
    local x, y = inWorld(town.x, town.y)
    local name = SceneObject.Create(town.name, canvas)
    local label = name:AddComponent("Label")
    label.text, label.fontSize, label.color = require("Demo.Texts").Get(town.name), 19, Color(1, 0.94, 0.78, 1)
    label.alignment, label.wrap = CS.platform.TextAnchor.MiddleCenter, false
    name:AddComponent("Outline").effectColor = Color(0.12, 0.08, 0.02, 0.85)
    name:SetLocalPosition(Vec3(x * 100, y * 100 - 44, 0))
  end
end

local function addPatrol()
  patrol = SceneObject.Create("patrol")
  for i = 0, 5 do show("soldier", i % 3 * 0.3, -(i // 3) * 0.25, 1100 + i, patrol) end
  local animation = patrol:AddComponent("Animation")
  animation.clips = {CS.platform.AnimationClip.FromJson [[{
    "name": "march", "wrap": "PingPong", "tracks": [
      {"field": "position.x", "curve": {"keys": [{"time": 0, "value": -3}, {"time": 12, "value": 0.6}]}},
      {"field": "position.y", "curve": {"keys": [{"time": 0, "value": -0.15}, {"time": 12, "value": -0.7}]}}]
  }]]}
end

function Meadow.ShowPatrol(shown)
  patrol:SetActive(shown)
end

-- Glides to a place and marks it with a sparkle, which goes back to its pool by itself.
function Meadow.LookAt(mapX, mapY)
  local x, y = inWorld(mapX, mapY)
  CS.platform.Tween.KillOf(eye)
  CS.LuaTweenUtility.TweenVector3(function() return eye:Position() end, function(to) eye:SetPosition(to) end,
    Vec3(x + aside.x, y + aside.y, aside.z), 0.4):SetEase(CS.platform.Ease.OutCubic):SetTarget(eye)
  CS.TolvekAmbrel.Resource.ResourcesManager.Instance.PoolMg:LoadObjectFromPool("Effects/sparkle", function(sparkle)
    sparkle:SetPosition(Vec3(x, y + 0.4, 0))
    sparkle:SetActive(true)
  end, "defaultPool")
end

function Meadow.Open()
  eye = SceneObject.Create("Eye")
  eye:SetLocalPosition(aside)
  local camera = eye:AddComponent("Camera")
  camera.orthographic = true
  camera.orthographicSize = 3.6
  eye:AddComponent("VisualCamera").OverrideOrthographic = true -- the main camera follows it

  addGround(SceneObject.Create("land"))
  for _, town in ipairs(Meadow.towns) do
    local x, y = inWorld(town.x, town.y)
    show("castle", x, y)
    show("flag", x + 0.03, y + 1.12, 1002 - math.floor(y * 100))
  end
  addNames()
  for _, place in ipairs {{1.95, 0.4}, {3.2, 0.1}, {-1.1, 0.5}} do addHouse(place[1], place[2]) end
  addPatrol()
  local template = Asseter.LoadAsset("Effects/leaves", nil)
  local leaves = Asseter.Instantiate(template)
  leaves:SetLocalPosition(Vec3(0, 3, 0))
  leaves:GetComponent("ParticleSystem"):Simulate(9)
  leaves:GetComponent("ParticleSystem"):Play()
end

return Meadow
