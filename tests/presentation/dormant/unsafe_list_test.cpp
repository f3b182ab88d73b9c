#include "presentation/dormant/unsafe_list.h"

#include <gtest/gtest.h>

namespace {

TEST(UnsafeList, AShorterLengthKeepsStorageAndValues) {
  ReflectionList<int> list(2);
  UnsafeList<int> view;
  view.Bind(list);
  view.SetSize(5);
  view.arrayAddress()[4] = 7;
  view.SetSize(1);
  view.SetSize(5);
  EXPECT_EQ(list.list().back(), 7);
}

}  // namespace
