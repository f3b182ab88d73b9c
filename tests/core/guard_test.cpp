/*
 * Checks that each Guard call passes good input and throws the expected exception type for bad
 * input.
 */
#include "core/guard.h"

#include <gtest/gtest.h>

namespace {

TEST(Guard, SaysWhatIsMissing) {
  const std::vector<std::string> texts = {"a", "", "c"}, none;
  EXPECT_TRUE(Guard::AssertException(true, "fine"));
  // An empty list has no element to object to, so it passes here; CountGreaterZero is the check
  // that rejects it.
  EXPECT_NO_THROW(Guard::ElementNotEmptyOrNull(none, "texts"));
  EXPECT_THROW(Guard::CountGreaterZero(none, "texts"), std::invalid_argument);
  EXPECT_THROW(Guard::NotNull(static_cast<int*>(nullptr), "number"), std::invalid_argument);
  EXPECT_THROW(Guard::NotEmptyOrNull("", "text"), std::invalid_argument);
  EXPECT_THROW(Guard::Requires<std::bad_cast>(false), std::bad_cast);
  try {
    Guard::ElementNotEmptyOrNull(texts, "texts");
    FAIL();
  } catch (const Guard::ArgumentNullException& error) {
    EXPECT_STREQ(error.what(), "Argument element can not be Empty or Null.");
    EXPECT_EQ(error.ParamName, "texts");
  }
}

}  // namespace
