#include "base/base64.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(Base64, GoesThereAndBack) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foobar", "Zm9vYmFy"}, {"\xFB\xFF\xFE", "+//+"}};
  for (const auto& [bytes, text] : cases) {
    EXPECT_EQ(ToBase64(bytes), text);
    EXPECT_EQ(FromBase64(text), bytes);
  }
  for (const char* bad : {"Zg", "Z===", "Zg=a", "Zm 8"}) EXPECT_FALSE(FromBase64(bad)) << bad;
}
