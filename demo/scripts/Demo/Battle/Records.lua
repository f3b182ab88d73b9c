-- Turns the records in a battle's Lua text into tables with names. In the text a record is a list of its tag in the
-- view schema and its fields. Here it becomes {kind = "HeroSkillCast", DataType = 3, SenderUUID = 2, SkillID = 221};
-- a point becomes a Vec3 on the ground. Missing values are empty tables, and so are records that no script reads.
local Records = {}

local Vec3 = CS.platform.Vec3

local point = 14
local layouts = {
  [15] = "ViewFrameData Frame Datas",
  [27] = "SourceRoleData Sid Uid SoliderSid SoliderType Camp UUID Hp MaxHp Stage MountId Pos Dir InitSpeed MaxSpeed CloseFactor",
  [31] = "ConfigByteData Values",
  [33] = "BattleViewNetData SourceRoleDatas PreloadBaseDatas ViewFrameDatas VictorCamp RecordDatas BattleId ConfigByteDatas",
}
local events = { -- all begin with their DataType
  [19] = "RoundStart Round",
  [20] = "UpdateWalkPos SenderUUID Pos",
  [21] = "HeroRageChange SenderUUID Rage MaxRage",
  [22] = "HeroSkillCast SenderUUID SkillID",
  [25] = "BossInfoChange HitDamage Rage MaxRage",
  [26] = "RoleResurrect SenderUUID Hp MaxHp",
  [34] = "AggroTargetChanged SenderUUID TargetUUID",
  [35] = "AttackStart SenderUUID Pos Dir",
  [37] = "BattleBehaviorStart SenderUUID ConfigKey Targets",
  [42] = "DamageEffectCauseDamage LogicUniqueId SenderUUID ReciverUUID ConfigKey RemoveHp FloatingTip",
  [44] = "DeathStart SenderUUID",
  [46] = "EffectEnd LogicUniqueId ReciverUUID ConfigKey",
  [48] = "EffectStart LogicUniqueId ReciverUUID ConfigKey",
  [49] = "EndWalk SenderUUID",
  [50] = "HealEffectTrigger LogicUniqueId SenderUUID ReciverUUID ConfigKey AddHp",
  [51] = "IdleStart SenderUUID",
  [53] = "MoveEffect LogicUniqueId EffectId Pos",
  [58] = "PropertyChanged SenderUUID PropertyType Value",
  [62] = "SetPosAndDir SenderUUID Pos Dir",
  [65] = "SpawnEffect SenderUUID LogicUniqueId EffectId Pos",
  [66] = "StartWalk SenderUUID",
  [73] = "UpdateWalkDir SenderUUID MoveDir",
}
for tag, layout in pairs(events) do layouts[tag] = layout:gsub(" ", " DataType ", 1) end

local namesOf = {} -- field names by tag, in the record's order
for tag, layout in pairs(layouts) do
  namesOf[tag] = {}
  for name in layout:gmatch("%S+") do table.insert(namesOf[tag], name) end
end

local numberLists = {Values = true, Targets = true}

local function named(list)
  if type(list) ~= "table" then return list end
  local tag, record = list[1], {}
  if tag == point then return Vec3(list[2] / 1000, 0, list[3] / 1000) end
  if type(tag) == "table" then -- a list of records
    for i, item in ipairs(list) do record[i] = named(item) end
    return record
  end
  local names = namesOf[tag] or {}
  record.kind = names[1]
  for i = 2, #names do record[names[i]] = numberLists[names[i]] and list[i] or named(list[i]) end
  return record
end

-- Returns nil without a text.
function Records.Load(text)
  local chunk = text and load(text, "record", "t", {}) -- an empty environment: data may call nothing
  return chunk and named(chunk())
end

return Records
