/*
 * Sets typed variables through their untyped base and checks what they accept. A value of the
 * wrong type throws, null resets to the default, and an absent value prints as "<Null>".
 */
#include "core/dormant/variable.h"

#include <gtest/gtest.h>

namespace TolvekCore {
namespace {

TEST(Variable, TakesItsOwnTypeOnly) {
  Variable<int> number(5);
  Variable<>& any = number;
  any.SetValue(7);
  EXPECT_EQ(any.GetValue().Get<int>(), 7);
  EXPECT_THROW(any.SetValue("seven"), std::exception);
  EXPECT_EQ(number.ToString(), "7");
  any.SetValue(nullptr);
  EXPECT_EQ(number.Value, 0);
  // Too large for int, so it is refused instead of being cut.
  EXPECT_THROW(any.SetValue(std::int64_t(5000000000)), std::bad_cast);

  const auto object = platform::Make<platform::SharedObject>();
  Variable<platform::Ref<platform::SharedObject>> reference;
  reference.SetValue(object);
  EXPECT_EQ(reference.Value.Get(), object.Get());
  EXPECT_THROW(reference.SetValue(1), std::bad_cast);
  reference.Reset();
  EXPECT_EQ(reference.ToString(), "<Null>");

  Variable<std::vector<int>> list;
  list.SetValue(std::vector{1, 2});
  EXPECT_EQ(list.Value, (std::vector{1, 2}));

  VarString text("hello");
  EXPECT_EQ(text.ToString(), "hello");
  text.Reset();
  EXPECT_EQ(text.ToString(), "<Null>");
  // Empty is a value of its own and isn't printed as null.
  text.SetValue("");
  EXPECT_EQ(text.ToString(), "");
}

}  // namespace
}  // namespace TolvekCore
