// Random numbers for all that is only seen or heard: one generator for the program, seeded from the clock.
// What decides a battle is drawn from core/random.h. Main thread only.
#pragma once

#include <cstdint>

namespace platform {

struct Random {
  static void Seed(std::int64_t seed);  // the same seed gives the same draws

  static int Below(int min, int max);  // from `min`, below `max`; `min` when there is no such number
  static float Between(float min, float max);  // both included
};

}  // namespace platform
