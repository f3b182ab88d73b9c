// Sorts a long list and keeps equal items in their order. Unlike the library's sorts it stays inside the list
// when the comparison is no strict order, and it allocates nothing once `spare` has grown to the list's size.
#pragma once

#include <algorithm>
#include <vector>

namespace TolvekCore {

template <class T, class Before>
void MergeSort(std::vector<T>& list, Before before, std::vector<T>& spare) {
  const std::size_t size = list.size();
  spare.resize(size);
  for (std::size_t run = 1; run < size; run *= 2, list.swap(spare)) {
    for (std::size_t start = 0; start < size; start += 2 * run) {
      const std::size_t middle = std::min(start + run, size), end = std::min(middle + run, size);
      for (std::size_t left = start, right = middle, to = start; to < end; ++to) {
        const bool takeRight = left == middle || (right < end && before(list[right], list[left]));
        spare[to] = std::move(list[takeRight ? right++ : left++]);
      }
    }
  }
}

}  // namespace TolvekCore
