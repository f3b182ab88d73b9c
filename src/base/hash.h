// The 31-multiplier hash that keys stored data: h = 31 h + unit, wrapping at 32 bits.
#pragma once

#include <cstdint>
#include <string_view>

namespace platform {

// Hashes characters or UTF-16 units, each as `fold` changes it.
template <class Units, class Fold>
constexpr std::int32_t Hash31(const Units& units, Fold fold) {
  std::uint32_t hash = 0;
  for (auto unit : units) hash = hash * 31 + std::uint32_t(fold(unit));
  return std::int32_t(hash);
}

// The hash of an ASCII name.
constexpr std::int32_t Hash31(std::string_view name) {
  return Hash31(name, [](char c) { return static_cast<unsigned char>(c); });
}

}  // namespace platform
