// A small battle from rows that the test writes, in the designers' form: tables by name, a row in each text.
//   Arena arena({{"DelayEffectConfig", R"({"id": 7, "Duration": 2, "EffectStatus": ["Stun"]})"}});
//   arena.Attacker(Arena::kFighter).Attack = Fixed(250);
//   arena.Start();                       // a side that has nobody gets a post
//   arena.Give(arena.D(), 7, arena.A());
//   arena.Step(30);
// The rows that are always there lie in arena.cpp; one of the same table and id takes their place.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "battle/effects/effect.h"
#include "battle/sim/battle_api.h"
#include "battle/sim/units/chiefs.h"

constexpr std::int64_t Fixed(double number) { return std::int64_t(number * 10000); }  // as records have it

class Arena {
 public:
  using Rows = std::vector<std::pair<std::string, std::string>>;
  // Units. A post neither moves nor strikes. A fighter walks 4 a second and strikes within 2 of its target.
  static constexpr int kPost = 1, kFighter = 2, kPet = 3, kBoss = 4, kWall = 5;
  // Behaviours: both take a second and deal damage effect 1 to the unit's target after 0.3 of it.
  static constexpr int kStrike = 1, kSuperSkill = 2;

  // `inGamesRegistry` uses the game's registry, where rows of views may be added, too.
  explicit Arena(const Rows& rows = {}, bool inGamesRegistry = false);

  // Add a unit before the battle is built. Heroes have level 1, 1000 Hp and 100 Attack, always hit and never
  // critically. The field has three waves, 40 apart; the first rows stand at x = -5 and 5, the others 3
  // behind each other, and the five columns at y = 0, 3, 6, 9, 12.
  BattleSystem::FightRoleData& Attacker(int sid = kPost, int place = 0);
  BattleSystem::FightRoleData& Defender(int sid = kPost, int place = 0, int wave = 0);
  BattleSystem::OrdnanceData& Pet(int camp, int place = 0);  // of the first wave
  static platform::Shared<BattleSystem::SkillInfo> Skill(std::int64_t id, int level = 1);

  // Start also builds the battle, and Step starts it, if necessary.
  BattleSystem::ZRBattle& Build();
  BattleSystem::ZRBattle& Start();
  void Step(int frames = 1);
  template <class Condition>
  int StepUntil(Condition holds, int limit = 6000) {  // the battle's frame, or -1 if it never holds
    for (Start(); !holds(); Step())
      if (limit-- == 0 || battle->IsEnd) return -1;
    return battle->Frame;
  }

  BattleSystem::BattleRole& A(int index = 0) { return *Build().Attackers.at(index); }
  BattleSystem::BattleRole& D(int index = 0, int wave = 0) { return *Build().Defensers.at(wave).at(index); }
  template <class T>
  const T& Row(std::int64_t id) {
    return BattleSystem::Required<T>(*registry, id);
  }
  // The effect starts at the target's next update.
  BattleSystem::Effect* Give(BattleSystem::BattleRole& target, std::int64_t effectId,
                             BattleSystem::BattleRole& caster, int level = 1);

  const platform::Shared<TolvekCore::ConfigManagerImpl> registry;
  const platform::Shared<BattleSystem::BattleData> data;  // seed 1, fought automatically
  BattleSystem::Held<BattleSystem::ZRBattle> battle;
};
