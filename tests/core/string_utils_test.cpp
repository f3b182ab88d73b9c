/*
 * Pins string hashes, comparisons that ignore case, the removal of byte order marks and the
 * unification of line ends. Positions count UTF-16 units, although the strings are UTF-8.
 */
#include "core/string_utils.h"

#include <gtest/gtest.h>

namespace TolvekCore {
namespace {

using namespace StringUtils;

// The expected values come from the same formula in Python.
TEST(StringUtils, Hashes) {
  const struct {
    std::string text;
    std::int32_t exact, lower;
  } cases[] = {
      {"", 0, 0},
      {"a", 97, 97},
      {"ab", 3105, 3105},
      {"BattleEffectConfig", 1712325931, 622594251},
      {"Assets/UI/Prefabs/Battle/BattleMainPanel.prefab", 418688007, 1681208327},
      {"Été中文/ABCDEFGH😀zZ@[`{", -1638953356, -1101230444},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(HashCode(c.text), c.exact) << c.text;
    EXPECT_EQ(IHashCode(c.text), c.lower) << c.text;
    EXPECT_EQ(HashCode(c.text, 0), c.exact) << c.text;
    EXPECT_EQ(Engine::Ambrel::StringHelper::LowerHashCode(c.text), c.lower) << c.text;
  }
  // The first character takes three bytes but one unit, so start 1 and length 2 select "ab", whose
  // hash is 97 * 31 + 98 = 3105.
  EXPECT_EQ(HashCode("中abc", 1, 2), HashCode("ab")) << "places count units";
  EXPECT_EQ(IHashCode("xAB", 1), HashCode("ab"));
  EXPECT_EQ(HashCode("abc", 1, 0), 0);
}

TEST(StringUtils, Comparisons) {
  // IEquals folds É too, while IStartsWith below tells É from é.
  EXPECT_TRUE(IEquals("Éa中", "éA中") && !IEquals("a", "ab") && !IEquals("I", "ı"));
  // The emoji takes two units and the hyphen one, so the match is at 3.
  EXPECT_EQ(IIndexOf("😀-Äb", "äB"), 3);
  EXPECT_EQ(IIndexOf("abc", "x"), -1);
  EXPECT_TRUE(IContains("abc", "") && !IContains("", "a"));
  EXPECT_TRUE(IStartsWith("Hello", "HE") && !IStartsWith("He", "Hello") && !IStartsWith("Éa", "é"));
  EXPECT_TRUE(IEndsWith("a.PNG", ".png") && IEndsWith("a", "") && !IEndsWith("g", ".png"));
}

TEST(StringUtils, ByteOrderMarks) {
  const std::uint8_t marked[] = {0xFF, 0xFE, 'a', 0};
  const TextEncoding all[] = {TextEncoding::Utf8, TextEncoding::Utf16};
  Bytes results;
  EXPECT_FALSE(TrimBom(marked, TextEncoding::Utf8, results));
  EXPECT_EQ(results.size(), 4u);
  EXPECT_TRUE(TrimBom(marked, TextEncoding::Utf16, results));
  // The result is a view into the given bytes, not a copy, so they must outlive it.
  EXPECT_EQ(results.data(), marked + 2);
  EXPECT_EQ(TrimBom(marked, all).size(), 2u);
  EXPECT_EQ(TrimBom(Bytes(marked, 1), all).size(), 1u);
  EXPECT_EQ(TrimBom("\uFEFFa"), "a");
}

TEST(StringHelper, OneKindOfLineEnd) {
  // The pair \r\n is one line end, but \n\r is two.
  EXPECT_EQ(Engine::Ambrel::StringHelper::AdjustWrap("a\r\nb\rc\n\r"), "a\nb\nc\n\n");
}

}  // namespace
}  // namespace TolvekCore
