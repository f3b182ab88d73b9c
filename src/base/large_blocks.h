// Room for megabytes that are about to be written whole: pictures, unpacked files. Fresh memory costs a fault
// for every page, which takes longer than filling it, so the system is asked for its large pages. Any thread.
#pragma once

#include <cstddef>

namespace platform {

constexpr std::size_t kLargePage = 2 << 20;
void PreferLargePages(void* memory, std::size_t bytes);  // only advice; nothing for a small block

// Reserves room in an empty vector or string.
template <class Container>
void ReserveLarge(Container& container, std::size_t count) {
  container.reserve(count);
  PreferLargePages(container.data(), count * sizeof(typename Container::value_type));
}

}  // namespace platform
