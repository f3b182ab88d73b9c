#include "battle/effects/buff.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "battle/arena.h"

using namespace BattleSystem;
using P = ERoleProperty;

namespace {

std::pair<std::string, std::string> Buff(int id, const char* property, double value, bool isRatio,
                                         const std::string& more = "") {
  return {"BuffEffectConfig", R"({"id": )" + std::to_string(id) + R"(, "Properties": [")" + property +
                                  R"("], "PropertyValues": [)" + std::to_string(value) +
                                  R"(], "IsMults": [)" + (isRatio ? "true]" : "false]") + more + "}"};
}

// The defender's `property` after he has got these buffs, one a frame.
double After(Arena& arena, std::initializer_list<int> buffs, P property) {
  for (const int id : buffs) {
    arena.Start();
    arena.Give(arena.D(), id, arena.A());
    arena.Step();
  }
  return arena.D().Get(property);
}

TEST(BuffEffect, TakesBackWhatItGaveButHitPoints) {
  Arena arena(
      {Buff(7, "Attack", 20, false), Buff(8, "Attack", 0.1, true), Buff(9, "Hp", 0.1, true),
       Buff(10, "MoveSpeed", 1, false, R"(, "CasterProperties": ["Attack"], "CasterPropertyValues": [0.02])"),
       Buff(11, "Defense", 0.5, true, R"(, "CasterProperties": ["Attack"], "CasterPropertyValues": [0.2])"),
       Buff(12, "DR", 0.5, false)});
  EXPECT_DOUBLE_EQ(After(arena, {7, 8}, P::Attack), 132);
  EXPECT_EQ(After(arena, {9}, P::Hp), 1100);
  EXPECT_EQ(After(arena, {10}, P::MoveSpeed), 3);
  EXPECT_EQ(After(arena, {11, 12}, P::Defense), 30);  // the caster's 20 are added before the 50%
  EXPECT_EQ(arena.D().currentAttack_SPEED, 1.5f);
  arena.Step(31);
  for (const auto& [property, value] :
       {std::pair{P::Attack, 100}, {P::Hp, 1100}, {P::MoveSpeed, 0}, {P::Defense, 0}})
    EXPECT_EQ(arena.D().Get(property), value);
  EXPECT_EQ(arena.D().currentAttack_SPEED, 1);
}

TEST(BuffEffect, StacksInLayers) {
  const std::pair<const char*, std::array<int, 3>> cases[] = {
      {"", {110, 110, 110}},
      {R"(, "MaxLayers": 2)", {110, 120, 120}},
      {R"(, "MaxLayers": 0)", {110, 120, 130}},
      {R"(, "MaxLayers": 3, "IsStackable": false)", {110, 110, 110}},
      {R"(, "IsCover": false)", {110, 120, 130}},
  };
  for (const auto& [columns, attacks] : cases) {
    SCOPED_TRACE(columns);
    Arena arena({Buff(7, "Attack", 10, false, columns)});
    for (const int attack : attacks) EXPECT_EQ(After(arena, {7}, P::Attack), attack);
    arena.Step(29);
    EXPECT_GT(arena.D().Get(P::Attack), 100);  // the last buff restarted the time
    arena.Step();
    EXPECT_EQ(arena.D().Get(P::Attack), 100);
  }
}

TEST(BuffEffect, AlwaysDrawsAndTellsOfItselfEvenWhenItFails) {
  for (const auto& [chance, works] : {std::pair{"1.5", true}, {"0", false}}) {
    Arena arena({Buff(7, "Attack", 10, false,
                      R"(, "EffectStatus": ["Blind"], "Probability": )" + std::string(chance))});
    TolvekCore::QNRandom dice = arena.Start().Random;
    ASSERT_NE(dice.randomValue(0, 100), 0);
    std::string heard;
    arena.D().AddEvent(EBattleRoleEvent::RoleBlind, [&](EventArgs) { heard += "blind "; });
    arena.D().AddEvent(EBattleRoleEvent::RoleBuffed, [&](EventArgs args) {
      heard += args[2].As<BattleRole>() == &arena.A() ? "buffed" : "?";
    });
    EXPECT_EQ(After(arena, {7}, P::Attack), works ? 110 : 100);
    EXPECT_EQ(heard, works ? "blind buffed" : "buffed");
    EXPECT_EQ(arena.battle->Random.getSeed(), dice.getSeed());
  }
}

TEST(BuffEffect, OverlappingBansCountItTwice) {
  Arena arena({Buff(7, "Attack", 10, false, R"(, "isPassive": true)")});
  arena.Start();
  arena.Give(arena.D(), 7, arena.D());
  arena.Step();
  for (const auto& [isEnable, attack] :
       {std::pair{false, 100}, {false, 100}, {true, 110}, {true, 120}, {false, 110}}) {
    arena.D().EffectManager.SetPassiveEffectEnable(isEnable);
    EXPECT_EQ(arena.D().Get(P::Attack), attack);
  }
  arena.Step(31);
  EXPECT_EQ(arena.D().Get(P::Attack), 110);  // a buff ending while banned takes nothing back
}

TEST(BuffEffect, RefusesListsOfDifferentLengths) {
  Arena arena({Buff(7, "Attack", 10, false, R"(, "CasterProperties": ["Attack"])")});
  EXPECT_EQ(ErrorOf([&] { After(arena, {7}, P::Attack); }),
            "BuffEffect's arguments don't have the same length! id :7");
}

}  // namespace
