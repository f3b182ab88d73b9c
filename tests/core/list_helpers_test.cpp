/*
 * Checks that SetListSize pads with zeros and leaves longer lists whole.
 */
#include "core/list_helpers.h"

#include <gtest/gtest.h>

TEST(ListHelpers, AListGrowsAndNeverShrinks) {
  EXPECT_EQ(GameUtility::SetListSize<int>({1, 2}, 4), (std::vector{1, 2, 0, 0}));
  EXPECT_EQ(GameUtility::SetListSize<int>({1, 2}, 1), (std::vector{1, 2}));
}
