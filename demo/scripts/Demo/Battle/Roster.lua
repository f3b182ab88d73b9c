-- The armies of a battle as plain tables, and their looks in the designers' sheets. An army is
--   {camp = 0, wave = 0, place = 3, sid = 21, level = 30, name = "赵长风", behaviors = {121, 221}, effects = {}}
-- Camp 0 attacks; places and the defenders' waves count from 0. `behaviors` and `effects` are ids of rows; `skill` is
-- the behaviour that the hero casts, if he has one.
local Roster = {}

local Sheets, New = CS.TolvekCore.ConfigManager2, CS.BattleNew

function Roster.Row(sheet, id)
  return Sheets.GetTableRow(sheet, id, true)
end

function Roster.IsBoss(army)
  return Roster.Row("BattleRoleConfig", army.sid).ChiefType == CS.BattleSystem.EChiefType.Boss
end

local function addSide(armies, side, camp, wave)
  for _, unit in pairs(side.attackRoles1) do
    local skills, behaviors, effects = unit.allSkillInfo, {}, {}
    for _, skill in pairs({skills.attackInfo, skills.normalInfo}) do table.insert(behaviors, skill.skillId) end
    for _, passive in pairs(skills.skillInfo or {}) do table.insert(effects, passive.skillId) end
    table.insert(armies, {
      camp = camp, wave = wave, place = unit.PositionIndex - 1, sid = unit.sid, level = unit.Level, name = unit.name,
      behaviors = behaviors, effects = effects, skill = skills.normalInfo and skills.normalInfo.skillId,
    })
  end
end

-- The armies of a battle's input record.
function Roster.Of(record)
  local armies = {}
  addSide(armies, record.fightRole, 0, 0)
  for wave, side in pairs(record.fightEnemy) do addSide(armies, side, 1, wave) end
  return armies
end

local function modelOf(view, camp)
  return camp ~= 0 and view.enemyModelPath or view.modelPath
end

local function need(sheet, id, army)
  return Roster.Row(sheet, id) or error(("%s needs the row %d of %s"):format(army.name, id, sheet), 0)
end

-- Returns the view rows of the chief and, if he has soldiers, of these.
local function looksOf(army)
  local chief, troop = need("RoleViewConfig", army.sid, army), need("BattleRoleConfig", army.sid, army).Troop
  return chief, troop and chief.IdlePos and Roster.Row("RoleViewConfig", troop.id)
end

-- The request for an army's models.
function Roster.ModelsOf(army)
  local chief, soldier = looksOf(army)
  local info = New.RoleModelInfo()
  info.Camp, info.Round, info.PosIndex, info.Sid, info.Level = army.camp, army.wave, army.place, army.sid, army.level
  info.ModelPath, info.ModelScale, info.AttackAnimName = modelOf(chief, army.camp), chief.scale, chief.atkIdleAnim
  if not soldier then return info end
  local places = {}
  for i, place in pairs(chief.IdlePos) do places[i + 1] = {place[0], place[1]} end
  info.SubSid, info.ModelIdlePos = soldier.id, places
  info.ExModelPath, info.ExModelScale = modelOf(soldier, army.camp), soldier.scale
  return info
end

-- The manager needs these numbers for the pools of soldiers' effects.
local function countHeads(armies)
  local heroes, soldiers = {0, 0}, {{0, 0, 0, 0}, {0, 0, 0, 0}}
  for _, army in ipairs(armies) do
    local side, chief, soldier = army.camp + 1, looksOf(army)
    heroes[side] = heroes[side] + 1
    if soldier then
      local kind = need("DummySoldierViewConfig", soldier.id, army).BulletEffect > 0 and 3 or 1 -- kind 3 shoots
      soldiers[side][kind] = soldiers[side][kind] + #chief.IdlePos
    end
  end
  local heads = New.FormationHeroSoldierNum()
  heads.ownnerHeroNum, heads.enemyHeroNum = heroes[1], heroes[2]
  heads.ownnerSoldierNum, heads.enemySoldierNum = soldiers[1], soldiers[2]
  return heads
end

local function countUses(armies, kind)
  local uses = {}
  for _, army in ipairs(armies) do
    for _, id in ipairs(army[kind] or {}) do uses[id] = (uses[id] or 0) + 1 end
  end
  return uses
end

-- Adds the effects of soldiers' attacks, which the armies' own rows don't lead to.
local function addSoldiersEffects(armies, manager)
  local heads = {}
  for _, army in ipairs(armies) do
    local chief, soldier = looksOf(army)
    local kind = soldier and Roster.Row("DummySoldierViewConfig", soldier.id)
    for _, id in ipairs(kind and {kind.StartEffectID, kind.BulletEffect} or {}) do
      if id > 0 then heads[id] = (heads[id] or 0) + #chief.IdlePos end
    end
  end
  for id, count in pairs(heads) do manager:AddPreloadInfo(id, 1, count) end
end

-- Returns how many copies of each template the battle needs, by the manager's plan and for the armies.
function Roster.Needs(armies, manager, battleId, scenePath)
  local needs = {}
  local function add(path, copies)
    if path and path ~= "" then needs[path] = (needs[path] or 0) + copies end
  end
  manager:SetHeroSoldierNum(countHeads(armies))
  manager:CollectingPreloadAsset(battleId, scenePath, countUses(armies, "behaviors"), countUses(armies, "effects"), nil)
  addSoldiersEffects(armies, manager)
  for _, entry in pairs(manager:GetPreloadSettingInfo()) do add(entry.resPath, entry.preloadAmount) end
  for _, army in ipairs(armies) do
    local models = Roster.ModelsOf(army)
    add(models.ModelPath, 1)
    if models.ExModelPath then add(models.ExModelPath, #models.ModelIdlePos) end
  end
  return needs
end

return Roster
