#include "core/random.h"

#include <algorithm>

#include "base/clock.h"

namespace TolvekCore {
namespace {

// Equal bounds and NaN draw nothing.
template <class T, class Fraction>
T Between(T v1, T v2, Fraction fraction) {
  if (v1 < v2) return (v2 - v1) * fraction() + v1;
  if (v1 > v2) return (v1 - v2) * fraction() + v2;
  return v1;
}

}  // namespace

RandomBase::RandomBase() : seed(std::int32_t(platform::UnixMilliseconds())) {}

float RandomBase::randomFloat() { return float(randomInt()) * 0x1p-31f; }

double RandomBase::randomDouble() { return randomInt() / 2147483647.0; }

std::int32_t RandomBase::randomValue(std::int32_t v1, std::int32_t v2) {
  if (v1 == v2) return v1;
  const auto [low, high] = std::minmax(v1, v2);
  // Overflows for bounds 2^31 and more apart, but stays between them. Stored battles rely on the results.
  const auto count = std::int32_t(std::uint32_t(high) - std::uint32_t(low) + 1);
  const std::int32_t drawn = randomInt();
  return low + (count ? drawn % count : drawn);
}

float RandomBase::randomValue(float v1, float v2) {
  return Between(v1, v2, [this] { return randomFloat(); });
}

double RandomBase::randomValue(double v1, double v2) {
  return Between(v1, v2, [this] { return randomDouble(); });
}

}  // namespace TolvekCore
