#include "base/files.h"

#include <fmt/core.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <future>
#include <memory>
#include <thread>

#include "base/clock.h"
#include "base/main_queue.h"
#include "base/temporary_folder.h"
#include "base/utf.h"
#include "support/caught_log.h"

namespace platform {
namespace {

TEST(Files, ConfinedPath) {
  const struct {
    const char *name, *path;
  } cases[] = {
      {"a/b.txt", "root/a/b.txt"}, {"a\\b", "root/a/b"}, {"a/../b", "root/b"},
      {"./a//b/", "root/a/b"},     {"../a", nullptr},    {"a/../../b", nullptr},
      {"/etc/passwd", nullptr},    {"\\a", nullptr},     {"c:\\a", nullptr},
      {"a/..\\..\\b", nullptr},
  };
  for (const auto& c : cases) {
    const auto path = ConfinedPath("root", c.name);
    EXPECT_EQ(path.value_or("none"), c.path ? c.path : "none") << c.name;
  }
  EXPECT_FALSE(ConfinedPath("root", std::string_view("a\0b", 3)));
}

TEST(Files, ReplaceKeepsTheOldFileWhenItFails) {
  const TemporaryFolder temporary;
  const std::string& folder = temporary.Path();
  ReplaceFile(folder + "/new/a", "old");
  ReplaceFile(folder + "/new/a", "newer");
  EXPECT_EQ(ReadFile(folder + "/new/a"), "newer");
  EXPECT_FALSE(ReadFile(folder + "/none"));
  EXPECT_FALSE(ReadFile(folder));
  EXPECT_ANY_THROW(ReplaceFile(folder + "/new", "a folder is in the way"));
  EXPECT_EQ(std::distance(std::filesystem::recursive_directory_iterator(folder), {}), 2) << "no drafts stay";
}

TEST(Files, OnlyDraftsOfProcessesThatHaveGoneAreSwept) {
  const TemporaryFolder folder;
  const pid_t gone = ::fork();
  if (gone == 0) ::_exit(0);
  ::waitpid(gone, nullptr, 0);
  const std::string left = fmt::format(".{}-7.new", gone), ours = fmt::format(".{}-7.new", ::getpid());
  const std::string kept[] = {"a" + ours, "a/b" + ours, left.substr(1),
                              "a.new",    "a/x.1-.new", "a" + left + "er"};
  for (const std::string& name : kept) ReplaceFile(folder / name, "");
  for (const std::string& name : {"b" + left, "a/b.json" + left}) ReplaceFile(folder / name, "");
  SweepDrafts(folder.Path(), {});
  for (const std::string& name : kept) EXPECT_TRUE(ReadFile(folder / name)) << name;
  EXPECT_EQ(std::distance(std::filesystem::recursive_directory_iterator(folder.Path()), {}), 7);
}

TEST(MainQueue, OneFailingActionStopsNoOther) {
  CaughtLog log;
  MainQueue queue;
  std::string order;
  queue.Post([&] { throw std::runtime_error("broken"); });
  queue.Post([&] {
    order += 'a';
    queue.Post([&] { order += 'b'; });
  });
  queue.Run();
  EXPECT_EQ(order, "a") << "what an action posts waits for the next run";
  queue.Run();
  EXPECT_EQ(order, "ab");
  EXPECT_EQ(log.Text(), "broken\n");
}

TEST(MainQueue, WhatIsDroppedMayPost) {
  MainQueue queue;
  std::future<void> posting;
  const auto end = [&](int*) {
    posting = std::async(std::launch::async, [&] { queue.Post([] {}); });
    EXPECT_EQ(posting.wait_for(std::chrono::seconds(5)), std::future_status::ready);
  };
  queue.Post([held = std::shared_ptr<int>(nullptr, end)] {});
  queue.Clear();
  EXPECT_TRUE(posting.valid());
}

TEST(Log, AListenerMayWaitForAThreadThatLogs) {
  CaughtLog log;
  std::future<void> logging;
  const LogListener listener([&](const LogEntry&) {
    if (logging.valid()) return;
    logging = std::async(std::launch::async, [] { LogWarning("from afar"); });
    EXPECT_EQ(logging.wait_for(std::chrono::seconds(5)), std::future_status::ready);
  });
  LogWarning("from here");
  PumpLog();
  EXPECT_EQ(log.Text(), "from here\nfrom afar\n");
}

TEST(Log, EntriesOfOtherThreadsWaitForTheMainThread) {
  CaughtLog log;
  int early = 0;
  const LogListener listener([&](const LogEntry&) { ++early; }, LogListener::On::LoggingThread);
  std::thread([] { LogWarning("from afar"); }).join();
  EXPECT_EQ(early, 1);
  EXPECT_EQ(log.Text(), "");
  PumpLog();
  EXPECT_EQ(log.Text(), "from afar\n");
}

TEST(Clock, CalendarAndBack) {
  const DateTime time = UtcTime(951827696789);
  EXPECT_EQ(time, (DateTime{2000, 2, 29, 12, 34, 56, 789, 2}));
  EXPECT_EQ(FromUtc(time), 951827696789);
  EXPECT_EQ(UtcTime(-1).millisecond, 999);
  EXPECT_EQ(UtcTime(-1).year, 1969);
  EXPECT_EQ(FromLocal(LocalTime(951827696789)), 951827696789);
}

TEST(Utf, UnitsAndBack) {
  const std::string text = "a中😀\xFFz";
  EXPECT_EQ(Utf16Length(text), 6u);
  EXPECT_EQ(ToUtf8(ToUtf16(text)), "a中😀\uFFFDz");
  EXPECT_EQ(ToUtf16("\xC0\x80\xED"), u"\uFFFD\uFFFD\uFFFD") << "overlong and cut sequences";
}

}  // namespace
}  // namespace platform
