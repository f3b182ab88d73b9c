/*
 * Fights a battle of two waves and checks that the troop count covers the current wave's living
 * units, each of them standing for three models.
 */
#include "battleview/runtime/battle_manager.h"

#include "battleview/scene/muster.h"

namespace {

TEST(BattleManager, CountsTheLivingModelsOfTheWaveThatIsFought) {
  Muster muster;
  muster.Attacker(Arena::kFighter).Attack = Fixed(1e6);
  muster.Defender(Arena::kPost, 0, 0);
  muster.Defender(Arena::kPost, 0, 1);
  muster.Defender(Arena::kPost, 1, 1);
  muster.Start(2);
  const auto troops = [&](int camp) {
    int count = 0;
    muster.manager->GetTroopNumByCamp(camp, count);
    return count;
  };
  EXPECT_EQ(troops(0), 3);
  EXPECT_EQ(troops(1), 3);
  // Goes frame by frame until exactly this many of the wave have fallen; the limit of 3000 turns a
  // battle that hangs into a failed expectation.
  const auto advanceTo = [&](int wave, int fallen) {
    const auto& defenders = muster.battle->Defensers.at(std::size_t(wave));
    const auto isDone = [&] {
      return muster.battle->BattleIndex == wave &&
             std::ranges::count_if(defenders, [](auto* role) { return role->CheckDeath(); }) == fallen;
    };
    for (int frames = 0; frames < 3000 && !isDone(); ++frames) muster.Frames(1);
  };
  advanceTo(1, 0);
  // Two defenders of three models each; one death later 3 are left.
  EXPECT_EQ(troops(1), 6);
  advanceTo(1, 1);
  EXPECT_EQ(troops(1), 3);
}

}  // namespace
