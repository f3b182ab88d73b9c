// Small helpers for lists.
#pragma once

#include <vector>

namespace GameUtility {

// A copy of the list, filled up with empty elements to `needSize`; never shorter than the list.
template <class T>
std::vector<T> SetListSize(std::vector<T> list, int needSize) {
  if (needSize > int(list.size())) list.resize(std::size_t(needSize));
  return list;
}

}  // namespace GameUtility
