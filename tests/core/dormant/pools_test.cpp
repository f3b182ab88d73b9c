/*
 * Checks two kinds of pool. The first, used through ListPool and the global ObjectPool, gives
 * objects away with Get and stores them again on Release. The second, TolvekCore::ObjectPool,
 * keeps hold of its items, marks them as used in Spawn and as free in Recycle, and lets Mode
 * decide what happens when none is free. Its items log their callbacks in a shared string, which
 * lets the tests compare the order of events.
 */
#include <gtest/gtest.h>

#include "core/dormant/growing_pool.h"
#include "core/dormant/object_pool.h"
#include "support/caught_log.h"

namespace {

// Shared by the tests here, so a test that compares it has to clear it first.
std::string told;

TEST(ObjectPool, GivesTheLastOneBackClean) {
  auto list = ListPool<int>::Get();
  list->assign(300, 7);
  ListPool<int>::Release(std::move(list));
  list = ListPool<int>::Get();
  // The capacity shows that it is the same list, and its emptiness that it was cleared on the way.
  EXPECT_TRUE(list->capacity() >= 300 && list->empty());
}

TEST(ObjectPool, ReleasedTwice) {
  CaughtLog log;
  ObjectPool<platform::SharedObject> pool;
  const auto timer = pool.Get();
  pool.Release(timer);
  // The second release is logged and otherwise ignored. If it were stored twice, the two Get calls
  // below would both return timer.
  pool.Release(timer);
  EXPECT_EQ(log.Text(), "Internal error. Trying to destroy object that is already released to pool.\n");
  EXPECT_EQ(pool.Get(), timer);
  EXPECT_FALSE(pool.Get() == timer);
  EXPECT_EQ(pool.countActive(), 2);
}

TEST(ObjectPool, WhatEndsMayGiveOthersBack) {
  struct Chest {
    platform::Delegate<void()> end;
    ~Chest() {
      if (end) end();
    }
  };
  ObjectPool<Chest> pool;
  for (int i = 0; i < 3; ++i) {
    auto chest = std::make_unique<Chest>();
    // Runs in the destructor, so Clear is still at work when three new chests arrive. They have no
    // end of their own, which stops the chain, and all three must remain in the pool.
    chest->end = [&] { pool.Release(std::make_unique<Chest>()); };
    pool.Release(std::move(chest));
  }
  pool.Clear();
  EXPECT_EQ(pool.countInactive(), 3);
}

struct Term : TolvekCore::IPoolItem {
  int value = 0;
  // The comma operator logs the letter and then returns true.
  bool OnCreated(TolvekCore::PoolOptions&) override { return told += 'c', true; }
  bool OnDestroying() override { return told += 'd', true; }
  void OnSpawned() override { told += 's'; }
  void OnRecycled() override { told += 'r'; }
};
using Terms = TolvekCore::ObjectPool<Term>;

// Spawning one more than count forces a single growth. Add and Multiple both take 4 to 8 but
// differ from 0, giving 1 and 2; any other number is the amount to add, so 3 takes 4 to 7. For 4
// to 8, five are in use and 8 - 4 - 1 = 3 remain.
TEST(GrowingPool, Growth) {
  struct Case {
    int mode, count, grown;
  };
  for (const Case& c : {Case{TolvekCore::PoolMode::Add, 4, 8},
                        {TolvekCore::PoolMode::Add, 0, 1},
                        {TolvekCore::PoolMode::Multiple, 4, 8},
                        {TolvekCore::PoolMode::Multiple, 0, 2},
                        {3, 4, 7}}) {
    Terms pool(c.count);
    pool.Mode = c.mode;
    for (int i = 0; i <= c.count; ++i) pool.Spawn();
    EXPECT_EQ(pool.Capacity(), c.grown) << c.mode << " " << c.count;
    EXPECT_EQ(pool.ResidueCount(), c.grown - c.count - 1);
  }
}

TEST(GrowingPool, RecoveryTakesBackInTurn) {
  Terms pool(3);
  pool.Mode = TolvekCore::PoolMode::Recovery;
  for (int i = 0; i < 3; ++i) pool.Spawn().value = i;
  std::string order;
  // With all three in use, Spawn takes back items 0 and 1 in turn and never item 2, the last.
  for (int i = 0; i < 4; ++i) order += std::to_string(pool.Spawn().value);
  EXPECT_EQ(order, "0101") << "the last one is left alone";
}

TEST(GrowingPool, StepsAndEnd) {
  told.clear();
  Terms pool(2);
  Term &a = pool.Spawn(), &b = pool.Spawn(), stranger;
  // Recycling a free item again returns true but triggers no callback, so told gains only one r.
  EXPECT_TRUE(pool.Recycle(a) && pool.Recycle(a));
  EXPECT_FALSE(pool.Recycle(stranger));
  EXPECT_EQ(&pool.Spawn(), &a);
  EXPECT_EQ(told, "ccssrs");
  std::string used;
  for (auto [term, inUse] : pool) used += (&term == &b ? "b" : "a") + std::to_string(inUse);
  EXPECT_EQ(used, "a1b1");

  const auto walk = [&] {
    // Emptying the pool during a walk makes the walk throw at its next step, after both items were
    // recycled and destroyed.
    for ([[maybe_unused]] auto item : pool) pool.DestroyAll(true);
  };
  EXPECT_THROW(walk(), std::logic_error);
  EXPECT_EQ(told, "ccssrsrrdd");
  EXPECT_EQ(pool.Capacity(), 0);
  pool.Spawn();
  EXPECT_EQ(pool.Capacity(), 2) << "fills anew";
}

TEST(GrowingPool, ListenersMayEmptyIt) {
  Terms pool(3);
  pool.Mode = TolvekCore::PoolMode::Recovery;
  for (int i = 0; i < 4; ++i) pool.Spawn();
  // The listener empties the pool from inside DestroyAll and then touches the term, so each item
  // must stay alive until its listener returns. The nested calls must not repeat a callback: three
  // items give three r and three d.
  pool.Recycled = pool.Destroying = [&](Term& term) {
    pool.DestroyAll(true);
    ++term.value;
  };
  told.clear();
  pool.DestroyAll(true);
  EXPECT_EQ(told, "rrrddd");

  pool.Recycled = pool.Destroying = nullptr;
  pool.Mode = 1;
  const Term* only = &pool.Spawn();
  pool.Mode = TolvekCore::PoolMode::Recovery;
  // The turn had advanced before the pool was emptied; a stale position would miss the only item.
  EXPECT_EQ(&pool.Spawn(), only) << "the turn begins anew";
}

TEST(GrowingPool, BuildsFromATemplate) {
  TolvekCore::ObjectPool<std::vector<int>> lists(std::make_unique<std::vector<int>>(3), 0, nullptr);
  lists.SetCapacity(2);
  EXPECT_EQ(lists.Capacity(), 2);
  // The template vector holds three zeros, yet the list handed out is empty.
  EXPECT_TRUE(lists.Spawn().empty());
  Terms terms(std::make_unique<Term>(), 0, nullptr);
  EXPECT_THROW(terms.Spawn(), std::logic_error);
}

}  // namespace
