-- Armies on the march. The program moves them and reports which are in view; only these get a rider.
local Marches = {}

local Land, Towns, Waits = require "Demo.Map.Land", require "Demo.Map.Towns", require "Demo.Waits"
local AsseterEx, Manager, Vec2, Vec3 = CS.AsseterEx, CS.MachArmyManager, CS.platform.Vec2, CS.platform.Vec3

local count, reach, longest = 300, 48, 14 -- armies that wander; tiles round the capital, and of one march
local wandering, ordered = 1, 2 -- kinds of march; wandering armies are thinned out in crowds
local speeds = {[wandering] = 0.45, [ordered] = 1.3} -- units a second
local sides = {"foes", "allies", "ours", "foes"}

local armies, riders = {}, {} -- by id
local lastId, step = 0, 1
local pictures, routes, parent, patrol

local function newArmy(side, kind)
  lastId = lastId + 1
  armies[lastId] = {id = lastId, side = side, kind = kind}
  return armies[lastId]
end

local function dress(id)
  local army, rider = armies[id], riders[id]
  rider.sprite, rider.flipX = pictures[army.side][(step + id) % 4 + 1], army.westward
  rider.sortingOrder = Towns.OrderAt(rider:Object():Position().y)
end

local function onTested(id, inView)
  if inView == (riders[id] ~= nil) then return end
  if inView then
    local object = AsseterEx.LoadAssetAndInst("Map/Life/rider", parent)
    object:GetComponent("MachArmyFollow").MachArmyId = id
    object:SetPosition(Vec3(Manager.GetMachArmyPostionX(id), Manager.GetLastMachArmyPostionY(), 0))
    riders[id] = object:GetComponent("SpriteRenderer")
    dress(id)
  else
    AsseterEx.Destroy(riders[id]:Object())
    riders[id] = nil
  end
end

local function disband(army)
  onTested(army.id, false)
  Manager.RemoveMachArmyObject(army.id)
  armies[army.id] = nil
end

local function march(army, from, to, arrived)
  local seconds = CS.MathUtils.GetDistance(from.x, to.x, from.y, to.y) / speeds[army.kind]
  army.westward = to.x < from.x
  Manager.AddMachArmyObject(army.kind, army.id, seconds, from.x, from.y, to.x, to.y)
  Waits.After(seconds, function()
    if armies[army.id] then arrived() end
  end)
end

local function gateOf(place)
  return Vec2(place.x, place.y - 0.45)
end

-- Each army has its own place before the walls, so that routes between the same towns lie apart.
local function campOf(army, town)
  return Vec2(town.x + Land.Among(9, army.id, 3) * 0.25 - 1.25, town.y - Land.Among(3, army.id, 4) * 0.2)
end

-- Marches from place to neighbouring place for ever. `done` is the share of the first march that is already over.
local function wander(army, town, neighbours, done)
  army.marches = (army.marches or 0) + 1
  local goal = neighbours[town][Land.Among(#neighbours[town], army.id, army.marches)]
  local from, to, lines = campOf(army, town), campOf(army, goal), routes:Child(army.side):GetComponent("MultiStraightLine")
  local line
  march(army, Vec2(from.x + (to.x - from.x) * done, from.y + (to.y - from.y) * done), to, function()
    lines:RemoveLine(line)
    wander(army, goal, neighbours, 0)
  end)
  line = lines:AddLine(army.id, to)
end

local function raiseWanderers()
  local places, towns, neighbours = Towns.Around(Towns.ours[1].u, Towns.ours[1].v, reach), {}, {}
  local function link(from, to)
    neighbours[from] = neighbours[from] or {}
    table.insert(neighbours[from], to)
  end
  for _, town in ipairs(places) do
    for _, other in ipairs(town.isTown and places or {}) do
      local near = other ~= town and (other.u - town.u) ^ 2 + (other.v - town.v) ^ 2 <= longest ^ 2
      local atHome = town.name and other.name -- only the player uses those ways
      if near and not atHome and Land.IsOpen(town, other) then
        link(town, other)
        link(other, town)
      end
    end
    towns[#towns + 1] = town.isTown and neighbours[town] and town or nil
  end
  for i = 1, count do
    local army, town = newArmy(sides[Land.Among(#sides, i, 1)], wandering), towns[i % #towns + 1]
    wander(army, town, neighbours, 0.15 + Land.Among(town.name and 25 or 70, i, 2) / 100) -- ours are still near
  end
end

-- Shows the route of an order; nil hides it.
function Marches.Plan(way)
  local points = {}
  for i, place in ipairs(way or {}) do points[i] = gateOf(place) end
  routes:Child("Plan"):GetComponent("BrokenStraightLineAlpha"):AddLines(nil, points)
end

-- Sends one of the player's armies. Its route shortens behind it.
function Marches.Send(way, arrived)
  local army, object, stages = newArmy("ours", ordered), AsseterEx.LoadAssetAndInst("Map/Life/order", routes), {}
  for i = 1, #way - 1 do stages[2 * i - 1], stages[2 * i] = gateOf(way[i]), gateOf(way[i + 1]) end
  local function begin(stage)
    if stage == #way then
      disband(army)
      AsseterEx.Destroy(object)
      return arrived()
    end
    march(army, stages[2 * stage - 1], stages[2 * stage], function() begin(stage + 1) end)
    object:GetComponent("BrokenStraightLine"):AddLines(nil, stages, army.id, stage)
  end
  begin(1)
end

-- Shows a rider who goes to and fro before the capital.
function Marches.ShowPatrol(shown)
  if patrol then disband(patrol) end
  patrol = shown and newArmy("ours", wandering) or nil
  local army, town = patrol, Towns.ours[1]
  local function turn(from, to) march(army, from, to, function() turn(to, from) end) end
  if shown then turn(Vec2(town.x + 1.9, town.y - 0.2), Vec2(town.x + 3.4, town.y + 0.6)) end
end

function Marches.Gallop(number)
  step = number
  for id in pairs(riders) do dress(id) end
end

function Marches.Open(root, framesOf)
  routes, parent = root:Child("Routes"), root:Child("Riders")
  pictures = {ours = framesOf("ours", 4), allies = framesOf("allies", 4), foes = framesOf("foes", 4)}
  Manager._viewChangeEvent = onTested
  raiseWanderers()
  Marches.ShowPatrol(true)
end

return Marches
