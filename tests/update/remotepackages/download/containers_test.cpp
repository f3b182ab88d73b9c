#include <gtest/gtest.h>

#include <thread>

#include "support/caught_log.h"
#include "update/remotepackages/download/debug_info_collector.h"
#include "update/remotepackages/download/download_events.h"
#include "update/remotepackages/download/safe_containers.h"

using namespace RemotePackage;

namespace {

std::vector<int> Items(const SafeOperateList<int>& list) {
  const auto all = list.GetEnumerator();
  return {all.begin(), all.end()};
}

TEST(SafeContainers, AListChangesWithinItsBoundsAndLoopsSeeNoChange) {
  SafeOperateList<int> list(std::vector{1, 2, 3});
  list.InsertRange(1, {7, 8});
  list.Insert(5, 9);
  list.RemoveRange(2, 2);
  list.Set(0, 4);
  list.AddRange({6, 7});
  EXPECT_EQ(list.RemoveAll([](int item) { return item == 7; }), 2);
  EXPECT_THROW(list.RemoveRange(3, 2), std::out_of_range);
  EXPECT_THROW(list.Insert(-1, 0), std::out_of_range);

  std::vector<int> seen;
  for (const int item : list.GetEnumerator()) {
    seen.push_back(item);
    list.Clear();
    list.Add(item);
    EXPECT_EQ(Items(list), std::vector{item});
  }
  EXPECT_EQ(seen, (std::vector{4, 3, 9, 6}));
}

TEST(SafeContainers, TryAddReplacesWhereAddRefuses) {
  SafeOperateDict<int, std::string> names;
  names.Add(1, "one");
  EXPECT_THROW(names.Add(1, "uno"), std::invalid_argument);
  names.TryAdd(1, "eins");
  names.TryAdd(2, "zwei");
  std::string name;
  EXPECT_TRUE(names.TryGetValue(1, name));
  EXPECT_EQ(name, "eins");
  for (const auto& [key, value] : names.GetEnumerator()) EXPECT_TRUE(names.Remove(key));
  EXPECT_EQ(names.Count(), 0);
}

struct Pooled : ISimpleObjectPoolItem {
  std::string told;
  void OnSpwaned() override { told += "out "; }
  void OnRecycled() override { told += "in "; }
};

TEST(SimpleObjectPool, MakesOnlyWhatItLacksAndTakesNothingBackTwice) {
  const CaughtLog log;
  int made = 0;
  SimpleObjectPool<Pooled> pool(2, [&] { return ++made, std::make_shared<Pooled>(); });
  const auto first = pool.Spwan(), second = pool.Spwan();
  EXPECT_EQ(made, 2);
  pool.Recycle(first);
  pool.Recycle(first);
  pool.Recycle(nullptr);
  EXPECT_EQ(log.Text(), "xxxxxxxxxxxxxxxxxxx:Pooled\n");
  EXPECT_EQ(pool.Spwan(), first);
  EXPECT_NE(pool.Spwan(), first);
  EXPECT_EQ(made, 3);
  EXPECT_EQ(first->told, "out in out ");
}

struct Hears : DownloadEvents<int> {
  std::function<void()> then;
  explicit Hears(std::function<void()> action) : then(std::move(action)) {}
  void OnProgressChanged(int&) override { then(); }
};

TEST(EventRelay, OutlastsReceiversThatThrowLeaveAndEnd) {
  const CaughtLog log;
  EventRelay<int> relay;
  std::string heard;
  Hears removed([&] { heard += "removed "; });
  auto destroyed = std::make_unique<Hears>([&] { heard += "destroyed "; });
  Hears first([&] {
    relay.RemoveReceiver(&removed);
    destroyed.reset();
    throw std::runtime_error("clumsy");
  });
  for (Hears* one : {&first, &removed, destroyed.get(), &removed}) relay.TryAddReceiver(one);
  int source = 0;
  relay.OnProgressChanged(source);
  relay.OnProgressChanged(source);
  EXPECT_EQ(heard, "removed ");
  EXPECT_EQ(log.Count(platform::LogKind::Exception), 2);
}

TEST(EventRelay, RemovingWaitsForAWorkerThatIsInsideTheReceiver) {
  EventRelay<int> relay;
  std::atomic<bool> entered = false, left = false;
  Hears slow([&] {
    entered = true;
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    left = true;
  });
  relay.AddReceiver(&slow);
  int source = 0;
  const std::jthread worker([&] { relay.OnProgressChanged(source); });
  while (!entered) std::this_thread::yield();
  relay.RemoveReceiver(&slow);
  EXPECT_TRUE(left);
}

TEST(DebugInfoCollector, BreaksTheLineAtEachLevelsFirstText) {
  DebugInfoCollector report;
  report.Write("a");
  report.IncIndentLevel();
  report.Write("b");
  report.Write("c");
  report.WriteLine("d");
  report.DecIndentLevel();
  report.Write("e");
  EXPECT_EQ(report.ToString(), "\na\n  bc\n  de");
}

}  // namespace
