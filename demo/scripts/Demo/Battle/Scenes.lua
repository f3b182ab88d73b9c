-- Acts out the records of a stored battle, one kind after the other, with clips, the HUD and the screen.
local Scenes = {}
Scenes.__index = Scenes

local Battles, Vec3, Wrap = CS.BattleNew.BattleAmbrelCallLua, CS.platform.Vec3, CS.platform.WrapMode
local Tip, Status, Property = CS.BattleSystemConfig.EFloatingTip, CS.BattleSystem.ERoleStatus, CS.BattleSystem.ERoleProperty
local Casts, Clips, Labels = require "Demo.Battle.Casts", require "Demo.Battle.Clips", require "Demo.Battle.Labels"
local Roster, Troops = require "Demo.Battle.Roster", require "Demo.Battle.Troops"

-- An actor is an army in one run: army, chief, looks, march, troops, hp, most, lasting, isDead.
local function actorOf(flow, army)
  local chief, role = army.models:GetChiefObject(), army.source
  chief.UUID, chief.Position, chief.Forward = army.uuid, role.Pos, role.Dir
  return {
    army = army, chief = chief, looks = Roster.Row("RoleViewConfig", army.sid), hp = role.Hp, most = role.MaxHp,
    march = CS.BattleNew.Views.SceneObjects.MoveObject(chief, role.InitSpeed, role.MaxSpeed, role.CloseFactor),
    troops = Troops.Of(flow.manager, army), lasting = {},
    isBoss = Roster.Row("BattleRoleConfig", army.sid).ChiefType == CS.BattleSystem.EChiefType.Boss,
  }
end

function Scenes.Open(flow, story)
  local self = setmetatable({flow = flow, manager = flow.manager, story = story, actors = {}}, Scenes)
  self.hud, self.statusRows = flow.scene.GroupUIService, flow.manager.StatusEffectConfig
  for _, army in ipairs(story.armies) do self.actors[army.uuid] = actorOf(flow, army) end
  self:CallRoll()
  return self
end

function Scenes:Close()
  Labels.Give(self.flow, {})
end

-- Those of this wave, and the living among them, who have labels.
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
  if seconds <= 0 then return act() end
  Clips.Play(self.manager, {"DelayAction", DelayTime = seconds, done = function(normally) return normally and act() end})
end

-- A view effect on an actor's chief or, without one, at `place`. Gives a function that ends it early.
function Scenes:Effect(id, actor, place)
  if id <= 0 then return nil end
  local clip, row = Battles.SpawnPlayEffectAction(self.manager, false, true), Roster.Row("BattleEffectViewConfig", id)
  if actor then clip:SetEffect(row, actor.chief:Object(), actor.looks) else clip:SetEffect(row, place) end
  Battles.RegisterActionClipCompleted(clip, function() clip = nil end) -- it will be somebody else's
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

-- ---- the records; `actor` is who receives, or else who sends ----

local on = {}

function on:RoundStart(record)
  if record.Round == self.flow.wave then return end
  self.flow:BeginWave(record.Round)
  self:CallRoll()
end

function on:StartWalk(_, actor)
  Clips.Play(self.manager, {"MoveStartAction", MoveObject = actor.march, RoleUUID = actor.army.uuid})
  self:Animate(actor, "Move")
  actor.troops:Follow()
end

function on:UpdateWalkDir(record, actor)
  Clips.Play(self.manager, {"UpdateMoveDirActionAction", MoveObject = actor.march, Dir = record.MoveDir})
end

function on:UpdateWalkPos(record, actor)
  Clips.Play(self.manager, {"UpdateMovePosActionAction", MoveObject = actor.march, Pos = record.Pos})
end

function on:EndWalk(_, actor)
  Clips.Play(self.manager, {"MoveEndAction", MoveObject = actor.march, RoleUUID = actor.army.uuid})
end

function on:SetPosAndDir(record, actor)
  Clips.Play(self.manager, {"SyncPositionAndDirectionAction", Target = actor.chief, Position = record.Pos, Direction = record.Dir})
end
on.AttackStart = on.SetPosAndDir

function on:IdleStart(_, actor)
  self:Animate(actor, actor.troops.foe and actor.looks.atkIdleAnim or "Idle")
end

function on:BattleBehaviorStart(record, actor)
  local row, foe = self:Row("BattleBehaviorConfig", record.ConfigKey), self.actors[record.Targets[1]]
  if #row.BehaviorAnim > 0 then self:Animate(actor, row.BehaviorAnim[0], Wrap.Once) end
  for i, id in pairs(row.BehaviorEffect) do
    self:After(i < #row.EffectTimes and row.EffectTimes[i] or 0, function() self:Effect(id, actor) end)
  end
  if row.AudioId > 0 then
    Clips.Play(self.manager, {"DelayAction", DelayTime = row.AudioDelayTime, {"PlayAudioAction", AudioId = row.AudioId}})
  end
  if foe then actor.troops:Engage(foe.troops) end
end

function on:HeroRageChange(record, actor)
  self.flow.screen:ShowRage(actor.army, record.Rage / record.MaxRage)
end

function on:HeroSkillCast(record, actor)
  if actor.army.camp == 0 or actor.isBoss then Casts.Show(self.flow, actor.army, record.SkillID) end
end

function on:SpawnEffect(record)
  local landing = self.story.landings[record.LogicUniqueId]
  if record.EffectId <= 0 or not landing then return end
  local path = Roster.Row("BattleEffectViewConfig", record.EffectId).EffectPath
  Troops.Shoot(self.manager, path, record.Pos, landing.at, (landing.frame - self.frame) / 30)
end

function on:MoveEffect(record)
  self:Effect(record.EffectId, nil, record.Pos)
end

function on:DamageEffectCauseDamage(record, actor)
  if record.FloatingTip == Tip.Dodge then return Labels.Tip(self.flow, actor.army, "Dodge") end
  if record.RemoveHp <= 0 then return end
  local isCritical = record.FloatingTip & Tip.Crit ~= 0
  if record.FloatingTip & Tip.Skill ~= 0 then return Labels.Number(self.flow, actor.army, record.RemoveHp, isCritical) end
  self:Number(actor, tostring(record.RemoveHp), isCritical and Tip.Crit or Tip.Attack)
end

function on:HealEffectTrigger(record, actor)
  if record.AddHp > 0 then self:Number(actor, tostring(record.AddHp), Tip.Heal) end
end

function on:PropertyChanged(record, actor)
  if record.PropertyType ~= Property.Hp or actor.isBoss then return end
  actor.hp = record.Value
  self.hud:UpdateHpByUIPos(actor.army.uuid, self:Over(actor, "HpUIOffset"), actor.hp, actor.most, actor.army.camp)
  actor.troops:Thin(actor.hp / actor.most)
end

-- A boss loses no health: his bar counts what he has been dealt.
function on:BossInfoChange(record)
  for _, actor in ipairs(self.present) do
    if actor.isBoss then actor.hp = math.max(actor.hp - record.HitDamage, 0) end
  end
end

local holding = {[Status.Stun] = true, [Status.Freeze] = true, [Status.Petrify] = true}

function on:EffectStart(record, actor)
  local row, endings = self:Row("BattleEffectConfig", record.ConfigKey), {}
  self:Effect(row.StartEffect, actor)
  endings[1] = self:Effect(row.ContinueEffect, actor)
  for _, status in pairs(row.EffectStatus) do
    local looks = self.statusRows[status]
    if looks then
      self.hud:PlayBuffTipByUIPos(self:Over(actor, "BuffFlotingOffset"), looks.FloatingImageName)
      endings[#endings + 1] = self:Effect(looks.EffectID, actor)
    end
    if holding[status] then
      self:Animate(actor, "Idle")
      endings[#endings + 1] = actor.troops:Hold(status == Status.Petrify)
    end
  end
  actor.lasting[record.LogicUniqueId] = endings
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
  actor.troops:Thin(0)
  self:CallRoll()
  self:After(2, function() actor.chief:SetActive(not actor.isDead) end)
end

function on:RoleResurrect(_, actor)
  actor.isDead = false
  actor.chief:SetActive(true)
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
    actor.troops:Step()
  end
end

-- The camera follows only a live battle's attackers by itself.
function Scenes:FollowAttackers()
  local camera, sum, count = self.flow.scene.CameraService, 0, 0
  for _, army in ipairs(self.standing) do
    if army.camp == 0 then sum, count = sum + self.actors[army.uuid].chief.Position.z, count + 1 end
  end
  if count == 0 or not camera.Camera then return end
  self.followed = self.followed or sum / count
  if camera:GetBattleCameraState() ~= 0 then return end
  local step = (sum / count - self.followed) * math.min(CS.platform.Time.Delta(), 0.5)
  local rig = self.flow.scene.SceneAssetService.SceneBaseMap:Item("CameraRoot")
  local at, turn = rig:Position(), rig:Angles()
  self.followed = self.followed + step
  camera:ChangeCameraPos(at.x, at.y, at.z + step, turn.x, turn.y, turn.z)
end

-- Once for each picture.
function Scenes:Refresh(seconds)
  self:FollowAttackers()
  local screen, left, whole = self.flow.screen, {0, 0}, {0, 0}
  for _, actor in ipairs(self.present) do
    local side = actor.army.camp + 1
    left[side], whole[side] = left[side] + actor.hp, whole[side] + actor.most
    screen:ShowHealth(actor.army, actor.hp / actor.most)
    if actor.isBoss then screen:ShowBoss(actor.army.name, actor.hp / actor.most) end
    self.hud:UpdateHpUIPos(actor.army.uuid, self:Over(actor, "HpUIOffset"))
  end
  screen:ShowSides(left[1] / whole[1], left[2] / whole[2])
  screen:ShowTime(seconds)
  Labels.Separate(self.flow, self.standing)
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
