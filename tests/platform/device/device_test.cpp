/*
 * Checks two facts read from the surroundings, the network's reach and the system language, by
 * changing those surroundings first. The network test does so in a forked child, so the test
 * process keeps its own network; the language test sets the locale variables and reads the facts
 * again after each change.
 */
#include "platform/device/device.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {
namespace {

TEST(NetworkReach, NeedsMoreThanTheLoopback) {
  constexpr int kRefused = 77;
  const pid_t child = fork();
  if (!child) {  // on a machine without any network
    if (unshare(CLONE_NEWNET) != 0 && unshare(CLONE_NEWUSER | CLONE_NEWNET) != 0) _exit(kRefused);
    // The answer travels home as the exit status, so its number must differ from kRefused.
    _exit(int(NetworkReach()));
  }
  int status = 0;
  waitpid(child, &status, 0);
  ASSERT_TRUE(WIFEXITED(status));
  if (WEXITSTATUS(status) == kRefused) GTEST_SKIP() << "the system lets nobody leave its network";
  EXPECT_EQ(Reachability(WEXITSTATUS(status)), Reachability::NotReachable);
}

TEST(Language, IsTheLocales) {
  const auto chosen = [](const char* messages, const char* rest) {
    unsetenv("LC_ALL");
    messages ? setenv("LC_MESSAGES", messages, 1) : unsetenv("LC_MESSAGES");
    rest ? setenv("LANG", rest, 1) : unsetenv("LANG");
    return ReadDeviceFacts().language;
  };
  using enum SystemLanguage;
  EXPECT_EQ(chosen("zh_TW.UTF-8", "de_DE"), ChineseTraditional);
  EXPECT_EQ(chosen("", "de_DE"), German);
  // "es_ES" is a well-formed locale, yet it gives Unknown and not the English of an unset one.
  EXPECT_EQ(chosen(nullptr, "es_ES.UTF-8"), Unknown);
  for (const char* plain : {"C", "C.UTF-8", "POSIX"}) EXPECT_EQ(chosen(nullptr, plain), English) << plain;
  EXPECT_EQ(chosen(nullptr, nullptr), English);
}

}  // namespace
}  // namespace platform
