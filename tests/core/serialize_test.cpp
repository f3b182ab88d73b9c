/*
 * Pins the byte form of numbers, strings and arrays, and reads the same bytes back. Absent and
 * empty values must stay distinct on the way.
 */
#include "core/serialize.h"

#include <gtest/gtest.h>

namespace TolvekCore {
namespace {

using namespace std::literals;
using platform::Array;
using platform::Reader;
namespace SerializeUtils = IO::SerializeUtils;

TEST(SerializeUtils, Varints) {
  // Seven bits go into each byte, lowest first, and the high bit announces another: 300 is 2 * 128
  // + 44, hence AC 02. A 32-bit -1 takes five bytes, a 64-bit one ten.
  const struct {
    std::int64_t value;
    std::string as32, as64;
  } cases[] = {
      {0, "\0"s, "\0"s},
      {127, "\x7F", "\x7F"},
      {128, "\x80\x01", "\x80\x01"},
      {300, "\xAC\x02", "\xAC\x02"},
      {-1, "\xFF\xFF\xFF\xFF\x0F", "\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x01"},
  };
  for (const auto& c : cases) {
    std::string out32, out64;
    SerializeUtils::WriteVariable(out32, std::int32_t(c.value));
    SerializeUtils::WriteVariable(out64, c.value);
    EXPECT_EQ(out32, c.as32);
    EXPECT_EQ(out64, c.as64);
    Reader in32(out32), in64(out64);
    EXPECT_EQ(SerializeUtils::ReadVariableInt32(in32), c.value);
    EXPECT_EQ(SerializeUtils::ReadVariableInt64(in64), c.value);
  }

  const std::string endless(20, '\x80');
  Reader in(endless);
  EXPECT_THROW(SerializeUtils::ReadVariableInt32(in), std::runtime_error);
  // The reader gives up after 5 bytes, the most an int32 can take, and the int64 below after 10
  // more.
  EXPECT_EQ(in.Left(), 15u);
  EXPECT_THROW(SerializeUtils::ReadVariableInt64(in), std::runtime_error);
  EXPECT_EQ(in.Left(), 5u);
}

TEST(SerializeUtils, AbsentDiffersFromEmpty) {
  std::string out;
  SerializeUtils::WriteNullableString(out, {});
  SerializeUtils::WriteNullableString(out, "");
  EXPECT_EQ(out, "\0\1\0"s);
  // An absent array, an empty one, and one of two strings: a presence byte, then a four-byte
  // count.
  out += "\0\1\0\0\0\0\1\2\0\0\0\1a\0"s;
  Reader in(out);
  EXPECT_FALSE(SerializeUtils::ReadNullableString(in));
  EXPECT_TRUE(SerializeUtils::ReadNullableString(in));
  EXPECT_FALSE(SerializeUtils::ReadInt32Array(in));
  EXPECT_TRUE(SerializeUtils::ReadInt32Array(in));
  const Array<std::string> texts = SerializeUtils::ReadStringArray(in);
  EXPECT_TRUE(texts[0] == "a" && texts[1] == "");
  EXPECT_EQ(in.Left(), 0u);

  EXPECT_FALSE(platform::Text(platform::Text().View()));
}

}  // namespace
}  // namespace TolvekCore
