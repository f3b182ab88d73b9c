// Paints what moves over the map, at twice the size at which it is seen. Run it from the project's root.
#include <fmt/format.h>

#include <numbers>

#include "base/perlin.h"
#include "painting.h"

namespace {

// Paints riders, birds, clouds and a barricade into one sheet, and the route's arrows and dashes
// into two pictures of their own. For each sprite, Sheet::Add reserves a cell, notes it in the
// table and returns the pixel where the pivot lies; a painter then draws round that point, with y
// pointing up. Most shapes are gathered as strokes in a Figure and reach the canvas when it is
// painted. Sheet::Save comes last, since it writes the canvas and the table as they then stand.
const std::string kFolder = "demo/assets/Map/Life/";
constexpr float kTurn = 2 * std::numbers::pi_v<float>;
constexpr int kFrames = 4;  // of a gallop, and of a beat of wings

float Distance(Vec2 way) { return std::hypot(way.x, way.y); }

// One picture with its table of sprites, in rows.
class Sheet {
 public:
  Painting painting{kWidth, 512};

  // Fills a row from the left and starts the next above the tallest cell so far. A cell may end
  // exactly at the edge: eight of 128 fill the 1024. The pivot is a fraction of the cell, so {.5,
  // .2} in a cell of 128 by 80 at (864, 256) gives (928, 272).
  Vec2 Add(const std::string& name, int width, int height, Vec2 pivot) {  // returns the pivot's place
    if (x_ + width > kWidth) x_ = 0, y_ = top_;
    table_ += fmt::format(
        R"({}  {{"name": "{}", "part": {{"x": {}, "y": {}, "width": {}, "height": {}}}, "pivot": {{"x": {}, "y": {}}}}})",
        table_.empty() ? "" : ",\n", name, x_, y_, width, height, pivot.x, pivot.y);
    const Vec2 place{float(x_) + pivot.x * float(width), float(y_) + pivot.y * float(height)};
    x_ += width, top_ = std::max(top_, y_ + height);
    return place;
  }
  void Save(const std::string& name) const {
    painting.Save(kFolder + name + ".png", true);
    platform::ReplaceFile(kFolder + name + ".picture.json", "{\"sprites\": [\n" + table_ + "\n]}\n");
  }

 private:
  static constexpr int kWidth = 1024;
  int x_ = 0, y_ = 0, top_ = 0;
  std::string table_;
};

// A figure of round strokes, each lit from above, with one dark line round them all.
class Figure {
 public:
  void Add(Vec2 from, Vec2 to, float radius, Color color) { strokes_.push_back({from, to, radius, color}); }
  void Paint(Painting& painting, Vec2 origin, float outline, Color dark = Rgb(0x241a12)) const {
    // All the dark, widened strokes go down before any coloured one. In a single pass, the outline
    // of a later stroke would cut across its neighbours.
    for (const bool inside : {false, true}) {
      for (const auto& [from, to, radius, color] : strokes_) {
        const Vec2 a = origin + from, way = to - from;
        // The minimum keeps the division below from zero when both ends coincide; such a stroke
        // becomes a disc.
        const float reach = radius + (inside ? 0 : outline), length = std::max(Distance(way), .001f);
        // The way to p from the nearest point of the stroke's axis: p is projected on the axis and
        // held between its ends, which makes the ends round. Its length less the reach is negative
        // inside the stroke.
        const auto offAxis = [=](Vec2 p) {
          return p - a -
                 way * std::clamp(((p - a).x * way.x + (p - a).y * way.y) / length / length, 0.f, 1.f);
        };
        const auto lit = [&](Vec2 p) {
          // Positive on the upper left side. Dividing by at least 4 keeps thin strokes flat: the
          // top of one with radius 1.4 gets 1.4 / 4 * .26, about 9% of the light colour, a thick
          // one 26%.
          const float light = (offAxis(p).y - offAxis(p).x * .4f) / std::max(radius, 4.f);
          return !inside ? dark : Mix(color, light > 0 ? Rgb(0xfff8e0) : dark, std::fabs(light) * .26f);
        };
        // Length plus reach on every side of the start holds the stroke whichever way it points.
        const Vec2 half{length + reach, length + reach};
        painting.Fill(a - half, a + half, [&](Vec2 p) { return Distance(offAxis(p)) - reach; }, lit);
      }
    }
  }

 private:
  struct Stroke {
    Vec2 from, to;
    float radius;
    Color color;
  };
  std::vector<Stroke> strokes_;
};

void PaintShadow(Painting& painting, Vec2 middle, Vec2 half) {
  painting.Box(middle - half, middle + half, [=](Vec2 p) {
    // Stays at .4 until about .64 of the way out, then fades to nothing at the ellipse's rim, so
    // the box's corners remain clear.
    return Rgb(
        0x10200c,
        std::clamp(1.1f - 1.1f * std::hypot((p - middle).x / half.x, (p - middle).y / half.y), 0.f, .4f));
  });
}

void PaintRider(Painting& painting, Vec2 hooves, Color cloth, Color coat, float phase) {
  const Color hair = Rgb(0x33251c), steel = Rgb(0xc5ccd6), gold = Rgb(0xf2c94c), wood = Rgb(0x7a5230);
  // Lifts the whole figure but not its shadow. Phase enters only through sines and cosines, so a
  // full turn leads back to the first frame.
  const float lift = 1.5f * std::sin(phase);
  Figure figure;
  const auto add = [&](Vec2 from, Vec2 to, float radius, Color color) {
    figure.Add(from + Vec2{0, lift}, to + Vec2{0, lift}, radius, color);
  };
  // The hoof trails the knee by one radian and rises only while the cosine is positive, which is
  // when the knee swings forward.
  const auto leg = [&](float x, float beat, Color color) {
    const Vec2 knee{x + 8 * std::sin(beat), 15},
        hoof{knee.x + 8 * std::sin(beat - 1), 3 + 5 * std::max(std::cos(beat), 0.f)};
    add({x, 28}, knee, 3.6f, color), add(knee, hoof, 2.4f, color), add(hoof, hoof + Vec2{1, 0}, 2.6f, hair);
  };
  // Strokes added later cover earlier ones, so the far legs, darkened towards the hair, come
  // before the body.
  leg(15, phase + 2.2f, Mix(coat, hair, .35f)), leg(-17, phase + 5, Mix(coat, hair, .35f));
  add({-28, 39}, {-37, 36}, 3.5f, hair), add({-37, 36}, {-43, 26 + 3 * std::cos(phase)}, 3.5f, hair);
  leg(16, phase, coat), leg(-19, phase + 2.9f, coat);
  add({13, 45}, {25, 60}, 5, hair), add({-18, 34}, {14, 34}, 11.5f, coat), add({18, 39}, {28, 55}, 7, coat);
  add({29, 61}, {28, 67}, 1.8f, coat), add({30, 57}, {41, 49}, 5, coat), add({33, 57}, {33, 57}, 1.3f, hair);
  add({-11, 32}, {4, 32}, 11, gold), add({-10, 34}, {3, 34}, 10.5f, cloth);

  // The wave is still at the pole and grows towards the tip while the height shrinks. Steps of 2
  // with a radius of 1.8 overlap into one cloth, and are exact in a float, so the comparisons for
  // the gold stripe hold.
  for (float along = 0; along < 34; along += 2) {  // the pennant
    const float y = 93 + along * .09f * std::sin(along * .22f - phase), half = 8 - along * .17f;
    add({6 - along, y - half}, {6 - along, y + half}, 1.8f, along == 6 || along == 8 ? gold : cloth);
  }
  add({9, 38}, {9, 103}, 1.4f, wood), add({9, 103}, {9, 106}, 2, gold);
  add({-8, 60}, {-18, 47}, 5, cloth), add({-3, 46}, {3, 36}, 4, steel), add({3, 36}, {1, 26}, 3.4f, hair);
  add({-4, 50}, {-3, 60}, 7, steel), add({-3, 60}, {8, 55}, 3.2f, cloth),
      add({9, 55}, {9, 55}, 2.8f, Rgb(0xf0c49a));
  add({-1, 71}, {-1, 71}, 6.2f, Rgb(0xf0c49a)), add({-5, 73}, {-2, 76}, 5, steel),
      add({2.5f, 71}, {2.5f, 71}, 1, hair);
  PaintShadow(painting, hooves + Vec2{0, 2}, {46, 13});
  // The cell is nearly full: the pole's tip reaches 106 + 2 + 1.5 of lift + 1.6 of outline, or
  // 111.1, above hooves that stand 16 up in a cell of 128.
  figure.Paint(painting, hooves, 1.6f);
}

void PaintFlock(Painting& painting, Vec2 middle, float phase) {
  for (const Vec2 place : {Vec2{36, -16}, {12, 12}, {-2, -20}, {-16, 34}, {-38, -20}}) {
    // Each bird is 1.3 radians ahead of the one before, so they do not beat together.
    const float beat = std::sin(phase += 1.3f);
    const Color white = Rgb(0xffffff);
    Figure bird;
    for (const float side : {-1.f, 1.f}) {
      const Vec2 elbow{side * 6, 3 + 3 * beat};
      bird.Add({}, elbow, 1.9f, white), bird.Add(elbow, {side * 13, 1 + 8 * beat}, 1.2f, white);
    }
    bird.Add({-2, 1}, {3, -3}, 2, white);
    bird.Paint(painting, middle + place, .9f, Rgb(0x46566a, .7f));
  }
}

void PaintCloud(Painting& painting, Vec2 middle, Vec2 half, float seed) {
  const auto thickness = [=](Vec2 p) {
    const Vec2 at = p - middle;
    float puffs = 0;
    for (const float size : {70.f, 32.f, 15.f})
      puffs += (platform::PerlinNoise(at.x / size + seed, at.y * 1.5f / size + seed) - .5f) * size / 75;
    const float inside = 1 - std::hypot(at.x / half.x, at.y / half.y);
    // The second term falls to zero at the ellipse's rim whatever the noise adds, so no puff is
    // cut off by the box.
    return std::min(inside * 1.25f - .2f + puffs, inside * 2.5f);
  };
  painting.Box(middle - half, middle + half, [=](Vec2 p) {
    // Compares with a point up and to the left, towards the light: where the cloud is thicker
    // there, this place is shaded.
    const float t = std::clamp(thickness(p) * 1.7f, 0.f, 1.f),
                shade = thickness(p + Vec2{-4, 12}) - thickness(p);
    Color color = Mix(Rgb(0xffffff), Rgb(0xcfdcec), shade * 3);
    color.a = t * t * (3 - 2 * t);
    return color;
  });
}

void PaintBarricade(Painting& painting, Vec2 foot) {
  Figure stakes;
  for (const float x : {-36.f, 0.f, 36.f}) stakes.Add({x - 14, 2}, {x + 14, 44}, 3.5f, Rgb(0x8a5c34));
  // Stripes are four strokes wide, 16 / 4, beginning with red. The rail lies between the stakes
  // behind it and those added after it.
  for (float x = -52; x < 52; x += 4)
    stakes.Add({x, 20}, {x, 27}, 3, int(x + 52) / 16 % 2 ? Rgb(0xf6efe0) : Rgb(0xd8382c));
  for (const float x : {-36.f, 0.f, 36.f}) stakes.Add({x + 14, 0}, {x - 14, 44}, 3.5f, Rgb(0xb07c48));
  PaintShadow(painting, foot, {62, 13});
  stakes.Paint(painting, foot, 1.6f);
}

// White, for the material to colour. Routes begin at their goal, so arrows point to the left.
void PaintDashes() {
  Painting arrows(128, 32), dash(32, 16);
  // Two arrows 64 apart in 128 keep an even distance when the picture repeats, and neither touches
  // the seam.
  for (const float x : {16.f, 80.f}) {
    Figure arrow;
    arrow.Add({x, 16}, {x + 28, 16}, 5, Rgb(0xffffff));
    for (const float y : {7.f, 25.f}) arrow.Add({x - 4, 16}, {x + 7, y}, 3.6f, Rgb(0xffffff));
    arrow.Paint(arrows, {}, 2.4f, Rgb(0x303030, .55f));
  }
  dash.Box({2, 0}, {28, 16}, Rgb(0x303030, .7f), 7);
  dash.Box({5, 2.5f}, {25, 13.5f}, Rgb(0xffffff), 5);
  for (const auto& [name, painting] : {std::pair{"arrows", &arrows}, {"dash", &dash}}) {
    painting->Save(kFolder + name + ".png", true);
    platform::ReplaceFile(kFolder + name + ".picture.json", "{\"repeat\": true}\n");
  }
}

}  // namespace

int main() {
  const struct {
    const char* name;
    unsigned cloth, coat;
  } kSides[] = {{"ours", 0x2f74d8, 0xf1ece0}, {"allies", 0xe8b42c, 0x9a6238}, {"foes", 0xd8382c, 0x5c4638}};
  Sheet sheet;
  // The order sets the layout: twelve riders and four birds fill two rows of 128, then both clouds
  // and the barricade share the third, which ends at 464 of the canvas's 512.
  for (const auto& [name, cloth, coat] : kSides) {
    for (int frame = 0; frame < kFrames; ++frame) {
      const Vec2 hooves = sheet.Add(fmt::format("{}.{}", name, frame + 1), 128, 128, {.5f, .125f});
      PaintRider(sheet.painting, hooves, Rgb(cloth), Rgb(coat), kTurn * float(frame) / kFrames);
    }
  }
  for (int frame = 0; frame < kFrames; ++frame)
    PaintFlock(sheet.painting, sheet.Add(fmt::format("birds.{}", frame + 1), 128, 128, {.5f, .5f}),
               kTurn * float(frame) / kFrames);
  for (const int cloud : {1, 2})
    PaintCloud(sheet.painting, sheet.Add(fmt::format("cloud.{}", cloud), 432, 208, {.5f, .5f}), {212, 100},
               17.3f * float(cloud));
  PaintBarricade(sheet.painting, sheet.Add("barricade", 128, 80, {.5f, .2f}));
  sheet.Save("life");
  PaintDashes();
}
