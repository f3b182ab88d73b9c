#include "base/rotation.h"

#include <gtest/gtest.h>

using namespace platform;

static bool Near(Vec3 a, Vec3 b) { return Length(a - b) < 1e-4f; }

TEST(Rotation, LooksAndTurnsIntoEveryDirection) {
  for (const Vec3 to : {Vec3{0, 0, 1}, {0, 0, -3}, {0, 2, 0}, {0, -1, 0}, {1, 2, -3}, {-1, -.1f, -.1f}}) {
    for (const Vec3 up : {kWorldUp, -kWorldUp, Vec3{}}) {
      const Quat look = LookRotation(to, up);
      EXPECT_TRUE(Near(look * kWorldForward, Normalized(to)));
      EXPECT_GE(Dot(look * kWorldUp, up), -1e-5f);
    }
    EXPECT_TRUE(Near(FromToRotation(kWorldForward, to) * kWorldForward, Normalized(to)));
    EXPECT_TRUE(Near(FromToRotation(to, -to) * to, -to));
  }
  EXPECT_EQ(LookRotation({}), Quat());
  EXPECT_EQ(FromToRotation({}, kWorldUp), Quat());
  EXPECT_LT(Angle(AngleAxis(30, {}), FromEuler({0, 30, 0})), .01f);
}

TEST(Rotation, GoesPartOfTheShorterWay) {
  const Quat from = FromEuler({0, 10, 0}), to = FromEuler({0, 290, 0});
  EXPECT_NEAR(ToEuler(Slerp(from, to, .25f)).y, 350, .01);
  EXPECT_NEAR(ToEuler(Nlerp(from, to, .5f)).y, 330, .01);
  EXPECT_NEAR(ToEuler(Slerp(from, to, 7)).y, 290, .01);
  EXPECT_TRUE(Near(Slerp(Vec3{1, 0, 0}, Vec3{0, 3, 0}, .5f), Normalized(Vec3{1, 1, 0}) * 2));
}
