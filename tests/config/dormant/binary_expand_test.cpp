#include "config/dormant/binary_expand.h"

#include <gtest/gtest.h>

namespace TolvekCore {
namespace {

using platform::Array, platform::Reader;

TEST(BinaryExpand, Sizes) {
  const auto size = [](const auto& write) {
    std::string out;
    write(out);
    return out.size();
  };
  const Config row(7);
  using Expand = BattleSystem::BinaryExpand;
  EXPECT_EQ(size([&](std::string& out) { Expand::WriteLink<Config>(out, nullptr); }), 1u);
  EXPECT_EQ(size([&](std::string& out) { Expand::WriteLink(out, &row); }), 13u);
  EXPECT_EQ(size([&](std::string& out) { Expand::WriteLinks<Config>(out, {&row, nullptr}); }), 19u);
  EXPECT_EQ(size([&](std::string& out) { Expand::Write(out, Array<std::string>{"", "ab"}); }), 9u);
  std::string bytes;
  Expand::Write(bytes, Array<Array<float>>{{}, {1, 2}});
  Reader in(bytes);
  const auto back = Expand::Read<Array<Array<float>>>(in);
  EXPECT_TRUE(!back[0] && back[1][1] == 2 && !in.Left());
}

}  // namespace
}  // namespace TolvekCore
