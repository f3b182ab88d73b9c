#include "base/json_tree.h"

#include <gtest/gtest.h>

#include "base/json.h"

TEST(JsonTree, IsRefusedWhenBrokenOrTooDeep) {
  const auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  EXPECT_EQ(platform::ParseJsonTree(nested(100)).dump(), nested(100));
  for (const std::string& text :
       {nested(100000), std::string("[1, tru]"), std::string("{} more"), std::string()}) {
    EXPECT_THROW(platform::ParseJsonTree(text), platform::JsonError);
  }
}
