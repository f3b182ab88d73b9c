/*
 * Checks the order in which IndexArray and IndexMap hand out numbers, take them back and grow.
 * Freed numbers return last in, first out, and the exact sequence matters because scripts see it.
 * The later tests read and write indexPool directly, as loading saved state does.
 */
#include "core/index_map.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "support/caught_log.h"

namespace {

TEST(IndexMap, NumbersThatScriptsSee) {
  IndexMap<std::string> map;
  for (int i = 1; i <= 5; ++i) ASSERT_EQ(map.SpawnIndex(), i);
  map.data[4] = "four";
  map.DeSpawnIndex(2);
  map.DeSpawnIndex(3);
  EXPECT_EQ(map.SpawnIndex(), 3) << "the one freed last";
  EXPECT_EQ(map.SpawnIndex(), 2);
  // Number 16 needs a seventeenth slot, as slot 0 is not handed out here, so storage doubles to 32
  // and keeps its contents.
  for (int i = 6; i <= 16; ++i) ASSERT_EQ(map.SpawnIndex(), i);
  EXPECT_EQ(map.data.size(), 32u);
  EXPECT_EQ(map.data[4], "four");
  map.Clear();
  EXPECT_EQ(map.SpawnIndex(), 1);
  EXPECT_EQ(map.data[4], "");
  EXPECT_THROW(map[32], std::out_of_range);

  IndexArray highest(IndexArray::Order::Highest);
  for (int i = 15; i >= 0; --i) ASSERT_EQ(highest.SpawnIndex(), i);
  EXPECT_EQ(highest.maxCount, 16);
  // After 15 down to 0 the room doubles to 32, and the new upper half starts from its top.
  EXPECT_EQ(highest.SpawnIndex(), 31);
}

TEST(IndexMap, FreeingTwiceGivesNoNumberTwice) {
  CaughtLog log;
  IndexMap<int> map;
  map.SpawnIndex();
  map.SpawnIndex();
  EXPECT_TRUE(map.DeSpawnIndex_s(1));
  EXPECT_FALSE(map.DeSpawnIndex_s(1));
  map.DeSpawnIndex(1);
  map.DeSpawnIndex(0);
  map.DeSpawnIndex(99);
  // Four frees of numbers not in use leave a single log line. Had 1 been stored twice, the second
  // SpawnIndex below would return 1 again instead of 3.
  EXPECT_EQ(log.Text(), "重复回收索引int, 1\n");
  EXPECT_EQ(map.SpawnIndex(), 1);
  EXPECT_EQ(map.SpawnIndex(), 3);
}

TEST(IndexArray, ListsTheNumbersInUse) {
  struct Case {
    const char* name;
    void (*change)(IndexArray& numbers);
    std::vector<int> inUse;
    int next;
  };
  // The numbers in use start as 1, 2, 3, 4. Freeing 2 moves the last number into its place, giving
  // 1, 4, 3, while RemoveAt keeps the order. In "loaded" the pool is rewritten to 4, 2, 3, 1
  // behind the array's back, and freeing 4 must still find it in place 1.
  for (const Case& c : {
           Case{"free", [](IndexArray& n) { n.DeSpawnIndex(2); }, {1, 4, 3}, 2},
           {"remove in order", [](IndexArray& n) { n.RemoveAt(1); }, {2, 3, 4}, 1},
           {"last to a place", [](IndexArray& n) { n.MoveBottomIndex(2); }, {1, 4, 2, 3}, 5},
           {"swap, then free", [](IndexArray& n) { n.SwapIndex(1, 3), n.DeSpawnIndex(3); }, {4, 2, 1}, 3},
           {"loaded",
            [](IndexArray& n) { n.indexPool[1] = 4, n.indexPool[4] = 1, n.DeSpawnIndex(4); },
            {1, 2, 3},
            4},
       }) {
    IndexArray numbers;
    for (int i = 0; i < 4; ++i) numbers.SpawnIndex();
    c.change(numbers);
    EXPECT_EQ(std::vector(&numbers.indexPool[1], &numbers.indexPool[1] + numbers.indexPoolCount), c.inUse)
        << c.name;
    for (int i = 0; i < 10; ++i)
      EXPECT_EQ(numbers.Has(i), std::ranges::count(c.inUse, i) == 1) << c.name << i;
    EXPECT_EQ(numbers.SpawnIndex(), c.next) << c.name;
  }
}

TEST(IndexArray, GoesOnAfterLoading) {
  IndexArray numbers, loaded;
  for (int i = 0; i < 20; ++i) numbers.SpawnIndex();
  // These three fields are all that is carried over, so the rest has to be worked out from them.
  loaded.indexPool = numbers.indexPool;
  loaded.indexPoolCount = numbers.indexPoolCount;
  loaded.maxCount = numbers.maxCount;
  EXPECT_TRUE(loaded.Has(20));
  loaded.DeSpawnIndex(19);
  EXPECT_EQ(loaded.SpawnIndex(), 19);
  EXPECT_EQ(loaded.SpawnIndex(), 21);
}

}  // namespace
