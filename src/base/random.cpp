/*
 * One 64-bit state, shared by all callers, moves on by a fixed step at each draw; both ranges are
 * scaled from the upper half of the mixed bits.
 */
#include "base/random.h"

#include <chrono>

#include "base/methods.h"

namespace platform {
namespace {

auto state = std::uint64_t(std::chrono::system_clock::now().time_since_epoch().count());

std::uint32_t Draw() {  // a counter with its bits mixed, so any seed is good
  std::uint64_t bits = state += 0x9E3779B97F4A7C15;
  bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
  bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
  return std::uint32_t(bits >> 32);
}

}  // namespace

void Random::Seed(std::int64_t seed) { state = std::uint64_t(seed); }

int Random::Below(int min, int max) {
  if (max <= min) return min;
  // Scaled rather than reduced by a remainder: from 0 to 10, a draw of 0x80000000 gives 5. The
  // width is taken in 64 bits because max - min can overflow an int.
  return int(min + std::int64_t(Draw() * std::uint64_t(std::int64_t(max) - min) >> 32));
}

float Random::Between(float min, float max) { return float(min + (double(max) - min) * Draw() / UINT32_MAX); }

DESCRIBE(Random) { METHODS(Seed, Below, Between); }

}  // namespace platform
