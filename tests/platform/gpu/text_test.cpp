#include "platform/gpu/text.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/utf.h"
#include "platform/gpu/frame.h"
#include "platform/scene/app.h"

namespace platform {
namespace {

TEST(Text, EveryUnitHasItsPlace) {
  const struct {
    const char* text;
    std::size_t units, lines;
    float width;  // of the whole text; 0: not checked
  } cases[] = {
      {"", 0, 1, 0},
      {"ab\ncd\n", 6, 3, 0},
      {"<color=#ff0000>红</color>", 24, 1, 20},
      {"<b", 2, 1, 0},
      {"<size=40>大</size>小", 18, 1, 60},
      {"<no>", 4, 1, 0},
      {"\xF0\x9F\x98\x80", 2, 1, 0},  // beyond 16 bits
      {"a\xFF"
       "b",
       3, 1, 0},  // damaged
      {"一二三四五六七八九十", 10, 2, 100},
      {"一二三四五。", 6, 2, 80},  // a closing mark never begins a line
      {"<quad size=30 width=2>", 22, 1, 60},
      {"longlong\u200Blonglong", 17, 2, 0},
      {"i IIIIIIIIIIIIW", 15, 3, 0},
      {"<size=1e30>大</size>", 19, 1, 2000},
  };
  TextGenerator text;
  for (const auto& c : cases) {
    text.Generate(c.text, {.font = DefaultFont(), .size = 20, .extents = {100, 100}});
    EXPECT_EQ(text.quads.size(), c.units) << c.text;
    EXPECT_EQ(text.characters.size(), c.units + 1) << c.text;
    EXPECT_EQ(text.lines.size(), c.lines) << c.text;
    if (c.width) EXPECT_NEAR(text.preferred.x, c.width, 1) << c.text;
  }
}

TEST(Text, BreaksBetweenWordsAndShowsTags) {
  TextGenerator text;
  text.Generate("march <B>to</b> <Color=red>war</COLOR>",
                {.font = DefaultFont(), .size = 20, .extents = {95, 0}});
  ASSERT_EQ(text.lines.size(), 2u);
  EXPECT_EQ(text.lines[1].first, 16);  // after the space, with the tag
  EXPECT_EQ(text.quads[27].color, (Color32{255, 0, 0, 255}));
  EXPECT_TRUE(text.quads[6].IsEmpty());  // a tag shows nothing
}

// Where the text stands in its rectangle, and what happens when it is too long for it.
TEST(Text, FillsItsRectangle) {
  TextSettings settings{.font = DefaultFont(), .size = 20, .extents = {200, 100}, .pivot = {.5f, .5f}};
  TextGenerator text;
  const struct {
    TextAnchor anchor;
    Vec2 start;  // of the first character
  } cases[] = {{TextAnchor::UpperLeft, {-100, 50}},
               {TextAnchor::MiddleCenter, {-20, 12}},
               {TextAnchor::LowerRight, {60, -26}}};
  for (const auto& c : cases) {
    settings.anchor = c.anchor;
    text.Generate("中文", settings);
    EXPECT_NEAR(text.characters[0].cursor.x, c.start.x, 1) << int(c.anchor);
    EXPECT_NEAR(text.characters[0].cursor.y, c.start.y, 2) << int(c.anchor);
  }
  text.Generate("文。", settings);
  EXPECT_LT(text.quads[1].box.MaxX(), 92) << "the full stop stands left in its place";
  settings.alignByGeometry = true;
  text.Generate("文。", settings);
  EXPECT_NEAR(text.quads[1].box.MaxX(), 100, 1);

  const std::string poem =
      "一二三四五六七八九十\n一二三四五六七八九十\n一二三四五六七八九十\n一二三四五六七八九十\n一二三";
  text.Generate(poem, settings);
  EXPECT_FALSE(text.quads[0].IsEmpty());
  EXPECT_TRUE(text.quads.back().IsEmpty());
  settings.overflow = true;
  text.Generate(poem, settings);
  EXPECT_FALSE(text.quads.back().IsEmpty());
  settings.smallest = 8;
  text.Generate(poem, settings);
  EXPECT_LE(text.preferred.y, 100.5f);
  EXPECT_EQ(text.usedSize, 17);
}

TEST(Text, NoLineBeginsWithAClosingOrEndsWithAnOpeningMark) {
  const std::u16string closing = u"!,.%?)…，。！？）》”、", opening = u"(（《“￥";
  const std::string texts[] = {
      "援军！到了,粮草50%…可是(城门)呢?他说“等”，《兵书》（上册）、￥100。",
      "援军\uFE0F！到了😀！可是😀，\u200B城门，",
      "援军<color=red>！</color>到了<b>“</b>粮草<i></i>”<size=30>，</size>可是（ <b>城</b> ）呢",
      R"(说"好"了 "go" home, then)"};
  TextGenerator text;
  for (const std::string& words : texts) {
    const std::u16string units = ToUtf16(words);
    for (float width = 115; width < 300; width += 7) {
      text.Generate(words, {.font = DefaultFont(), .size = 20, .extents = {width, 0}});
      for (std::size_t line = 1; line < text.lines.size(); ++line) {
        int first = text.lines[line].first, last = first - 1;
        while (!text.IsLetter(first)) ++first;
        while (!text.IsLetter(last) || units[std::size_t(last)] == ' ') --last;
        EXPECT_EQ(closing.find(units[std::size_t(first)]), closing.npos) << words << " at " << width;
        EXPECT_EQ(opening.find(units[std::size_t(last)]), opening.npos) << words << " at " << width;
      }
    }
  }
}

TEST(Text, EveryCharacterIsSeenOrTakesNoRoom) {
  const struct {
    char32_t character;
    bool known, seen;
    float width;
  } cases[] = {{U'한', true, true, 20},   {U'ế', true, true, 11},     {U'ก', true, true, 13},
               {U'あ', true, true, 20},   {0x1F600, false, true, 20}, {U'\t', false, false, 20},
               {U' ', true, false, 5},    {0xAD, true, false, 0},     {0x200D, true, false, 0},
               {0xFE0F, false, false, 0}, {0xFEFF, true, false, 0}};
  const auto other = Make<Font>(*ReadFile("demo/fonts/thai.ttf"));  // falls back on the packaged fonts
  for (const Shared<Font>& font : {DefaultFont(), other}) {
    for (const auto& c : cases) {
      EXPECT_EQ(font->Has(c.character), c.known) << int(c.character);
      EXPECT_EQ(font->Get(c.character, 20).box.IsEmpty(), !c.seen) << int(c.character);
      EXPECT_EQ(font->Advance(c.character, 20), c.width) << int(c.character);
    }
  }
}

// ---- the picture of a font ----

struct SmallFont : testing::Test {
  // Counts the letters that are drawn, each with its own part of the picture.
  int Seen(const std::u32string& letters, int size = 24) {
    std::string words;
    for (const char32_t letter : letters) PutUtf8(words, letter);
    TextGenerator text;
    text.Generate(words, {.font = font, .size = size});
    int seen = 0;
    for (std::size_t i = 0; i < letters.size(); ++i) {
      if (text.quads[i].IsEmpty()) continue;
      ++seen;
      EXPECT_EQ(font->Get(letters[i], size).uv, text.quads[i].uv);
    }
    return seen;
  }
  static std::u32string Letters(int count, char32_t first = U'一') {
    std::u32string letters;
    while (count--) letters += first++;
    return letters;
  }

  App app;
  Shared<Font> font = Make<Font>(*ReadFile("demo/fonts/default.ttf"), 128);  // 128 wide, 64 to 1024 high
};

TEST_F(SmallFont, GrowsAndThenLeavesOut) {
  EXPECT_EQ(Seen(Letters(50)), 50);
  EXPECT_GT(font->Picture()->Height(), 64);
  const int most = Seen(Letters(400));
  EXPECT_TRUE(most > 120 && most < 400) << most;
  EXPECT_EQ(font->Picture()->Height(), 1024);

  // Letters without room don't renew the picture, until most of what it shows may be unused.
  const unsigned before = font->Generation();
  EXPECT_LT(Seen(Letters(50, U'国')), 5);
  for (int i = 0; i < 500; ++i) CollectDraws();
  EXPECT_LT(Seen(Letters(50, U'国')), 5);
  EXPECT_EQ(font->Generation(), before);
  for (int i = 0; i < 500; ++i) CollectDraws();
  EXPECT_GT(font->Generation(), before) << "texts that stay as they are don't ask again";
  EXPECT_EQ(Seen(Letters(50, U'国')), 50);
}

TEST_F(SmallFont, BeginsAnewWhenMostHasGone) {
  EXPECT_EQ(Seen(Letters(20)), 20);
  const unsigned before = font->Generation();
  for (int i = 1; i < 100; ++i) {
    CollectDraws();
    EXPECT_EQ(Seen(Letters(5, U'一' + char32_t(10 * i))), 5);
  }
  EXPECT_LE(font->Picture()->Height(), 512);
  EXPECT_LT(font->Generation() - before, 15u);
}

TEST_F(SmallFont, OneBoxStandsForAllThatNoFontHas) {
  EXPECT_EQ(Seen(Letters(2000, 0xE000)), 2000);
  EXPECT_EQ(font->Picture()->Height(), 64);
}

TEST_F(SmallFont, DrawsOnlyTheSizeThatFits) {
  const std::size_t empty = font->Bytes();
  TextGenerator text;
  text.Generate("一二三四五六七八九十", {.font = font, .size = 90, .smallest = 10, .extents = {100, 50}});
  EXPECT_EQ(text.usedSize, 20);
  EXPECT_EQ(font->Bytes() - empty, 10 * sizeof(Glyph));
  EXPECT_EQ(TextGenerator::Measure("一二三", {.font = font, .size = 50}).x, 150);
  EXPECT_EQ(font->Bytes() - empty, 10 * sizeof(Glyph));
}

}  // namespace
}  // namespace platform
