/*
 * Drives the id generator with a clock set by hand, and checks that a pool of weak references
 * really reuses its items. An id holds the time in the bits from 22 up, with the worker and a
 * running number below. The clock is a plain function, so its state lies in globals that a test
 * must set before making a generator.
 */
#include "core/dormant/snowflake.h"

#include <gtest/gtest.h>

#include "core/dormant/weak_reference_pool.h"

namespace Engine::Ambrel {
namespace {

constexpr std::int64_t kStart = 1600000000000;
std::int64_t now, reads;
std::int64_t Clock() { return ++reads % 10000 ? now : ++now; }  // a millisecond passes every 10000 reads

TEST(Sfid, IdsTellWorkerAndTime) {
  now = kStart;
  Sfid maker(5, Clock);
  const std::int64_t id = maker.NewId();
  EXPECT_EQ(maker.NewId(), id + 1);
  EXPECT_EQ(Sfid::GetWorkerId(id), 5);
  EXPECT_EQ(Sfid::GetDateTime(id), platform::UtcTime(kStart));
  EXPECT_EQ(Sfid::GenerateTimestamp(Sfid::GetDateTime(id)), id >> 22);

  ++now;
  // The time rose by one and the running number is 0, as in `id`, so the difference is exactly one
  // unit of bit 22.
  EXPECT_EQ(maker.NewId() - id, 1 << 22) << "a new millisecond starts again at 0";
  now = kStart;
  try {
    maker.NewId();
    ADD_FAILURE();
  } catch (const std::runtime_error& error) {
    EXPECT_STREQ(error.what(), "时钟向后移动。 拒绝为1毫秒生成Id");
  }
  now = kStart + 1;
  EXPECT_EQ(maker.NewId() - id, (1 << 22) + 1) << "and goes on from where it was";
}

TEST(Sfid, WaitsWhenAMillisecondIsUsedUp) {
  now = kStart, reads = 0;
  Sfid maker(0, Clock);
  std::int64_t last = maker.NewId();
  // Without waiting, 5001 ids would read the clock too few times to move it, so a later `now`
  // proves that the generator waited.
  for (int i = 0; i < 5000; ++i) {
    const std::int64_t id = maker.NewId();
    ASSERT_GT(id, last);
    last = id;
  }
  EXPECT_GT(now, kStart);
  const auto earlier = Sfid::NewGid();
  EXPECT_LT(earlier, Sfid::NewGid());
}

TEST(WeakReferencePool, AimsAnew) {
  WeakReferencePool<> pool(1);
  const auto first = platform::Make<platform::SharedObject>(),
             second = platform::Make<platform::SharedObject>();
  auto item = pool.Spawn(first.Get());
  const auto* address = item.get();
  pool.Recycle(std::move(item));
  pool.Recycle(nullptr);
  const auto other = WeakReferencePool<>().Spawn(nullptr);  // gets the memory of `item` if it was freed
  item = pool.Spawn(second.Get());
  EXPECT_EQ(item.get(), address);
  EXPECT_EQ(item->Target.Get(), second.Get());
  // The item doesn't keep its target alive, and its reference turns empty.
  second->Destroy();
  EXPECT_FALSE(item->Target);
}

}  // namespace
}  // namespace Engine::Ambrel
