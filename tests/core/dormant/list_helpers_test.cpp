/*
 * Checks which helpers share storage and which copy, and how pairs are cast.
 */
#include "core/dormant/list_helpers.h"

#include <gtest/gtest.h>

#include "core/dormant/readonly_array.h"

namespace {

using Engine::Ambrel::TList, Engine::Ambrel::TPair;

TEST(ListHelpers, ScratchIsUsedAgain) {
  const platform::Array<int> first = TList<int>::ToArray({1, 2, 3}), second = TList<int>::ToArray({4, 5, 6});
  // Both results are the same scratch array, so a result holds only until the next call.
  EXPECT_EQ(first.data(), second.data());
  EXPECT_EQ(first[0], 4);
  const int few[] = {7, 8};
  // Fills the scratch with three items first, so that a leftover third would show in the next
  // result.
  TList<int>::TempRange(first);
  EXPECT_EQ(TList<int>::TempRange(few), (std::vector{7, 8}));
}

TEST(ListHelpers, PairsAreCast) {
  struct Base {
    // A virtual function is needed for a cast that checks the real type.
    virtual ~Base() = default;
  };
  struct Unit : Base {};
  struct Tree : Base {};
  Unit unit;
  const TPair<Base*, int> pair{&unit, 3}, none = TPair<Base*, int>::Default;
  EXPECT_EQ((pair.To<Unit*, double>().Key), &unit);
  // A null key casts to any pointer type, whereas a Unit cast to Tree throws.
  EXPECT_EQ((none.To<Tree*, double>().Key), nullptr);
  EXPECT_THROW((pair.To<Tree*, double>()), std::bad_cast);
}

TEST(ReadonlyArray, ShowsWhatOthersWrite) {
  const platform::Array<double> source = {1, 2};
  const TolvekCore::ReadonlyArray<double> view(source);
  const std::vector<double> copy = view.ToArray();
  // The view reads the source's own elements and sees the 9; ToArray made a copy earlier and keeps
  // the 1.
  source[0] = 9;
  EXPECT_TRUE(view[0] == 9 && copy[0] == 1);
  EXPECT_THROW(view[2], std::out_of_range);
  EXPECT_EQ(TolvekCore::ReadonlyArray<double>(platform::Array<double>()).Length(), 0);
}

}  // namespace
