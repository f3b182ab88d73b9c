// Vectors and turns that are equal but for rounding: EXPECT_TRUE(Near(object->Position(), {1, 2, 3}));
#pragma once

#include <gtest/gtest.h>

#include "base/rotation.h"

inline testing::AssertionResult Near(platform::Vec3 seen, platform::Vec3 wanted, float within = 1e-3f) {
  if (Length(seen - wanted) <= within) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "it is " << seen.x << ", " << seen.y << ", " << seen.z << " and not "
                                     << wanted.x << ", " << wanted.y << ", " << wanted.z;
}

inline testing::AssertionResult TurnedTo(platform::Quat seen, platform::Vec3 angles, float degrees = .05f) {
  if (Angle(seen, platform::FromEuler(angles)) <= degrees) return testing::AssertionSuccess();
  return Near(ToEuler(seen), angles, -1);
}
