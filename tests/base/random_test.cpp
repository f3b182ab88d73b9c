#include "base/random.h"

#include <gtest/gtest.h>

#include <climits>
#include <set>

using platform::Random;

TEST(ViewChance, RepeatsFromASeedAndKeepsItsBounds) {
  Random::Seed(7);
  const int first = Random::Below(INT_MIN, INT_MAX);
  std::set<int> seen;
  double sum = 0;
  for (int i = 0; i < 1000; ++i) {
    seen.insert(Random::Below(-1, 2));
    sum += Random::Between(10, 20);
  }
  EXPECT_EQ(seen, (std::set{-1, 0, 1}));
  EXPECT_NEAR(sum / 1000, 15, .3);
  EXPECT_EQ(Random::Below(5, 5), 5);
  Random::Seed(7);
  EXPECT_EQ(Random::Below(INT_MIN, INT_MAX), first);
}
