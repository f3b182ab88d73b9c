// What battles compute with: chance, and vectors on the plane.
#include <array>

#include "benches/bench.h"
#include "core/math.h"
#include "core/random.h"
#include "core/vector.h"

using namespace TolvekCore;

// Runs 1000 rounds in each timed call, so that reading the clock weighs little. `per` is the
// number of operations in a round, and the result is the time of one.
template <class F>
static double PerRound(F round, double per = 1) {
  return Nanoseconds(
      [&] {
        for (int i = 0; i < 1000; ++i) round(i);
      },
      1000 * per);
}

FIGURE("core.random", "ns") {
  QNRandom random(1);
  std::int32_t sum = 0;
  const double time = PerRound([&](int) { sum += random.randomInt(); });
  // Uses the sum after the timing, so the compiler can't drop the draws as unused.
  Keep(sum);
  return time;
}
FIGURE("core.random_between", "ns") {
  QNRandom random(1);
  std::int32_t sum = 0;
  const double time = PerRound([&](int) { sum += random.randomValue(1, 6); });
  Keep(sum);
  return time;
}
FIGURE("core.vector", "ns") {  // one of four operations that take a unit closer to its target
  std::array<QNVector2d, 1000> units;
  for (int i = 0; i < 1000; ++i) units[std::size_t(i)] = {i * 0.1, i * 0.2};
  const QNVector2d target(50, 60);
  const auto step = [&](int i) {
    QNVector2d& at = units[std::size_t(i)];
    // Subtracts, normalizes, scales and adds: the four operations behind the 4 given to PerRound.
    // Each round moves a different unit by 0.01 towards the target.
    at = at + (target - at).Normalized() * 0.01;
  };
  const double time = PerRound(step, 4);
  Keep(units);
  return time;
}
FIGURE("core.sine", "ns") {
  double sum = 0;
  // The angles run from 0 to 9.99, a little more than one and a half turns if they are radians.
  const double time = PerRound([&](int i) { sum += QNMath::Sin(i * 0.01); });
  Keep(sum);
  return time;
}
