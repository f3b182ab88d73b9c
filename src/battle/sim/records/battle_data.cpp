/*
 * Turns a received battle record into the data that a battle is built from. Each InitData first
 * searches its record for missing parts and throws with the path to the first one, before it
 * writes anything; the copying helpers rely on this and follow pointers without tests. Units and
 * skills become new objects, and values of a whole side are copied into each of its units.
 * Positions of models are added later by the two SetRoleExtendData methods. The end of the code
 * lists the fields and methods that are open to reflection and scripts.
 */
#include "battle/sim/records/battle_data.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "base/methods.h"
#include "battle/config/tables.h"
#include "battle/sim/records/input_records.h"
#include "core/log.h"
#include "core/math.h"

namespace BattleSystem {

using platform::Make, platform::Shared;

namespace {

// ---- finding holes: each returns the path from its record to the first missing part ----

using Hole = std::optional<std::string>;

Hole HoleIn(const SCSkillInfo&) { return {}; }
Hole HoleIn(const SkillInfo&) { return {}; }
// Declared ahead because the templates below call them for their parts, and a template's later
// lookup by argument type doesn't search an unnamed namespace.
Hole HoleIn(const SCFightRoleData& unit);
Hole HoleIn(const FightRole& side);
Hole HoleIn(const FightRoleData& unit);

// A null pointer is itself the hole: the result is set but adds nothing to the path, and the
// callers put the name or index in front.
template <class T>
Hole HoleIn(const Shared<T>& part) {
  return part ? HoleIn(*part) : "";
}
// Also takes lists of lists, such as the waves of defenders, and then gives one index for each
// level.
template <std::ranges::range List>
Hole HoleIn(const List& list) {
  int index = 0;
  for (const auto& slot : list) {
    if (const Hole hole = HoleIn(slot)) return "[" + std::to_string(index) + "]" + *hole;
    ++index;
  }
  return {};
}

Hole FirstHole() { return {}; }
// Goes through pairs of name and part in the given order and stops at the first hole. The path
// grows from the inside out: .attrInfo, [2].attrInfo, .attackRoles1[2].attrInfo.
template <class Part, class... More>
Hole FirstHole(const char* name, const Part& part, const More&... more) {
  if (const Hole hole = HoleIn(part)) return std::string(".") + name + *hole;
  return FirstHole(more...);
}

Hole HoleIn(const SCFightRoleData& unit) {
  // TakeNumbers needs the numbers of every unit, whereas a unit may lack its skills altogether.
  if (!unit.attrInfo) return ".attrInfo";
  if (unit.allSkillInfo) {
    if (Hole hole = FirstHole("allSkillInfo.skillInfo", unit.allSkillInfo->skillInfo)) return hole;
  }
  return FirstHole("extendEffects", unit.extendEffects);
}
Hole HoleIn(const FightRole& side) {
  // A list of units that is absent is refused, one that is merely empty is not.
  if (!side.attackRoles1) return ".attackRoles1";
  return FirstHole("attackRoles1", side.attackRoles1, "buffDatas", side.buffDatas, "collaborateEffects",
                   side.collaborateEffects);
}
// NormalAtk and ActiveSkill aren't looked at, since TakeSkill leaves them alone when the record
// has no such skill.
Hole HoleIn(const FightRoleData& unit) {
  return FirstHole("PassiveSkills", unit.PassiveSkills, "ExtendEffects", unit.ExtendEffects);
}

void Refuse(const Hole& hole) {
  // A path must begin with a dot, which is cut off here: .fightEnemy[0].attackRoles1 is reported
  // as fightEnemy[0].attackRoles1.
  if (hole) throw std::invalid_argument("damaged battle record: " + hole->substr(1) + " is missing");
}

// ---- copying ----

void AppendSkills(SkillInfoList& list, const Array<Shared<SCSkillInfo>>& skills) {
  list.reserve(list.size() + std::size_t(skills.size()));
  for (const auto& skill : skills) list.push_back(Make<SkillInfo>(skill->skillId, skill->level));
}

void TakeSkill(Shared<SkillInfo>& field, const Shared<SCSkillInfo>& skill) {
  // An id of 0 or less means no skill, and the field keeps what it had.
  if (skill && skill->skillId > 0) field = Make<SkillInfo>(skill->skillId, skill->level);
}

void TakeNumbers(FightRoleData& unit, const AttrInfo& numbers) {
  unit.Hp = numbers.hp, unit.MaxHp = numbers.max_hp, unit.Anger = numbers.rage;
  unit.Attack = numbers.atk, unit.Defence = numbers.def;
  unit.Hit = numbers.hit, unit.Dodge = numbers.eva, unit.Crit = numbers.cri, unit.Tenacity = numbers.r_cri;
// For fields with one name on both sides: f_atk gives unit.f_atk = numbers.f_atk. A new field of
// this sort needs its name in one of the two lists and among the FIELDS of FightRoleData.
#define SAME_NAME(name) unit.name = numbers.name;
  PX_EACH(SAME_NAME, f_atk, f_def, t_atk, t_def, e_atk, e_def, tx_atk, tx_def, i_atk, i_def)
  PX_EACH(SAME_NAME, ra, dr, ms, rhp, sb, ld, ii, dd, a_ra, s_ra, s_at, cu, ed)
#undef SAME_NAME
}

void AppendUnits(FightRoleList& list, const FightRole& side) {
  list.reserve(list.size() + std::size_t(side.attackRoles1.size()));
  for (const auto& record : side.attackRoles1) {
    // The reference is to the unit and not to its place in the list, so it holds even if the list
    // grows.
    FightRoleData& unit = *list.emplace_back(Make<FightRoleData>());
    unit.InitData(*record);
    unit.FightName = side.fightName;
    unit.Camp = side.roleCamp;
    unit.FightLv = side.fightLv;
    unit.FightPower = side.fightPower;
  }
}

// Gives the models' places to the first unit at this position, and does nothing if there is none.
// Each place needs at least two numbers, x and y.
template <class Ahead>
void SetModels(const FightRoleList& units, std::int32_t posIndex, const BattleData::IdlePositions& idlePos,
               Ahead isAhead) {
  const auto found = std::ranges::find(units, posIndex, [](const auto& unit) { return unit->PositionIndex; });
  if (found == units.end()) return;
  Array<TolvekCore::QNVector2d> places;
  places.Resize(idlePos.size());
  for (int i = 0; i < idlePos.size(); ++i) places[i] = {idlePos[i][0], idlePos[i][1]};

  FightRoleData& unit = **found;
  unit.ModelCount = idlePos.size();
  unit.ModelPos = places;
  // FightOffset becomes the y that is furthest ahead, by the caller's order. From 2, 5 and 3,
  // attackers get 5 and defenders 2. The first place replaces the old offset without comparison,
  // so a repeated call isn't bound by the earlier result; with no places the old offset stays.
  for (int i = 0; i < idlePos.size(); ++i)
    if (i == 0 || isAhead(idlePos[i][1], unit.FightOffset)) unit.FightOffset = idlePos[i][1];
}

}  // namespace

// Searches in order of insertion and adds an entry for an absent key. Use the reference at once,
// as a later addition may move the entries.
std::int32_t& NumberMap::At(std::int32_t key) {
  const auto found = std::ranges::find(Entries, key, &Entry::Key);
  return (found == Entries.end() ? Entries.emplace_back(Entry{key}) : *found).Value;
}

// Null for an absent key, and unlike At it adds nothing.
const std::int32_t* NumberMap::Find(std::int32_t key) const {
  const auto found = std::ranges::find(Entries, key, &Entry::Key);
  return found == Entries.end() ? nullptr : &found->Value;
}

void FightRoleData::InitData(const SCFightRoleData& erlData) {
  // Comes before the first assignment, so a damaged record leaves the unit unchanged.
  Refuse(HoleIn(erlData));
  Sid = erlData.sid;
  Uid = erlData.uid;
  Name = erlData.name;
  Level = erlData.Level;
  Stage = erlData.stage;
  SoldierType = erlData.armsType;
  if (const SkillInfos* skills = erlData.allSkillInfo.Get()) {
    TakeSkill(NormalAtk, skills->attackInfo);
    TakeSkill(ActiveSkill, skills->normalInfo);
    // Skills are appended, so a second call for the same unit would add to its list and not
    // replace it.
    AppendSkills(PassiveSkills, skills->skillInfo);
  }
  // Places count from 1 in the record and from 0 here. The wider type lets a 0 become -1, which
  // UnitType then reports as Unknown.
  PositionIndex = std::int32_t(std::int64_t(erlData.PositionIndex) - 1);
  if (BattleDefine::ShowBattleLog)
    TolvekCore::Log::Warning("初始化 消息  ", Name, "          ", PositionIndex);
  Power = erlData.power;
  TakeNumbers(*this, *erlData.attrInfo);
  AppendSkills(ExtendEffects, erlData.extendEffects);
}

std::int32_t FightRoleData::SoldierNum() const {
  if (MaxHp == 0) return 0;
  // Soldiers in proportion to health, rounded down: 250 of 1000 health with 10 soldiers is 2.5 and
  // gives 2, and 50 of 1000 gives 0 though the unit lives. Calculated in double, so the product
  // can't overflow an integer and the fraction survives until floor.
  return TolvekCore::QNMath::ToInteger<std::int32_t>(
      std::floor(double(Hp) * m_maxSoldierNum / double(MaxHp)));
}

EFightUnitType FightRoleData::UnitType() const {
  // 25 places, which are 1 to 25 in the record.
  return PositionIndex >= 0 && PositionIndex <= 24 ? EFightUnitType::Role : EFightUnitType::Unknown;
}

void BattleData::InitData(const SCBattleData& erlData) {
  // Checks both sides with all their units before anything is copied, so no half-filled battle
  // remains. Each unit is checked again in its own InitData, which can also be called alone.
  Refuse(FirstHole("fightRole", erlData.fightRole, "fightEnemy", erlData.fightEnemy));
  RandomSeed = erlData.randomSeed;
  // The record's number works the other way round: 0 gives true.
  IsCanManual = erlData.isCanManual == 0;
  FightType = erlData.fightType;
  BattleId = erlData.battleId;

  AppendUnits(AttackRoles, *erlData.fightRole);
  AppendSkills(AttackBuffList, erlData.fightRole->buffDatas);
  AppendSkills(AtkCooperationSkills, erlData.fightRole->collaborateEffects);
  // Each wave adds one entry to all three lists, even an empty one, so that one index finds its
  // units, buffs and cooperation skills.
  for (const auto& wave : erlData.fightEnemy) {
    AppendUnits(DefenseRoles.emplace_back(), *wave);
    AppendSkills(DefenseBuffList.emplace_back(), wave->buffDatas);
    AppendSkills(DefCooperationSkills.emplace_back(), wave->collaborateEffects);
  }
}

// For data that didn't come through InitData, as its fields can also be set from outside. There
// must be at least one wave; AttackRoles may be empty, but no unit or skill in the lists it checks
// may be null.
void BattleData::Validate() const {
  if (DefenseRoles.empty()) Refuse(".DefenseRoles[0]");
  Refuse(FirstHole("AttackRoles", AttackRoles, "DefenseRoles", DefenseRoles, "AtkCooperationSkills",
                   AtkCooperationSkills, "DefCooperationSkills", DefCooperationSkills));
}

void BattleData::SetAtkRoleExtendData(std::int32_t posIndex, const IdlePositions& idlePos) {
  // The attackers' front is at the greatest y, the defenders' at the least.
  SetModels(AttackRoles, posIndex, idlePos, std::greater());
}

void BattleData::SetDefRoleExtendData(std::int32_t round, std::int32_t posIndex,
                                      const IdlePositions& idlePos) {
  // A round after the last wave is ignored. The size is signed here, so the comparison doesn't
  // turn a negative round into a huge one.
  if (round < std::ssize(DefenseRoles))
    SetModels(DefenseRoles.at(std::size_t(round)), posIndex, idlePos, std::less());
}

DESCRIBE(SkillInfo, platform::PlainRecord) {
  FIELDS(SkillId, Level);
  CONSTRUCTORS(());
  METHODS(Clone);
}
DESCRIBE(SpecialSkillData, platform::PlainRecord) {
  FIELDS(BehaviorId, Id, Level);
  CONSTRUCTORS(());
}
DESCRIBE(NumberMap::Entry) { FIELDS(Key, Value); }
DESCRIBE(NumberMap, platform::PlainRecord) {
  using Number = std::int32_t;
  // Lets general code fill the map through untyped pointers; the key and value must be of the two
  // types named first. It is static because the type description keeps its address.
  static constexpr platform::MapForm kForm{
      &platform::TypeOf<Number>(), &platform::TypeOf<Number>(),
      [](void* map) { static_cast<NumberMap*>(map)->Entries.clear(); },
      [](void* map, const void* key) -> void* {
        // Adds the key if it is new and returns the place where the caller writes the value.
        return &static_cast<NumberMap*>(map)->At(*static_cast<const Number*>(key));
      }};
  d.type.map = &kForm;
  FIELDS(Entries);
  CONSTRUCTORS(());
  METHOD("Add", &NumberMap::Set);
  METHOD("Item", &NumberMap::Set);
  // Reading an absent key gives an empty value and no error, and leaves the map as it was.
  METHOD("Item", [](const NumberMap& self, std::int32_t key) {
    const std::int32_t* value = self.Find(key);
    return value ? platform::Any(*value) : platform::Any();
  });
}
DESCRIBE(FightRoleData, platform::PlainRecord) {
  FIELDS(FightName, FightLv, FightPower, Sid, Uid, Name, Level, PositionIndex, NormalAtk, ActiveSkill,
         PassiveSkills, ExtendEffects, Treasure, Camp, Stage, SoldierType, SoldierId, Power, Exp, Hp, MaxHp,
         m_maxSoldierNum, ArtifactLv, PassivePet, PassivePetSkill, Anger, Force, Brains, Govern, Attack,
         Defence, Hit, Dodge, Crit, Tenacity, SAttack, SDefence, DamageBonus, RemedyBonus, BearDamage,
         BearRemedy, DamageReduce, PhysicalAttackFactor, MagicAttackFactor, PhysicalAttackReduceFactor,
         MagicAttackReduceFactor, CardExp, OrdnanceDamage, OrdnanceDamageReduce, TreasureSid, TreasureLv,
         StarOrder, WeaponSid, WeaponNum, PetSid, PetLv, PetWeapons, f_atk, f_def, t_atk, t_def, e_atk, e_def,
         tx_atk, tx_def, i_atk, i_def, ra, dr, ms, rhp, sb, ld, ii, dd, a_ra, s_ra, s_at, cu, ed, ModelCount,
         FightOffset, ModelPos);
  CONSTRUCTORS(());
  METHOD("InitData", [](FightRoleData& self, Shared<SCFightRoleData> erlData) { self.InitData(*erlData); });
  PROPERTY(MaxSoldierNum, MaxSoldierNum, setMaxSoldierNum);
  // Has no setter, since the number follows from health.
  PROPERTY(SoldierNum, SoldierNum);
  PROPERTY(UnitType, UnitType);
}
DESCRIBE(OrdnanceData, FightRoleData) {
  FIELDS(ordnance_useSkillDic, ordnance_activeSkillDic, attackID);
  CONSTRUCTORS(());
}
DESCRIBE(BattleData, platform::PlainRecord) {
  FIELDS(RandomSeed, IsCanManual, AttackRoles, DefenseRoles, AttackSpecialSkills, DefenseSpecialSkills,
         AtkCooperationSkills, DefCooperationSkills, AttackBuffList, DefenseBuffList, FightType, BattleId,
         dataHash, IsStoryBattle, AttackBuffs, DefenseBuffs, attackHeadIcon, defenseHeadIcon);
  CONSTRUCTORS(());
  METHOD("InitData",
         [](BattleData& self, Shared<SCBattleData> erlData) { self.InitData(*erlData); });  // or a Lua table
  METHODS(SetAtkRoleExtendData, SetDefRoleExtendData);
}

}  // namespace BattleSystem
