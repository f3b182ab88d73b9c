// What the package manager costs a frame in which nothing is downloaded.
#include <cstdlib>
#include <new>

#include "base/log.h"
#include "base/temporary_folder.h"
#include "benches/bench.h"
#include "platform/scene/app.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/package_manager.h"

using namespace RemotePackage;

// One counter per thread: what other threads allocate stays out of the figure.
static thread_local long allocations = 0;

// Replaces the global operator for the whole program. Zero bytes are asked for as one, because
// `malloc(0)` may return null, which would be taken for a lack of memory.
void* operator new(std::size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size ? size : 1)) return memory;
  throw std::bad_alloc();
}
// Memory from the operator above comes from `malloc`, so both forms must give it back with `free`.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

struct IdleManager {
  IdleManager() {
    platform::SetConsoleLog(false);
    manager.CacheDir = cache.Path();
    manager.InitFromConfig(std::make_shared<RemoteResConfig>());
    // Two frames pass before anything is measured, which keeps the first frames' work out of the
    // figures.
    app.Run(2);
  }
  // Declared first and so destroyed last: the folder outlives the app that is stepped over it.
  const TemporaryFolder cache;
  platform::App app;
  PackageManager& manager = *PackageManager::Instance();
};

}  // namespace

FIGURE("packages.idle", "ns") {
  IdleManager idle;
  return Nanoseconds([&] { idle.manager.OnFrame(); });
}

FIGURE("packages.idle_allocations", "in 1000 frames") {
  IdleManager idle;
  const long before = allocations;
  idle.app.Run(1000);
  return double(allocations - before);
}
