/*
 * Parses version texts and checks that they print as written, compare part by part as numbers, and
 * are refused when malformed.
 */
#include "platform/device/version.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(Version, KeepsItsPartsAndComparesThemAsNumbers) {
  Version before{0, 0};
  // The list ascends: a missing part ranks below a zero, so 1.2 < 1.2.0, and 1.10 follows 1.2.3
  // because 10 > 2.
  for (const char* text : {"0.1", "1.2", "1.2.0", "1.2.0.0", "1.2.3", "1.10", "2147483647.0"}) {
    const Version version = Version::Parse(text);
    EXPECT_EQ(version.ToString(), text);
    EXPECT_LT(before, version) << text;
    before = version;
  }
  EXPECT_EQ(Version::Parse(" 1. 02 ").ToString(), "1.2");
}

TEST(Version, RefusesWhatIsNone) {
  // 2147483648 is one more than a signed 32-bit number holds.
  for (const char* text : {"", "1", "1.", ".1", "1..2", "1.2.3.4.5", "1.-2", "1.2b", "1 1.2", "2147483648.0"})
    EXPECT_THROW(Version::Parse(text), std::invalid_argument) << text;
}

}  // namespace
}  // namespace platform
