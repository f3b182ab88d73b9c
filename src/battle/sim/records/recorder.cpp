/*
 * Turns the events of a battle into counts for each unit and totals for each side, and hands them
 * out as a BattleResult. AddRoleRecorder files a unit by side and kind and hooks the handlers,
 * which unpack the event's arguments and lead to Count, DeadRecord or a plain counter. Records are
 * looked up by the Sid of the unit's data, so the order of adding decides which one collects for a
 * row. Hit points aren't tracked but read from the units when GetResult runs. The editor's
 * recorders at the end work apart from this and log single casts.
 */
#include "battle/sim/records/recorder.h"

#include <algorithm>

#include "base/methods.h"
#include "battle/effects/heal_and_shield.h"
#include "battle/sim/skills/skill_shapes.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/text.h"

namespace BattleSystem {
namespace {

constexpr double kRecordScale = 10000;
constexpr std::int32_t kMostSoldiers = 9;

bool CountsAsHero(const BattleRole& role) { return role.Data && role.Data->ArmsType == EArmsType::Hero; }
bool CountsAsSoldier(const BattleRole& role) {
  return role.Data && role.Data->ArmsType >= EArmsType::Soldier_1 &&
         role.Data->ArmsType <= EArmsType::Soldier_5;
}

std::vector<BattleRoleResult> ResultsOf(const List<BattleRoleRecorder>& recorders) {
  std::vector<BattleRoleResult> results;
  for (const BattleRoleRecorder& recorder : recorders) results.push_back(recorder.GetResult());
  return results;
}

}  // namespace

BattleRoleResult BattleRoleRecorder::GetResult() const {
  // The copy slices off the role pointer, so the result stays valid without the unit. Amounts come
  // along as they are, while hit points are filled in here: 350 points become 3,500,000, and
  // PositionIndex 0 becomes pos 1.
  BattleRoleResult result = *this;
  result.hp = role->Get(ERoleProperty::Hp) * kRecordScale;
  result.real_max_hp = role->Data->RealMaxHp * kRecordScale;
  result.max_hp = role->Get(ERoleProperty::MaxHp) * kRecordScale;
  result.pos = role->Data->PositionIndex + 1;
  return result;
}

// Which members sum up one kind of amount.
struct BattleAllRecorder::Measure {
  std::int64_t BattleRoleResult::* ofUnit;
  std::int64_t BattleCampAllRecorder::* ofSide;
  std::int64_t BattleCampAllRecorder::* ofHeroes;
  std::int64_t BattleCampAllRecorder::* ofSoldiers;
};

BattleAllRecorder::BattleAllRecorder(ZRBattle& battle) {
  // Deaths are heard from the scene, once for all units; the other events are hooked on each unit
  // as it is added.
  battle.Scene->AddEvent(EBattleRoleEvent::RoleDead, {this, &BattleAllRecorder::OnRoleDead});
}

void BattleAllRecorder::AddRoleRecorder(BattleRole& role) {
  // A unit without a list gets no record but is still hooked below, because its events can also
  // name a unit that has one.
  if (List<BattleRoleRecorder>* recorders = RecordersOf(role)) {
    const BattleRoleData& data = *role.Data;
    recorders->push_back({{.sid = std::int32_t(data.Sid), .lv = data.LV, .stage = data.Stage}, &role});
  }
  role.AddEvent(EBattleRoleEvent::RoleDamagedRecord, {this, &BattleAllRecorder::OnRoleDamage});
  role.AddEvent(EBattleRoleEvent::RoleHealed, {this, &BattleAllRecorder::OnRoleHealed});
  role.AddEvent(EBattleRoleEvent::RoleSkillCast, {this, &BattleAllRecorder::OnRoleSkillCast});
  role.AddEvent(EActionEvent::Kill, {this, &BattleAllRecorder::OnRoleKill});
  role.AddEvent(EActionEvent::SkillBeKill, {this, &BattleAllRecorder::OnRoleSkillBeKill});
}

BattleResult BattleAllRecorder::GetResult() const {
  return {.atk_all_recorder = atk_all_recorder,
          .def_all_recorder = def_all_recorder,
          .atk_hero_recorder = ResultsOf(atk_hero_recorder),
          .atk_soldier_recorder = ResultsOf(atk_soldier_recorder),
          .def_hero_recorder = ResultsOf(def_hero_recorder),
          .def_soldier_recorder = ResultsOf(def_soldier_recorder),
          .winner = winner,
          .frames = frames,
          .maxFrames = maxFrames};
}

List<BattleRoleRecorder>* BattleAllRecorder::RecordersOf(const BattleRole& role) {
  const bool attacks = role.Camp == BattleDefine::MY_CAMP;
  if (CountsAsHero(role)) return attacks ? &atk_hero_recorder : &def_hero_recorder;
  if (CountsAsSoldier(role)) return attacks ? &atk_soldier_recorder : &def_soldier_recorder;
  return nullptr;
}

BattleRoleRecorder* BattleAllRecorder::FindRoleRecorderByBattleRole(const BattleRole& role) {
  List<BattleRoleRecorder>* recorders = RecordersOf(role);
  if (!recorders) return nullptr;
  // Stops at the first match: with two soldiers of Sid 7 in a list, both lead to the record of the
  // one added first. The pointer returned lasts only until the list grows.
  const auto found = std::ranges::find(*recorders, role.Data->Sid, &BattleRoleRecorder::sid);
  return found == recorders->end() ? nullptr : &*found;
}

void BattleAllRecorder::DeadRecord(const BattleRole& role) {
  if (CountsAsSoldier(role)) {  // soldiers of one row share amounts, but not deaths
    // Compares unit pointers, since a search by Sid would mark the row's first record each time.
    // The list can't be null, as the test above already found a soldier. Level 5 gives dead_num 5,
    // level 12 gives 9.
    for (BattleRoleRecorder& recorder : *RecordersOf(role)) {
      if (recorder.role != &role) continue;
      recorder.isdead = 1;
      recorder.dead_num = std::min(role.Data->LV, kMostSoldiers);
    }
  } else if (BattleRoleRecorder* recorder = FindRoleRecorderByBattleRole(role)) {
    // Assigned, not added, so a second death event for the same hero leaves both at 1.
    recorder->isdead = recorder->dead_num = 1;
  }
}

// Adds one amount in three places, which keeps a side's total equal to its hero and soldier parts.
// If a soldier of MY_CAMP deals 500, the row's record, total_damage and total_soldier_damage each
// grow by 500. A unit without a record changes nothing, not even the side's total.
void BattleAllRecorder::Count(const BattleRole& role, const Measure& measure, std::int64_t amount) {
  BattleRoleRecorder* recorder = FindRoleRecorderByBattleRole(role);
  if (!recorder) return;
  BattleCampAllRecorder& side = role.Camp == BattleDefine::MY_CAMP ? atk_all_recorder : def_all_recorder;
  const auto ofKind = CountsAsHero(role) ? measure.ofHeroes : measure.ofSoldiers;
  for (std::int64_t* sum : {&(recorder->*measure.ofUnit), &(side.*measure.ofSide), &(side.*ofKind)})
    *sum = std::int64_t(std::uint64_t(*sum) + std::uint64_t(amount));  // boundless damage wraps around
}

void BattleAllRecorder::DamageRecord(const BattleRole& role, std::int64_t amount) {
  using Side = BattleCampAllRecorder;
  Count(
      role,
      {&BattleRoleResult::damage, &Side::total_damage, &Side::total_hero_damage, &Side::total_soldier_damage},
      amount);
}

void BattleAllRecorder::CureRecord(const BattleRole& role, std::int64_t amount) {
  using Side = BattleCampAllRecorder;
  Count(role,
        {&BattleRoleResult::curevalue, &Side::total_curevalue, &Side::total_hero_curevalue,
         &Side::total_soldier_curevalue},
        amount);
}

void BattleAllRecorder::HitDamageRecord(const BattleRole& role, std::int64_t amount) {
  using Side = BattleCampAllRecorder;
  Count(role,
        {&BattleRoleResult::hit_damage, &Side::total_hit_damage, &Side::total_hero_hit_damage,
         &Side::total_soldier_hit_damage},
        amount);
}

void BattleAllRecorder::OnRoleDead(EventArgs args) {
  if (const auto* hero = ObjectAs<BattleHero>(args[0])) DeadRecord(*hero);
}

void BattleAllRecorder::OnRoleDamage(EventArgs args) {
  // One event feeds two records: the arguments are the target, the effect and the amount. The
  // target's hit_damage counts even when the effect has no caster, and the caster's damage even
  // when the target has no record.
  const auto damage = args[2].Get<std::int64_t>();
  if (const auto* target = ObjectAs<BattleRole>(args[0])) HitDamageRecord(*target, damage);
  if (const auto* effect = ObjectAs<Effect>(args[1]); effect && effect->Caster)
    DamageRecord(*effect->Caster, damage);
}

// Life steal and the rest of a shield raise this event too, and don't count.
void BattleAllRecorder::OnRoleHealed(EventArgs args) {
  const auto* heal = ObjectAs<HealEffect>(args[1]);
  // The healing is credited to the caster of the effect, not to the healed unit in args[0].
  if (heal && heal->Caster) CureRecord(*heal->Caster, args[2].Get<std::int64_t>());
}

void BattleAllRecorder::OnRoleSkillCast(EventArgs args) {
  if (args.size() < 2) return;
  if (BattleRoleRecorder* caster = RecorderOf(args[0])) ++caster->release_skill;
}

void BattleAllRecorder::OnRoleKill(EventArgs args) {
  if (args.size() < 3) return;
  const auto* killed = ObjectAs<BattleRole>(args[0]);
  BattleRoleRecorder* killer = RecorderOf(args[1]);
  if (!killed || !killer) return;
  // Each test gives 0 or 1, so a killed unit that is neither kind raises neither count.
  killer->hero_kill += CountsAsHero(*killed);
  killer->soldier_kill += CountsAsSoldier(*killed);
}

void BattleAllRecorder::OnRoleSkillBeKill(EventArgs args) {
  if (args.size() < 3) return;
  if (BattleRoleRecorder* killer = RecorderOf(args[1])) ++killer->skill_kill;
}

BattleRoleRecorder* BattleAllRecorder::RecorderOf(const platform::Any& unit) {
  const auto* role = ObjectAs<BattleRole>(unit);
  return role ? FindRoleRecorderByBattleRole(*role) : nullptr;
}

void EditorBattleRecorder::AddRoleRecorder(BattleRole& role) {
  if (!CountsAsHero(role)) return;
  // New puts the recorder in the battle's region, as a BattleObject requires; the plain pointers
  // to it stay good as long as that memory does.
  auto* recorder = role.Battle->New<EditorRoleRecorder>(role);
  RoleRecorders.push_back(recorder);
  role.AddEvent(EActionEvent::SkillChooseTarget, {recorder, &EditorRoleRecorder::OnSkillCast});
}

void EditorRoleRecorder::OnSkillCast(EventArgs args) {
  const auto* skill = ObjectAs<EffectSkill>(args[0]);
  // Casts of these two kinds, and below those without targets, leave no record.
  if (!skill || ObjectAs<AggroSkill>(args[0]) || ObjectAs<TargetLockSkill>(args[0])) return;
  const auto* list = ObjectAs<TargetList>(args[2]);
  if (!list || list->Targets.empty()) return;
  const Roles& targets = list->Targets;
  // A soldier is a BattleHero by class whose ArmsType isn't Hero; any other target goes into
  // HitNum. With five targets of which two are soldiers, HitNum is 3 and HitSoldierNum 2.
  const int soldiers = int(std::ranges::count_if(
      targets, [](const BattleRole* target) { return target->Is<BattleHero>() && !CountsAsHero(*target); }));
  const std::string type = TolvekCore::Replace(ClassMadeOf(*skill->Config), "::", ".");
  SkillCastRecord(type, Role->Battle->Frame, skill->Config->id, int(targets.size()) - soldiers, soldiers);
}

void EditorRoleRecorder::SkillCastRecord(std::string_view type, int frame, std::int64_t skillID, int hitNum,
                                         int hitSoldierNum) {
  SkillCasterRecords.push_back({std::string(type), frame, skillID, hitNum, hitSoldierNum});
}

DESCRIBE(BattleCampAllRecorder) {
  FIELDS(total_damage, total_hero_damage, total_soldier_damage, total_curevalue, total_hero_curevalue,
         total_soldier_curevalue, total_hit_damage, total_hero_hit_damage, total_soldier_hit_damage);
}
DESCRIBE(BattleRoleResult) {
  FIELDS(sid, lv, damage, curevalue, hit_damage, isdead, dead_num, stage, hp, real_max_hp, max_hp, pos,
         release_skill, skill_kill, hero_kill, soldier_kill);
}
DESCRIBE(BattleResult) {
  FIELDS(atk_all_recorder, def_all_recorder, atk_hero_recorder, atk_soldier_recorder, def_hero_recorder,
         def_soldier_recorder, winner, frames, maxFrames);
}
// The lists and side totals aren't described here; they are handed out as part of GetResult's
// copy.
DESCRIBE(BattleAllRecorder, BattleObject) {
  READ_ONLY_LOCALS(winner, frames, maxFrames);
  METHODS(GetResult);
}
DESCRIBE(EditorSkillRecorder) { FIELDS(Type, Frame, SkillId, HitNum, HitSoldierNum); }
DESCRIBE(EditorRoleRecorder, BattleObject) { READ_ONLY_LOCALS(Role, SkillCasterRecords); }
DESCRIBE(EditorBattleRecorder, BattleObject) { READ_ONLY_LOCALS(RoleRecorders); }

}  // namespace BattleSystem
