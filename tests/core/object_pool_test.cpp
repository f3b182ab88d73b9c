/*
 * Checks how FastPool creates, hands out and takes back objects, what it does when a callback
 * throws, and its use from several threads. Timer writes one letter per step into `told`, so the
 * order of steps can be compared as text.
 */
#include "core/object_pool.h"

#include <gtest/gtest.h>

#include <thread>

#include "support/caught_log.h"

namespace {

std::string told;

struct Timer : platform::SharedObject, Engine::Ambrel::IPoolItem {
  void OnCreated() override { told += 'c'; }
  void OnSpawned() override { told += 's'; }
  void OnRecycled() override { told += 'r'; }
};

TEST(FastPool, SharedObjectsStayOnTheMainThread) {
  Engine::Ambrel::FastPool<Timer> pool;
  // The temporary jthread joins at the end of this statement, before the pool it refers to is
  // destroyed.
  std::jthread([&] { EXPECT_THROW(pool.Spawn(), std::logic_error); });
}

TEST(FastPool, TellsEachStep) {
  CaughtLog log;
  told.clear();
  Engine::Ambrel::FastPool<Timer> pool;
  // Exceptions from this callback are logged and the spawn goes on, once for each of the two
  // objects created.
  pool.OnCreated = [](Timer&) { throw std::runtime_error("ignored"); };
  auto a = pool.Spawn(), b = pool.Spawn();
  pool.Recycle(a);
  pool.Recycle(nullptr);
  EXPECT_EQ(pool.SpawnedCount(), 1);
  EXPECT_EQ(pool.Spawn(), a);
  // Both objects are created and spawned, "cscs"; then a is recycled, "r", and handed out again
  // without a new creation, "s". Recycling null adds nothing.
  EXPECT_EQ(told, "cscsrs");
  EXPECT_EQ(log.Count(platform::LogKind::Exception), 2);

  pool.OnRecycled = [](Timer&) { throw std::runtime_error("stays out"); };
  EXPECT_THROW(pool.Recycle(a), std::runtime_error);
  // When OnRecycled throws, the object still counts as spawned.
  EXPECT_EQ(pool.SpawnedCount(), 2);

  Engine::Ambrel::IFastPool& any = pool;
  EXPECT_THROW(any.Recycle(platform::Make<platform::SharedObject>()), std::bad_cast);
  pool.Clear();
  EXPECT_EQ(pool.SpawnedCount(), 0);
}

TEST(FastPool, ServesManyThreads) {
  using Numbers = std::vector<int>;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([] {
      for (int n = 0; n < 10000; ++n) {
        auto numbers = Engine::Ambrel::FastPool<Numbers>::Shared().Spawn();
        // Earlier users left a number in the list, so the pool has to empty it between uses.
        ASSERT_TRUE(numbers->empty());
        numbers->push_back(n);
        Engine::Ambrel::FastPool<Numbers>::Shared().Recycle(std::move(numbers));
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(Engine::Ambrel::FastPool<Numbers>::Shared().SpawnedCount(), 0);
}

}  // namespace
