// Every class of the program says all of its members.
#include <gtest/gtest.h>

#include "base/type.h"

TEST(Descriptions, ForgetNoMember) {
  for (const platform::Type* type = platform::Type::First(); type; type = type->next) {
    EXPECT_EQ(CheckFields(*type), "");
  }
}
