// Every class of the program says all of its members.
#include <gtest/gtest.h>

#include "base/script_forms.h"

TEST(Descriptions, ForgetNoMember) {
  for (const platform::Type* type = platform::Type::First(); type; type = type->next) {
    EXPECT_EQ(CheckFields(*type), "");
  }
}

TEST(Descriptions, OfferScriptsNothingThatCannotWork) {
  for (const platform::Type* type = platform::Type::First(); type; type = type->next) {
    EXPECT_EQ(CheckScriptForms(*type), "");
  }
}
