#include "platform/device/background.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <latch>
#include <mutex>
#include <string>
#include <vector>

namespace platform {
namespace {

TEST(Workers, DoNotEachKeepTheRoomOfTheirLargestFile) {
  constexpr int kWorkers = 16;
  constexpr std::size_t kFile = 8 << 20;
  const auto unpack = [](std::size_t size) { return std::string(size, 'x').back(); };
  unpack(2 * kFile);  // from now on the C library takes smaller blocks from its heaps
  const std::size_t before = mallinfo2().arena;
  if (!before) GTEST_SKIP() << "another allocator does the work";

  std::latch allBusy(kWorkers);
  std::mutex inTurn;
  std::vector<Shared<Request<char>>> requests;
  for (int i = 0; i < kWorkers; ++i) {
    requests.push_back(RunInBackground([&] {
      allBusy.arrive_and_wait();
      const std::lock_guard lock(inTurn);
      return unpack(kFile);
    }));
  }
  for (const auto& request : requests) request->Result();
  EXPECT_LT(mallinfo2().arena, before + 4 * kFile);
}

}  // namespace
}  // namespace platform
