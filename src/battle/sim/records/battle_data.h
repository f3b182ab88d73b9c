// BattleData: what a battle is built from. It is filled from the server's record, or field by field by
// scripts, who read lists as copies and so assign them whole. Numbers stay as the server sent them, in
// ten-thousandths. Much of it is only carried for the scripts: the battle reads seed, flags, ids, units and
// cooperation skills.
#pragma once

#include <vector>

#include "base/record.h"
#include "battle/sim/define.h"
#include "core/vector.h"

struct SCBattleData;
struct SCFightRoleData;

namespace BattleSystem {

struct TreasureConfig;

struct SkillInfo : platform::PlainRecord {
  std::int64_t SkillId = 0;
  std::int32_t Level = 0;

  SkillInfo() = default;
  SkillInfo(std::int64_t skillId, std::int32_t level) : SkillId(skillId), Level(level) {}
  platform::Shared<SkillInfo> Clone() const { return platform::Make<SkillInfo>(SkillId, Level); }
};
using SkillInfoList = std::vector<platform::Shared<SkillInfo>>;

// A stratagem of a side.
struct SpecialSkillData : platform::PlainRecord {
  std::int32_t BehaviorId = 0, Id = 0, Level = 0;
};

// A small map of numbers, in adding order; filled from a script's table, in the order of the keys.
struct NumberMap : platform::PlainRecord {
  struct Entry {
    std::int32_t Key = 0, Value = 0;
  };
  std::vector<Entry> Entries;

  std::int32_t& At(std::int32_t key);  // made when there is none
  void Set(std::int32_t key, std::int32_t value) { At(key) = value; }
  const std::int32_t* Find(std::int32_t key) const;
};

// A unit.
struct FightRoleData : platform::PlainRecord {
  platform::Text FightName;  // these three describe its side
  std::int32_t FightLv = 0, FightPower = 0;
  std::int32_t Sid = 0;
  std::int64_t Uid = 0;
  platform::Text Name;
  std::int32_t Level = 0;
  std::int32_t PositionIndex = 0;  // from 0
  platform::Shared<SkillInfo> NormalAtk, ActiveSkill;  // either may be absent
  SkillInfoList PassiveSkills, ExtendEffects;
  platform::Ref<TreasureConfig> Treasure;
  std::int32_t Camp = 0, Stage = 0, SoldierType = 0, SoldierId = 0, Power = 0, Exp = 0;
  std::int64_t Hp = 0, MaxHp = 0;
  std::int32_t m_maxSoldierNum = 0, ArtifactLv = 0, PassivePet = 0;
  platform::Shared<NumberMap> PassivePetSkill;
  std::int64_t Anger = 0, Force = 0, Brains = 0, Govern = 0, Attack = 0, Defence = 0;
  std::int32_t Hit = 0, Dodge = 0, Crit = 0, Tenacity = 0;
  std::int64_t SAttack = 0, SDefence = 0;
  std::int32_t DamageBonus = 0, RemedyBonus = 0, BearDamage = 0, BearRemedy = 0, DamageReduce = 0;
  std::int32_t PhysicalAttackFactor = 0, MagicAttackFactor = 0;
  std::int32_t PhysicalAttackReduceFactor = 0, MagicAttackReduceFactor = 0;
  std::int32_t CardExp = 0, OrdnanceDamage = 0, OrdnanceDamageReduce = 0;
  platform::Array<std::int32_t> TreasureSid, TreasureLv;
  std::int32_t StarOrder = 0, WeaponSid = 0, WeaponNum = 0, PetSid = 0, PetLv = 0;
  platform::Array<std::int32_t> PetWeapons;
  std::int64_t f_atk = 0, f_def = 0, t_atk = 0, t_def = 0, e_atk = 0, e_def = 0;
  std::int64_t tx_atk = 0, tx_def = 0, i_atk = 0, i_def = 0;
  std::int32_t ra = 0, dr = 0, ms = 0, rhp = 0, sb = 0, ld = 0, ii = 0, dd = 0;
  std::int32_t a_ra = 0, s_ra = 0, s_at = 0, cu = 0, ed = 0;
  // Where its models stand while idle, and how far the foremost is ahead.
  std::int32_t ModelCount = 0;
  float FightOffset = 0;
  platform::Array<TolvekCore::QNVector2d> ModelPos;

  void InitData(const SCFightRoleData& erlData);  // throws like BattleData::InitData

  std::int32_t MaxSoldierNum() const { return m_maxSoldierNum; }
  void setMaxSoldierNum(std::int32_t value) { m_maxSoldierNum = value; }
  std::int32_t SoldierNum() const;  // soldiers left at the current Hp
  EFightUnitType UnitType() const;
};
using FightRoleList = std::vector<platform::Shared<FightRoleData>>;

// A pet. Only scripts make these.
struct OrdnanceData : FightRoleData {
  // Slot to behaviour row, 0 for an unused slot; behaviour row to level.
  platform::Shared<NumberMap> ordnance_useSkillDic = platform::Make<NumberMap>();
  platform::Shared<NumberMap> ordnance_activeSkillDic = platform::Make<NumberMap>();
  std::int32_t attackID = 0;  // a behaviour row
};

// Lists of lists have one list for each wave.
struct BattleData : platform::PlainRecord {
  std::int32_t RandomSeed = 0;
  bool IsCanManual = false;
  FightRoleList AttackRoles;
  std::vector<FightRoleList> DefenseRoles;
  std::vector<platform::Shared<SpecialSkillData>> AttackSpecialSkills, DefenseSpecialSkills;
  SkillInfoList AtkCooperationSkills;
  std::vector<SkillInfoList> DefCooperationSkills;
  SkillInfoList AttackBuffList;
  std::vector<SkillInfoList> DefenseBuffList;
  std::int32_t FightType = 0, BattleId = 0, dataHash = 0;
  bool IsStoryBattle = false;
  std::vector<TolvekCore::QNVector2f> AttackBuffs, DefenseBuffs;
  std::int32_t attackHeadIcon = 1, defenseHeadIcon = 1;

  // For a new BattleData. A record that lacks a part changes nothing and throws std::invalid_argument:
  // "damaged battle record: fightEnemy[0].attackRoles1[2].attrInfo is missing".
  void InitData(const SCBattleData& erlData);
  // Throws like InitData when scripts left out a part or all waves. Called before a battle is built.
  void Validate() const;

  // Each entry of `idlePos` is a model's x and y. A unit that isn't there is ignored.
  using IdlePositions = platform::Array<platform::Array<float>>;
  void SetAtkRoleExtendData(std::int32_t posIndex, const IdlePositions& idlePos);
  void SetDefRoleExtendData(std::int32_t round, std::int32_t posIndex, const IdlePositions& idlePos);
};

}  // namespace BattleSystem
