/*
 * Checks which view effects are gathered from hand-linked config rows and how often each is
 * counted. The rows point at one another directly, without a config table, so a test can build
 * shapes such as a row that contains itself. Two walks are compared: the collector counts ids by
 * path and leaves out empty ones in effect rows, while ListViewEffects appends a flat list that
 * keeps the zeros.
 */
#include "battleview/preload/effect_view_collector.h"

#include <gtest/gtest.h>

#include "battle/config/bullets.h"
#include "battle/config/check_effects.h"
#include "battle/config/control_effects.h"
#include "battle/config/damage_effects.h"
#include "battle/config/life_effects.h"
#include "battle/config/skills.h"
#include "battle/config/status_effects.h"
#include "battle/config/units.h"

using namespace BattleSystem;

namespace {

using Counts = EffectViewCollector::Counts;

// A config row with its three view effects filled in; 0 stands for none.
template <class Row>
struct Showing {
  explicit Showing(int start, int lasting = 0, int end = 0) {
    row.StartEffect = start, row.ContinueEffect = lasting, row.EndEffect = end;
  }
  Row row;
};

// Traced: delay gives 3 and 1, its -1 being skipped; the first heal gives 2 and 3; the null and
// the delay inside itself add nothing; the second heal gives 2 and 3 again. That makes 3 three
// times, 1 once and 2 twice.
TEST(EffectViewCollector, CountsEachPathInTheOrderOfFirstMeetingAndLeavesCircles) {
  Showing<DelayEffectConfig> delay(3, -1, 1);
  const Showing<HealEffectConfig> heal(2, 0, 3);
  delay.row.DelayEffects = {&heal.row, nullptr, &delay.row, &heal.row};
  EXPECT_EQ(EffectViewCollector::CollectionByBattleEffectConfig(&delay.row),
            (Counts{{3, 3}, {1, 1}, {2, 2}}));
}

TEST(EffectViewCollector, TheTwoWalksDifferInWhatTheyFollowAndKeep) {
  const Showing<DamageEffectConfig> damage(7), extra(8), base(10);
  Showing<PencentDamageEffectConfig> share(9);
  share.row.BaseDamage = &base.row;
  SplitSkillConfig split;
  split.Effects = {&damage.row, &share.row};
  split.ExEffects = {&extra.row};

  Showing<FrozenOrbBulletConfig> orb(20), shard(21);
  orb.row.SubBullet = &shard.row;
  orb.row.HitArray = {&split};
  AggroSkillConfig shot;
  shot.Bullets = {&orb.row};

  BattleBehaviorConfig behavior;
  Showing<SkillCastEffectConfig> cast(30);
  cast.row.CasterSkills = {&shot};
  // Closes a circle: behavior, circle, cast and back to behavior. Both walks have to end here.
  cast.row.CasterBehaviorConfig = &behavior;
  CircleSkillConfig circle;
  circle.Effects = {&cast.row};
  behavior.battleSkills = {&circle};
  behavior.BehaviorEffect = {0, 5, 5};

  // The 0 in BehaviorEffect is counted like any other id, and ExEffects (8) come before Effects
  // (7, 9).
  EXPECT_EQ(EffectViewCollector::CollectionByBattleBehaviorConfig(&behavior),
            (Counts{{0, 1}, {5, 2}, {30, 1}, {20, 1}, {21, 1}, {8, 1}, {7, 1}, {9, 1}, {10, 1}}));
  std::vector<int> ids{99};
  ListViewEffects(&behavior, ids);
  // Each effect adds start, lasting and end, so cast gives 30 0 0. The bullets' own 20 and 21, the
  // extra 8 and the base 10 are left out, and BehaviorEffect comes last.
  EXPECT_EQ(ids, (std::vector{99, 30, 0, 0, 7, 0, 0, 9, 0, 0, 0, 5, 5}));
}

TEST(EffectViewCollector, KeepsApartWhatIsShownWithoutBeingCounted) {
  const Showing<DamageEffectConfig> damage(7);
  Showing<CasterEffectConfig> caster(5);
  caster.row.CasterEffects = {&damage.row};
  Showing<BulletEffectChangeConfig> change(6);
  change.row.ChangeEffect = 8;
  CircleSkillConfig circle;
  circle.AoeEffectId = 9;
  circle.Effects = {&caster.row, &damage.row, &change.row};
  BattleBehaviorConfig behavior;
  behavior.battleSkills = {&circle};

  Counts others;
  // The damage effect is reached twice: directly under the circle it is counted, below the caster
  // effect it goes to the others, so 7 stands in both. The area's 9 and the changed-to 8 go to the
  // others as well, but the change's own 6 is counted.
  EXPECT_EQ(EffectViewCollector::CollectionByBattleBehaviorConfig(&behavior, &others),
            (Counts{{7, 1}, {6, 1}}));
  EXPECT_EQ(others, (Counts{{9, 1}, {5, 1}, {7, 1}, {8, 1}}));
}

}  // namespace
