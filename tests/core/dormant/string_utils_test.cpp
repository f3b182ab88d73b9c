#include "core/dormant/string_utils.h"

#include <gtest/gtest.h>

#include <regex>

namespace TolvekCore {
namespace {

using namespace StringUtils;

TEST(StringUtils, Patterns) {
  // The pattern "^.{2}$" fits 中文 because characters are counted, not its six bytes. In wildcards
  // '*' is the one special sign, and the pieces around it may not share text: "ab*b" needs two
  // b's. The two-way form accepts a '*' on either side or on both.
  const struct {
    bool (*match)(std::string_view, std::string_view);
    const char *text, *pattern;
    bool matches;
  } cases[] = {
      {RegexMatch, "ab12", "[0-9]+$", true},
      {RegexMatch, "中文", "^.{2}$", true},
      {RegexMatch, "(", "(", true},  // invalid, but equal to the text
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
  // The first free number is taken, so the gap before "box 4" is filled. An empty name gets a
  // number although it isn't in the list.
  EXPECT_EQ(Unique("box", names), "box 2");
  EXPECT_EQ(Unique("", names), " 2");
  EXPECT_EQ(UniqueName(names, "box"), "box 2");
  // A name that ends in a number counts on from it and passes the taken "box 4"; "box a" has no
  // number and stays as it is.
  EXPECT_EQ(UniqueName(names, "box 3"), "box 5");
  EXPECT_EQ(UniqueName(names, "box a"), "box a");
  struct Item {
    std::string name;
  };
  EXPECT_EQ(UniqueName(std::vector<Item>{{"a"}}, "a", &Item::name), "a 1");
}

TEST(StringUtils, Queries) {
  const auto all = QueryToCollection("?a=1&b&c=&&d=e=f");
  // A part without '=' becomes a value with an absent key, even when it is empty, and the first
  // '=' alone splits, so "d=e=f" keeps "e=f".
  const std::vector<std::pair<platform::Text, std::string>> expected{
      {"a", "1"}, {{}, "b"}, {"c", ""}, {{}, ""}, {"d", "e=f"}};
  EXPECT_EQ(all, expected);
  EXPECT_TRUE(QueryToCollection("?").empty());
}

}  // namespace
}  // namespace TolvekCore
