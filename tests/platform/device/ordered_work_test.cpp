/*
 * Adds numbered tasks to an OrderedWork and checks what they leave behind, with and without
 * Finish. The tasks change plain variables without a lock, so they must run one at a time, and the
 * test may read the variables only after Finish or the destructor.
 */
#include "platform/device/ordered_work.h"

#include <gtest/gtest.h>

#include <string>

namespace platform {
namespace {

TEST(OrderedWork, KeepsItsOrderAndLeavesNothingForLater) {
  std::string done, expected;
  for (int round = 0; round < 100; ++round) {
    OrderedWork work;
    for (int i = 0; i < round % 5; ++i) work.Add([&, i] { done += std::to_string(i); });
    // Odd rounds wait with Finish and look at once; even rounds leave the waiting to the
    // destructor at the end of the round, which must run what is left, not drop it.
    if (round % 2) work.Finish();
    for (int i = 0; i < round % 5; ++i) expected += std::to_string(i);
    if (round % 2) EXPECT_EQ(done, expected);
    work.Add([&] { done += "."; });
    expected += ".";
  }
  EXPECT_EQ(done, expected);
}

TEST(OrderedWork, TheLatestMayTakeThePlaceOfAllThatHasNotBegun) {
  for (int round = 0; round < 100; ++round) {
    OrderedWork work;
    int last = 0;
    // Tasks may be skipped, but one that runs after a later one sets last to -1, and the tenth
    // must be the last to run.
    for (int i = 1; i <= 10; ++i) work.AddInPlace([&, i] { last = i > last ? i : -1; });
    work.Finish();
    EXPECT_EQ(last, 10);
  }
}

}  // namespace
}  // namespace platform
