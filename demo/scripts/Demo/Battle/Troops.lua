-- An army's soldiers in a replay. Records don't mention them, so they have the same AI as in a live battle: they
-- march with their chief, run at his enemy, and fall one by one once he has lost half his health.
local Troops = {}
Troops.__index = Troops

local Vec2, Vec3, Wrap = CS.platform.Vec2, CS.platform.Vec3, CS.platform.WrapMode
local Units, Status = CS.BattleNew.Views.Units, CS.BattleSystem.ERoleStatus
local Clips, Roster = require "Demo.Battle.Clips", require "Demo.Battle.Roster"

local lyingSeconds = 2

function Troops.Of(manager, army)
  local row, source = Roster.Row("BattleRoleConfig", army.sid), army.source
  local self = setmetatable({
    manager = manager, uuid = army.uuid, chief = army.models:GetChiefObject(), men = {}, health = 1,
    radius = row.CollisionRadius, reach = row.AttackMaxRange, speed = source.MaxSpeed, idles = true,
    held = {[Status.Stun] = 0, [Status.Freeze] = 0, [Status.Petrify] = 0},
  }, Troops)
  self.last = self.chief.Position
  for _, view in pairs(army.models:GetSoldierObject()) do self:Enlist(view) end
  if #self.men > 0 then self:FindMind(source.SoliderSid) end
  return self
end

function Troops:Enlist(view)
  local looks, offset = Roster.Row("RoleViewConfig", view.Sid), view.CacheLocalIdlePos
  local mind = Units.SoldierController(self.manager, view, looks)
  mind.UUID = self.uuid * 10000 + #self.men
  mind.OnSoldierAttack = function(_, index) if self.foe then self.foe:Suffer(index) end end -- until its release
  view.Position = Vec3(self.last.x + offset.x, 0, self.last.z + offset.z)
  table.insert(self.men, {mind = mind, view = view})
end

function Troops:FindMind(sid)
  local kind, minds = Roster.Row("DummySoldierViewConfig", sid), {}
  for i, man in ipairs(self.men) do
    man.mind.parameter = Units.Armys.SoldierAttackParameter(kind)
    minds[i] = man.mind
  end
  self.group = Units.SoldierGroupAI(minds, kind)
  self.group:SetAttackRange(self.reach)
  self.reach = self.reach + kind.GetCloseDistance
end

function Troops:Release()
  for _, man in ipairs(self.men) do man.mind:Release() end
end

function Troops:ForLiving(stride, act)
  for i = 1, #self.men, stride do
    if not self.men[i].mind.IsDead then act(self.men[i]) end
  end
end

-- With `foe` nil they stay with their chief.
function Troops:Face(foe)
  self.foe = foe
  if self.group and foe then self.group:SetAttackOffset(foe.radius) end
end

-- ---- in every frame ----

function Troops:Targets()
  local targets = {}
  for i, man in ipairs(self.men) do
    if not man.mind.IsDead then table.insert(targets, Units.TargetInfo(self.uuid, i - 1, man.view:AimPoint())) end
  end
  table.insert(targets, Units.TargetInfo(self.uuid, #self.men, self.chief.Position))
  return targets
end

function Troops:Command(at)
  local foe, group = self.foe, self.group
  if self.held[Status.Stun] > 0 or not foe and self.idles then return group:IdleAction() end
  local there = foe and foe.chief.Position
  if foe and math.sqrt((there.x - at.x) ^ 2 + (there.z - at.z) ^ 2) <= self.reach + foe.radius then
    if group:MayDecide() then group:GetCloseAction(Units.GetCloseAction(Vec2(at.x, at.z), foe:Targets(), self.speed)) end
  elseif at.x ~= self.last.x or at.z ~= self.last.z then
    group:MoveAction(Units.MoveAction(Vec3(at.x - self.last.x, 0, at.z - self.last.z)))
  end
end

function Troops:Update(seconds)
  if self.health <= 0 or not self.group then return end
  local at = self.chief.Position
  if not self:IsRigid() then
    self:Command(at)
    self.group:OnUpdate(seconds)
  end
  self.last = at
end

function Troops:PlaceBars()
  self:ForLiving(1, function(man) if man.hasBar then man.mind:RefreshUIPos() end end)
end

-- ---- what happens to them ----

function Troops:Fall(man)
  man.mind:Dead()
  Clips.After(self.manager, lyingSeconds, function() man.view:SetActive(false) end)
end

-- In a larger crowd each blow is deadlier, so all thin out in about the same time.
function Troops:Suffer(index)
  local man = self.men[index + 1]
  if not man or man.mind.IsDead or self.health >= 0.5 then return end
  if math.random(0, 99) <= 3 * #self.men + 26 then self:Fall(man) end
end

function Troops:SetHealth(health)
  self.health = health
  if health <= 0 then self:ForLiving(1, function(man) self:Fall(man) end) end
end

function Troops:IsHeld(status)
  return (self.held[status] or 0) > 0
end

function Troops:IsRigid()
  return self.held[Status.Freeze] + self.held[Status.Petrify] > 0
end

-- Stuns, freezes or petrifies the soldiers and their chief. Returns the function that ends it.
function Troops:Hold(status)
  local function change(by)
    self.held[status] = self.held[status] + by
    local isRigid, isStone = self:IsRigid(), self.held[Status.Petrify] > 0
    local function show(view, isAlive)
      if isRigid and isAlive then view:PauseAnim() else view:ResumeAnim() end -- or the fallen stand up
      view:SetPetrified(isStone and isAlive)
    end
    show(self.chief, true)
    for _, man in ipairs(self.men) do show(man.view, not man.mind.IsDead) end
  end
  change(1)
  return function() change(-1) end
end

-- Shows an effect on each soldier. Returns the function that ends it.
function Troops:Wear(effect, key)
  self:ForLiving(1, function(man) man.mind:PlayContinueEffect(effect, key) end)
  return function()
    for _, man in ipairs(self.men) do man.mind:StopContinueEffect(key) end
  end
end

function Troops:Pose(name)
  self:ForLiving(1, function(man) man.mind:PlayAnim(name, Wrap.Loop, 1, math.random() / 2) end)
end

return Troops
