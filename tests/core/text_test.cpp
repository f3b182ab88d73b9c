/*
 * Checks how values become text and how text is parsed, split, replaced and trimmed. The expected
 * forms are exact, so a change of formatting shows up here first.
 */
#include "core/text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace TolvekCore {
namespace {

enum class EKind { Sword = 1, Bow };
DESCRIBE_ENUM(EKind, Sword, Bow)

struct Named {
  std::string ToString() const { return "named"; }
};

TEST(Text, OfAnyValue) {
  const std::pair<std::string, std::string> cases[] = {
      {ToText(-305), "-305"},
      {ToText(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808"},
      {ToText(std::numeric_limits<std::uint64_t>::max()), "18446744073709551615"},
      {ToText(std::uint8_t(65)), "65"},
      {ToText('A'), "A"},
      {ToText(u'中'), "中"},
      {ToText(true), "true"},
      {ToText(0.1), "0.1"},
      {ToText(0.1f), "0.1"},
      {ToText(100000.0), "100000"},
      {ToText(123456789012345.0), "123456789012345"},
      {ToText(1e20), "1E+20"},
      {ToText(-2.5e-7), "-2.5E-07"},
      {ToText(std::nan("")), "NaN"},
      {ToText(EKind::Bow), "Bow"},
      {ToText(EKind(7)), "7"},
      {ToText(Named()), "named"},
      {ToText(nullptr) + ToText(platform::Text()) + ToText(static_cast<const char*>(nullptr)), ""},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(Text, NumbersInAForm) {
  using StringBuilderExtension::OptimizeAppend;
  std::string text;
  // For an integer the last argument is the base: 5 in base 2 is 101 and -9 in base 3 is -100. For
  // a fraction it is the number of decimals.
  OptimizeAppend(text, 5, 2) += ' ';
  OptimizeAppend(text, -9, 3) += ' ';
  OptimizeAppend(text, 1.05, 2) += ' ';
  OptimizeAppend(text, -1.999, 2) += ' ';
  OptimizeAppend(text, 2.5f, 0);
  EXPECT_EQ(text, "101 -100 1.05 -2.00 2") << "a fraction keeps its zeros and carries";
  text.clear();
  OptimizeAppend(text, std::numeric_limits<double>::max(), 10000);
  // The largest double has 309 digits before the point, and the 10000 decimals asked for are cut
  // to 127.
  EXPECT_EQ(text.size(), 309u + 1 + 127);
}

TEST(Text, ParseNumber) {
  EXPECT_EQ(ParseNumber<int>(" +12\r\n"), 12);
  EXPECT_EQ(ParseNumber<int>("　-7"), -7) << "all white space counts";
  EXPECT_EQ(ParseNumber<double>("1E+20"), 1e20);
  // The whole text must be one number that fits the type; 300 exceeds the 255 of a uint8.
  for (const char* text : {"", " ", "+", "+-1", "1 2", "1x", "300"})
    EXPECT_FALSE(ParseNumber<std::uint8_t>(text)) << text;
}

TEST(Text, Parts) {
  using Parts = std::vector<std::string_view>;
  // Empty parts are kept, so three separators give four parts.
  EXPECT_EQ(Split("a\t\tb\t", "\t"), (Parts{"a", "", "b", ""}));
  EXPECT_EQ(Split("", "\t"), Parts{""});
  // The separator counts as a whole, so a lone \n stays in its part.
  EXPECT_EQ(Split("a\r\nb\n", "\r\n"), (Parts{"a", "b\n"}));
  // Matches are taken from the left without overlap, and inserted text isn't searched again,
  // otherwise the next replacement would never end.
  EXPECT_EQ(Replace("aaa", "aa", "b"), "ba");
  EXPECT_EQ(Replace("a中a", "a", "aa"), "aa中aa");
  EXPECT_EQ(Trim("　 中 a\t"), "中 a");
  EXPECT_EQ(Trim(" \u2003"), "");
}

TEST(Text, LettersOfAllAlphabets) {
  EXPECT_EQ(ToUpper(u'é'), u'É');
  EXPECT_EQ(ToLower(u'Я'), u'я');
  EXPECT_EQ(ToUpper(u'ı'), u'ı') << "stays apart from the ASCII I";
  EXPECT_EQ(ToLower(u'中'), u'中');
}

}  // namespace
}  // namespace TolvekCore
