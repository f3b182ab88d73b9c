-- An army's soldiers in a replay. No record speaks of them: they keep their places round their chief, form a line
-- against whomever he attacks, and fall as his health does. A step is one frame of the battle.
local Troops = {}
Troops.__index = Troops

local Vec3, Wrap = CS.platform.Vec3, CS.platform.WrapMode
local Clips, Roster = require "Demo.Battle.Clips", require "Demo.Battle.Roster"

local stride = 0.24 -- metres in a step
local chargeRange = 16 -- a foe who is farther off is not gone for
local blowSteps, restSteps, lyingSteps = 30, 24, 60

-- A missile between two places on the ground; the farther it flies, the higher.
function Troops.Shoot(manager, path, from, to, seconds)
  local distance = math.sqrt((to.x - from.x) ^ 2 + (to.z - from.z) ^ 2)
  Clips.Play(manager, {"FlyEffectAction", AssetPath = path, Duration = seconds,
    FlyType = CS.BattleNew.Views.Actions.EFlyType.Parabola, HeigthDel = distance * 0.8 + 1,
    SourcePosition = Vec3(from.x, 2, from.z), DestPostion = Vec3(to.x, 1.5, to.z), DestFlyOffset = Vec3(),
  })
end

function Troops.Of(manager, army)
  local self = setmetatable({manager = manager, chief = army.models:GetChiefObject(), men = {}, holds = 0, now = 0}, Troops)
  local centre = self.chief.Position
  for i, view in pairs(army.models:GetSoldierObject()) do
    local offset = view.CacheLocalIdlePos
    self.men[i + 1] = {view = view, x = centre.x + offset.x, z = centre.z + offset.z, dx = offset.x, dz = offset.z}
    view.Position = Vec3(centre.x + offset.x, 0, centre.z + offset.z)
  end
  self.alive = #self.men
  self.kind = self.alive > 0 and Roster.Row("DummySoldierViewConfig", army.source.SoliderSid)
  if self.kind and self.kind.BulletEffect > 0 then
    self.arrow = Roster.Row("BattleEffectViewConfig", self.kind.BulletEffect).EffectPath
  end
  return self
end

local function play(man, name, wrap)
  if man.pose ~= name or wrap then man.view:PlayAnimation(name, wrap or Wrap.Loop, 1, 0) end
  man.pose = name
end

function Troops:Follow()
  self.foe = nil
end

function Troops:Engage(foe)
  self.foe = foe
end

-- Until the function that it gives is called, nobody stirs.
function Troops:Hold(asStone)
  local function set(change)
    self.holds = self.holds + change
    if asStone then self.chief:SetPetrified(change > 0) end
    for i = 1, self.alive do
      play(self.men[i], "Idle")
      if asStone then self.men[i].view:SetPetrified(change > 0) end
    end
  end
  set(1)
  return function() set(-1) end
end

function Troops:Thin(share)
  while self.alive > math.ceil(share * #self.men) do
    local man = self.men[self.alive]
    self.alive, man.goneAt = self.alive - 1, self.now + lyingSteps
    play(man, "Dead", Wrap.ClampForever)
  end
end

function Troops:Pose(name)
  for i = 1, self.alive do play(self.men[i], name) end
end

-- The place of the one who faces the soldier with this number.
function Troops:Opponent(number)
  return self.alive > 0 and self.men[(number - 1) % self.alive + 1] or self.chief.Position
end

-- True once he is within `near` of the place.
local function walk(man, x, z, near)
  local dx, dz = x - man.x, z - man.z
  local distance = math.sqrt(dx * dx + dz * dz)
  if distance <= near then return true end
  local part = math.min(stride / distance, 1)
  man.x, man.z, man.blowAt = man.x + dx * part, man.z + dz * part, nil
  man.view.Position, man.view.Forward = Vec3(man.x, 0, man.z), Vec3(dx, 0, dz)
  play(man, "Move")
end

function Troops:Fight(man, opponent)
  man.blowAt = man.blowAt or self.now + math.random(0, self.arrow and 8 or restSteps)
  if self.now < man.blowAt then
    if man.pose ~= "Attack" or self.now > man.struckAt + blowSteps then play(man, self.kind.AttackIdleAnim) end
    if self.arrow and self.now - 13 == man.struckAt then
      local distance = math.sqrt((opponent.x - man.x) ^ 2 + (opponent.z - man.z) ^ 2)
      Troops.Shoot(self.manager, self.arrow, man, opponent, distance / self.kind.BulletSpeed)
    end
    return
  end
  man.struckAt, man.blowAt = self.now, self.now + blowSteps + math.random(8, restSteps)
  man.view.Forward = Vec3(opponent.x - man.x, 0, opponent.z - man.z)
  play(man, "Attack", Wrap.Once)
end

function Troops:Step()
  self.now = self.now + 1
  for i = self.alive + 1, #self.men do
    if self.men[i].goneAt == self.now then self.men[i].view:SetActive(false) end
  end
  if self.holds > 0 or self.alive == 0 then return end
  local centre, foe = self.chief.Position, self.foe
  local toX, toZ, gap = 0, 0, math.huge
  if foe and not self.arrow then
    local there = foe.chief.Position
    gap = math.max(math.sqrt((there.x - centre.x) ^ 2 + (there.z - centre.z) ^ 2), 0.01)
    toX, toZ = (there.x - centre.x) / gap, (there.z - centre.z) / gap
  end
  for i = 1, self.alive do
    local man, opponent = self.men[i], foe and foe:Opponent(i)
    if gap < chargeRange then -- the ranks turn to the foe, and close up on both sides of their chief
      local aside, ahead = man.dx * 1.2, -math.abs(man.dz) * 0.8
      if math.abs(man.dx) > 1.5 then ahead = ahead + 1.2 + gap / 2 end
      if walk(man, centre.x + toZ * aside + toX * ahead, centre.z - toX * aside + toZ * ahead, 0.6) then self:Fight(man, opponent) end
    elseif not walk(man, centre.x + man.dx, centre.z + man.dz, 0.05) then
      man.restAt = self.now + 3 -- he keeps marching, though he has caught up in between
    elseif foe and self.arrow then
      self:Fight(man, opponent)
    elseif self.now >= (man.restAt or 0) then
      play(man, "Idle")
    end
  end
end

return Troops
