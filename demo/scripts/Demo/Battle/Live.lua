-- Directs a battle that is fought on this phone. The armies' controllers show it; the script gets each frame's
-- records as Lua text, updates the screen, and passes on the player's inputs.
local Live = {}

local Battles, Command, Property = CS.BattleNew.BattleAmbrelCallLua, CS.WatchCommand, CS.BattleSystem.ERoleProperty
local Callbacks = CS.BattleNew.Callbacks
local Casts, Flow = require "Demo.Battle.Casts", require "Demo.Battle.Flow"
local Labels, Records, Roster = require "Demo.Battle.Labels", require "Demo.Battle.Records", require "Demo.Battle.Roster"

local run -- the running battle: byUuid, standing (armies), boss, bossDamage, orderedAt, timer, onDamaged, placeNames

local function healthOf(army)
  local data = army.role.Data
  return data:Get(Property.Hp), data:Get(Property.MaxHp)
end

-- From 0 to 1.
local function rageOf(army)
  local data = army.role.Data
  return data:Get(Property.Rage) / math.max(data:Get(Property.MaxRage), 1)
end

-- The rule by which heroes cast by themselves. The battle itself would let a player cast at any time.
local function mayCast(army)
  return army.skill ~= nil and rageOf(army) >= 1 and army.role:GetCd(army.skill) <= 0
end

local function isPresent(flow, army)
  return army.camp == 0 or army.wave == flow.wave
end

-- ---- the frame's records ----

local function refreshLabels(flow)
  run.standing = {}
  for _, army in ipairs(flow.armies) do
    if isPresent(flow, army) and not army.role:CheckDeath() then table.insert(run.standing, army) end
  end
  Labels.Give(flow, run.standing)
end

local onRecord = {} -- handlers, by kind

function onRecord.RoundStart(flow, record)
  if record.Round == flow.wave then return end
  flow:BeginWave(record.Round)
  refreshLabels(flow)
end

function onRecord.HeroSkillCast(flow, record)
  local army = run.byUuid[record.SenderUUID]
  if not army then return end -- a summoned unit
  Casts.Show(flow, army, record.SkillID)
end

-- A boss has no health: his bar shows the damage that he has taken.
function onRecord.BossInfoChange(_, record)
  run.bossDamage = run.bossDamage + record.HitDamage
end

onRecord.RoleResurrect = refreshLabels

local function hearFrame(flow, text)
  local frame = Records.Load(text)
  for _, record in ipairs(frame and frame.Datas or {}) do
    if onRecord[record.kind] then onRecord[record.kind](flow, record) end
  end
end

-- ---- the units' own events ----

local damaged = "BattleSystem.EBattleRoleEvent.RoleDamaged"

-- Controllers show the damage of plain attacks. That of skills rises from the victim's name.
local function hearDamage(flow, args)
  local army, effect, damage = run.byUuid[args[0].UUID], args[1], args[2]
  if damage > 0 and effect and effect.AttackType ~= CS.BattleSystem.EAttackType.Attack then
    Labels.Number(flow, army, damage, args[4])
  end
end

-- ---- the screen ----

local function refreshScreen(flow)
  local screen, left, whole = flow.screen, {0, 0}, {0, 0}
  for _, army in ipairs(flow.armies) do
    if isPresent(flow, army) then
      local side, health, most = army.camp + 1, healthOf(army)
      if army == run.boss then
        health = math.max(health - run.bossDamage, 0)
        screen:ShowBoss(army.name, health / most)
      end
      left[side], whole[side] = left[side] + health, whole[side] + most
      if army.camp == 0 and health > 0 then screen:ShowRage(army, rageOf(army), mayCast(army)) end
      screen:ShowHealth(army, health / most)
    end
  end
  screen:ShowSides(left[1] / whole[1], left[2] / whole[2])
  screen:ShowTime(flow.manager.Battle.Frame // 30)
  screen:ShowCaption("Auto", flow.manager.Battle.IsAuto and "自动：开" or "自动：关")
end

-- ---- the director ----

local function findRoles(flow)
  local battle = flow.manager.Battle
  for _, army in ipairs(flow.armies) do
    for _, role in pairs(army.camp == 0 and battle.ChiefAttackers or battle.ChiefDefensers[army.wave]) do
      if role.Data.PositionIndex == army.place then army.role, army.uuid = role, role.UUID end
    end
    run.byUuid[army.uuid] = army
    if army.role == battle.BossDefenser then run.boss = army end
  end
end

local function begin(flow)
  run = {byUuid = {}, bossDamage = 0, orderedAt = {}}
  findRoles(flow)
  refreshLabels(flow)
  run.onDamaged = function(args) hearDamage(flow, args) end
  for _, army in ipairs(flow.armies) do army.role:AddEvent(damaged, run.onDamaged, false, false) end
  Battles.OnBattleInstructionsDataUpdated = function(text) hearFrame(flow, text) end
  Battles.OnRoleDeath = function(uuid)
    if run.byUuid[uuid] then Labels.Take(flow, run.byUuid[uuid]) end
  end
  run.timer = flow.manager.Timer:Repeate(0.001, 0, true, function() refreshScreen(flow) end) -- in every frame
  run.placeNames = function() -- when the units stand as they will be drawn
    if run then Labels.Separate(flow, run.standing) end -- another callback of this frame may have ended the run
  end
  flow.manager.OnLateUpdate = Callbacks.Combine(flow.manager.OnLateUpdate, run.placeNames)
end

local function finish(flow)
  refreshScreen(flow)
  Labels.Give(flow, {})
  flow.manager.Timer:Cancel(run.timer)
  flow.manager.OnLateUpdate = Callbacks.Remove(flow.manager.OnLateUpdate, run.placeNames)
  for _, army in ipairs(flow.armies) do army.role:RemoveEvent(damaged, run.onDamaged) end
  Battles.OnBattleInstructionsDataUpdated, Battles.OnRoleDeath, run = nil, nil, nil
end

-- An input counts from the next frame. Until then the rage is still full, so further casts are dropped.
local function cast(flow, army)
  local frame = flow.manager.Battle.Frame
  if run.orderedAt[army] == frame or not mayCast(army) then return end
  run.orderedAt[army] = frame
  flow.manager:CastSkill(army.uuid)
end

-- A tap on a hero's card also ends automatic fighting.
local function click(flow, button, army)
  local isAuto = flow.manager.Battle.IsAuto
  if army and army.role:CheckDeath() then return end
  if button == "Auto" or isAuto then flow.manager:SetAutoState(isAuto and 0 or 1) end
  if button == "Cast" then cast(flow, army) end
end

-- `record` is the text of a battle's input, as in demo/battles. With `refereed` the console gets the full report and
-- the checksum, which take time in every frame.
function Live.Open(record, refereed)
  local input, orders, referee = Command.Read(record), {}, nil
  for i, order in pairs(input.orders or {}) do orders[i + 1] = order end
  return Flow.Open {
    record = record,
    battleId = input.fight_data.battleId,
    armies = Roster.Of(input.fight_data),
    Simulator = function()
      local simulator, battle = Battles.CreateLocalBattleSimulator(Battles.CreateBattleEnv()), Battles.CreateBattle(input.fight_data)
      battle:GetExternalAction(orders) -- the player's inputs, if the record has any
      referee = refereed and CS.BattleReferee(battle)
      simulator:SetBattle(battle)
      return simulator
    end,
    Begin = begin,
    End = finish,
    Click = click,
    Report = function() return referee and referee:Report() end,
  }
end

return Live
