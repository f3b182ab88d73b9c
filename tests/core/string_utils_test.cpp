#include "core/string_utils.h"

#include <gtest/gtest.h>

#include <regex>

namespace TolvekCore {
namespace {

using namespace StringUtils;

// Expected values: the same sum, written out in Python.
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
  EXPECT_EQ(HashCode("中abc", 1, 2), HashCode("ab")) << "places count units";
  EXPECT_EQ(IHashCode("xAB", 1), HashCode("ab"));
  EXPECT_EQ(HashCode("abc", 1, 0), 0);
}

TEST(StringUtils, Comparisons) {
  EXPECT_TRUE(IEquals("Éa中", "éA中") && !IEquals("a", "ab") && !IEquals("I", "ı"));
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
  EXPECT_EQ(results.data(), marked + 2);
  EXPECT_EQ(TrimBom(marked, all).size(), 2u);
  EXPECT_EQ(TrimBom(Bytes(marked, 1), all).size(), 1u);
  EXPECT_EQ(TrimBom("\uFEFFa"), "a");
}

TEST(StringUtils, Patterns) {
  const struct {
    bool (*match)(std::string_view, std::string_view);
    const char *text, *pattern;
    bool matches;
  } cases[] = {
      {RegexMatch, "ab12", "[0-9]+$", true},
      {RegexMatch, "中文", "^.{2}$", true},
      {RegexMatch, "(", "(", true},  // equal
      {RegexMatch, "", ".*", false},
      {Engine::Ambrel::StringHelper::RegexMatch, "　 ", ".*", false},
      {WildcardMatch, "abc", "a*", true},
      {WildcardMatch, "abc", "a.c", false},
      {WildcardMatch, "a/b/c.png", "a*b*.png", true},
      {WildcardMatch, "ab", "ab*b", false},
      {WildcardMatch, "", "*", false},
      {WildcardMatchTwoWay, "a*", "abc", true},
      {WildcardMatchTwoWay, "abc", "*c", true},
      {WildcardMatchTwoWay, "ui/*", "ui/*.png", true},
      {WildcardMatchTwoWay, "ui/*", "u*/a.png", true},
      {WildcardMatchTwoWay, "ui/*", "fx/*", false},
      {WildcardMatchTwoWay, "*.png", "a*.txt", false},
  };
  for (const auto& c : cases) EXPECT_EQ(c.match(c.text, c.pattern), c.matches) << c.text << ' ' << c.pattern;
  EXPECT_THROW(RegexMatch("a", "("), std::regex_error);
  EXPECT_FALSE(RegexMatch(std::string(1 << 20, 'a'), "^a.*?b$")) << "long texts don't overrun the stack";
}

TEST(StringUtils, Urls) {
  const struct {
    const char* text;
    bool any, web;
  } cases[] = {
      {"http://a-b.example.com?x=1", true, true},
      {"tolvek://host", true, false},
      {"http://a b.com", false, false},
      {"http://a..com", false, false},
      {"https://me:pw@10.0.255.1:80/a/b?c", false, true},
      {"ftp://localhost/x", false, true},
      {"http://10.0.256.1", true, false},
      {"http://host.museum", true, true},
      {"http://host.pictures", true, false},
      {"see http://a.com", false, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(IsUrl(c.text), c.any) << c.text;
    EXPECT_EQ(Engine::Ambrel::StringHelper::CheckIsUrl(c.text), c.web) << c.text;
  }
}

TEST(StringUtils, FreeNames) {
  using Engine::Ambrel::StringHelper::UniqueName;
  const std::vector<std::string> names{"box", "box 1", "box 4", " 1"};
  EXPECT_EQ(Unique("bag", names), "bag");
  EXPECT_EQ(Unique("box", names), "box 2");
  EXPECT_EQ(Unique("", names), " 2");
  EXPECT_EQ(UniqueName(names, "box"), "box 2");
  EXPECT_EQ(UniqueName(names, "box 3"), "box 5");
  EXPECT_EQ(UniqueName(names, "box a"), "box a");
  struct Item {
    std::string name;
  };
  EXPECT_EQ(UniqueName(std::vector<Item>{{"a"}}, "a", &Item::name), "a 1");
}

TEST(StringUtils, Queries) {
  const auto all = QueryToCollection("?a=1&b&c=&&d=e=f");
  const std::vector<std::pair<platform::Text, std::string>> expected{
      {"a", "1"}, {{}, "b"}, {"c", ""}, {{}, ""}, {"d", "e=f"}};
  EXPECT_EQ(all, expected);
  EXPECT_TRUE(QueryToCollection("?").empty());
  EXPECT_EQ(Engine::Ambrel::StringHelper::AdjustWrap("a\r\nb\rc\n\r"), "a\nb\nc\n\n");
}

}  // namespace
}  // namespace TolvekCore
