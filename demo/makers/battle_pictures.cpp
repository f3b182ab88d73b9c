// Paints what the battle's screen shows: portraits, the paintings of casts, tips, bars and emblems.
//   ninja -C build battle_pictures && build/battle_pictures demo/fonts/default.ttf demo/assets/Battle/Art
#include <fmt/format.h>

#include <filesystem>
#include <iostream>

#include "hero_painting.h"
#include "picture_sheet.h"
#include "platform/gpu/font.h"

namespace {

using enum Calling;

// Paints every picture of the battle screen and saves the pictures as PNG sheets or single files
// in one folder. Each of the Make functions opens a sheet, or one painting per hero, takes a brush
// for each named picture, draws from back to front with it and saves at the end. The portraits,
// the large paintings and the skill medals share one table of heroes, whose ids become the names
// of the pictures. Only the tips need the font, and they are made once per language.
Shape Slab(float wide, float high) {
  // The two right corners are enough: Mirrored appends their reflections in reverse order, which
  // closes the rectangle round the origin.
  return Polygon(Mirrored({{wide / 2, high / 2}, {wide / 2, -high / 2}}));
}

// ---- the heroes, by the ids of their roles ----

const Color kBlue = Rgb(0x3474d0), kRed = Rgb(0xc8382e), kBronze = Rgb(0xd8b070), kIron = Rgb(0x7c8290);
const Color kBlack = Rgb(0x3a3044), kFair = Rgb(0xfbdcc0), kTanned = Rgb(0xecbc94), kStone = Rgb(0x94948e);

// The ids end up in the names: 21 gives the portrait "21", the file painting_21.png and, with 200
// added, the tip "Skill_221".
const std::pair<int, Likeness> kHeroes[] = {
    {21, kPlayer},
    {22, {Lancer, kBlue, Rgb(0x94a4bc), Rgb(0x4a3428), Rgb(0xdca47c), Beard::Full}},
    {23, {Knight, kBlue, kSteel, kBlack, kFair}},
    {24, {Archer, kBlue, kSteel, Rgb(0x70442c), kFair}},
    {25, {Mage, kBlue, kSteel, kBlack, kFair}},
    {31, {General, kRed, kIron, Rgb(0xc8c4c0), kTanned, Beard::Full}},
    {32, {Lancer, kRed, kBronze, kBlack, kTanned, Beard::Moustache}},
    {33, {Knight, kRed, kIron, kBlack, Rgb(0xdca47c), Beard::Pointed}},
    {34, {Archer, kRed, kIron, kBlack, kFair}},
    {35, {Mage, kRed, kIron, Rgb(0xd4d4e4), kFair}},
    {36, {Giant, kRed, kIron, kBlack, kStone}},
};
// These get a portrait but no painting and no medal. Their keys are text because "other" is not a
// number.
const std::pair<const char*, Likeness> kFollowers[] = {
    {"37", {Archer, kRed, kIron, Rgb(0x9a4a28), kTanned}},
    {"38", {Lancer, kRed, kIron, kBlack, kTanned, Beard::Full}},
    {"other", {Lancer, Rgb(0x5a8a6a), kSteel, kBlack, kTanned}},
};

void MakePortraits(const std::string& folder) {
  Sheet sheet(512, 296);
  const auto add = [&](const std::string& name, const Likeness& who) {
    const Brush b = sheet.Add(name, {96, 96}, 1.42f);
    // 70 units at 1.42 pixels are 99.4, a little more than the cell's 96, so the background leaves
    // no gap at the edges.
    b.Flat(Slab(70, 70), Upwards(-34, Darker(who.cloth, .7f), 34, Mix(who.cloth, Rgb(0x8898b0), .55f)));
    b.Glow({0, 2}, 34, Rgb(0xffffff, .35f));
    // The hero's origin lies 68 units below the middle. Half the cell is 48 / 1.42 = 34 units, so
    // it shows the hero from about 34 to 102 units up and cuts off the rest.
    PaintHero(b.At({0, -68}), who);
  };
  for (const auto& [id, who] : kHeroes) add(std::to_string(id), who);
  for (const auto& [name, who] : kFollowers) add(name, who);
  sheet.Save(folder, "portraits");
}

void MakePaintings(const std::string& folder) {
  for (const auto& [id, who] : kHeroes) {
    Painting picture(340, 300);
    // The hero's origin is on the lower edge, 10 pixels right of the middle, and 300 / 2.55 leaves
    // about 117 units of height.
    PaintHero(Brush(picture, {}, {340, 300}, {180, 0}, 2.55f), who);
    picture.Save(fmt::format("{}/painting_{}.png", folder, id), true);
  }
}

// ---- tips ----

constexpr int kFine = 4;  // the glyphs of words are drawn that much larger

// Measures at the enlarged size and divides back, so that the result agrees with the advances
// Lettering uses to place the same glyphs. No words give 0.
float WidthOf(platform::Font& font, std::u32string_view words, int pixels) {
  float width = 0;
  for (const char32_t character : words) width += font.Advance(character, pixels * kFine, true) / kFine;
  return width;
}

// Words round the origin, in pixels. The distance is true only near their edge, where a line is drawn.
Shape Lettering(platform::Font& font, std::u32string_view words, int pixels) {
  // In enlarged pixels. The search below starts from the square of twice this reach, so a point
  // far from any ink gets the distance 24 / 4 = 6 pixels.
  constexpr int kReach = 3 * kFine;
  std::vector<Vec2> inked;
  // The pen counts in enlarged pixels and starts half the width left of the origin. After the last
  // character it stands at the same distance on the right, which gives the half width of the box.
  float pen = -WidthOf(font, words, pixels) * kFine / 2;
  for (const char32_t character : words) {
    const platform::Glyph glyph = font.Get(character, pixels * kFine, true);
    const int side = font.Picture()->Width();
    // The glyph's place is stored as a part of the picture's size; multiplying and rounding gives
    // back whole pixels.
    const int left = int(std::lround(glyph.uv.x * float(side))),
              bottom = int(std::lround(glyph.uv.y * float(font.Picture()->Height())));
    for (int y = 0; y < int(glyph.box.height); ++y) {
      for (int x = 0; x < int(glyph.box.width); ++x) {
        // Only pixels that are at least half covered count as ink. Their places are copied out, so
        // the finished shape needs neither the font nor its picture.
        if (font.Picture()->Pixels()[std::size_t((bottom + y) * side + left + x)] < 128) continue;
        inked.push_back(
            {pen + glyph.box.x + float(x), glyph.box.y + float(y) - .36f * float(pixels * kFine)});
      }
    }
    pen += font.Advance(character, pixels * kFine, true);
  }
  const Vec2 half{pen / kFine + 1, float(pixels) * .6f};
  return {half * -1, half, [inked = std::move(inked)](Vec2 p) {
            float nearest = kReach * kReach * 4;
            int covered = 0;
            for (const Vec2 dot : inked) {
              const Vec2 way = dot - p * kFine;
              nearest = std::min(nearest, way.x * way.x + way.y * way.y);
              // Counts the ink in a square of 4 by 4 enlarged pixels, that is, in the one final
              // pixel round p.
              covered += std::max(std::fabs(way.x + .25f), std::fabs(way.y + .25f)) < kFine / 2.f;
            }
            // With ink in the pixel the distance comes from its coverage: 16 dots give -.5, 8 give
            // 0 and 1 gives about .44, which makes smooth edges. Without ink it is the way to the
            // nearest dot, which the outline needs.
            return covered ? .5f - float(covered) / (kFine * kFine) : std::sqrt(nearest) / kFine;
          }};
}

struct Tip {
  const char* name;
  std::u32string_view words[2];  // by language
  unsigned color;
};
// The order must be that of the words in each Tip and of the numbers main passes, since one index
// picks both.
constexpr const char* kLanguages[] = {"Cn", "En"};
constexpr Tip kTips[] = {
    {"Dodge", {U"闪避", U"Dodge"}, 0x70e0e0},     {"Resurrect", {U"复活", U"Revive"}, 0xffd040},
    {"Petrify", {U"石化", U"Petrify"}, 0xb8b4a8}, {"Taunt", {U"嘲讽", U"Taunt"}, 0xff7040},
    {"Floating_1", {U"击飞", U"Toss"}, 0xffa040}, {"Dispel_2", {U"驱散", U"Dispel"}, 0xb0c8ff},
    {"Buff", {U"强化↑", U"Boost↑"}, 0x70e050},    {"Debuff", {U"削弱↓", U"Weaken↓"}, 0xd080ff},
    {"Stun", {U"眩晕", U"Stun"}, 0xffe050},       {"Freeze", {U"冰冻", U"Freeze"}, 0x70c8ff},
    {"Shield", {U"护盾", U"Shield"}, 0xffc860},
};

// The caster's weapon on a winged medal.
void PaintMedal(const Brush& b, const Likeness& who) {
  b.BothSides([](const Brush& side) {
    // From the smallest feather, at -20 degrees, to the full-sized one at 22, so that each lies
    // over the one before. The discs painted afterwards cover their roots.
    for (int feather = 2; feather >= 0; --feather) {
      side.At({12, -2}, 22 - 21 * float(feather), 1 - .14f * float(feather))
          .Solid(Stroke({{0, 0}, {14, 0}, {27, 4}}, 4.6f, 1), kGold);
    }
  });
  b.Solid(Circle({}, 19), kGold);
  b.Flat(Circle({}, 16), Upwards(-16, Darker(who.cloth, .7f), 16, who.cloth));
  PaintWeapon(b.At({-1, -1}, -42, .52f), who);
}

void MakeTips(const std::string& folder, platform::Font& font, int language) {
  constexpr int kPixels = 19;
  Sheet sheet(256, 320);
  for (const auto& [name, words, color] : kTips) {
    // Four pixels are left free on either side of the words, enough for the outline, which grows
    // by 2.
    const Brush b = sheet.Add(name, {std::ceil(WidthOf(font, words[language], kPixels)) + 8, 28});
    const Shape letters = Lettering(font, words[language], kPixels);
    // The same letters twice: first grown by 2 pixels and dark, then at their true size on top, so
    // only a rim of the dark ones remains.
    b.Flat(letters, Darker(Rgb(color), .88f), 2);
    b.Flat(letters, Upwards(-8, Rgb(color), 9, Lighter(Rgb(color), .85f)));
  }
  for (const auto& [id, who] : kHeroes)
    PaintMedal(sheet.Add(fmt::format("Skill_{}", 200 + id), {82, 48}), who);
  // Each language gets a sheet of its own, and the medals, which have no words, are repeated in
  // both.
  sheet.SaveWithAtlas(folder, fmt::format("tips_{}", kLanguages[language]));
}

// ---- bars and ornaments ----

void MakeBars(const std::string& folder) {  // the frame, the defenders' fill, the attackers'
  Sheet sheet(128, 8);
  // The fills are 2 pixels smaller each way, so a border of 1 pixel remains when one is centered
  // in the frame.
  sheet.Add("frame", {40, 8}).Flat(Slab(40, 8), Rgb(0x10141c, .8f));
  sheet.Add("theirs", {38, 6}).Flat(Slab(38, 6), Upwards(-3, Rgb(0xc82c24), 3, Rgb(0xff8468)));
  sheet.Add("ours", {38, 6}).Flat(Slab(38, 6), Upwards(-3, Rgb(0x2478e0), 3, Rgb(0x88d0ff)));
  sheet.SaveWithAtlas(folder, "bars");
}

// Both outcomes share the wings, the swords and the shield, painted in that order so that the
// shield hides where they meet. Victory adds a glow behind and a star in front; defeat has gray
// metal, drooping wings and a crack.
void PaintEmblem(const Brush& b, bool won) {
  const Color metal = won ? kGold : Rgb(0x8890a0);
  if (won) b.Glow({}, 46, Rgb(0xffd870, .9f));
  b.BothSides([&](const Brush& side) {
    for (int feather = 4; feather >= 0; --feather) {
      // The angles go from -25 up to 27 degrees for a victory and from -38 up to 2 for a defeat.
      // The longest feather comes last and lies on top.
      side.At({12, -4}, (won ? 27 : 2) - (won ? 13 : 10) * float(feather), 1 - .11f * float(feather))
          .Solid(Stroke({{0, 0}, {30, -1}, {56, won ? 8.f : -6.f}}, 6.4f, 1.2f), metal, 2.6f);
    }
  });
  b.BothSides([&](const Brush& side) { PaintSword(side.At({}, -38, 1.08f)); });
  const Shape shield =
      Blob(Mirrored({{0, 27}, {9, 23.6f}, {21, 23}, {21, 23}, {20, -2}, {12, -19}, {0, -29}}));
  b.Solid(shield, metal, 2.4f);
  b.At({}, 0, .8f).Solid(shield, won ? kBlue : Rgb(0x444a5c), 4);
  // Defeat ends here with the crack, so the star below is painted for a victory only.
  if (!won) return b.Flat(Polygon({{4, 26}, {-5, 9}, {3, 1}, {-3, -20}, {7, 2}, {-1, 10}, {8, 24}}), kInk);
  b.Solid(Polygon(Mirrored({{0, 14}, {3.2f, 5.4f}, {12, 5}, {5.2f, -.8f}, {7.6f, -9.6f}, {0, -4.6f}})), kGold,
          1.6f);
}

// Behind a cast's painting: night blue with streaks between two golden lines, fading out to the right.
void PaintBand(const Brush& b) {
  const auto fading = [](Color color) {
    // The share of the faded color is 0 at x = 60 and 1 at 250, just before the band's right edge
    // at 255. Only the alpha differs between the two colors, so the hue stays.
    return [=](Vec2 p) { return Mix(color, {color.r, color.g, color.b, 0}, (p.x - 60) / 190); };
  };
  b.Flat(Slab(510, 120), fading(Rgb(0x141c30, .92f)));
  b.Glow({-140, -20}, 150, Rgb(0x6a90d8, .55f));
  for (int streak = 0; streak < 26; ++streak) {
    // Remainders scatter the streaks alike in every run: number 3 starts at 67 - 290 = -223 and 7
    // - 52 = -45 and is 90 + 69 = 159 long.
    const Vec2 start{float(streak * 149 % 380) - 290, float(streak * 37 % 104) - 52};
    b.Flat(Stroke({start, start + Vec2{float(90 + streak * 53 % 90), 0}}, .1f, .9f),
           fading(Rgb(0xb8d0ff, .22f)));
  }
  for (const float y : {-58.5f, 58.5f}) b.At({0, y}).Flat(Slab(510, 3), fading(kGold));
}

void MakeOrnaments(const std::string& folder) {
  Sheet sheet(512, 384);
  PaintBand(sheet.Add("band", {510, 120}));
  PaintEmblem(sheet.Add("won", {254, 170}, 1.8f), true);
  PaintEmblem(sheet.Add("lost", {254, 170}, 1.8f), false);
  sheet.Add("aura", {80, 80}, 1, 24).Flat(Slab(80, 80), [](Vec2 p) {  // round a square of 56
    // Distance from a square with half side 28 whose corners have the radius 6. The light is full
    // inside it and fades over 12 units, reaching zero at the cell's edge, 40 from the middle.
    const float out = std::hypot(std::max(std::fabs(p.x) - 22, 0.f), std::max(std::fabs(p.y) - 22, 0.f)) - 6;
    return Rgb(0xffe070, std::pow(std::clamp(1 - out / 12, 0.f, 1.f), 1.6f));
  });
  sheet.Add("fill", {400, 16}).Flat(Slab(400, 16), Upwards(-8, Rgb(0xb0b0b0), 5, Rgb(0xffffff)));
  sheet.Save(folder, "ornaments");
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::cerr << "usage: battle_pictures FONT FOLDER\n";
    return 2;
  }
  const std::string folder = arguments[2];
  std::filesystem::create_directories(folder);
  const auto font = platform::Make<platform::Font>(platform::ReadFile(arguments[1]).value());
  MakePortraits(folder);
  MakePaintings(folder);
  // The numbers index both kLanguages and the words of each tip.
  for (const int language : {0, 1}) MakeTips(folder, *font, language);
  MakeBars(folder);
  MakeOrnaments(folder);
}
