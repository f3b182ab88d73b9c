/*
 * Checks what a hero's skills depend on between casts: rage that builds up and cooldowns that run
 * down. Rage grows with time while a wave is on, and with blows given and taken; both systems
 * follow battle events, so the tests raise those events by hand and read the values afterwards.
 */
#include "battle/sim/skills/skill_systems.h"

#include <gtest/gtest.h>

#include "battle/arena.h"
#include "battle/heard.h"
#include "battle/sim/units/aggro.h"

using namespace BattleSystem;
using P = ERoleProperty;

namespace {

// A hero with a skill, against a hero and a soldier.
class Rage : public testing::Test {
 protected:
  Rage() {
    FightRoleData& record = arena.Attacker();
    record.ActiveSkill = Arena::Skill(Arena::kSuperSkill);
    record.ra = record.s_ra = Fixed(1);  // twice the rage for blows given and taken
    arena.Defender();
    arena.Defender(Arena::kPost, 1).SoldierType = int(EArmsType::Soldier_1);
    hero = &arena.A();
    rage = hero->m_rageSkillSystem;
  }
  void StruckBy(BattleRole& striker) {
    arena.Give(*hero, 1, striker);
    hero->EffectManager.Update();
  }

  // Declared before the arena and so destroyed after it, which keeps it valid for listeners that
  // the units hold.
  Heard heard;
  Arena arena;
  BattleRole* hero;
  RageSkillSystem* rage;
};

TEST_F(Rage, RecoversDuringAWaveUpToTheMaximumLastSeen) {
  rage->Update();
  EXPECT_EQ(hero->Get(P::Rage), 0);
  arena.Start();
  hero->Data->Set(P::Rage, 998.5);
  hero->Data->SetInitValue(P::MaxRage, 2000);
  arena.battle->logicEventList.clear();
  // Each update adds 1 up to the old maximum: 998.5, 999.5, then 1000. The third changes nothing
  // and sends no event; the new MaxRage counts only after RefreshRageProperty.
  for (int i = 0; i < 3; ++i) rage->Update();
  ASSERT_EQ(arena.battle->logicEventList.size(), 2u);
  EXPECT_EQ(arena.battle->logicEventList[0].As<HeroRageChangeData>()->Rage, 999.5);
  EXPECT_EQ(hero->Get(P::Rage), 1000);

  rage->RefreshRageProperty(), rage->Update();
  arena.battle->Scene->Raise(EBattleEvent::BattleRoundEnemyAllEnd), rage->Update();
  EXPECT_EQ(hero->Get(P::Rage), 1001);
}

TEST_F(Rage, ComesWithAttacksLessForSoldiersAndNotToTheCalm) {
  heard.On(*hero, EBattleRoleEvent::AddRage);
  for (BattleRole* enemy : {&arena.D(0), &arena.D(1)}) {
    StruckBy(*enemy);
    hero->Aggro->SetTarget(enemy);
    hero->Raise(EBattleRoleEvent::RoleAttackCast, hero);
  }
  hero->AddStatusMask(Bits(ERoleStatus::Calm));
  StruckBy(arena.D(0));
  // A soldier brings half of what a hero does. The last 40 is announced although Calm keeps it
  // from being added: 40 + 120 + 20 + 60 = 240.
  EXPECT_EQ(heard.Take(), "AddRage(40) AddRage(120) AddRage(20) AddRage(60) AddRage(40) ");
  EXPECT_EQ(hero->Get(P::Rage), 240);
}

TEST(Cooldowns, RunOnceFromTheStartOfTheBattle) {
  Arena arena(
      {{"BattleBehaviorConfig",
        R"({"id": 2, "Duration": 1, "Cd": 8, "isCountDown": true, "times": [], "battleSkills": []})"}});
  arena.Attacker(Arena::kFighter).ActiveSkill = Arena::Skill(Arena::kSuperSkill);
  CdManager& cooldowns = arena.A().CdManager;
  EXPECT_EQ(cooldowns.GetCd(2), 0);
  arena.battle->Scene->Raise(EBattleEvent::BattleStart);
  EXPECT_EQ(cooldowns.GetCd(2), 8);
  cooldowns.ClearCd();
  // A second BattleStart doesn't set the cooldown of 8 again once it has been cleared.
  arena.battle->Scene->Raise(EBattleEvent::BattleStart);
  EXPECT_EQ(cooldowns.GetCd(2), 0);
}

}  // namespace
