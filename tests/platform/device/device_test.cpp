#include "platform/device/device.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {
namespace {

TEST(NetworkReach, NeedsMoreThanTheLoopback) {
  constexpr int kRefused = 77;
  const pid_t child = fork();
  if (!child) {  // on a machine without any network
    if (unshare(CLONE_NEWNET) != 0 && unshare(CLONE_NEWUSER | CLONE_NEWNET) != 0) _exit(kRefused);
    _exit(int(NetworkReach()));
  }
  int status = 0;
  waitpid(child, &status, 0);
  ASSERT_TRUE(WIFEXITED(status));
  if (WEXITSTATUS(status) == kRefused) GTEST_SKIP() << "the system lets nobody leave its network";
  EXPECT_EQ(Reachability(WEXITSTATUS(status)), Reachability::NotReachable);
}

}  // namespace
}  // namespace platform
