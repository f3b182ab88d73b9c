#include "platform/gpu/text.h"

#include <gtest/gtest.h>

#include "base/files.h"

namespace platform {
namespace {

TEST(Text, EveryUnitHasItsPlace) {
  const struct {
    const char* text;
    std::size_t units, lines;
    float width;  // of the whole; 0: whatever it is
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
      {"<size=1e30>大</size>", 19, 1, 256},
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
  EXPECT_EQ(text.lines[1].first, 16);  // behind the space, with the tag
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

// The picture of a font runs full: the text that saw it happen is whole again, and others can tell.
TEST(Text, FontPictureRunsFull) {
  const auto font = Make<Font>(*ReadFile("demo/fonts/default.ttf"), 128);
  const TextSettings settings{.font = font, .size = 24};
  TextGenerator first, second;
  first.Generate("第一行文字内容", settings);
  const unsigned before = font->Generation();
  second.Generate("另外十二个不同汉子放在这里", settings);
  second.Generate("再来几笔新写成诗歌也好听", settings);
  EXPECT_GT(font->Generation(), before);
  for (const auto& [character, quad] : {std::pair{U'再', &second.quads[0]}, {U'听', &second.quads.back()}}) {
    EXPECT_EQ(font->Get(character, 24).uv, quad->uv);
  }
  EXPECT_NE(font->Get(U'第', 24).uv, first.quads[0].uv);
}

}  // namespace
}  // namespace platform
