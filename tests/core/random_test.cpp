/*
 * Checks that QNRandom repeats its sequences exactly and keeps its results within bounds, even at
 * the limits of the number types. Each test starts from a known seed, so the expected draws can be
 * written down as numbers.
 */
#include "core/random.h"

#include <gtest/gtest.h>

#include <limits>

namespace TolvekCore {
namespace {

constexpr std::int32_t kLowest = std::numeric_limits<std::int32_t>::min();
constexpr std::int32_t kHighest = std::numeric_limits<std::int32_t>::max();

TEST(Random, SequencesNeverChange) {
  const struct {
    std::int32_t seed, first, afterTenThousand;
  } cases[] = {
      {0, 520932930, 751798219},           {1, 520949737, 1576931883},
      {-1, 1626533910, 570551764},         {123459876, 0, 2084107914},
      {kHighest, 1626550717, 1395685428},  {kLowest, 520916123, 346387703},
      {-2024023772, 2147466840, 22360341},
  };
  for (const auto& c : cases) {
    QNRandom random(c.seed);
    EXPECT_EQ(random.randomInt(), c.first) << c.seed;
    // Starts at 1 because the first draw was made above; `seed` then holds the state after 10,000
    // draws.
    for (int i = 1; i < 10000; ++i) random.randomInt();
    EXPECT_EQ(random.seed, c.afterTenThousand) << c.seed;
  }
}

TEST(Random, Dice) {
  QNRandom forth(1), back(1);
  for (const int expected : {2, 5, 4, 1, 2}) {
    EXPECT_EQ(forth.randomValue(1, 6), expected);
    // Swapped bounds give the same values from the same seed.
    EXPECT_EQ(back.randomValue(6, 1), expected);
  }
}

TEST(Random, EqualBoundsDrawNothing) {
  QNRandom random(7);
  EXPECT_EQ(random.randomValue(5, 5), 5);
  EXPECT_EQ(random.randomValue(5.f, 5.f), 5.f);
  EXPECT_EQ(random.randomValue(5., 5.), 5.);
  // The seed is unchanged, so these calls do not shift later draws.
  EXPECT_EQ(random.getSeed(), 7);
}

TEST(Random, WidestBounds) {
  const struct {
    std::int32_t v1, v2;
  } cases[] = {{kLowest, kHighest}, {kHighest, kLowest}, {kLowest, -1}, {kLowest, 5}, {-2, kHighest}};
  // The distance between the lowest and highest values is 2^32 - 1, too large for a 32-bit signed
  // integer.
  for (const auto& [v1, v2] : cases) {
    QNRandom random(1);
    for (int i = 0; i < 100; ++i) {
      const std::int32_t value = random.randomValue(v1, v2);
      EXPECT_TRUE(value >= std::min(v1, v2) && value <= std::max(v1, v2)) << v1 << ' ' << v2 << ' ' << value;
    }
  }
}

TEST(Random, HighestDraws) {
  constexpr std::int32_t kSeed = 1565604154;  // first draws 2^31 - 64, the highest
  // As a float, 2^31 - 64 rounds up to 2^31, so the upper bound can be reached. A double holds it
  // exactly and stays below.
  EXPECT_EQ(QNRandom(kSeed).randomFloat(), 1.f);
  EXPECT_EQ(QNRandom(kSeed).randomValue(8.f, 2.f), 8.f);
  EXPECT_LT(QNRandom(kSeed).randomDouble(), 1.);
  EXPECT_LT(QNRandom(kSeed).randomValue(2., 8.), 8.);
}

}  // namespace
}  // namespace TolvekCore
