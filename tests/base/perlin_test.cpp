#include "base/perlin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using platform::PerlinNoise;

TEST(PerlinNoise, IsSmoothAndFillsItsRangeWithoutLeavingIt) {
  float least = 1, most = 0, steepest = 0;
  for (float y = -3; y < 3; y += .125f) {
    for (float x = -20; x < 20; x += 1 / 64.f) {
      const float here = PerlinNoise(x, y);
      least = std::min(least, here);
      most = std::max(most, here);
      steepest = std::max(
          {steepest, std::abs(PerlinNoise(x - .01f, y) - here), std::abs(PerlinNoise(x, y - .01f) - here)});
    }
  }
  EXPECT_TRUE(least >= 0 && least < .2f) << least;
  EXPECT_TRUE(most <= 1 && most > .8f) << most;
  EXPECT_LT(steepest, .02f);
  EXPECT_NE(PerlinNoise(1e7 + .3, 0), PerlinNoise(1e7 + .31, 0)) << "a camera may shake for weeks";
}
