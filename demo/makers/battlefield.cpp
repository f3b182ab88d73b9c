// Makes the field that battles are shown on, "Battle/Field/field": a road along z between woods and a stream,
// with a camp at each end. What stands on it casts its shadow into the ground's map.
//   ninja -C build battlefield && build/battlefield demo/assets
#include <iostream>

#include "baking.h"
#include "base/perlin.h"
#include "painting.h"

using namespace baking;

namespace {

// Builds the battlefield's models, places them, and writes the meshes, textures and scene template
// that show them. Props makes each model once round its own origin, and Layout decides where
// copies stand. Shadows and Map bake that layout into the ground's texture, while TemplateJson
// lists the same layout as objects, so both must get the same one. Chance feeds one shared
// sequence to models, layout and grain, which makes the order of these calls part of the result.
constexpr int kRoot = Model::kRoot;
constexpr unsigned kTrunk = 0x6B4628, kWood = 0x9A6A38, kRock = 0xA5A29C, kDarkRock = 0x858484,
                   kWall = 0xE6D8BC, kRed = 0xD04436, kBlue = 0x3A72D8, kCanvas = 0xF4EBD6, kGold = 0xF6C444,
                   kDark = 0x3A2A22;
constexpr Vec2 kCorner{-100, -70}, kSize{170, 230};  // of the map, in x and z
constexpr Vec3 kSunAngles{52, -20, 0};

// Each call moves the shared state on, so one more call, or one fewer, changes everything that is
// drawn after it.
float Chance(float from, float to) {  // the same in every run
  static std::uint32_t state = 5;
  state = state * 1664525 + 1013904223;
  // The upper 24 bits fit a float exactly, and dividing by 2 to the 24th gives a part from 0 to
  // just below 1.
  return from + (to - from) * float(state >> 8) / float(1 << 24);
}
// A random point on the ground round the origin; the quarter turn between the two waves makes them
// a direction.
Vec3 Around(float least, float most) {
  const float turns = Chance(0, 1);
  return Vec3{Wave(turns), 0, Wave(turns + .25f)} * Chance(least, most);
}
// The shifts keep the coordinates positive over the whole map: at its corner with the smallest
// size in use, -100 / 6 + 40.3 is about 23.6.
float Noise(Vec2 p, float size) { return platform::PerlinNoise(p.x / size + 40.3f, p.y / size + 40.7f); }

// The stream winds round x = -39. The distance is measured along x only, which is near enough for
// a course that runs mostly along z.
float FromStream(Vec2 p) { return std::abs(p.x + 39 + Wave(p.y / 75 + .1f) * 5 + Wave(p.y / 29) * 1.5f); }
float FromRoad(Vec2 p) { return std::abs(p.x - Wave(p.y / 90) * 3); }

// ---- what stands there ----

void Fir(Model& m, Vec3 at, float size) {
  constexpr unsigned kTiers[] = {0x2C6A38, 0x367C40, 0x449048};
  m.Lathe(kRoot, at, {{.32f * size, 0}, {.25f * size, 1.3f * size}}, kTrunk, 4);
  for (int i = 0; i < 3; ++i) {
    // The tiers begin at heights 1, 2.35 and 3.7 and end 2.6 higher, so each cone starts inside
    // the one below and no trunk shows between them.
    const float tier = float(i), low = 1 + tier * 1.35f;
    m.Lathe(kRoot, at, {{(2.1f - tier * .5f) * size, low * size}, {0, (low + 2.6f) * size}}, kTiers[i], 7);
  }
}

void Oak(Model& m, Vec3 at, float size, unsigned leaves, unsigned lightLeaves) {
  m.Lathe(kRoot, at, {{.45f * size, 0}, {.28f * size, 2.4f * size}}, kTrunk, 5);
  m.Ball(kRoot, at + Vec3{0, 4.1f, 0} * size, 1.8f * size, 1.5f * size, lightLeaves, 7);
  for (const Vec3 bough : {Vec3{1.2f, 3, .3f}, {-.8f, 3.1f, 1}, {-.4f, 2.9f, -1.2f}})
    m.Ball(kRoot, at + bough * size, 1.35f * size, 1.1f * size, leaves, 5);
}

// Two uneven rings of six points and a tip. Neighboring faces share the ring's points, so the
// random offsets open no gaps; the underside is left out.
void Rock(Model& m, Vec3 at, float size, float high, unsigned rgb) {
  std::vector<Vec3> bottom, top;
  for (int i = 0; i < 6; ++i) {
    const Vec3 out = Vec3{Wave(float(i) / 6), 0, Wave(float(i) / 6 + .25f)} * (size * Chance(.8f, 1.2f));
    bottom.push_back(at + out);
    // The upper ring stays below .85 of the height, so the tip is the highest point.
    top.push_back(at + out * .72f + Vec3{0, high * Chance(.6f, .85f), 0});
  }
  for (std::size_t i = 0; i < 6; ++i) {
    m.Face(kRoot, {bottom[i], bottom[(i + 1) % 6], top[(i + 1) % 6], top[i]}, rgb);
    m.Face(kRoot, {top[i], top[(i + 1) % 6], at + Vec3{0, high, 0}}, rgb);
  }
}

void Flag(Model& m, Vec3 at, float high, unsigned rgb) {
  // Points are given from the top of the pole, while `at` is its foot.
  const auto p = [&](float x, float y, float z) { return at + Vec3{x, high + y, z}; };
  m.Round(kRoot, at, p(0, .2f, 0), .09f, .07f, kWood, 4);
  m.Ball(kRoot, p(0, .3f, 0), .18f, .18f, kGold, 4);
  m.Sheet(kRoot, {p(0, 0, 0), p(0, -1.3f, 0), p(.8f, -1.25f, .6f), p(.8f, .05f, .6f)}, rgb);
  // The cloth's outer part turns away from the inner one and ends in a point, which looks like a
  // fold in the wind.
  m.Sheet(kRoot, {p(.8f, .05f, .6f), p(.8f, -1.25f, .6f), p(1.2f, -.75f, 2.2f)}, rgb);
}

void Tent(Model& m, Vec3 at, float size, unsigned rgb) {
  m.Lathe(kRoot, at, {{2.5f * size, 0}, {2.3f * size, 1.9f * size}}, kCanvas, 8);
  m.Lathe(kRoot, at, {{2.65f * size, 1.55f * size}, {2.65f * size, 1.85f * size}}, kGold, 8);
  m.Lathe(kRoot, at, {{2.65f * size, 1.85f * size}, {1 * size, 3 * size}, {0, 4.2f * size}}, rgb, 8);
  // The door is on the side of positive x, which faces the road from where the camps stand.
  m.Box(kRoot, at + Vec3{2.2f, .7f, 0} * size, Vec3{.3f, 1.4f, 1.2f} * size, kDark, .6f);
}

void Camp(Model& m, unsigned rgb) {
  Tent(m, {0, 0, 0}, 1.2f, rgb);
  Tent(m, {1, 0, 6.8f}, .85f, rgb);
  Tent(m, {.5f, 0, -6.6f}, .85f, rgb);
  // The pole starts a little below the tent's tip, so that it grows out of the roof.
  Flag(m, {0, 4.8f, 0}, 2.4f, rgb);
  for (const Vec3 at : {Vec3{3.6f, 0, 3.2f}, {4.4f, 0, 4}})
    m.Lathe(kRoot, at, {{.42f, 0}, {.54f, .55f}, {.42f, 1.1f}, {0, 1.1f}}, kWood, 7);
  m.Box(kRoot, {3.9f, .5f, -3.4f}, {1.1f, 1, 1.1f}, kWood);
}

void Tower(Model& m) {
  m.Lathe(kRoot, {}, {{2.7f, 0}, {2.5f, 1}, {2.2f, 1}}, kRock, 8);
  m.Lathe(kRoot, {}, {{2.3f, 1}, {2, 6}, {2.5f, 6.6f}, {2.5f, 8}}, kWall, 8);
  m.Lathe(kRoot, {}, {{3.2f, 7.8f}, {1.4f, 9.6f}, {0, 12}}, kRed, 8);
  m.Box(kRoot, {2.05f, 2, 0}, {.3f, 2, 1.1f}, kDark, .8f);
  for (const Vec3 at : {Vec3{2.2f, 7.1f, 0}, {0, 7.1f, -2.2f}, {0, 4.6f, -1.85f}})
    m.Box(kRoot, at, {.45f, .8f, .45f}, kDark);
  Flag(m, {0, 11.6f, 0}, 2.2f, kRed);
}

void Fence(Model& m) {
  for (float z = -4; z <= 4; z += 2) m.Lathe(kRoot, {0, 0, z}, {{.2f, 0}, {.2f, 1.5f}, {0, 1.8f}}, kWood, 4);
  for (const float y : {.6f, 1.2f}) m.Box(kRoot, {0, y, 0}, {.12f, .2f, 8.6f}, kTrunk);
}

void Meadow(Model& m, unsigned petals) {  // tufts, flowers and pebbles, too low to be in anybody's way
  for (int i = 0; i < 9; ++i) {
    const Vec3 at = Around(.5f, 5);
    for (int blade = 0; blade < 4; ++blade) {
      // `across` is at a right angle to `out` and half as long; it spreads the blade's foot to
      // both sides, while the tip leans outwards.
      const Vec3 out = Around(.2f, .4f), across{out.z * .5f, 0, out.x * -.5f};
      m.Sheet(kRoot, {at + across, at - across, at + out * 1.6f + Vec3{0, Chance(.45f, .8f), 0}}, 0x7DB64A);
    }
  }
  for (int i = 0; i < 7; ++i) m.Lathe(kRoot, Around(.3f, 1.8f), {{.17f, .28f}, {0, .36f}}, petals, 5);
  Rock(m, Around(2, 4), .32f, .28f, kRock);
}

// The first copy stands at the very middle and the others share a full turn round it: six firs are
// one and five round it, a fifth of a turn apart. The count must be at least 2 because of the
// division.
void Scatter(Model& m, int count, float reach, const std::function<void(Model&, Vec3)>& add) {
  for (int i = 0; i < count; ++i) {
    const float turns = float(i) / float(count - 1) + Chance(-.05f, .05f);
    add(m, Vec3{Wave(turns), 0, Wave(turns + .25f)} * (i ? reach * Chance(.75f, 1.15f) : 0));
  }
}

// The order of these statements matters, as nearly all of them draw from Chance.
std::map<std::string, Model> Props() {
  std::map<std::string, Model> props;
  Scatter(props["firs"], 6, 3.8f, [](Model& m, Vec3 at) { Fir(m, at, Chance(.8f, 1.25f)); });
  Scatter(props["oaks"], 3, 3.6f,
          [](Model& m, Vec3 at) { Oak(m, at, Chance(.85f, 1.2f), 0x4E9A3C, 0x6DB548); });
  Scatter(props["bushes"], 4, 1.3f, [](Model& m, Vec3 at) {
    const float size = Chance(.7f, 1.2f);
    m.Ball(kRoot, at + Vec3{0, size * .5f, 0}, size, size * .8f, size > .95f ? 0x4E9A3C : 0x6DB548);
  });
  Scatter(props["rocks"], 5, 2, [](Model& m, Vec3 at) {
    // Scatter puts its first copy exactly at the origin, and this test makes that one the largest
    // of the group.
    const float size = at == Vec3{} ? 1.9f : Chance(.5f, 1.2f);
    Rock(m, at, size, size * 1.25f, size > .9f ? kRock : kDarkRock);
  });
  Scatter(props["crags"], 5, 3.8f, [](Model& m, Vec3 at) {
    const float size = at == Vec3{} ? 3.6f : Chance(1.6f, 2.8f);
    Rock(m, at, size, size * 2.2f, size > 2.2f ? kRock : kDarkRock);
  });
  Fir(props["fir"], {}, 1);
  Oak(props["blossom"], {}, 1, 0xEE9CB4, 0xFAC4D0);
  Camp(props["blue_camp"], kBlue);
  Camp(props["red_camp"], kRed);
  Tower(props["tower"]);
  Fence(props["fence"]);
  Meadow(props["daisies"], 0xFFFBEA);
  Meadow(props["buttercups"], 0xFFD84A);
  return props;
}

// ---- where it stands ----

struct Placed {
  std::string prop;
  Vec2 at;
  float heading = 0, size = 1;
};

std::vector<Placed> Layout() {
  std::vector<Placed> all = {
      {"blue_camp", {-27, -17}},      {"red_camp", {-29, 27}},        {"tower", {-27, 42}},
      {"fence", {-24, -6}, -6},       {"fence", {-24, 18}, 5},        {"fence", {25, 10}, 8},
      {"fence", {24, 50}, -5},        {"blossom", {-29, 3}, 0, 1.1f}, {"blossom", {-27, 54}, 80},
      {"blossom", {28, 26}, 40, .9f}, {"rocks", {-26, 10}, 30},       {"rocks", {28, -4}, 100, .7f},
      {"rocks", {24, 36}, 200},       {"bushes", {-25, 0}},           {"bushes", {24, 18}, 70},
      {"crags", {-25, 68}},           {"crags", {-14, 80}, 70, 1.2f}, {"crags", {1, 82}, 150, 1.3f},
      {"crags", {15, 78}, 250},       {"rocks", {-22, 60}, 10},       {"rocks", {22, 66}, 50, 1.2f}};
  // Taken before anything is planted: new plants keep clear of these landmarks only. Among
  // themselves the grid keeps them apart, with steps of 7.5 and shifts of at most 2.5 each way.
  const std::size_t landmarks = all.size();
  const auto isFree = [&](Vec2 p, float room) {
    const auto near = [&](const Placed& other) {
      // A camp is a group of tents and needs 7 units of room, where the origin of another landmark
      // needs 1.
      return std::hypot(p.x - other.at.x, p.y - other.at.y) < room + (other.prop.ends_with("camp") ? 7 : 1);
    };
    return FromStream(p) > room + 2.5f && std::none_of(all.begin(), all.begin() + long(landmarks), near);
  };
  for (float z = -56; z < 146; z += 7.5f) {
    for (float x = -88; x < 52; x += 7.5f) {
      const Vec2 p{x + Chance(-2.5f, 2.5f), z + Chance(-2.5f, 2.5f)};
      // All the numbers of a place are drawn before it is judged, so changing a rule below leaves
      // the other places as they are.
      const float heading = Chance(0, 360), size = Chance(.85f, 1.15f), luck = Chance(0, 1);
      // Above 0 outside the field's rectangle, below it inside. The point {40, 0} gives the
      // largest of 15, -80 and -42, so it lies 15 units out.
      const float aside = std::max({std::abs(p.x) - 25, p.y - 80, -42 - p.y});  // beside the armies' ground
      // Woods thicken outwards: the addition grows to .2 at 25 units, where a noise above .4 is
      // enough, while close to the field it takes nearly .6.
      const float wooded = Noise(p, 24) + std::min(aside, 25.f) * .008f;
      // Groves are tried first, then single plants, then flowers, which alone may also grow inside
      // the field, away from the road. A place that suits none stays empty.
      if (aside > 3 && wooded > .6f && isFree(p, 4.5f))
        all.push_back({Noise(p, 13) > .58f ? "oaks" : "firs", p, heading, size});
      else if (aside > 0 && luck < .55f && isFree(p, 2))
        all.push_back({luck < .25f ? "fir" : luck < .43f ? "bushes" : "rocks", p, heading, size * .9f});
      else if (aside < 12 && luck > .45f && FromRoad(p) > 8 && isFree(p, 4))
        all.push_back({luck > .72f ? "daisies" : "buttercups", p, heading, size});
    }
  }
  return all;
}

// ---- the ground ----

constexpr float kTexels = 3;  // texels of the map in a unit
// 510 by 690 texels.
constexpr int kWidth = int(kSize.x * kTexels), kHeight = int(kSize.y * kTexels);

// Flattens every triangle of every placed prop onto the ground along the sun's rays. Only the
// alpha of the result is used, by Map.
platform::Bitmap Shadows(const std::map<std::string, Model>& props, const std::vector<Placed>& layout) {
  const Vec3 ray = platform::FromEuler(kSunAngles) * platform::kWorldForward;
  Painting shade(kWidth, kHeight);
  for (const auto& [prop, at, heading, size] : layout) {
    const Model& model = props.at(prop);
    const auto corner = [&](std::size_t i) {
      // Turned and scaled as TemplateJson places the object, or the shadow would not fit it.
      const Vec3 p =
          platform::FromEuler({0, heading, 0}) * model.vertices[model.triangles[i]].position * size;
      // Follows the ray until the height is 0. With the sun at 52 degrees a point 10 up falls
      // about 7.8 aside.
      const Vec3 fallen = p - ray * (p.y / ray.y);
      // From the world to texels: the camp at {-27, -17} is 73 and 53 from the corner, so its
      // origin is at texel {219, 159}.
      return (at + Vec2{fallen.x, fallen.z} - kCorner) * kTexels;
    };
    for (std::size_t i = 0; i < model.triangles.size(); i += 3) {
      const Vec2 a = corner(i), b = corner(i + 1), c = corner(i + 2);
      const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
      // Slivers are skipped, and two corners are swapped where needed so that Triangle gets them
      // all in one direction of turning.
      if (std::abs(area) > .6f) shade.Triangle(a, area > 0 ? b : c, area > 0 ? c : b, Rgb(0));
    }
  }
  return shade.ToBitmap();
}

std::uint8_t Byte(float part, int step = 1) {  // coarser steps make a smaller file
  // The division drops the remainder: with a step of 15, 102 becomes 90. Steps that divide 255 can
  // still reach it, while a step of 8 ends at 248.
  return std::uint8_t(std::lround(std::clamp(part, 0.f, 1.f) * 255) / step * step);
}

// Each channel holds one property of the ground: red how lush it is, green how bare, blue how much
// sun reaches it and alpha how near the water is.
platform::Bitmap Map(const platform::Bitmap& shadows, const std::vector<Placed>& layout) {
  platform::Bitmap map{kWidth, kHeight, {}};
  for (int y = 0; y < kHeight; ++y) {
    for (int x = 0; x < kWidth; ++x) {
      // The inverse of the step from world to texels in Shadows; the two must agree for shadows to
      // meet their props.
      const Vec2 p = kCorner + Vec2{float(x), float(y)} * (1 / kTexels);
      float shade = 0;
      for (int i = 0; i < 9; ++i) {
        const int u = std::clamp(x + i % 3 - 1, 0, kWidth - 1), v = std::clamp(y + i / 3 - 1, 0, kHeight - 1);
        // Averages the 3 by 3 texels round this one to soften the shadow's edge. The weights, .2
        // and eight times .1, add up to 1.
        shade += float(shadows.pixels[std::size_t(v * kWidth + u)].a) / 255 * (i == 4 ? .2f : .1f);
      }
      // The wobble makes the edges of road, banks and clearings ragged instead of smooth curves.
      const float wobble = (Noise(p, 6) - .5f) * 4, water = FromStream(p) + wobble * .35f;
      // The strongest reason wins: the road, the banks of the stream, worn patches near the
      // middle, and the clearing round {0, 50}.
      float bare = std::max({1 - Ease(FromRoad(p) + wobble, .5f, 6.5f), 1 - Ease(water, 3.2f, 6),
                             Ease(Noise(p, 9), .55f, .95f) * .62f * (1 - Ease(std::abs(p.x), 14, 24)),
                             (1 - Ease(std::hypot(p.x, p.y - 50) + wobble * 2, 5, 21)) * .8f});
      // The ground is also worn round the camps, the tower and the crags. Scaling z by .7
      // stretches these spots along the field.
      for (const Placed& one : layout)
        if (one.prop.ends_with("camp") || one.prop == "tower" || one.prop == "crags")
          bare = std::max(bare, 1 - Ease(std::hypot(p.x - one.at.x, (p.y - one.at.y) * .7f) + wobble, 3, 10));
      const float lush =
          .25f + (Noise(p, 17) - .5f) * 1.1f + wobble * .12f + Ease(std::abs(p.x), 12, 45) * .45f;
      map.pixels.push_back({Byte(lush, 8), Byte(bare, 5), Byte(1 - shade, 15), Byte(1 - water / 6.5f, 3)});
    }
  }
  return map;
}

constexpr int kGrain = 256;

// Short soft strokes, lighter and darker than a middle gray; it repeats.
platform::Bitmap Strokes(int count, Vec2 along, float radius, float strength, float ground = .5f) {
  Painting painting(kGrain, kGrain);
  painting.Wash(Color{ground, 0, 0, 1});
  for (int i = 0; i < count; ++i) {
    const Vec2 at{Chance(0, kGrain), Chance(0, kGrain)},
        way = along + Vec2{Chance(-.5f, .5f), Chance(-.5f, .5f)};
    // On a gray ground light and dark strokes alternate, which keeps the average; on a black one
    // all are light.
    const Color ink{ground == 0 || i % 2 ? 1.f : 0.f, 0, 0, strength * Chance(.4f, 1)};
    const float size = radius * Chance(.6f, 1.3f);
    // Three discs along the way make one stroke, and each is painted in nine tiles, so what leaves
    // the picture on one side enters on the other and the texture repeats without a seam.
    for (int copy = 0; copy < 9 * 3; ++copy) {
      const Vec2 tile{float(copy % 3 - 1), float(copy / 3 % 3 - 1)};
      painting.Disc(at + tile * kGrain + way * float(copy / 9), size, ink);
    }
  }
  return painting.ToBitmap();
}

platform::Bitmap Grain() {
  const platform::Bitmap grass = Strokes(3600, {-1.6f, 1.3f}, 1.1f, .24f),
                         earth = Strokes(900, {}, 1.3f, .13f), ragged = Strokes(2200, {-2, 1.6f}, 3.2f, .2f),
                         ripples = Strokes(70, {2, 2.4f}, 1.5f, .8f, 0);
  platform::Bitmap grain{kGrain, kGrain, {}};
  // Packs the red channels of the four textures into one picture, which works because all have the
  // same size.
  for (std::size_t i = 0; i < grass.pixels.size(); ++i)
    grain.pixels.push_back({grass.pixels[i].r, earth.pixels[i].r, ragged.pixels[i].r, ripples.pixels[i].r});
  return grain;
}

platform::Bitmap Pennant() {  // one pennant on its string, repeated along it
  Painting painting(64, 64);
  // The string runs past both sides of the picture, so it stays unbroken when repeated.
  painting.Box({-4, 59}, {68, 63}, Rgb(kDark));
  painting.Triangle({8, 60}, {32, 6}, {56, 60}, Upwards(6, Rgb(0xD8D8E0), 60, Rgb(0xFFFFFF)));
  return painting.ToBitmap();
}

// Pennants from the great tent of a camp to the two small ones.
std::string PennantsJson(const Placed& camp) {
  // Near the tips of the tents in Camp, in the camp's own units. The camp's heading and size are
  // not applied, so this fits camps that keep the defaults.
  constexpr Vec3 kTop{0, 4.9f, 0}, kSmallTops[] = {{1, 3.5f, 6.8f}, {.5f, 3.5f, -6.6f}};
  std::string text;
  for (const Vec3 small : kSmallTops) {
    // The quad is centered between the two tops and as long as the way between them, about 7 for
    // the first. It hangs half a unit lower, as it is 1 high and its upper edge should follow the
    // string.
    const Vec3 way = small - kTop, middle = (small + kTop) * .5f;
    const float across = std::hypot(way.x, way.z), degrees = 180 / std::numbers::pi_v<float>;
    text += fmt::format(
        R"(,
  {{"name": "pennants", "position": {1}, "angles": {2}, "scale": {3}, "components": [
    {{"class": "MeshFilter", "mesh": "quad"}}, {{"class": "MeshRenderer", "materials": ["Battle/Field/{0}_pennants"]}},
    {{"class": "EffectScale"}}]}})",
        camp.prop.substr(0, camp.prop.find('_')),
        Json({camp.at.x + middle.x, middle.y - .5f, camp.at.y + middle.z}),
        Json({0, std::round(std::atan2(-way.z, way.x) * degrees),
              std::round(std::atan2(way.y, across) * degrees)}),
        Json({std::round(Length(way)), 1, 1}));
  }
  return text;
}

std::string TemplateJson(const std::vector<Placed>& layout) {
  // {-15, 45}. The ground's quad is placed by its middle, not by its corner.
  const Vec2 middle = kCorner + kSize * .5f;
  std::string text =
      fmt::format(R"({{"name": "Field", "components": [{{"class": "ShadowCaster"}}], "children": [
  {{"name": "Sun", "angles": {}, "components": [
    {{"class": "TolvekAmbrel::Graphics::VisualDirectionalLight", "intensity": 0.68, "color": [1, 0.92, 0.74, 1]}}]}},
  {{"name": "Ground", "position": {}, "angles": [90, 0, 0], "scale": {}, "components": [
    {{"class": "MeshFilter", "mesh": "quad"}}, {{"class": "MeshRenderer", "materials": ["Battle/Field/ground"]}}]}})",
                  Json(kSunAngles), Json({middle.x, 0, middle.y}), Json({kSize.x, kSize.y, 1}));
  // Each object starts with a comma, which is right because the sun and the ground always come
  // before it. The names are those of the mesh files main writes.
  for (const auto& [prop, at, heading, size] : layout) {
    text +=
        fmt::format(R"(,
  {{"name": "{0}", "position": {1}, "angles": {2}, "scale": {3}, "components": [
    {{"class": "MeshFilter", "mesh": "Battle/Field/{0}"}}, {{"class": "MeshRenderer", "materials": ["Battle/Field/props"]}}]}})",
                    prop, Json({at.x, 0, at.y}), Json({0, std::round(heading), 0}), Json({size, size, size}));
  }
  for (const Placed& one : layout)
    if (one.prop.ends_with("camp")) text += PennantsJson(one);
  return text + "]}\n";
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: battlefield ASSETS_FOLDER\n", 2;
  const auto write = [&](const std::string& name, const std::string& bytes) {
    platform::ReplaceFile(std::filesystem::path(arguments[1]) / "Battle/Field" / name, bytes);
  };
  const std::map<std::string, Model> props = Props();
  const std::vector<Placed> layout = Layout();
  // One palette serves all the meshes, so its picture is written after the last of them.
  Palette palette;
  for (const auto& [name, model] : props) write(name + ".mesh", platform::ToBytes(palette.Mesh(model)));
  write("colors.png", palette.Png());
  write("map.png", platform::EncodePng(Map(Shadows(props, layout), layout)));
  write("grain.png", platform::EncodePng(Grain()));
  write("pennant.png", platform::EncodePng(Pennant()));
  write("field.template.json", TemplateJson(layout));
}
