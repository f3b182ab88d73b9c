-- Shows the records of a stored battle with clips, the HUD and the screen; there is a function for each kind.
local Scenes = {}
Scenes.__index = Scenes

local Battles, Time, Vec3, Wrap = CS.BattleNew.BattleAmbrelCallLua, CS.platform.Time, CS.platform.Vec3, CS.platform.WrapMode
local Tip, Status, Property = CS.BattleSystemConfig.EFloatingTip, CS.BattleSystem.ERoleStatus, CS.BattleSystem.ERoleProperty
local Objects, Callbacks = CS.BattleNew.Views.SceneObjects, CS.BattleNew.Callbacks
local Casts, Clips, Labels = require "Demo.Battle.Casts", require "Demo.Battle.Clips", require "Demo.Battle.Labels"
local Roster, Troops = require "Demo.Battle.Roster", require "Demo.Battle.Troops"

-- An actor is an army during one run: army, chief, looks, march, body, troops, hp, most, lasting, isDead.
local function actorOf(flow, army)
  local chief, role = army.models:GetChiefObject(), army.source
  chief.UUID, chief.Position, chief.Forward = army.uuid, role.Pos, role.Dir
  return {
    army = army, chief = chief, looks = Roster.Row("RoleViewConfig", army.sid), hp = role.Hp, most = role.MaxHp,
    march = Objects.MoveObject(chief, role.InitSpeed, role.MaxSpeed, role.CloseFactor),
    body = Objects.BattlePhysics(chief), troops = Troops.Of(flow.manager, army), lasting = {},
    isBoss = Roster.IsBoss(army),
  }
end

function Scenes.Open(flow, story)
  local self = setmetatable({flow = flow, manager = flow.manager, story = story, actors = {}}, Scenes)
  self.hud, self.statusRows = flow.scene.GroupUIService, flow.manager.StatusEffectConfig
  for _, army in ipairs(story.armies) do self.actors[army.uuid] = actorOf(flow, army) end
  self:CallRoll()
  self.placeBars = function() self:PlaceBars() end
  self.manager.OnLateUpdate = Callbacks.Combine(self.manager.OnLateUpdate, self.placeBars)
  return self
end

function Scenes:Close()
  self.manager.OnLateUpdate = Callbacks.Remove(self.manager.OnLateUpdate, self.placeBars)
  for _, actor in pairs(self.actors) do actor.troops:Release() end
  Labels.Give(self.flow, {})
end

-- Lists this wave's actors, and its living armies. Only these have labels.
function Scenes:CallRoll()
  self.present, self.standing = {}, {}
  for _, army in ipairs(self.story.armies) do
    if army.camp == 0 or army.wave == self.flow.wave then
      table.insert(self.present, self.actors[army.uuid])
      if not self.actors[army.uuid].isDead then table.insert(self.standing, army) end
    end
  end
  Labels.Give(self.flow, self.standing)
end

function Scenes:Row(sheet, key)
  return Roster.Row(sheet, self.manager.BattleSimulator.Env:GetConfigId(key))
end

-- ---- clips ----

function Scenes:Animate(actor, name, wrap)
  Clips.Play(self.manager, {"PlayAnimation", Target = actor.chief, AnimName = name, WrapMode = wrap or Wrap.Loop})
end

function Scenes:After(seconds, act)
  Clips.After(self.manager, seconds, act)
end

-- Shoots a missile between two places on the ground. Longer flights go higher.
function Scenes:Shoot(path, from, to, seconds)
  local distance = math.sqrt((to.x - from.x) ^ 2 + (to.z - from.z) ^ 2)
  Clips.Play(self.manager, {"FlyEffectAction", Suspendable = false, AssetPath = path, Duration = seconds,
    FlyType = CS.BattleNew.Views.Actions.EFlyType.Parabola, HeigthDel = distance * 0.8 + 1,
    SourcePosition = Vec3(from.x, 2, from.z), DestPostion = Vec3(to.x, 1.5, to.z), DestFlyOffset = Vec3(),
  })
end

-- Returns nil for 0 and for a row that is missing, which the log then names.
local function effectRow(id)
  return id > 0 and Roster.Row("BattleEffectViewConfig", id) or nil
end

-- Plays a view effect on an actor's chief or, without one, at `place`. Returns a function that ends it early.
function Scenes:Effect(id, actor, place)
  local row = effectRow(id)
  if not row then return nil end
  local clip = Battles.SpawnPlayEffectAction(self.manager, false, true)
  if actor then clip:SetEffect(row, actor.chief:Object(), actor.looks) else clip:SetEffect(row, place) end
  Battles.RegisterActionClipCompleted(clip, function() clip = nil end) -- the pool may reuse it
  self.manager.BattlePlayer:AddClip(clip, true)
  return function() return clip and clip:Complete() end
end

-- ---- the HUD ----

function Scenes:Over(actor, offset)
  local at = actor.chief.Position
  local place = self.hud:GetUIPostionByWorldPos(self.manager.FloatingUIRoot, Vec3(at.x, at.y + 1.5, at.z))
  offset = actor.looks[offset]
  return offset and Vec3(place.x + offset[0], place.y + offset[1], 0) or place
end

function Scenes:Number(actor, text, kind)
  self.hud:PlayFloatingHpTipByUIPos(self:Over(actor, "NumberFloatingOffset"), text, kind)
end

-- Shows shares of a number over every second soldier.
function Scenes:Share(actor, amount, kind)
  local count = #actor.troops.men
  if count == 0 then return self:Number(actor, tostring(amount), kind) end
  actor.troops:ForLiving(2, function(man)
    man.hasBar = true -- keeps his place up to date until the number comes
    self:After(0.1 + 0.9 * math.random(), function()
      self.hud:PlayFloatingHpTipByUIPos(man.mind.UIPostion, tostring(amount // count + 1), kind)
    end)
  end)
end

function Scenes:Tip(actor, sprite)
  self.hud:PlayBuffTipByUIPos(self:Over(actor, "BuffFlotingOffset"), sprite)
end

function Scenes:ShowBar(actor, uuid)
  self.hud:UpdateHpByUIPos(uuid, self:Over(actor, "HpUIOffset"), actor.hp, actor.most, actor.army.camp)
end

-- ---- the records; `actor` is the receiver, or else the sender ----

local on = {}

-- Records have no height, but the chief may be in the air.
local function above(place, actor)
  return Vec3(place.x, actor.chief.Position.y, place.z)
end

function on:RoundStart(record)
  if record.Round == self.flow.wave then return end
  self.flow:BeginWave(record.Round)
  self:CallRoll()
end

function on:StartWalk(_, actor)
  Clips.Play(self.manager, {"MoveStartAction", MoveObject = actor.march, RoleUUID = actor.army.uuid})
  self:Animate(actor, "Move")
  actor.troops.idles = false
end

function on:UpdateWalkDir(record, actor)
  Clips.Play(self.manager, {"UpdateMoveDirActionAction", MoveObject = actor.march, Dir = record.MoveDir})
end

function on:UpdateWalkPos(record, actor)
  Clips.Play(self.manager, {"UpdateMovePosActionAction", MoveObject = actor.march, Pos = above(record.Pos, actor)})
end

function on:EndWalk(_, actor)
  Clips.Play(self.manager, {"MoveEndAction", MoveObject = actor.march, RoleUUID = actor.army.uuid})
end

function on:SetPosAndDir(record, actor)
  Clips.Play(self.manager, {"SyncPositionAndDirectionAction", Target = actor.chief, Position = above(record.Pos, actor),
    Direction = record.Dir})
end
on.AttackStart = on.SetPosAndDir

function on:AggroTargetChanged(record, actor)
  local foe = self.actors[record.TargetUUID]
  actor.troops:Face(foe and foe.troops)
end

function on:IdleStart(_, actor)
  actor.troops.idles = true
  self:Animate(actor, actor.troops.foe and actor.looks.atkIdleAnim or "Idle")
end

function on:BattleBehaviorStart(record, actor)
  local row = self:Row("BattleBehaviorConfig", record.ConfigKey)
  local poses, times = row.BehaviorAnim or {}, row.EffectTimes or {}
  actor.troops.idles = false
  if #poses > 0 then self:Animate(actor, poses[0], Wrap.Once) end
  for i, id in pairs(row.BehaviorEffect or {}) do
    self:After(i < #times and times[i] or 0, function() self:Effect(id, actor) end)
  end
  if row.AudioId > 0 then
    self:After(row.AudioDelayTime, function() Clips.Play(self.manager, {"PlayAudioAction", AudioId = row.AudioId}) end)
  end
end

function on:HeroRageChange(record, actor)
  self.flow.screen:ShowRage(actor.army, record.Rage / record.MaxRage, false)
end

function on:HeroSkillCast(record, actor)
  local icon = Roster.Row("BattleBehaviorConfig", record.SkillID).icon
  if icon then self.hud:PlaySkillTipByUIPos(self:Over(actor, "BuffFlotingOffset"), icon) end
  self.flow.scene.CameraService:Shake(0.5, Vec3(1, 1, 1))
  Casts.Show(self.flow, actor.army, record.SkillID)
end

function on:SpawnEffect(record)
  local landing, row = self.story.landings[record.LogicUniqueId], effectRow(record.EffectId)
  if landing and row then self:Shoot(row.EffectPath, record.Pos, landing.at, (landing.frame - self.frame) / 30) end
end

function on:MoveEffect(record)
  self:Effect(record.EffectId, nil, record.Pos)
end

function on:DamageEffectCauseDamage(record, actor)
  if record.FloatingTip == Tip.Dodge then return Labels.Tip(self.flow, actor.army, "Dodge") end
  if record.RemoveHp <= 0 then return end
  local isCritical = record.FloatingTip & Tip.Crit ~= 0
  if record.FloatingTip & Tip.Skill ~= 0 then return Labels.Number(self.flow, actor.army, record.RemoveHp, isCritical) end
  self:Share(actor, record.RemoveHp, isCritical and Tip.Crit or Tip.Attack)
end

function on:HealEffectTrigger(record, actor)
  if record.AddHp <= 0 then return end
  self:Number(actor, tostring(record.AddHp), Tip.Heal)
  if #actor.troops.men > 0 then self:Share(actor, record.AddHp, Tip.Heal) end
end

function on:PropertyChanged(record, actor)
  if record.PropertyType ~= Property.Hp or actor.isBoss then return end
  actor.hp = record.Value
  self:ShowBar(actor, actor.army.uuid)
  actor.troops:SetHealth(actor.hp / actor.most)
  actor.troops:ForLiving(2, function(man)
    self:ShowBar(actor, man.mind.UUID)
    man.hasBar = true
  end)
end

-- A boss has no health: his bar shows the damage that he has taken.
function on:BossInfoChange(record)
  for _, actor in ipairs(self.present) do
    if actor.isBoss then actor.hp = math.max(actor.hp - record.HitDamage, 0) end
  end
end

-- Shows a status. Adds the functions that end it to `endings`.
function Scenes:ShowStatus(actor, status, key, endings)
  local function untilEnd(ending) table.insert(endings, ending) end -- nil is ignored
  local looks = self.statusRows[status]
  if looks then
    if not actor.troops:IsHeld(status) then self:Tip(actor, looks.FloatingImageName) end
    untilEnd(self:Effect(looks.EffectID, actor))
    if looks.EIsTroop then untilEnd(actor.troops:Wear(looks.EffectID, key)) end
  end
  if status == Status.Stun then self:Animate(actor, "Idle") end
  if status == Status.Stun or status == Status.Freeze then untilEnd(actor.troops:Hold(status)) end
end

-- Some kinds of effects show more than their rows say.
local shows = {}

function shows:PetrifyEffect(actor, _, _, endings) -- the row may lack the status
  self:Tip(actor, "Petrify")
  table.insert(endings, actor.troops:Hold(Status.Petrify))
end

function shows:TauntEffect(actor)
  self:Tip(actor, "Taunt")
end

function shows:DispelEffect(actor, row)
  if row.IsShowFloating then self:Tip(actor, "Dispel_2") end
end

local function valueOf(number)
  return number and number:GetValue() or 0
end

local function tipOf(buff) -- returns nil if the buff changes nothing
  local tip
  for _, numbers in ipairs {buff.PropertyValues, buff.CasterPropertyValues} do
    for _, number in pairs(numbers) do
      if valueOf(number) > 0 then return "Buff" end
      if valueOf(number) < 0 then tip = "Debuff" end
    end
  end
  return tip
end

function shows:BuffEffect(actor, row)
  local tip = row.isShowFloating and tipOf(row)
  if tip then self:Tip(actor, tip) end
end

-- Throws an actor into the air, who is stunned until he lands.
function Scenes:Throw(actor, speed, key)
  if actor.body.Floating then return end
  local endings = {}
  actor.body:SetVerticalSpeed(speed)
  self:ShowStatus(actor, Status.Stun, key, endings)
  self:After(speed / 15, function()
    for _, ending in ipairs(endings) do ending() end
  end)
end

-- Also throws his side's heroes near him.
function shows:FloatingEffect(actor, row, key)
  if actor.isBoss then return end
  local at, radius, speed = actor.chief.Position, valueOf(row.AffectRadius), math.sqrt(60 * valueOf(row.VerticalHight))
  for _, other in ipairs(self.present) do
    local there, stands = other.chief.Position, other.army.camp == actor.army.camp and not (other.isDead or other.isBoss)
    if stands and (there.x - at.x) ^ 2 + (there.z - at.z) ^ 2 < radius ^ 2 then self:Throw(other, speed, key) end
  end
  self:Tip(actor, "Floating_1")
end

function on:EffectStart(record, actor)
  local row, key, endings = self:Row("BattleEffectConfig", record.ConfigKey), record.LogicUniqueId, {}
  self:Effect(row.StartEffect, actor)
  table.insert(endings, self:Effect(row.ContinueEffect, actor)) -- nil is ignored
  for _, status in pairs(row.EffectStatus) do self:ShowStatus(actor, status, key, endings) end
  local show = shows[row:GetEffectType():match("%w+$")]
  if show then show(self, actor, row, key, endings) end
  actor.lasting[key] = endings
end

local function endLasting(actor, id)
  for _, ending in ipairs(actor.lasting[id] or {}) do ending() end
  actor.lasting[id] = nil
end

function on:EffectEnd(record, actor)
  endLasting(actor, record.LogicUniqueId)
  self:Effect(self:Row("BattleEffectConfig", record.ConfigKey).EndEffect, actor)
end

function on:DeathStart(_, actor)
  for id in pairs(actor.lasting) do endLasting(actor, id) end
  actor.isDead, actor.hp = true, 0
  self:Animate(actor, "Dead", Wrap.ClampForever)
  actor.troops:SetHealth(0)
  self:CallRoll()
  self:After(2, function() actor.chief:SetActive(not actor.isDead) end)
end

function on:RoleResurrect(_, actor)
  actor.isDead = false
  actor.chief:SetActive(true)
  self:Animate(actor, "Idle")
  self:Tip(actor, "Resurrect")
  self:CallRoll()
end

-- ---- time ----

function Scenes:Play(frame)
  self.frame = frame
  for _, record in ipairs(self.story.frames[frame] or {}) do
    local uuid = record.ReciverUUID or record.SenderUUID
    local act, actor = on[record.kind], self.actors[uuid]
    if act and (actor or not uuid) then act(self, record, actor) end -- summoned units have no view
  end
  for _, actor in pairs(self.actors) do
    actor.march:OnUpdate()
  end
end

-- The camera follows attackers by itself only in a live battle.
function Scenes:FollowAttackers()
  local camera, sum, count = self.flow.scene.CameraService, 0, 0
  for _, army in ipairs(self.standing) do
    if army.camp == 0 then sum, count = sum + self.actors[army.uuid].chief.Position.z, count + 1 end
  end
  if count == 0 or not camera.Camera then return end
  self.followed = self.followed or sum / count
  if camera:GetBattleCameraState() ~= 0 then return end
  local step = (sum / count - self.followed) * math.min(Time.Delta(), 0.5)
  local rig = self.flow.scene.SceneAssetService.SceneBaseMap:Item("CameraRoot")
  local at, turn = rig:Position(), rig:Angles()
  self.followed = self.followed + step
  camera:ChangeCameraPos(at.x, at.y, at.z + step, turn.x, turn.y, turn.z)
end

-- Called once a frame.
function Scenes:Refresh(seconds)
  self:FollowAttackers()
  local screen, left, whole = self.flow.screen, {0, 0}, {0, 0}
  for _, actor in ipairs(self.present) do
    actor.troops:Update(Time.Delta())
    actor.body:Update()
    local side = actor.army.camp + 1
    left[side], whole[side] = left[side] + actor.hp, whole[side] + actor.most
    screen:ShowHealth(actor.army, actor.hp / actor.most)
    if actor.isBoss then screen:ShowBoss(actor.army.name, actor.hp / actor.most) end
  end
  screen:ShowSides(left[1] / whole[1], left[2] / whole[2])
  screen:ShowTime(seconds)
  Labels.Separate(self.flow, self.standing)
end

-- Called once a frame, also in a pause, when units and camera stand as they will be drawn.
function Scenes:PlaceBars()
  for _, actor in ipairs(self.present) do
    if actor.hp > 0 and not actor.isBoss then self:ShowBar(actor, actor.army.uuid) end -- without updates a bar fades
    actor.troops:PlaceBars()
  end
end

function Scenes:Cheer(victorCamp)
  self.hud:BattleResult()
  for _, actor in ipairs(self.present) do
    local pose = actor.army.camp == victorCamp and "Win" or "Idle"
    for id in pairs(actor.lasting) do endLasting(actor, id) end
    if not actor.isDead then self:Animate(actor, pose) end
    actor.troops:Pose(pose)
  end
end

return Scenes
