// Shuffling and masks, for the battle and its data. Shuffling is part of a battle's result: it draws and
// swaps in a fixed order. Other folders add functions for their own types to this namespace.
#pragma once

#include <cstdint>
#include <iterator>
#include <utility>

#include "core/random.h"

namespace TolvekCore::QNUtils {

template <class List>
void RamdomSort(List& list, RandomBase& random) {
  auto* items = std::data(list);
  for (int i = 0, count = int(std::size(list)); i < count; ++i) {
    const int j = random.randomValue(0, count - 1);
    if (j != i) std::swap(items[i], items[j]);
  }
}

// The members of a flag enumeration as one number.
template <class Enums>
std::uint32_t CombineMask(const Enums& enums) {
  std::uint32_t mask = 0;
  for (const auto value : enums) mask |= std::uint32_t(value);
  return mask;
}

}  // namespace TolvekCore::QNUtils
