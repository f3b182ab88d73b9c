// Sorts a short list in place and keeps equal items in their order. Unlike std::stable_sort it never
// allocates, and it stays inside the list even when the comparison is no strict order.
#pragma once

#include <algorithm>
#include <functional>

namespace TolvekCore {

template <class List, class Before, class Key = std::identity>
void StableSort(List& list, Before before, Key key = {}) {
  for (auto next = list.begin(); next != list.end(); ++next)
    std::rotate(std::ranges::upper_bound(list.begin(), next, key(*next), before, key), next, next + 1);
}

}  // namespace TolvekCore
