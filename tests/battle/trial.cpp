/*
 * Sets up a small battle in which one config row is tried, and offers the ways to use that row.
 * The rows from With feed the Arena base, then Enlist places the four units while the first
 * reference member is bound, so the other three can be looked up after it. Try builds a new Trial
 * for each case, so no case sees units or marks left by the one before.
 */
#include "battle/trial.h"

#include "battle/sim/minds/behaviors.h"
#include "battle/sim/zr_battle.h"

using namespace BattleSystem;

// The row on trial is put together as text: table "Heal" with the column "FixedHeal": 5 becomes
// {"id": 7, "Duration": 0, "FixedHeal": 5}. Skills and bullets get no Duration, and a Duration
// among the columns suppresses the default, so the key is not written twice.
Arena::Rows Trial::With(const std::string& table, const std::string& columns, Rows more) {
  const bool isEffect = !table.ends_with("Skill") && !table.ends_with("Bullet");
  const std::string lasting =
      isEffect && columns.find("\"Duration\"") == columns.npos ? R"(, "Duration": 0)" : "";
  Rows rows = {
      {table + "Config", R"({"id": 7)" + lasting + (columns.empty() ? "" : ", ") + columns + "}"},
      {"DamageEffectConfig", R"({"id": 2, "ExFactor": 1, "AttackType": "StrengthSkill"})"},
      {"DamageEffectConfig", R"({"id": 3, "ExFactor": 1, "AttackType": "Passive"})"},
      {"HealEffectConfig", R"({"id": 4, "FixedHeal": 50})"},
      {"ShieldEffectConfig", R"({"id": 5, "FixedShield": 50})"},
      {"BuffEffectConfig",
       R"({"id": 6, "Duration": 4, "EffectStatus": ["Stun"], "EffectTypes": ["Debuff"]})"},
      {"DelayEffectConfig", R"({"id": 8, "Duration": 0})"},
      {"DelayEffectConfig", R"({"id": 9, "Duration": 0})"},
      {"CircleSkillConfig", R"({"id": 8, "MaxHitCount": 9, "Effects": [8]})"},  // marks all enemies
      {"TargetLockSkillConfig", R"({"id": 9, "Effects": [9]})"},
      {"BattleBehaviorConfig",
       R"({"id": 3, "Duration": 1, "Cd": 0, "times": [], "battleSkills": [], "EffectTimes": [0], "BehaviorEffect": [1]})"}};
  rows.insert(rows.end(), more.begin(), more.end());
  return rows;
}

// Has to run before a2, d and d2 are bound, since it creates them. The listeners that write marks
// are added later still, so nothing from these 40 frames shows up in marks.
BattleRole& Trial::Enlist() {
  for (const int place : {0, 1}) {
    Attacker(kPost, place);
    Defender(kPost, place);
  }
  Step(40);  // all have chosen a target, and stand still from here on
  for (BattleRole* unit : battle->Scene->AllChiefs) {
    unit->SetAIEnable(false);
    unit->Direction = {unit->Camp ? -1. : 1., 0};
  }
  return A();
}

// isAttack is set before the start, so that whatever reacts to the start already sees it.
void Trial::Cast(Role& unit, int behavior, bool isAttack) {
  auto* skill = battle->BattleCreater.CreateBattleBehavior(EBattleBehaviorType::HeroSkill,
                                                           &Row<BattleBehaviorConfig>(behavior), {});
  skill->As<SkillBehavior>()->isAttack = isAttack;
  unit.DoStartBehavior(*skill);
  Step();
}

// Steps no frame of its own, unlike Cast; a check that waits for later results has to step itself.
void Trial::Fire(Role& unit, int skill) { MakeSkill(skill).OnEvent(unit, battle->New<ProcessData>()); }

void Try(std::initializer_list<TrialCase> cases) {
  for (const TrialCase& one : cases) {
    SCOPED_TRACE(std::string(one.table) + " " + one.columns);
    Trial trial(one.table, one.columns, one.more);
    one.check(trial);
  }
}
