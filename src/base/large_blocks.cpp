#include "base/large_blocks.h"

#include <sys/mman.h>

#include <memory>

namespace platform {

void PreferLargePages([[maybe_unused]] void* memory, [[maybe_unused]] std::size_t bytes) {
#ifdef MADV_HUGEPAGE
  constexpr std::size_t kPage = 2 << 20;
  if (std::align(kPage, kPage, memory, bytes)) madvise(memory, bytes / kPage * kPage, MADV_HUGEPAGE);
#endif
}

}  // namespace platform
