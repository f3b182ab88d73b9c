#include "battle/effects/damage.h"

#include <gtest/gtest.h>

#include "battle/arena.h"
#include "battle/heard.h"

using namespace BattleSystem;
using P = ERoleProperty;

namespace {

// Without defence, a plain hit takes the attacker's 100 and a fixed 1.
class Damage : public testing::Test {
 protected:
  DamageEffect& Aim(int id = 1) { return static_cast<DamageEffect&>(*arena.Give(d, id, a)); }
  double Land() {  // returns the Hp lost
    const double before = d.Get(P::Hp);
    d.EffectManager.Update();
    return before - d.Get(P::Hp);
  }
  void Listen() {
    heard.All<EBattleRoleEvent>(a, "A."), heard.All<EActionEvent>(a, "A.");
    heard.All<EBattleRoleEvent>(d), heard.All<EActionEvent>(d);
  }

  Heard heard;
  Arena arena{
      {{"DamageEffectConfig",
        R"({"id": 2, "AttackType": "ThornsSkill", "FixedDamage": 1000, "UpperLimitProperties": "Attack", "UpperLimitCoefficient": 5})"},
       {"DamageEffectConfig",
        R"({"id": 3, "SkillProperties": ["Attack"], "SkillFactors": [0.5], "TargetProperties": ["MaxHp"], "TargetFactors": [0.01], "ExFactor": 2, "FixedDamage": 0})"},
       {"HealEffectConfig", R"({"id": 4, "FixedHeal": 100})"},
       {"FixDamageEffectConfig",
        R"({"id": 10, "AttackType": ["Attack"], "DamageFactor": 1, "Probability": 7, "Duration": 0})"},
       {"FixDamageEffectConfig",
        R"({"id": 11, "AttackType": ["Attack"], "DamageFactor": -5, "IsForSelf": true, "Duration": 0})"},
       {"PencentDamageEffectConfig", R"({"id": 20, "BaseDamage": 1, "Pencent": 3})"},
       {"PencentDamageEffectConfig", R"({"id": 21, "BaseDamage": 1, "Pencent": -0.5})"},
       {"PencentDamageEffectConfig", R"({"id": 22, "BaseDamage": 4, "Pencent": 0.5, "AffectType": "Heal"})"},
       {"PencentDamageEffectConfig", R"({"id": 23, "BaseDamage": 4})"}}};
  BattleRole &a = arena.A(), &d = arena.D();
};

TEST_F(Damage, TellsBothUnitsInOrder) {
  struct Case {
    EAttackType type;
    double hp;
    ERoleStatus status;
    double dodge;
    const char* told;
  };
  const Case cases[] = {
      {EAttackType::Attack,
       1000,
       {},
       0,
       "RoleDamagedRecord(101) RoleDamaged(101,0,false,0,Attack) A.Hurt(101) BeHurt(101) BeHit(101) "
       "A.AtkBeHit(101) "},
      {EAttackType::Attack, 1000, {}, 9, "RoleDamagedRecord(0) RoleDodge Dodge(0) A.AtkBeDodge "},
      {EAttackType::Attack, 50, ERoleStatus::Offender, 0,
       "RoleDamagedRecord(50) RoleDamaged(152,0,true,0,Attack) A.Hurt(152) BeHurt(152) BeHit(152) "
       "A.AtkBeHit(152) BeCrit(152) A.AtkBeCrit(152) A.Kill(152) BeKilled(152) BeKilledByAtk(152) "
       "A.AtkBeKill(152) "},
      {EAttackType::IntellectSkill, 50, ERoleStatus::Offender, 9,
       "RoleDamagedRecord(50) RoleDamaged(152,0,true,0,IntellectSkill) A.Hurt(152) BeHurt(152) "
       "BeHitBySkill(152) A.SkillBeHit(152) BeCritBySkill(152) A.SkillBeCrit(152) A.Kill(152) BeKilled(152) "
       "BeKilledBySkill(152) A.SkillBeKill(152) "},
      {EAttackType::Passive,
       50,
       {},
       0,
       "RoleDamagedRecord(50) RoleDamaged(101,0,false,0,Passive) A.Hurt(101) BeHurt(101) A.Kill(101) "
       "BeKilled(101) "},
      {EAttackType::Armament, 1000, {}, 0, "RoleDamagedRecord(0) "}};
  Listen();
  for (const Case& c : cases) {
    d.Data->Set(P::Hp, c.hp);
    d.Data->SetInitValue(P::Dodge, c.dodge);
    d.AddStatusMask(Bits(c.status));
    Aim().AttackType = c.type;
    Land();
    EXPECT_EQ(heard.Take(), c.told);
  }
}

TEST_F(Damage, IsLimitedThenRoundedUpThenShared) {
  Aim(3);
  EXPECT_EQ(Land(), 200 + 50 + 10);
  d.Data->Set(P::Hp, 1000);
  const std::pair<void (*)(DamageEffect&), double> cases[] = {
      {[](DamageEffect&) {}, 500},
      {[](DamageEffect& hit) { hit.upperLimitFixedValue = 300; }, 300},
      {[](DamageEffect& hit) { hit.upperLimitProp = P::Defense, hit.FixedDamage = 700; }, 700},
      {[](DamageEffect& hit) { hit.FixedDamage = 0.2; }, 1},
      {[](DamageEffect& hit) { hit.FixedDamage = 9.5, hit.ShareValue = 0.25; }, 8},
      {[](DamageEffect& hit) { hit.upperLimitCoe = 0, hit.DamageFactor = 1 / 0.0; }, 0}};
  for (const auto& [change, taken] : cases) {
    change(Aim(2));
    EXPECT_EQ(Land(), taken);
    d.Data->Set(P::Hp, 1000);
  }

  Listen();
  Aim().ShareValue = 1;
  Land();
  EXPECT_EQ(heard.Take(), "RoleDamaged(0,0,false,0) RoleDamagedRecord(0) BeHit(0) A.AtkBeHit(0) ");
}

TEST_F(Damage, OneCastHurtsOnceAndEveryAttackStealsLife) {
  heard.On(a, EActionEvent::Hurt), heard.On(a, EBattleRoleEvent::RoleHealed);
  a.Data->SetInitValue(P::SB, 0.5);
  a.Data->Set(P::Hp, 940);
  ProcessData* cast = Aim().ProcessData;
  Aim().ProcessData = cast;
  Aim(2).ProcessData = cast;
  Land();
  EXPECT_EQ(heard.Take(), "RoleHealed(51) Hurt(101) RoleHealed(10) ");
  EXPECT_EQ(a.Get(P::Hp), 1000);
}

TEST_F(Damage, ModifiersChangeHitsAsTheyAreHandedOver) {
  arena.Give(a, 10, a);
  a.EffectManager.Update();
  EXPECT_EQ(Aim().DamageFactor, 2);
  const int seed = arena.battle->Random.seed;
  EXPECT_EQ(Aim(2).DamageFactor, 1);
  EXPECT_NE(arena.battle->Random.seed, seed);  // chance is drawn although the attack's type doesn't match
  EXPECT_EQ(static_cast<DamageEffect*>(arena.Give(a, 1, d))->DamageFactor, 1);

  a.ClearEffect(10), a.EffectManager.Update();
  EXPECT_EQ(Aim().DamageFactor, 1);
  arena.Give(d, 11, d), Land();
  EXPECT_EQ(Aim().DamageFactor, 0);
}

TEST_F(Damage, PercentEffectsScaleAnotherRow) {
  const std::tuple<int, double, bool> cases[] = {
      {20, 303, false}, {21, 0, false}, {22, -50, false}, {23, 0, true}};
  for (const auto& [id, taken, lasts] : cases) {
    arena.Give(d, id, a);
    EXPECT_EQ(Land(), taken) << id;
    EXPECT_EQ(d.GetEffectById(id) != nullptr, lasts) << id;
  }
}

}  // namespace
