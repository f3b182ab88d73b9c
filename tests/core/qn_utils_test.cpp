/*
 * Checks the fixed order of RamdomSort, using a predictable Dice, and how CombineMask joins flags.
 */
#include "core/qn_utils.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace TolvekCore::QNUtils {
namespace {

struct Dice : RandomBase {
  using RandomBase::RandomBase;
  std::int32_t randomInt() override { return ++seed; }  // counts its draws
};

TEST(QNUtils, ShufflesInAFixedOrder) {
  Dice dice(0);  // draws 1, 2, 3, 4: swaps with places 1, 2, 3 and 0
  std::vector<char> letters{'a', 'b', 'c', 'd'};
  // Step by step: abcd, bacd, bcad, bcda, acdb. The fourth draw, 4, wraps around to place 0.
  RamdomSort(letters, dice);
  EXPECT_EQ(std::string(letters.begin(), letters.end()), "acdb");
  EXPECT_EQ(dice.seed, 4);
  letters.resize(1);
  RamdomSort(letters, dice);
  EXPECT_EQ(dice.seed, 4) << "one element draws nothing";
}

TEST(QNUtils, Masks) {
  // High uses the top bit, so the mask has to stay unsigned.
  enum class EFlag : std::uint32_t { High = 0x80000000, A = 1 };
  EXPECT_EQ(CombineMask(std::vector{EFlag::High, EFlag::A}), 0x80000001u);
}

}  // namespace
}  // namespace TolvekCore::QNUtils
