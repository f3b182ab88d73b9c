// The battle's random numbers. One seed gives the same draws on every phone, so that a battle can be played
// again: every random decision in it is drawn here, in a fixed order. Each battle has a generator of its own.
#pragma once

#include <cstdint>

namespace TolvekCore {

class RandomBase {
 public:
  RandomBase();  // seeded from the clock: set the seed where results must repeat
  explicit RandomBase(std::int32_t seed) : seed(seed) {}
  virtual ~RandomBase() = default;

  std::int32_t getSeed() const { return seed; }
  void setSeed(std::int32_t value) { seed = value; }

  virtual std::int32_t randomInt() = 0;  // 0 to 2147483646
  float randomFloat();  // 0 to 1; the highest draws round up to 1
  double randomDouble();  // from 0, below 1

  // A number between two bounds, given in either order. Integers include both; equal bounds draw nothing.
  std::int32_t randomValue(std::int32_t v1, std::int32_t v2);
  float randomValue(float v1, float v2);
  double randomValue(double v1, double v2);

  std::int32_t seed;  // the whole state: saved and written back, it repeats the draws in between
};

// Multiplies by 16807 modulo 2^31 - 1. Each step first applies MASK to the seed, so that 0 serves, too.
class QNRandom final : public RandomBase {
 public:
  static constexpr std::int32_t A = 16807, M = 2147483647, MASK = 123459876;

  using RandomBase::RandomBase;
  std::int32_t randomInt() override {  // inline, as a call would double its time
    constexpr std::uint32_t kModulus = M;  // modulo this, 2^31 is 1 and 2^32 is 2
    std::uint64_t x = std::uint32_t(seed ^ MASK);
    if (x > kModulus) [[unlikely]]
      x -= 2;
    const std::uint64_t product = x * A;
    const std::uint64_t rest = (product & kModulus) + (product >> 31);
    return seed = std::int32_t(rest < kModulus ? rest : rest - kModulus);
  }
};

}  // namespace TolvekCore
