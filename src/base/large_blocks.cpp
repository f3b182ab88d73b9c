/*
 * Advises the kernel to use huge pages for the whole 2 MiB stretches inside a block.
 */
#include "base/large_blocks.h"

#include <sys/mman.h>

#include <memory>

namespace platform {

void PreferLargePages([[maybe_unused]] void* memory, [[maybe_unused]] std::size_t bytes) {
#ifdef MADV_HUGEPAGE
  // Of 5 MiB that start 1 MiB past a boundary, 4 MiB get the advice.
  if (std::align(kLargePage, kLargePage, memory, bytes))
    madvise(memory, bytes / kLargePage * kLargePage, MADV_HUGEPAGE);
#endif
}

}  // namespace platform
