// A row for each kind of effect: what it must do to two or three units.
#include "base/error_of.h"
#include "battle/effects/control.h"
#include "battle/effects/damage_reactions.h"
#include "battle/effects/life.h"
#include "battle/effects/sharing.h"
#include "battle/effects/statuses.h"
#include "battle/heard.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/skills/bullet.h"
#include "battle/sim/story.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/zr_battle.h"
#include "battle/trial.h"
#include "support/caught_game_log.h"

using namespace BattleSystem;

namespace {

using T = Trial;
using enum ERoleStatus;

#define MARKS(text) EXPECT_EQ(t.Take(), text)

const Arena::Rows::value_type kBelowHalf = {
    "BattleComparerConfig",
    R"({"id": 1, "ComparerProperty1": "Hp", "Comparer": "LessThan", "ComparerValue": 500})"};
const Arena::Rows::value_type kAlways = {"BattleComparerConfig", R"({"id": 2, "ComparerValue": 0})"};
const Arena::Rows::value_type kComrades = {
    "TargetsSelectionConfig",
    R"({"id": 1, "MaxCount": 2, "AttackRange": 0, "RelationType": "AlliesExceptSelf"})"};

int DrawsOf(T& t, auto action) {
  TolvekCore::QNRandom before = t.battle->Random;
  action();
  int draws = 0;
  for (; before.getSeed() != t.battle->Random.getSeed() && draws < 99; ++draws) before.randomInt();
  return draws;
}

// Marks the damage that passive copies of a hit bring to each unit: "d2=31 ".
void WriteShares(T& t) {
  for (BattleRole* unit : {&t.a, &t.a2, &t.d, &t.d2}) {
    unit->AddEvent(EAvatarEvent::EffectBeAdd, [&t, unit](EventArgs args) {
      if (const auto* hit = args[1].As<DamageEffect>(); hit && hit->IsPassive())
        t.marks += t.NameOf(unit) + "=" + std::to_string(int(hit->PassiveDamgeResult)) + " ";
    });
  }
}

// clang-format off

TEST(EffectKinds, PassiveTriggers) {
  Try({
    {"PassiveAttackEffect", R"("ConditionType": "Hurt", "MaxHitCount": 2, "BeHurtEffects": [8], "AttackerEffects": [9])", [](T& t) {
      const Effect& passive = t.Put(t.a, t.a2);
      t.Hit(t.d, t.a, T::kPassiveHit); MARKS("");
      t.Hit(t.d, t.a); MARKS("8:d<a 9:a<a ");
      t.Hit(t.d2, t.a); MARKS("8:d2<a 9:a<a ");
      EXPECT_TRUE(passive.m_isEnd);
      t.Hit(t.d, t.a); MARKS("");
    }},
    {"PassiveAttackEffect", R"("ConditionType": "AtkBeDodge", "BeHurtEffects": [8], "AttackerEffects": [9])", [](T& t) {
      t.Put(t.a, t.a);
      t.a.Raise(EActionEvent::AtkBeDodge, &t.d); MARKS("8:d<a 9:a<a ");
    }},
    {"PassiveBeHurtEffect", R"("ConditionType": "BeHit", "TriggerCounter": 2, "ResponseTimer": 1, "AttackerEffects": [9])", [](T& t) {
      t.Put(t.d, t.d);
      t.Hit(t.d, t.a); t.Step(40); t.Hit(t.d, t.a); MARKS("");
      t.Hit(t.d, t.a, T::kSkillHit); MARKS("");
      t.Hit(t.d, t.a2); MARKS("9:a2<d ");
    }},
    {"PassiveCastSkillEffect", R"("ConditionType": "MyCampExceptSelfCastSkill", "SelectSid": 1, "CastSkillRoleEffects": [8], "SelfEffects": [9])", [](T& t) {
      t.Put(t.a, t.a);
      t.Cast(t.a); t.Cast(t.d); t.Cast(t.a2, 3, true); MARKS("");
      t.Cast(t.a2); MARKS("8:a2<a 9:a<a ");
      t.a2.Data->Sid = 2;
      t.Cast(t.a2); MARKS("");
    }},
    {"PassiveDeadEffect", R"("ConditionType": "SelfArggoDead", "DeadRoleEffects": [8], "SelfEffects": [9])", [](T& t) {
      t.Put(t.a, t.a);
      t.Kill(t.a2); MARKS("");
      t.Kill(t.d); MARKS("9:a<a ");  // the dead get no effect 8
    }},
    {"PassiveDeadEffect", R"("ConditionType": "EnemySoldierDead", "SelfEffects": [9])", [](T& t) {
      t.Put(t.a, t.a);
      t.Kill(t.d); MARKS("");
      t.d2.Data->ArmsType = EArmsType::Soldier_1; t.Kill(t.d2); MARKS("9:a<a ");
    }},
    {"PassiveSelfDeadEffect", R"("SelfEffects": [8])", [](T& t) {
      t.Put(t.a, t.a2);
      t.Kill(t.d); t.Step(40); t.Kill(t.a); t.Step(28); MARKS("");
      t.Step(); MARKS("8:a<a ");
      EXPECT_TRUE(t.a.GetEffectById(8));
    }},
    {"PassiveSkillTriggerEffect", R"("ConditionType": "Heal", "TriggerEffects": [9])", [](T& t) {
      t.Put(t.a, t.a);
      t.Fire(t.a, 8); MARKS("8:d<a 8:d2<a ");
      t.Fire(t.a, 20); MARKS("9:a<a 9:a2<a ");
    }, {{"CircleSkillConfig", R"({"id": 20, "MaxHitCount": 9, "RelationType": "Allies", "Effects": [4]})"}}},
    {"PassiveSkillTriggerEffect", R"("ConditionType": "Shield", "IsCaster": false, "MaxHitCount": 1, "TriggerEffects": [9])", [](T& t) {
      t.Put(t.a, t.a);
      for (const int id : {T::kShield, T::kHeal, T::kShield}) t.Put(t.a, t.a2, id);
      MARKS("9:a<a 9:a<a ");
    }},
    {"PassiveBehaviorSelectedEffect", R"("ConditionCampType": "SelectedEnemy", "ConditionBehaviorType": "All", "DefenderEffects": [9])", [](T& t) {
      t.Put(t.a, t.a);
      t.Hit(t.a, t.d); MARKS("");
      t.Fire(t.a, 1); MARKS("");  // an aggro skill chooses nobody
      t.Step(); MARKS("9:d<a ");  // but its hit counts
      t.Fire(t.a, 8); MARKS("8:d<a 8:d2<a 9:d<a 9:d2<a ");
    }},
    {"PassiveSpurtEffect", R"("AttackTypes": ["Attack"], "VampireValue": 0.3, "isNotAggro": true)", [](T& t) {
      t.Put(t.a, t.a); WriteShares(t);
      t.Hit(t.d, t.a, T::kSkillHit); MARKS("");
      t.Hit(t.d, t.a); MARKS("d2=31 ");
      t.Step();
      EXPECT_EQ(T::Hp(t.d2), 899);  // a whole hit, not 31
    }},
  });
}

TEST(EffectKinds, SceneEvents) {
  Try({
    {"SceneEventEffect", R"("ConditionType": "Hurt", "WorkingEffects": [20], "CasterWorkingEffects": [9], "AggroWorkingEffects": [9], "SelfEffects": [9])", [](T& t) {
      t.Put(t.a, t.a2);
      t.Hit(t.d, t.a); MARKS("9:a2<a2 9:d2<d2 9:a<a 8:d<d ");
      t.Hit(t.d, t.a, T::kPassiveHit); MARKS("");
    }, {{"ConditionActiveEffectConfig", R"({"id": 20, "Conditions": [3], "WorkingEffects": [8]})"},
        {"BattleComparerConfig", R"({"id": 3, "ComparerProperty1": "SceneEventParam", "ComparerValue": 101})"}}},
    {"SceneEventEffect", R"("ConditionType": "DuelWin", "MaxHitCount": 1, "WorkingEffects": [8])", [](T& t) {
      t.Put(t.a, t.a);
      EXPECT_EQ(DrawsOf(t, [&] { for (int i = 0; i < 2; ++i) t.a.Raise(EActionEvent::DuelWin, &t.a); }), 1);
      MARKS("8:a<a ");
    }},
    {"SceneEventEffect", R"("ConditionType": "BattleStart", "Probability": 0, "SelfEffects": [8])", [](T& t) {
      const Effect& effect = t.Put(t.a, t.a);
      EXPECT_EQ(DrawsOf(t, [&] { for (int i = 0; i < 2; ++i) t.a.Scene->Raise(EBattleEvent::BattleDelayStart); }), 0);
      MARKS("8:a<a ");
      EXPECT_EQ(t.StepUntil([&] { return effect.m_isEnd; }), 71);
    }},
    {"SceneEventEffect", R"("ConditionType": "CastSkillEnemyTeam", "WorkingEffects": [8])", [](T& t) {
      t.Put(t.a, t.a); t.Cast(t.a2); t.Cast(t.d, 3, true); MARKS("8:d<d ");
    }},
    {"SceneEventEffect", R"("ConditionType": "SkillChooseEnemyTeam", "SelfEffects": [9])", [](T& t) {
      t.Put(t.a, t.a); t.Hit(t.d, t.a); MARKS("");
      ProcessData cast{.SkillChooseRoleList = t.battle->New<Roles>()};
      for (const int id : {8, 4, 5, 4}) t.d.SpawnEffect(&t.Row<BattleEffectConfig>(id), {}, t.a, &cast);
      MARKS("8:d<a 9:a<a 9:a<a ");  // only effects with the id of the first that is no DelayEffect count
    }},
    {"SceneEventListen", R"("Args": ["gate"])", [](T& t) {
      t.battle->StoryManager->IsServerOpen = true;
      t.a.Scene->AddEvent(EBattleEvent::StartStoryBattle, [&](EventArgs args) { t.marks += args[0].ToString(); });
      EXPECT_TRUE(t.Put(t.a, t.a).m_isEnd); MARKS("gate");
    }},
  });
}

#define BRANCHES R"(, "WorkingEffects": [8], "LoseEffects": [9])"

TEST(EffectKinds, Checks) {
  Try({
    {"ConditionActiveEffect", R"("Conditions": [1, 2], "IsCombine": true)" BRANCHES, [](T& t) {
      T::SetHp(t.d, 499);
      EXPECT_TRUE(t.Put(t.d, t.a).m_isEnd); t.Put(t.d2, t.a); MARKS("8:d<a 9:d2<a ");
    }, {kBelowHalf, kAlways}},
    {"ConditionActiveEffect", R"("Conditions": [1, 2])" BRANCHES, [](T& t) { t.Put(t.d, t.a); MARKS("8:d<a "); }, {kBelowHalf, kAlways}},
    {"ConditionActiveEffect", R"("Conditions": [1])" BRANCHES, [](T& t) {
      t.Give(t.d, 7, t.a, 1); t.Put(t.d2, t.a, 7, 2); MARKS("8:d<a 8:d2<a ");  // both compare at the later effect's level
      t.Put(t.d, t.a); MARKS("9:d<a ");
    }, {{"BattleComparerConfig", R"({"id": 1, "ComparerValue": "@level:1"})"}, {"ConfigLevelVar", R"({"id": 1, "firstItem": -1, "tolerance": 1})"}}},
    {"CheckProbabilityEffect", R"("Probability": 0.3)" BRANCHES, [](T& t) {
      for (int i = 0; i < 20; ++i) {
        const bool passes = TolvekCore::QNRandom(t.battle->Random).randomValue(0, 100) <= 30;
        t.Put(t.d, t.a); MARKS(passes ? "8:d<a " : "9:d<a ");
      }
    }},
    {"CheckPropertyEffect", R"("Properties": ["Attack", "Hp"])" BRANCHES, [](T& t) {
      T::SetHp(t.d, 999); t.Put(t.d, t.a); t.Put(t.d2, t.a); MARKS("8:d<a 9:d2<a ");
    }},
    {"CheckStatusEffect", R"("WorkingStatuses": ["Stun", "Slow"])" BRANCHES, [](T& t) {
      t.Put(t.d, t.a, T::kStun); t.Put(t.d, t.a); t.Put(t.d2, t.a); MARKS("8:d<a 9:d2<a ");
    }},
    {"CheckLevelEffect", R"("Level": 3, "Comparer": "MoreThan")" BRANCHES, [](T& t) {
      t.Put(t.d, t.a, 7, 4); t.Put(t.d, t.a, 7, 3); MARKS("8:d<a 9:d<a ");
    }},
    {"CheckCareerTypeEffect", R"("CareerType": "Agility")" BRANCHES, [](T& t) {
      t.d.RoleConfig = &t.Row<BattleRoleConfig>(9);
      t.Put(t.d, t.a); t.Put(t.d2, t.a); MARKS("8:d<a 9:d2<a ");
    }, {{"BattleRoleConfig", R"({"id": 9, "CareerType": "Agility"})"}}},
    {"CheckTypeEffect", R"("WorkingTypes": ["Debuff"])" BRANCHES, [](T& t) {
      t.Put(t.a, t.a2); t.Put(t.d, t.a, T::kStun); t.Hit(t.d2, t.a); t.Hit(t.a, t.d); MARKS("8:d<a2 9:d2<a2 ");
    }},
    {"CheckTypeEffect", R"("IsForSelf": true, "WorkingEffects": [8, 9])", [](T& t) {  // triggers itself again
      CaughtGameLog log;
      t.Put(t.a, t.a); t.Hit(t.a, t.d);
      EXPECT_NE(log.text.find("feed themselves"), std::string::npos);
    }},
    {"ConditionSwitchEffect", R"("Conditions": [1])" BRANCHES, [](T& t) {
      const Effect& effect = t.Put(t.d, t.d); t.Step(5); MARKS("9:d<d ");
      t.d.EffectManager.SetPassiveEffectEnable(false); T::SetHp(t.d, 1); t.Step(5); MARKS("");
      t.d.EffectManager.SetPassiveEffectEnable(true); t.Step(5); MARKS("8:d<d ");
      EXPECT_TRUE(effect.m_isEnd && t.d.GetEffectById(8) && !t.d.GetEffectById(9));
    }, {kBelowHalf}},
    {"StatusSwitchEffect", R"("Status": ["Stun", "Slow"], "IsCover": false, "PassedEffects": [8], "FailedEffects": [9])", [](T& t) {
      t.Put(t.d, t.a); t.Put(t.d, t.a, T::kStun); t.Step(130); MARKS("9:d<a 8:d<a 9:d<a ");
      EXPECT_TRUE(t.d.GetEffectById(8));
    }},
  });
}

TEST(EffectKinds, DamageReactions) {
  Try({
    {"ConditionDamageEffect", R"("Conditions": [1], "DamageFactor": 1)", [](T& t) {
      t.Put(t.a, t.a); T::SetHp(t.d, 499);
      EXPECT_EQ(t.Hit(t.d, t.a), 202); EXPECT_EQ(t.Hit(t.d2, t.a), 101); EXPECT_EQ(t.Hit(t.d, t.a2), 101);
    }, {kBelowHalf}},
    {"CheckStatusDamageEffect", R"("CheckStatus": ["Stun"], "IsForSelf": true, "DamageFactor": 1)", [](T& t) {
      t.Put(t.d, t.a); EXPECT_EQ(t.Hit(t.d, t.a), 101);
      t.Put(t.d, t.a, T::kStun); EXPECT_EQ(t.Hit(t.d, t.a2), 202);
    }},
    {"IgnoreDefenceEffect", R"("AttackType": ["Attack"], "IgnoreRate": 0.3, "isPassive": true)", [](T& t) {
      t.Put(t.a, t.a);
      EXPECT_EQ(t.Put<DamageEffect>(t.d, t.a, 1).IgnoreRate, 0.3);
      EXPECT_EQ(t.Put<DamageEffect>(t.d, t.a, T::kSkillHit).IgnoreRate, 0);
      t.a.EffectManager.SetPassiveEffectEnable(false);
      EXPECT_EQ(t.Put<DamageEffect>(t.d, t.a, 1).IgnoreRate, 0);
    }},
    {"AttackInmunityEffect", R"("AttackType": ["Attack"], "IsForSelf": true, "InmunityTime": 2)", [](T& t) {
      const Effect& effect = t.Put(t.d, t.d);
      for (const int id : {1, 2, 1, 1}) t.marks += std::to_string(int(t.Hit(t.d, t.a, id))) + " ";
      MARKS("0 101 0 101 "); EXPECT_TRUE(effect.m_isEnd);
    }},
    {"ThornsEffect", R"("ThornValue": 0.25, "AttackTypes": ["Attack"])", [](T& t) {
      const int plain = DrawsOf(t, [&] { t.Hit(t.d, t.a, T::kSkillHit); });
      t.Put(t.d, t.d); EXPECT_TRUE(t.d.StatusCheck(Thorn));
      EXPECT_EQ(DrawsOf(t, [&] { t.Hit(t.d, t.a, T::kSkillHit); }), plain + 1);
      t.Hit(t.d, t.a); t.Step(); EXPECT_EQ(T::Hp(t.a), 974);
    }},
    {"ThornsEffect", R"("ConditionType": "RoleBuffed", "RelationType": "AllEnemy", "DispelEffectTypes": ["Debuff"])", [](T& t) {
      t.Put(t.d, t.d); t.Put(t.a, t.a); t.Put(t.d, t.a, T::kStun); t.Step(3);
      EXPECT_TRUE(t.a.StatusCheck(Stun) && t.a2.StatusCheck(Stun) && !t.d2.StatusCheck(Stun));
    }},
    {"TearEffect", R"("conditionType": "BeHit", "VampireValue": 0.5)", [](T& t) {
      t.Put(t.d, t.a2); T::SetHp(t.a, 900);
      t.Hit(t.d, t.a); EXPECT_EQ(T::Hp(t.a), 951);
      t.a.AddStatusMask(Bits(Injured)); t.Hit(t.d, t.a); EXPECT_EQ(T::Hp(t.a), 951);
    }},
  });
}

TEST(EffectKinds, ThornsForAllEnemiesSpareTheirPet) {
  Arena arena({{"ThornsEffectConfig", R"({"id": 7, "Duration": 0, "ThornValue": 1, "RelationType": "AllEnemy", "AttackTypes": ["Attack"]})"}});
  arena.Attacker();
  arena.Pet(0, 1);
  arena.Attacker(Arena::kPost, 2);
  arena.Start();
  arena.Give(arena.D(), 7, arena.D()); arena.Step();
  arena.Give(arena.D(), 1, arena.A()); arena.Step(2);
  std::string hurt;
  for (int i = 0; i < 3; ++i) hurt += std::to_string(int(T::Hp(arena.A(i)))) + " ";
  EXPECT_EQ(hurt, "899 1000 899 ");
}

TEST(EffectKinds, Statuses) {
  Try({
    {"FixSpeedBuff", R"("Duration": 1, "attackSpeed": -0.5, "MaxLayers": 3)", [](T& t) {
      t.Put(t.a, t.a); EXPECT_EQ(t.a.currentAttack_SPEED, 0.5f); t.Step(20);
      t.Put(t.a, t.a); t.Step(20); EXPECT_EQ(t.a.currentAttack_SPEED, 0.2f); EXPECT_EQ(t.a.currentSkill_SPEED, 1);
      t.Step(20); EXPECT_EQ(t.a.currentAttack_SPEED, 1);
    }},
    {"InmunityEffect", R"("InmunityStatus": ["Stun", "Slow"], "isPassive": true)", [](T& t) {
      t.Put(t.d, t.d);
      t.d.AddEvent(EBattleRoleEvent::RoleInmunity, [&](EventArgs) { t.marks += "told "; });
      t.Put(t.d, t.a, T::kStun); t.Put(t.d, t.a, 20); MARKS("told "); EXPECT_EQ(t.d.StatusMask(), 0u);
      t.d.EffectManager.SetPassiveEffectEnable(false);
      t.Put(t.d, t.a, T::kStun); EXPECT_TRUE(t.d.StatusCheck(Stun));
    }, {{"BuffEffectConfig", R"({"id": 20, "EffectStatus": ["Stun", "Slow"]})"}}},
    {"InvincibleEffect", R"("Duration": 1)", [](T& t) {
      t.Put(t.d, t.d); t.Put(t.d, t.d); t.Fire(t.a, 8); MARKS("8:d2<a ");
      t.Step(31); t.Fire(t.a, 8); MARKS("8:d<a 8:d2<a ");
    }},
    {"RoleDisappearEffect", R"("Duration": 1)", [](T& t) {
      t.d.SetAIEnable(true); t.Put(t.d, t.d); EXPECT_FALSE(t.d.Mask || t.d.AiEnable || t.d.Aggro->Enable);
      t.Step(31); EXPECT_TRUE(t.d.Mask && t.d.AiEnable && t.d.Aggro->Enable);
    }},
    {"PetrifyEffect", R"("Duration": 1, "EffectStatus": ["Slow"])", [](T& t) {
      t.d.SetAIEnable(true); t.Put(t.d, t.a); EXPECT_EQ(t.d.StatusMask(), Bits(Petrify)); EXPECT_FALSE(t.d.AiEnable);
      t.Step(31); EXPECT_TRUE(t.d.AiEnable);
    }},
    {"StiffEffect", R"("Duration": 0.4)", [](T& t) {
      t.Step(31); t.Put(t.d, t.a);
      EXPECT_TRUE(t.d.CurrentBehavior->Is<StiffBehavior>()); EXPECT_EQ(t.d.CurrentBehavior->Duration, 1);
    }},
    {"TauntEffect", R"("Duration": 1)", [](T& t) {
      t.Put(t.d, t.a2); t.Step(9); EXPECT_EQ(t.d.Aggro->Target(), &t.a2);
      t.Step(31); EXPECT_EQ(t.d.Aggro->Target(), &t.a);
    }},
    {"LockTargetEffect", R"("Duration": 1)", [](T& t) {
      t.Put(t.d2, t.a); EXPECT_EQ(t.a.Aggro->LockTarget, &t.d2);
      t.Step(31); t.Put(t.d, t.a); t.Kill(t.d2);
      EXPECT_EQ(t.a.Aggro->LockTarget, nullptr);  // also ends the later lock on d
    }},
    {"StacksEffect", R"("StackEndTime": 1, "MaxStacks": 3, "ContinueEffects": [8], "EndEffects": [9])", [](T& t) {
      const Effect& stacks = t.Put(t.d, t.a); MARKS("8:d<a ");
      t.Put(t.d, t.a2); MARKS(""); EXPECT_FALSE(t.d.GetEffectById(8));  // ContinueEffects has no second entry
      t.Put(t.d, t.a2); MARKS("9:d<a "); EXPECT_TRUE(stacks.m_isEnd);
    }},
    {"StacksEffect", R"("StackEndTime": 0.5, "IsDecrement": true, "MaxStacks": 3, "ContinueEffects": [8, 9])", [](T& t) {
      Effect& stacks = t.Put(t.d, t.a); t.Put(t.d, t.a); stacks.Disperse = true;
      t.Step(20); MARKS("8:d<a 9:d<a 8:d<a "); EXPECT_FALSE(stacks.m_isEnd);
      t.Step(15); EXPECT_TRUE(stacks.m_isEnd); EXPECT_FALSE(t.d.GetEffectById(8));
    }},
    {"DispelEffect", R"("DispelEffectTypes": ["Debuff"])", [](T& t) {
      t.Put(t.d, t.a, T::kStun); t.Put(t.d, t.a, T::kShield); t.Put(t.d, t.d); EXPECT_EQ(t.d.StatusMask(), Bits(Shield));
    }},
    {"ExtandEffect", R"("TargetStatus": ["Stun"], "OverTime": 2)", [](T& t) {
      const Effect& stun = t.Put(t.d, t.a, T::kStun); t.Put(t.d, t.a);
      EXPECT_EQ(stun.Duration, 6); EXPECT_FALSE(t.d.GetEffectById(7));
    }},
    {"ExtandTypeEffect", R"("TargetTypes": ["Debuff"], "OverTime": 0.5, "IsMults": true)", [](T& t) {
      t.Put(t.a, t.a);
      EXPECT_EQ(t.Put(t.d, t.a, T::kStun).Duration, 6); EXPECT_EQ(t.Put(t.a, t.d, T::kStun).Duration, 4);
      EXPECT_EQ(t.Put(t.d, t.a, T::kShield).Duration, 1);
    }},
    {"BanPassiveEffect", R"("Duration": 1, "SID": 20)", [](T& t) {
      t.Put(t.d, t.d, 20); t.Put(t.d, t.d, 21); t.Put(t.d, t.a); t.Hit(t.d, t.a); MARKS("9:d<d ");
      t.Step(31); t.Hit(t.d, t.a); MARKS("8:d<d 9:d<d ");
    }, {{"PassiveBeHurtEffectConfig", R"({"id": 20, "Duration": 0, "BeHurtEffects": [8]})"},
        {"PassiveBeHurtEffectConfig", R"({"id": 21, "Duration": 0, "BeHurtEffects": [9]})"}}},
    {"SkillPropertyChangeEffect", R"("SkillProperties": "a^b", "ChangeValues": "1^2", "Operators": "Add")", [](T& t) {
      CaughtGameLog log;
      EXPECT_NE(ErrorOf([&] { t.Put(t.a, t.a); }).value().find("不一致！ id : 7"), std::string::npos);
      auto* row = t.battle->New<EffectPropertyChangeEffectConfig>();  // this class has no sheet
      row->EffectProperties = row->ChangeValues = row->Operators = "a^b";
      row->EffectStatus = {Slow};
      t.a.SpawnEffect(row, {}, t.a); t.Step(); EXPECT_TRUE(t.a.StatusCheck(Slow));
    }},
  });
}

TEST(EffectKinds, MovementAndControl) {
  Try({
    {"ChargeEffect", R"("SpeedFactor": 3, "EndChargeDistance": 3, "BeHitEffects": [8], "ChargeEndEffects": [9], "BeChargeEndEffects": [9])", [](T& t) {
      t.Put(t.d, t.a); EXPECT_EQ(t.a.ChargeTarget, &t.d); EXPECT_EQ(t.a.Get(ERoleProperty::ChargeSpeedFactor), 3);
      t.d2.Position = t.a.Position; t.Step(3); MARKS("8:d2<a ");
      t.a.Position = {2, 0}; t.Step(); MARKS("9:a<a 9:d<a ");
      EXPECT_EQ(t.a.ChargeTarget, nullptr); EXPECT_EQ(t.a.Get(ERoleProperty::ChargeSpeedFactor), 1);
    }},
    {"BlinkEffect", R"("Duration": 1, "BlinkEndEffects": [8], "BlinkEndTargetEffects": [9])", [](T& t) {
      t.Put(t.d, t.a); t.d.Direction = {0, 2}; t.Step(30); MARKS("8:a<a 9:d<a ");
      EXPECT_EQ(t.a.Position, QNVector2d(5, -6)); EXPECT_EQ(t.a.Direction, QNVector2d(0, 1));
    }},
    {"DragingEffect", R"("AffectType": "Hero", "HorizontalSpeed": 3, "HorizontalTime": 2, "TargetsSelection": 1)", [](T& t) {
      t.d2.Position.y = 20; EXPECT_EQ(t.Put(t.d, t.a).Duration, 2); t.Step(9); EXPECT_TRUE(t.d2.StatusCheck(Stun));
      t.d.ClearEffect(7); t.Step(9); EXPECT_NEAR(t.d2.Position.y, 19, 1e-9);
    }, {kComrades}},
    {"FloatingEffect", R"("AffectType": "All", "AffectRadius": 3, "VerticalHight": 15, "HorizontalSpeed": 1)", [](T& t) {
      EXPECT_DOUBLE_EQ(t.Put(t.d, t.a).Duration, 1.98); t.Step(90);
      EXPECT_NEAR(t.d.Position.x, 7, 1e-9); EXPECT_EQ(t.d2.Position.x, 5);  // stands on the radius's edge
    }},
    {"AOECastEffect", R"("PosType": "EnemyCenter")", [](T& t) { EXPECT_EQ(t.Put<AOECastEffect>(t.d, t.a).AoePos, QNVector2d(5, 1.5)); }},
    {"SkillCastEffect", R"("Duration": 3, "CasterSkills": [8], "CasterBehaviorConfig": 2)", [](T& t) {
      t.Cast(t.a); t.a.Data->Set(ERoleProperty::Rage, 70);
      const auto& cast = t.Put<SkillCastEffect>(t.a, t.a2); MARKS("8:d<a 8:d2<a ");
      EXPECT_EQ(t.StepUntil([&] { return t.a.CurrentBehavior == cast.CasterBehavior; }, 99), 72);  // after the behaviour of Cast
      EXPECT_EQ(t.a.Get(ERoleProperty::Rage), 70);
    }},
    {"DelayUseSkillEffect", R"("Duration": 0.5, "CasterSkills": [8])", [](T& t) {
      t.Put(t.a, t.a); t.Put(t.d, t.d).Disperse = true; t.Step(13); MARKS("");
      t.Step(); MARKS("8:d<a 8:d2<a ");
    }},
    {"SwitchSkillEffect", R"("SwitchBehavior": 3, "BehaviorType": "SuperSkill", "MaxHitCount": 2)", [](T& t) {
      t.Put(t.a, t.a); t.Cast(t.a); EXPECT_TRUE(t.a.RoleBehaviors[EBehaviorType::SuperSkill]->Is<HeroSkillBehavior>());
      t.Cast(t.a); EXPECT_EQ(t.a.RoleBehaviors[EBehaviorType::SuperSkill], nullptr);
    }},
    {"CasterEffect", R"("CasterEffects": [8])", [](T& t) { EXPECT_TRUE(t.Put(t.d, t.a).m_isEnd); MARKS("8:a<a "); }},
    {"BattleBehaviorChangeEffect", R"("Duration": 1, "TargetSID": 3, "ChangeEffect": 5, "NativeEffect": 2)", [](T& t) {
      t.Cast(t.a);
      auto* skill = (t.a.RoleBehaviors[EBehaviorType::SuperSkill] = t.a.CurrentBehavior)->As<SkillBehavior>();
      t.Put(t.a, t.a); EXPECT_EQ(skill->BehaviorEffect[0], 5); EXPECT_EQ(skill->Config->BehaviorEffect[0], 1);
      t.Step(31); EXPECT_EQ(skill->BehaviorEffect[0], 2);
    }},
    {"BulletEffectChange", R"("TargetSID": 1, "ChangeEffectTypes": "EndEffect", "ChangeEffect": 5)", [](T& t) {
      Bullet* bullet = t.battle->BattleCreater.CreateBullet(&t.Row<BulletConfig>(1), {});
      t.Put(t.a, t.a); t.a.Raise(EBattleRoleEvent::RoleBulletAdd, bullet);
      EXPECT_EQ(bullet->EndEffect, 5); EXPECT_EQ(bullet->StartEffect, 0);
    }, {{"TrackBulletConfig", R"({"id": 1})"}}},
  });
}

TEST(EffectKinds, SharingAndLifeSteal) {
  Try({
    {"DisplaceDamageEffect", R"("TargetsSelection": 1, "AttackTypes": ["Attack"], "ShareValue": 0.3, "MaxValueRate": 0.1)", [](T& t) {
      const auto& displace = t.Put<DisplaceDamageEffect>(t.d, t.d); WriteShares(t);
      t.Put(t.a, t.a);  // an equal effect on a leaves d's group alone
      EXPECT_EQ(t.Hit(t.d, t.a), 71); MARKS("");  // noShare_finalDamage is 0: no shares
      static_cast<DamageEffect*>(t.Give(t.d, 1, t.a))->noShare_finalDamage = 1000;
      t.Step(); MARKS("d2=100 d=200 ");
      t.Kill(t.d2); EXPECT_TRUE(displace.allTargets.empty());
    }, {kComrades}},
    {"ShareFilterEffect", R"("RelationType": "AllExceptSelf", "MaxShareCount": 2, "SortStyle": "Distance", "SortOrder": "LowToHight", "ShareEffects": [20])", [](T& t) {
      t.d2.Data->PosType = ERolePosType::Far;
      t.Put(t.d, t.d); t.Step(); WriteShares(t);
      t.Hit(t.d2, t.a2, T::kSkillHit); MARKS("");
      t.Hit(t.d2, t.a2); MARKS("d=0 a=0 d2=0 ");
      t.Kill(t.d); EXPECT_EQ(t.Hit(t.d2, t.a2), 101); EXPECT_FALSE(t.d2.GetEffectById(20));
    }, {{"ShareDamageEffectConfig", R"({"id": 20, "Duration": 0, "ShareValue": 0.5, "AttackTypes": ["Attack"]})"}}},
    {"VampireEffect", R"("VampireValue": 0.2, "Probability": 1)", [](T& t) {
      static Heard heard;
      heard.On(t.a, EBattleRoleEvent::RoleHealed);
      t.a2.Data->SetInitValue(ERoleProperty::CU, 0.5); t.Put(t.a, t.a2); T::SetHp(t.a, 990);
      t.Hit(t.d, t.a, T::kSkillHit); t.Hit(t.d, t.a);
      EXPECT_EQ(heard.Take(), "RoleHealed(31) RoleHealed(31) "); EXPECT_EQ(T::Hp(t.a), 1000);
    }},
    {"RangeVampireEffect", R"("conditionType": "BeHit", "RelationType": "AlliesExceptSelf", "VampireValue": 0.3, "OtherVampireValue": 0.5, "Probability": 1)", [](T& t) {
      t.Put(t.d, t.d); T::SetHp(t.d2, 500); t.d2.AddStatusMask(Bits(Injured));
      EXPECT_EQ(t.Hit(t.d, t.a), 70); EXPECT_EQ(T::Hp(t.d2), 516);
    }},
  });
}

TEST(EffectKinds, LifeAndShow) {
  Try({
    {"SummonEffect", R"("Duration": 1, "EndEffects": [9], "EndSkills": [8])", [](T& t) {
      auto* summon = t.battle->New<BattleSummonHero>(*t.battle, 0);
      summon->ImportData(*t.a.As<BattleChief>(), t.a.RoleConfig);
      t.battle->AddAttack(*summon); t.battle->AddSummonHero(*summon->Master, *summon); T::SetHp(*summon, 10);
      t.a.Scene->AddEvent(EBattleRoleEvent::SummonDead, [&](EventArgs) { t.marks += "gone"; });
      t.Put(*summon, t.a); EXPECT_TRUE(summon->StatusCheck(Summon));
      t.Step(30); MARKS("9:a<a 8:d<other 8:d2<other gone");
      EXPECT_TRUE(summon->CheckDeath() && t.battle->SummonHeroDic[&t.a].empty());
    }},
    {"ResurrectEffect", R"("Duration": 1)", [](T& t) {
      t.a.Scene->AddEvent(EBattleRoleEvent::RoleDead, [&](EventArgs) { t.marks += "announced"; });
      t.battle->AddReBirthRole(t.a2, t.a); t.Put(t.a, t.a2); t.Step(30); MARKS("");
      EXPECT_TRUE(t.a._isDead && t.battle->ResurrectHeros[&t.a2].empty());
    }},
    {"AudioEffect", R"("AudioId": 3)", [](T& t) {
      t.a.AddEvent(EAvatarEvent::AudioEffectStart, [&](EventArgs args) { t.marks += std::to_string(args[0].As<AudioEffect>()->AudioId); });
      EXPECT_TRUE(t.Put(t.a, t.a).m_isEnd); MARKS("3");
    }},
    {"CameraShakeEffect", R"("AmplitudeX": 2, "AmplitudeY": 3)", [](T& t) {
      EXPECT_EQ(t.Put<CameraShakeEffect>(t.a, t.a).Amplitude, QNVector2d(2, 3));
      auto* row = t.battle->New<EdgeColorConfig>();  // this class has no sheet
      row->Lighting = ConstantVarNumber(0.5); row->Emission = ConstantVarNumber(0);
      const auto& edge = dynamic_cast<EdgeColorEffect&>(*t.a.SpawnEffect(row, {}, t.a));
      EXPECT_EQ(edge.Lighting, 0.5f); EXPECT_EQ(edge.Emission, 0.7f);
    }},
  });
}

// clang-format on

}  // namespace
