/*
 * Covers text building, views into UTF-16 strings, and formatting and replacing inside an existing
 * buffer. The expected texts fix rules that callers can see: how floats are rounded, which
 * arguments count as absent, and how odd numbers are read. Several cases pass a buffer a part of
 * itself. Pooled builders and lists are given a large capacity before they go back, which later
 * shows that the same object was handed out again.
 */
#include "core/dormant/string_builder.h"

#include <gtest/gtest.h>

#include <limits>

#include "core/dormant/string_slice.h"

namespace Obcore {
namespace {

TEST(StringFastBuilder, FloatsKeepSevenDigits) {
  // Seven significant digits, no exponent and no trailing zeros. Ties go to the even digit:
  // 2500000.5 becomes 2500000 and 2500001.5 becomes 2500002. Negative zero and NaN both read "0".
  const std::pair<float, const char*> cases[] = {
      {1.5f, "1.5"},
      {2.0f, "2"},
      {0.001f, "0.001"},
      {3.14159265f, "3.141593"},
      {-2.25f, "-2.25"},
      {999999.9f, "999999.9"},
      {1.0000001f, "1"},
      {0.0000001f, "0.0000001"},
      {12345678.f, "12345678"},
      {2500000.5f, "2500000"},
      {2500001.5f, "2500002"},
      {-0.f, "0"},
      {std::numeric_limits<float>::quiet_NaN(), "0"},
      {-1e-45f, "-0.000000000000000000000000000000000000000000001401298"},
  };
  for (const auto& [value, text] : cases) EXPECT_EQ(StringHelper::FloatToStr(value), text);
}

TEST(StringFastBuilder, BuildsAndReplaces) {
  StringFastBuilder builder;
  EXPECT_TRUE(builder.IsEmpty());
  // nullptr adds nothing.
  builder.Set("hp ", std::numeric_limits<int>::min(), '/', 7u, nullptr);
  EXPECT_EQ(builder.ToString(), "hp -2147483648/7");
  EXPECT_EQ(builder.Replace("hp", "生命").Append(0.5f).ToString(), "生命 -2147483648/70.5");
  builder.Set("");
  EXPECT_TRUE(builder.IsEmpty());

  // The smallest int is what a fresh builder remembers, so asking about it first reports no
  // change.
  EXPECT_FALSE(builder.IsModified(std::numeric_limits<int>::min()));
  // Each call stores its value, so the same question gets a different answer the second time.
  // Strings are remembered apart from numbers.
  EXPECT_TRUE(builder.IsModified(0) && !builder.IsModified(0));
  EXPECT_TRUE(builder.IsModified(std::string("a")) && !builder.IsModified(std::string("a")));
  EXPECT_EQ(::StringUtility::ConnectString("a", nullptr, 3, platform::Text(), std::string("/")), "a3/");
}

TEST(StringFastBuilder, MayBeSetFromItself) {
  StringFastBuilder builder(1);
  // Long enough for heap storage. Set has to finish reading its arguments before it overwrites the
  // text they may point into.
  builder.Set("a text that is too long to lie in place");
  builder.Set("[", builder.ToString(), "]");
  EXPECT_EQ(builder.ToString(), "[a text that is too long to lie in place]");
}

TEST(StringHelper, BuildersComeBackEmpty) {
  auto builder = StringHelper::PoolNew("old");
  builder->reserve(5000);
  *builder += " text";
  // PoolRet hands out the text, returns the builder to the pool and clears the caller's pointer;
  // PoolDel then has to accept that null.
  EXPECT_EQ(StringHelper::PoolRet(builder), "old text");
  EXPECT_FALSE(builder);
  StringHelper::PoolDel(builder);
  builder = StringHelper::PoolNew();
  EXPECT_TRUE(builder->capacity() >= 5000 && builder->empty());
}

// ---- slices ----

std::string Joined(const std::vector<StringSlice>& parts) {
  // The '|' after each part makes an empty part visible and tells it from no part at all.
  std::string text;
  for (const StringSlice& part : parts) text += part.ToString() + "|";
  return text;
}

TEST(StringSlice, Split) {
  // An empty part at the end is dropped, but one at the start or in the middle stays. The last
  // part allowed by `max` keeps its separators, and a `max` of 1 still splits once.
  const struct {
    const char16_t* text;
    int max;
    const char* parts;
  } cases[] = {
      {u"a,中,,c,", 100, "a|中||c|"}, {u",a", 100, "|a|"}, {u"a,b,c", 2, "a|b,c|"},
      {u"a,b,c", 1, "a|b,c|"},        {u"", 100, ""},      {u"abc", 100, "abc|"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Joined(StringSlice(c.text).Split(u',', c.max)), c.parts);
    StringSlice::List list = StringSlice(c.text).SplitPoolList(u',', c.max);
    EXPECT_EQ(Joined(*list), c.parts) << "a list that was used before comes back empty";
    list->reserve(500);
    StringSlice::DelSliceList(list);
    EXPECT_FALSE(list);
  }
  EXPECT_GE(StringSlice::PoolSliceList()->capacity(), 500u);
}

TEST(StringSlice, SearchesAndCompares) {
  std::u16string source = u"xabc";
  // The end is exclusive: 2 to 4 covers indexes 2 and 3.
  const StringSlice slice(source, 2, 4), text(u"　\tab");  // `slice` is "bc"
  EXPECT_EQ(slice.IndexOf(u'c'), 1);
  // IndexOf2 counts from the start of the source, so 'c' is at 3 and not 1, but it still searches
  // inside the slice: the 'a' before it isn't found.
  EXPECT_EQ(slice.IndexOf2(u'c'), 3);
  EXPECT_EQ(slice.IndexOf2(u'a'), -1);
  // A match may not run past the end of the slice.
  EXPECT_EQ(slice.IndexOf(u"bcd"), -1);
  EXPECT_EQ(slice.IndexOfAny(u"xc"), 1);
  EXPECT_TRUE(slice.StartsWith(slice.Substring(0, 1)) && !slice.StartsWith(u"bcd"));
  source[3] = u'd';
  EXPECT_EQ(slice.ToString(), "bd") << "sees later changes";

  EXPECT_TRUE(text.TrimStart().Equals(u"ab") && !StringSlice(u" \t").TrimStart().HasValue());
  // 3007 is 97 * 31, with 97 the code of 'a'. The next line shows that equal text hashes alike
  // wherever it lies in its source.
  EXPECT_EQ(StringSlice(u"a").GetHashCode(), 3007);
  EXPECT_EQ(text.TrimStart().GetHashCode(), StringSlice(u"ab").GetHashCode());
  EXPECT_EQ(StringSlice::Compare(u"ab", u"ac"), -1);
  EXPECT_EQ(StringSlice::Compare(u"b", u"a"), 1);
  EXPECT_EQ(StringSlice::Compare(u"ab", u"abc"), -1);
  EXPECT_EQ(StringSlice::Compare(u"ab", u"ab"), 0);
}

TEST(StringSlice, Numbers) {
  // A foreign character discards what was read before it: "12x.5" gives .5 and "1-2" gives -2.
  // Negative numbers become 0 when read as unsigned.
  const struct {
    const char16_t* text;
    std::int64_t integer;
    double number;
  } cases[] = {
      {u"-12.25", -12, -12.25}, {u"x12", 12, 12}, {u"1-2", -2, -2},  {u"", 0, 0},
      {u".5", 0, .5},           {u"3.", 3, 3},    {u"12x.5", 0, .5}, {u"4294967297", 4294967297, 4294967297},
  };
  for (const auto& c : cases) {
    const StringSlice slice(c.text);
    EXPECT_EQ(slice.ToInt64(), c.integer);
    // The 32-bit value wraps: 4294967297 is 2^32 + 1 and gives 1.
    EXPECT_EQ(slice.ToInt32(), std::int32_t(c.integer));
    EXPECT_EQ(slice.ToUInt64(), c.integer < 0 ? 0u : std::uint64_t(c.integer));
    EXPECT_EQ(slice.ToDouble(), c.number);
  }
}

// ---- formatting in place ----

using namespace StringBuilderExtension;

TEST(StringBuilderExtension, Formats) {
  Builder sb = u"gone";
  // The old content is replaced, and 2.9 is cut to 2.
  EXPECT_EQ(AppendFormatNoGC(sb, u"{0}+{1}{0}", 1, 2.9), u"1+21");
  // A null argument leaves its mark in place.
  EXPECT_EQ(AppendFormatNoGC(sb, u"{0}{1}{2}", nullptr, "中", 0.5f), u"{0}中0.5");
  // Inserted text is searched for later marks: "{0}{1}" turns into "{1}{1}" and then "zz".
  EXPECT_EQ(AppendFormatNoGC_String_String(sb, u"{0}{1}", u"{1}", u"z"), u"zz");
  // A default view and an absent text leave their marks, while u"" replaces its own with nothing.
  EXPECT_EQ(AppendFormatNoGC(sb, u"{0}{1}{2}", std::u16string_view(), platform::Text(), u""), u"{0}{1}");
  EXPECT_EQ(AppendFormatNoGC_Int(sb, u"{0}{1}", 5), u"5{1}");
  // This one appends, and the "{1}" already in the buffer is not filled in.
  EXPECT_EQ(AppendFormat3StringSlice(sb, u"{2}{1}{0}", u"a", u"b", u"c"), u"5{1}cba");
}

TEST(StringBuilderExtension, ReplacesAndSearches) {
  // Inserted text isn't searched again, or "aa" would grow without end. `count` limits
  // replacements, not characters: with 3, both matches in "abab" are replaced.
  const struct {
    const char16_t *text, *what, *with;
    int start, count;
    const char16_t* result;
  } cases[] = {
      {u"aa", u"a", u"aa", 0, INT_MAX, u"aaaa"}, {u"xxx", u"x", u"yy", 0, 2, u"yyxx"},
      {u"abab", u"ab", u"", 1, INT_MAX, u"ab"},  {u"abab", u"ab", u"c", 0, 3, u"cc"},
      {u"ab", u"", u"c", 0, INT_MAX, u"ab"},     {u"ab", u"a", u"c", 9, 9, u"ab"},
  };
  for (const auto& c : cases) {
    Builder sb = c.text;
    EXPECT_EQ(ReplaceNoGC(sb, c.what, c.with, c.start, c.count), c.result);
  }
  Builder sb = u"X";
  // The part goes in front of the buffer; a range that runs past the end of the source changes
  // nothing.
  EXPECT_EQ(SubStringBuilder(sb, u"hello", 1, 3), u"ellX");
  EXPECT_EQ(SubStringBuilder(sb, u"hello", 3, 3), u"ellX");
  // The replacement "el" lies in the buffer being edited, so it must be copied before the first
  // change. Both l's of "ellX" then become "el".
  EXPECT_EQ(ReplaceNoGC(sb, u"l", StringSlice(sb, 0, 2)), u"eelelX") << "by a part of itself";

  // Ignoring case works beyond ASCII too; the start at 2 skips the match at 1.
  EXPECT_EQ(IndexOf(u"xÀbàb", u"àB", 2, true), 3);
  EXPECT_EQ(IndexOf(u"xÀb", u"àb"), -1);
  EXPECT_EQ(IndexOf(u"ab", u'b', 5, true), -1);
  EXPECT_EQ(LastIndexOf(u"abab", u"ab"), 2);
  EXPECT_EQ(LastIndexOf(u"abab", u""), -1);
}

}  // namespace
}  // namespace Obcore
