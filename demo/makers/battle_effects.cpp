// Paints the pictures for a battle's effects, and models their arrows. The effects themselves are the
// templates in Battle/Effects.
//   ninja -C build battle_effects && build/battle_effects demo/assets
#include <iostream>

#include "baking.h"
#include "base/perlin.h"
#include "brush.h"

using namespace baking;

namespace {

constexpr int kCell = 128, kColumns = 4;

// ---- shapes: pale, for particles to tint; x and y go from -1 to 1 ----

float Radius(Vec2 p) { return std::hypot(p.x, p.y); }
float Turns(Vec2 p) { return std::atan2(p.x, p.y) / (2 * std::numbers::pi_v<float>); }  // 0 is up
float Inside(float distance, float soft = .02f) { return 1 - Ease(distance, -soft, soft); }
float Line(float distance, float half) { return Inside(std::abs(distance) - half, .015f); }
float Clouds(Vec2 p) { return platform::PerlinNoise(p.x + 9.3f, p.y + 5.6f); }
Color Pale(float alpha, float light = 1) { return {light, light, light, std::clamp(alpha, 0.f, 1.f)}; }

Color Glow(Vec2 p) { return Pale(std::pow(1 - Ease(Radius(p), 0, 1), 1.5f)); }

Color Flash(Vec2 p) {
  const float rays = std::sqrt(std::abs(p.x)) + std::sqrt(std::abs(p.y));
  return Pale(Inside(rays - .88f, .12f) + Glow(p * 1.5f).a * .7f);
}

Color Spark(Vec2 p) { return Pale(Inside(Radius({p.x, p.y * 1.3f}) - .7f, .25f)); }

Color Puff(Vec2 p) {
  const float edge = Radius(p) + (Clouds(p * 2.4f) - .5f) * .5f;
  return Pale(Inside(edge - .68f, .2f), .86f + p.y * .14f + (Clouds(p * 3.5f) - .5f) * .2f);
}

Color Ring(Vec2 p) {
  return Pale(std::pow(Ease(Radius(p), .5f, .92f), 2.5f) * Inside(Radius(p) - .94f, .03f));
}

Color Slash(Vec2 p) {
  const float hollow = Radius(p - Vec2{0, -.3f}) - .92f;
  return Pale(Inside(Radius(p) - .92f) * Ease(hollow, -.08f, .2f));
}

Color Bolt(Vec2 p) {
  constexpr Vec2 kPath[] = {{.1f, 1},      {-.1f, .62f},  {.12f, .45f},  {-.14f, .05f},
                            {.08f, -.12f}, {-.1f, -.55f}, {.05f, -.65f}, {0, -.96f}};
  float away =
      std::min(FromSegment(p, kPath[2], {.36f, .12f}), FromSegment(p, kPath[3], {-.34f, -.3f})) + .014f;
  for (std::size_t i = 1; i < std::size(kPath); ++i)
    away = std::min(away, FromSegment(p, kPath[i - 1], kPath[i]));
  const float core = Inside(away - .026f, .014f);
  return Mix(Rgb(0x6A8CFF, std::exp(-away * 15) * Inside(p.y - .85f, .15f)), Pale(1),
             core * Inside(p.y - .9f, .1f));
}

Color Cross(Vec2 p) {
  const float x = std::abs(p.x), y = std::abs(p.y),
              edge = std::max(std::min(x, y) - .24f, std::max(x, y) - .75f);
  return Pale(Inside(edge, .04f), .72f + .28f * Inside(edge + .1f, .04f));
}

Color Bubble(Vec2 p) {
  const float shine = Glow((p - Vec2{-.38f, .48f}) * 3.6f).a;
  return Pale((.14f + std::pow(Radius(p) / .95f, 7.f) * .8f + shine * .8f) * Inside(Radius(p) - .95f));
}

Color Shard(Vec2 p) {
  const float half = p.y > -.3f ? (.95f - p.y) * .3f : (p.y + .95f) * .58f;
  return Pale(Inside(std::abs(p.x) - half), p.x < 0 ? 1 : p.y > -.3f ? .8f : .66f);
}

Color Star(Vec2 p) {
  const float turns = std::abs(std::remainder(Turns(p), .2f));
  const float edge = Radius(p) * (Wave(turns + .25f) * .42f + Wave(turns) * .9f) - .38f;
  return Pale(Inside(edge, .03f), .7f + .3f * Inside(edge + .08f, .03f));
}

Color Runes(Vec2 p) {
  const float r = Radius(p), sector = std::remainder(Turns(p), 1.f / 8) * 8;
  float ink = Line(r - .94f, .018f) + Line(r - .62f, .012f) + Line(r - .3f, .01f);
  const int sign = int(std::lround(Turns(p) * 8) + 8) % 8;  // three bars each, whole or broken
  for (int bar = 0; bar < 3; ++bar) {
    const bool gap = sign >> bar & 1 && std::abs(sector) < .05f;
    if (!gap) ink += Line(r - .7f - float(bar) * .075f, .018f) * Inside(std::abs(sector) - .28f);
  }
  return Pale(ink + Line(std::max(std::abs(p.x), std::abs(p.y)) - .43f, .008f) * Inside(r - .62f) +
              Line(std::abs(p.x) + std::abs(p.y) - .61f, .012f) + Inside(r - .94f) * .16f);
}

Color Chip(Vec2 p) {
  const float edge = Radius(p) * Wave(std::remainder(Turns(p), .2f) + .25f) - .6f;
  return Pale(Inside(edge), p.x + p.y * .5f < .1f ? 1 : .68f);
}

Color Cracks(Vec2 p) {
  const float r = Radius(p), turns = Turns(p) + (Clouds(p * 4) - .5f) * .07f;
  const float crack = Inside(std::abs(std::remainder(turns, 1.f / 9)) * r * 6.3f - (.9f - r) * .06f, .015f);
  return Pale((crack + Glow(p).a * .7f) * Inside(r - .9f, .05f));
}

Color Arrow(Vec2 p) {  // flies along x
  const float y = std::abs(p.y);
  if (p.x > .62f) return Pale(Inside(y - (.98f - p.x) * .3f, .01f));
  const float feather = Inside(y - std::min(.1f, (-.5f - p.x) * .5f), .01f) * Inside(-.95f - p.x);
  return Mix(Rgb(0x4A3018, Line(y, .025f) * Inside(-.95f - p.x)), Pale(1), feather);
}

Color Beam(Vec2 p) {
  return Pale(Inside(std::abs(p.x) - .16f, .16f) * Ease(p.y, -1, -.85f) * (1 - Ease(p.y, -.7f, 1)));
}

const std::pair<const char*, Color (*)(Vec2)> kShapes[] = {
    {"glow", Glow},     {"flash", Flash},   {"spark", Spark}, {"puff", Puff},
    {"ring", Ring},     {"slash", Slash},   {"bolt", Bolt},   {"cross", Cross},
    {"bubble", Bubble}, {"shard", Shard},   {"star", Star},   {"runes", Runes},
    {"chip", Chip},     {"cracks", Cracks}, {"arrow", Arrow}, {"beam", Beam}};

void PaintShapes(const std::filesystem::path& folder) {
  constexpr int kSide = kCell * kColumns;
  platform::Bitmap sheet{kSide, kSide, std::vector<platform::Color32>(kSide * kSide)};
  std::string sprites;
  for (int cell = 0; const auto& [name, shape] : kShapes) {
    const int left = cell % kColumns * kCell, bottom = cell / kColumns * kCell;
    for (int i = 0; i < kCell * kCell; ++i) {
      const Vec2 p = (Vec2{float(i % kCell), float(i / kCell)} - Vec2{63.5f, 63.5f}) * (1 / 62.f);
      sheet.pixels[std::size_t((bottom + i / kCell) * kSide + left + i % kCell)] =
          platform::ToColor32(shape(p));
    }
    sprites += fmt::format(R"({0}  {{"name": "{1}", "part": [{2}, {3}, {4}, {4}]}})", cell++ ? ",\n" : "\n",
                           name, left + 1, bottom + 1, kCell - 2);
  }
  platform::ReplaceFile(folder / "shapes.png", platform::EncodePng(sheet));
  platform::ReplaceFile(folder / "shapes.picture.json", R"({"sprites": [)" + sprites + "]}\n");
}

Color Blaze(Vec2 p, float time) {  // runs over the ground, and burns out from 0 to 1
  const float front = .9f - .65f * (1 - time) * (1 - time);
  const float ragged = Radius(p) + (Clouds(p * 5 + Vec2{time, time * 2}) - .5f) * .35f;
  const float flames =
      Inside(std::abs(ragged - front) - .16f * (1 - time), .12f) * Inside(Radius(p) - .9f, .08f);
  const Color hot = Mix(Rgb(0xFFF4B0), Rgb(0xF07818), time * 2),
              burnt = Mix(hot, Rgb(0x50281C), time * 2 - 1);
  return {burnt.r, burnt.g, burnt.b, flames * std::min(1.f, 3 * (1 - time))};
}

void PaintBlaze(const std::filesystem::path& folder) {  // a sheet of 4 by 4, in reading order
  constexpr int kSide = kCell * kColumns;
  platform::Bitmap sheet{kSide, kSide, {}};
  for (int i = 0; i < kSide * kSide; ++i) {
    const int x = i % kSide, y = i / kSide, picture = (kColumns - 1 - y / kCell) * kColumns + x / kCell;
    const Vec2 p = (Vec2{float(x % kCell), float(y % kCell)} - Vec2{63.5f, 63.5f}) * (1 / 62.f);
    sheet.pixels.push_back(platform::ToColor32(Blaze(p, (float(picture) + .5f) / (kColumns * kColumns))));
  }
  platform::ReplaceFile(folder / "blaze.png", platform::EncodePng(sheet));
}

void ModelVolley(const std::filesystem::path& folder) {
  Model m;
  for (const Vec3 at :
       {Vec3{0, 0, 0}, {-1.5f, .5f, -1.2f}, {1.4f, -.2f, -.9f}, {-.5f, -.7f, -2.4f}, {.8f, .9f, -2.2f}}) {
    const auto along = [&](float z) { return at + Vec3{0, 0, z}; };
    m.Round(Model::kRoot, along(-1), along(.7f), .055f, .055f, 0x5A3A1C, 3);
    m.Round(Model::kRoot, along(.7f), along(1.2f), .16f, 0, 0xFFFFFF, 4);
    m.Round(Model::kRoot, along(-1.1f), along(-.5f), .2f, .04f, 0xFFFFFF, 3);
  }
  Palette palette;
  platform::ReplaceFile(folder / "sheaf.mesh", platform::ToBytes(palette.Mesh(m)));
  platform::ReplaceFile(folder / "arrow_colors.png", palette.Png());
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: battle_effects ASSETS_FOLDER\n", 2;
  const auto folder = std::filesystem::path(arguments[1]) / "Battle/Effects";
  PaintShapes(folder);
  PaintBlaze(folder);
  ModelVolley(folder);
}
