#include "devtools/remote/dormant/art_checks.h"

#include <gtest/gtest.h>

namespace {

TEST(ArtChecks, RowsShowAndOrderTheirValues) {
  using Package::EditorDraw::SimpleData;
  SimpleData a, b;
  a.dic = {{0, "apple"}, {1, 1234.5f}, {2, 12}, {3, 7}, {4, -123456.0}};
  b.dic = {{0, "Berry"}, {1, 999.f}, {2, 9}, {3, 7}};
  EXPECT_EQ(a.Item(1), "1,234.50");
  EXPECT_EQ(a.Item(2), "12");
  EXPECT_EQ(a.Item(4), "-123,456.00");
  EXPECT_FALSE(b.Item(4));
  const int orders[] = {-1, 1, 1, -1, 1, -1};
  for (int column = 0; column < 6; ++column) {
    EXPECT_EQ(a.Comparer(b, column), orders[column]) << column;
    EXPECT_EQ(b.Comparer(a, column), -orders[column]) << column;
  }
  b.Item(0, "apple");
  EXPECT_EQ(a.Comparer(b, 3), 0);
}

}  // namespace
