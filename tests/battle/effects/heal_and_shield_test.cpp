#include "battle/effects/heal_and_shield.h"

#include <gtest/gtest.h>

#include "battle/arena.h"
#include "battle/effects/formulas.h"
#include "battle/heard.h"

using namespace BattleSystem;
using P = ERoleProperty;

namespace {

class Help : public testing::Test {
 protected:
  Help() { heard.All<EBattleRoleEvent>(d); }
  Effect& Apply(int id) {
    Effect& effect = *arena.Give(d, id, a);
    d.EffectManager.Update();
    return effect;
  }

  Heard heard;
  Arena arena{
      {{"HealEffectConfig",
        R"({"id": 4, "FixedHeal": 200.9, "SkillProperties": ["Attack"], "SkillFactors": [1]})"},
       {"ShieldEffectConfig", R"({"id": 5, "FixedShield": 400, "IsIncreaseHp": true, "TriggerSkills": [5]})"},
       {"CircleSkillConfig", R"({"id": 5, "Effects": [1]})"},
       {"ShieldEffectConfig", R"({"id": 6, "FixedShield": 30})"},
       {"ShieldEffectConfig", R"({"id": 7, "FixedShield": 50, "ShieldCount": 2})"},
       {"RageEffectConfig",
        R"({"id": 8, "Properties": ["Rage", "Hp", "Rage"], "PropertyValues": [20, -9, 0.5], "IsMults": [false, false, true]})"}}};
  BattleRole &a = arena.A(), &d = arena.D();
};

TEST_F(Help, AHealDependsOnTheStateOfItsTarget) {
  const std::tuple<double, ERoleStatus, double, const char*> cases[] = {
      {100, {}, 400, "RoleHealed(300) "},
      {900, {}, 1000, "RoleHealed(300) "},
      {100, ERoleStatus::Injured, 100, ""},
      {1000, ERoleStatus::Curse, 1000 - 300 - 401,
       "RoleDamagedRecord(401) RoleDamaged(401,0,false,0,StrengthSkill) "}};
  for (const auto& [hp, status, after, told] : cases) {
    d.Data->Set(P::Hp, hp);
    d.AddStatusMask(Bits(status));
    EXPECT_TRUE(Apply(4).m_isEnd);
    EXPECT_EQ(d.Get(P::Hp), after);
    EXPECT_EQ(heard.Take(), told);
  }
}

TEST_F(Help, AShieldOutlastsHitsThenPaysOutAndFires) {
  d.Data->Set(P::Hp, 801);
  const Effect& shield = Apply(5);
  Apply(1);
  EXPECT_TRUE(d.StatusCheck(ERoleStatus::Shield));
  EXPECT_EQ(d.Get(P::Hp), 700);
  heard.Take();
  while (!shield.m_isEnd) d.EffectManager.Update();
  a.EffectManager.Update();
  EXPECT_EQ(heard.Take(), "ShieldRemove RoleHealed(300) ");
  EXPECT_TRUE(d.Shields().empty());
  EXPECT_EQ(a.Get(P::Hp), 899);
}

TEST_F(Help, ShieldsAbsorbOldestFirstWhenAsked) {
  EXPECT_EQ(BattleUtils::ApplyShield(d, 60), 60);
  Apply(6);
  const auto& second = static_cast<ShieldEffect&>(Apply(7));
  EXPECT_EQ(BattleUtils::ApplyShield(d, 60.5), 0);
  EXPECT_EQ(second.RealShield, 20);
  d.EffectManager.Update();
  EXPECT_EQ(heard.Take(), "ShieldAdd ShieldAdd ShieldBreak(30) ShieldConsume(30.5) ShieldRemove ");
  BattleUtils::ApplyShield(d, 1);  // the second and last that `second` absorbs
  d.EffectManager.Update();
  EXPECT_TRUE(d.Shields().empty());
}

TEST_F(Help, RageChangesWithoutAStartAndNotForTheCalm) {
  heard.On(d, EAvatarEvent::EffectStart), heard.On(d, EAvatarEvent::EffectEnd);
  d.Data->Set(P::Rage, 20);
  auto& records = arena.battle->logicEventList;
  records.clear();
  Apply(8);
  EXPECT_EQ(heard.Take(), "EffectEnd ");
  EXPECT_EQ(d.Get(P::Hp), 1000);
  ASSERT_EQ(records.size(), 2u);
  EXPECT_EQ(records[0].As<HeroRageChangeData>()->Rage, 60);

  d.AddStatusMask(Bits(ERoleStatus::Calm));
  Apply(8);
  EXPECT_EQ(d.Get(P::Rage), 60);
}

}  // namespace
