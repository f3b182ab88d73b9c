// Paints what stands on the map and writes its settings: woods, mountains, rocks, flowers, towns and
// villages.
//   ninja -C build scenery && build/scenery demo/assets
// The light comes from the left. Woods and mountains are sorted by their lower edges, so all have their pivot
// equally far above it.
#include <iostream>

#include "sprite_sheet.h"

namespace {

// Paints each piece of scenery as a Painting of its own, then registers it with Scenery, which
// packs most of them into one sheet and collects the settings text. Shapes overlap simply by
// order, so everything is painted from back to front, shadows first. Variety comes from seeded
// Chance and Noise, and the same seed gives the same picture. Ground points sit around kFoot, the
// height in pixels at which sheet sprites get their pivot; moving it shifts drawings and pivots
// together. Scenery::Save must come after the Add calls, as it writes what they gathered.
constexpr float kFoot = 100;
const Color kShadow = Rgb(0x14280f, .34f);

float Length(Vec2 v) { return std::hypot(v.x, v.y); }
// A light above 1 brightens, and may carry a channel past 1; nothing is clamped here.
Color Lit(Color c, float light) { return {c.r * light, c.g * light, c.b * light, c.a}; }

Ink Sideways(float left, float right, Color light, Color dark) {
  return [=](Vec2 p) { return Mix(light, dark, Smooth(left, right, p.x)); };
}

// An ellipse 2.1 times as wide as high, to look flat on the ground. Its shape comes from the ink's
// alpha, not from the distance: with a reach of 40 and `soft` .45 it is full out to 18 pixels
// sideways and gone at 40.
void Patch(Painting& picture, Vec2 middle, float reach, Color color, float soft = .45f) {  // on the ground
  picture.Fill(
      middle - Vec2{reach, reach}, middle + Vec2{reach, reach}, [](Vec2) { return -1.f; },
      [=](Vec2 p) {
        Color faded = color;
        faded.a *= Smooth(1, soft, Length((p - middle) * Vec2{1, 2.1f}) / reach);
        return faded;
      });
}

// A cone seen from above and before: its hem hangs down in the middle.
void Cone(Painting& picture, Vec2 foot, float half, float height, float fringe, const Ink& ink) {
  const auto distance = [=](Vec2 p) {
    const float x = p.x - foot.x, y = p.y - foot.y, out = std::min(std::fabs(x) / half, 1.f);
    // The hem is an arc that hangs .3 of `half` below the foot in the middle and meets it at the
    // sides. `fringe` lifts it in scallops, about 9 pixels apart.
    const float hem = -half * .3f * std::sqrt(1 - out * out) + fringe * std::fabs(std::sin(x * .36f));
    // The first part is the distance to the slanted side, through (half, 0) and (0, height); the
    // second cuts off what is below the hem.
    return std::max((std::fabs(x) * height - (height - y) * half) / std::hypot(half, height), hem - y);
  };
  picture.Fill(foot - Vec2{half, half}, foot + Vec2{half, height}, distance, ink);
}

// ---- trees ----

void Trunk(Painting& picture, Vec2 foot, float size) {
  picture.Box(foot - Vec2{4 * size, 2}, foot + Vec2{4, 30} * size,
              Sideways(foot.x - 4, foot.x + 4, Rgb(0x7d5632), Rgb(0x4a3018)), 2);
}

// Four cones from the bottom up, each overlapping the one below. The topmost ends 22 + 57 + 34 =
// 113 pixels above the foot at size 1.
void Fir(Painting& picture, Vec2 foot, float size, float hue) {
  Trunk(picture, foot, size);
  const Color light = Mix(Rgb(0x4c9648), Rgb(0x62a24a), hue), dark = Mix(Rgb(0x1b4c30), Rgb(0x27582a), hue);
  for (float tier = 0; tier < 4; ++tier) {
    const Vec2 hem = foot + Vec2{0, 22 + tier * 19} * size;
    const float half = (33 - tier * 6.2f) * size, height = (46 - tier * 4) * size;
    Cone(picture, hem, half, height, 3.5f, [=](Vec2 p) {
      // Stops at .9, or the width divided by below would shrink to nothing at the tip.
      const float up = std::clamp((p.y - hem.y) / height, 0.f, .9f);
      const Color side = Mix(light, dark, Smooth(-.8f, .8f, (p.x - hem.x) / (half * (1 - up))));
      // The lower tiers darken upwards, as if shaded by the tier above; the last has none above it
      // and stays bright.
      return Lit(side, 1.02f + tier * .05f - (tier < 3 ? up * .75f : 0));
    });
  }
}

void LeafTree(Painting& picture, Vec2 foot, float size, float hue) {
  Trunk(picture, foot, size * 1.15f);
  // The hue comes evenly from 0 to 1, so about one tree in fourteen blooms.
  const bool blooms = hue > .93f;
  const Color light = blooms ? Rgb(0xfbd5dc) : Mix(Rgb(0x86c456), Rgb(0xb2cf58), hue);
  const Color dark = blooms ? Rgb(0xc4708e) : Mix(Rgb(0x2d6c30), Rgb(0x487a2a), hue);
  const Vec2 crown = foot + Vec2{0, 54} * size;
  // Painted in this order, so the tuft in the middle comes last and covers the seams of the
  // others.
  const struct {
    Vec2 at;
    float radius;
  } tufts[] = {{{19, -9}, 18}, {{-19, -8}, 18}, {{0, -14}, 19}, {{16, 9}, 19},
               {{0, 19}, 18},  {{-15, 9}, 19},  {{-1, 0}, 17}};
  for (const auto& [at, radius] : tufts) {
    const Vec2 middle = crown + at * size;
    picture.Disc(middle, radius * size, [=](Vec2 p) {
      // Shade grows with the distance from two bright spots, one up and left on the tuft, one up
      // and left on the crown. The first makes each tuft round, the second the tree as a whole.
      const float own = Length(p - middle - Vec2{-6, 8} * size) / (radius * size * 1.5f);
      const float whole = Length(p - crown - Vec2{-16, 22} * size) / (66 * size);
      return Mix(light, dark, own * .5f + whole * .62f - .1f + Noise(p * .17f, 2) * .1f);
    });
  }
}

// The picture is sized to the trees: the farthest foot is 110 pixels from the middle, and its
// shadow ends at 160 + 110 + 9 + 40 = 319 of 320. Larger trees or a wider spread would be cut off.
Painting Wood(unsigned seed, int trees, void (*tree)(Painting&, Vec2, float, float)) {
  Painting picture(320, 280);
  Chance chance(seed);
  std::vector<Vec2> feet;
  // Places that crowd a tree are thrown away, so after 400 tries there may be fewer trees than
  // asked for.
  for (int tries = 0; tries < 400 && std::ssize(feet) < trees; ++tries) {
    const float u = chance(-.43f, .43f), v = chance(-.43f, .43f);
    // Turns the square of u and v into a diamond twice as wide as high.
    const Vec2 foot{160 + (u - v) * 128, kFoot + (u + v) * 64};
    // Trees keep 52 pixels apart sideways but only 32.5 in depth, since the ground is seen at a
    // slant.
    const auto crowds = [&](Vec2 other) { return Length((other - foot) * Vec2{1, 1.6f}) < 52; };
    if (std::ranges::none_of(feet, crowds)) feet.push_back(foot);
  }
  // Higher feet are farther away and go first, so that nearer trees cover them.
  std::ranges::sort(feet, std::greater(), &Vec2::y);
  // All shadows before any tree, or a shadow would darken its neighbour's trunk.
  for (const Vec2 foot : feet) Patch(picture, foot + Vec2{9, 0}, 40, kShadow);
  for (const Vec2 foot : feet) {
    // Drawn in a statement of its own: the order in which arguments are evaluated is not fixed,
    // and two draws in the call could swap between compilers.
    const float size = chance(.78f, 1.08f);
    tree(picture, foot, size, chance(0, 1));
  }
  return picture;
}

// ---- stone ----

// Ridges that run down from a peak, drawn as a relief from back to front.
Painting Mountain(unsigned seed, float peak) {
  Painting picture(440, 340);
  constexpr float kReach = 200;
  const auto height = [&](Vec2 at) {
    // Shifting the point by noise bends the outline and the ridges, which would otherwise be a
    // plain circle and straight rays.
    const Vec2 bent = at + Vec2{Noise(at * .011f, seed), Noise(at * .011f, seed + 9)} * 26;
    const float cone = std::max(1 - Length(bent) / (kReach - 14), 0.f);
    // Mostly a direction, with a length that nears 1.5 away from the peak. Noise read at it
    // changes little on the way down, which draws the ridges out from the peak. The 14 keeps the
    // division from 0 at the centre.
    const Vec2 outward = bent * (1.5f / (Length(bent) + 14));
    const float ridges = 1 - std::fabs(Noise(outward + at * .004f, seed + 1)) * 1.7f;
    const float crags =
        -std::fabs(Noise(at * .026f, seed + 2)) * 16 - std::fabs(Noise(at * .06f, seed + 3)) * 5;
    // cone * (1 - cone) is 0 at the peak and at the hem and .25 halfway, where a full ridge adds
    // 150 * .25 * .9, about 34 pixels. The crags fade out towards the hem.
    return peak * std::pow(cone, 1.35f) +
           (ridges * 150 * cone * (1 - cone) + crags * Smooth(0, .4f, cone)) * .9f;
  };
  Patch(picture, {236, kFoot}, 200, kShadow);
  for (float y = kReach; y > -kReach; --y) {
    for (float x = -kReach; x < kReach; ++x) {
      const Vec2 at{x + .5f, y};
      // The rise to the neighbours one step right and one step back gives the slope.
      const float h = height(at), east = height(at + Vec2{1, 0}) - h, north = height(at + Vec2{0, 1}) - h;
      if (h < 1) continue;
      // The surface normal times a light from the left: flat ground gets .74, ground that rises to
      // the right faces the light and gets more.
      const float light = (east * .68f + north * -.12f + .74f) / std::sqrt(east * east + north * north + 1);
      // Noise shifts the level by up to about 16, so grass, stone and snow meet in ragged lines.
      const float level = h + Noise(at * .05f, seed + 4) * 16, sunny = Smooth(-.25f, 1.12f, light);
      Color color = Mix(Mix(Rgb(0x39602f), Rgb(0x86ad50), sunny), Mix(Rgb(0x4c5066), Rgb(0xcdbea2), sunny),
                        Smooth(24, 46, level));
      color = Mix(color, Mix(Rgb(0xa3b4d4), Rgb(0xffffff), sunny), Smooth(138, 146, level));
      // The lowest 24 pixels fade out, so the mountain has no hard rim on the map.
      color.a = std::pow(Smooth(0, 24, h), 2.f);
      // The next row's top lies half a pixel lower plus the fall of the ground, so a steep front
      // needs a longer strip to leave no gap.
      const float drop = 2.5f + std::max(north, 0.f) * 2;  // down to the next row
      const Vec2 top{220 + x, kFoot + y / 2 + h};
      // Fill also visits the columns beside the strip; the distance 1 keeps them unpainted, so
      // each strip is exactly one pixel wide.
      picture.Fill(
          top - Vec2{0, drop}, top,
          [&](Vec2 p) { return int(p.x) == int(top.x) ? std::max(p.y - top.y, top.y - drop - p.y) : 1; },
          color);
    }
  }
  return picture;
}

void Boulder(Painting& picture, Vec2 foot, float size, Chance& chance) {
  Patch(picture, foot + Vec2{size * .25f, 0}, size * 1.45f, kShadow);
  const Vec2 top = foot + Vec2{chance(-.3f, .1f), chance(.55f, .7f)} * size;
  // Counter-clockwise from the right, as Triangle needs; shades[i] belongs to the face between
  // corners i and i + 1, bright at the upper left and dark at the right.
  const Vec2 rim[] = {{1, .05f},  {.72f, .72f}, {0, 1.05f},   {-.7f, .75f},
                      {-1, .05f}, {-.4f, -.3f}, {.45f, -.28f}};
  const unsigned shades[] = {0x6c6f7c, 0xa5a39f, 0xd0cabc, 0xbab4a6, 0xa19c93, 0x86858a, 0x646775};
  Vec2 corners[7];
  for (int i = 0; i < 7; ++i) corners[i] = foot + rim[i] * (size * chance(.88f, 1.1f));
  for (int coat = 0; coat < 2; ++coat)  // the second closes the cracks between faces
    for (int i = 0; i < 7; ++i) picture.Triangle(top, corners[i], corners[(i + 1) % 7], Rgb(shades[i]));
}

Painting Rocks(unsigned seed) {
  Painting picture(192, 128);
  Chance chance(seed);
  // Odd and even seeds mirror the layout. The three stones go from back to front, at 66, 56 and
  // 42.
  const float side = seed % 2 ? 1 : -1;
  Boulder(picture, {96 + 26 * side, 66}, chance(17, 23), chance);
  Boulder(picture, {96 - 10 * side, 56}, chance(28, 35), chance);
  Boulder(picture, {96 + 38 * side, 42}, chance(9, 14), chance);
  return picture;
}

Painting Flowers(unsigned seed, Color petals) {
  Painting picture(192, 96);
  Chance chance(seed);
  for (int i = 0; i < 13; ++i) {
    const Vec2 at{96 + chance(-1, 1) * 70, 48 + chance(-1, 1) * 30};
    // Keeps to an ellipse of 70 by 35; a place outside it is skipped and not drawn again, so there
    // are at most 13 flowers.
    if (Length((at - Vec2{96, 48}) * Vec2{1, 2}) > 70) continue;
    Patch(picture, at - Vec2{0, 4}, 9, Rgb(0x3f7a30, .7f));
    picture.Disc(at, chance(2.6f, 3.8f), petals);
  }
  return picture;
}

// ---- buildings ----

const Color kStone = Rgb(0xf0e4c8), kShadedStone = Rgb(0xa69a84), kOpening = Rgb(0x35261a);

Ink Bricks(const Ink& stone) {
  return [=](Vec2 p) {
    // Courses are 11 high and each is shifted by 9 against the one below; bricks are 20 long.
    // Coordinates should not be negative, since fmod keeps the sign and a negative one would count
    // as a joint.
    const float row = std::floor(p.y / 11), along = p.x + row * 9;
    const bool joint = p.y - row * 11 < 1.5f || std::fmod(along, 20.f) < 1.5f;
    // Noise is 0 at whole numbers, so it is read off them; the same value for the whole brick
    // gives each its own tone.
    return Lit(stone(p), joint ? .86f : 1 + Noise({std::floor(along / 20) + .5f, row + .3f}, 4) * .05f);
  };
}

void Tower(Painting& picture, Vec2 foot, float half, float height, float roof) {
  const auto distance = [=](Vec2 p) {
    const float out = std::min(std::fabs(p.x - foot.x) / half, 1.f);
    // Two straight sides, a foot rounded downwards like the hem of a cone, and a flat top that the
    // roof hides.
    return std::max({std::fabs(p.x - foot.x) - half, foot.y - half * .35f * std::sqrt(1 - out * out) - p.y,
                     p.y - foot.y - height});
  };
  const Ink round = Sideways(foot.x - half * .6f, foot.x + half * 1.1f, kStone, kShadedStone);
  const Vec2 eaves = foot + Vec2{0, height};
  // The stone loses up to 30% of its light just below the eaves, as the roof's shadow.
  picture.Fill(foot - Vec2{half, half}, eaves + Vec2{half, 0}, distance, Bricks([=](Vec2 p) {
                 return Lit(round(p), 1 - .3f * Smooth(eaves.y - 26, eaves.y - 6, p.y));
               }));
  picture.Box(eaves + Vec2{-4, -40}, eaves + Vec2{4, -22}, kOpening, 4);
  Cone(picture, eaves, half + 7, roof, 0, [=](Vec2 p) {
    // Runs from -1 to 1 between the roof's edges at any height; the .05 keeps the divisor from 0
    // at the tip.
    const float across = (p.x - eaves.x) / ((half + 7) * std::max(1 - (p.y - eaves.y) / roof, .05f));
    // The square lifts the courses towards the sides, so they curve like the hem.
    const float course = std::fmod(p.y - across * across * 6, 9.f);
    return Lit(Mix(Rgb(0xe0604a), Rgb(0x8a2820), Smooth(-.7f, 1, across)), course < 1.6f ? .84f : 1);
  });
}

void Wall(Painting& picture, Vec2 from, Vec2 to, float height, Color color) {  // from left to right
  // `from` must lie left of `to`: equal x would divide by 0.
  const float slope = (to.y - from.y) / (to.x - from.x);
  const auto above = [=](Vec2 p) { return p.y - from.y - (p.x - from.x) * slope; };
  const auto distance = [=](Vec2 p) {
    // Of every 16 pixels, 9 stand 8 higher.
    const float battlement = std::fmod(p.x - from.x, 16.f) < 9 ? 8 : 0;
    return std::max({from.x - p.x, p.x - to.x, -above(p), above(p) - height - battlement});
  };
  // Bricks gets the height above the sloping foot, so its courses follow the slope. The 110 is ten
  // whole courses: it keeps the value positive without moving the joints.
  picture.Fill(
      {from.x, std::min(from.y, to.y)}, {to.x, std::max(from.y, to.y) + height + 8}, distance,
      [=](Vec2 p) { return Bricks(Lit(color, above(p) > height - 3 ? 1.06f : 1))({p.x, above(p) + 110}); });
}

void Hut(Painting& picture, Vec2 foot, float size) {
  const auto at = [&](float x, float y) { return foot + Vec2{x, y} * size; };
  Patch(picture, at(8, 6), 56 * size, kShadow);
  picture.Box(at(-29, -4), at(29, 34), Sideways(foot.x - 20, foot.x + 34, Rgb(0xf4e6c4), Rgb(0xbfa880)), 2);
  for (const float x : {-27.f, 27.f}) picture.Box(at(x - 2, -4), at(x + 2, 34), Rgb(0x6b4526));
  picture.Box(at(4, -4), at(18, 18), Rgb(0x4a2e18), 2);
  picture.Box(at(-19, 7), at(-7, 18), Rgb(0x6aa6d0), 1);
  picture.Box(at(12, 40), at(21, 66), Rgb(0x8c8074), 1);
  Cone(picture, at(0, 32), 41 * size, 40 * size, 1.5f, [=](Vec2 p) {
    // The roof ends at 32 + 40 = 72, so measuring from 76 keeps the divisor above 0 up to the tip.
    const float across = (p.x - foot.x) / (at(0, 76).y - p.y);
    return Lit(Mix(Rgb(0xe2ac52), Rgb(0x96601f), Smooth(-.8f, 1, across)),
               1 + Noise({across * 11, p.y * .03f}, 6) * .13f);
  });
}

// From back to front: rear walls and towers, the keep, the side towers, the front walls and last
// the gate.
Painting Town() {
  Painting picture(380, 360);
  const Vec2 middle{190, kFoot};
  const auto at = [&](float x, float y) { return middle + Vec2{x, y}; };
  Patch(picture, at(0, -6), 188, Rgb(0xc9b47e, .95f), .7f);
  Patch(picture, at(16, -4), 168, kShadow, .6f);
  Wall(picture, at(-112, 4), at(0, 50), 36, Lit(kShadedStone, .95f));
  Wall(picture, at(0, 50), at(112, 4), 36, Lit(kStone, .88f));
  Tower(picture, at(-42, 14), 22, 92, 48);
  Tower(picture, at(42, 14), 22, 92, 48);
  Tower(picture, at(0, 0), 36, 128, 72);
  Tower(picture, at(-112, 0), 22, 66, 46);
  Tower(picture, at(112, 0), 22, 66, 46);
  Wall(picture, at(-98, -12), at(-30, -46), 36, kStone);
  Wall(picture, at(30, -46), at(98, -12), 36, Lit(kShadedStone, 1.08f));
  Wall(picture, at(-36, -54), at(37, -54), 56, Lit(kStone, .95f));
  // The rounding makes the arch but rounds the lower corners too; the next box squares them. The
  // door inside is done the same way.
  picture.Box(at(-19, -54), at(19, -10), Rgb(0x9a8c74), 18);
  picture.Box(at(-19, -54), at(19, -34), Rgb(0x9a8c74));
  const Ink planks = [](Vec2 p) { return std::fmod(p.x, 6.f) < 1.5f ? kOpening : Rgb(0x5e3c1e); };
  picture.Box(at(-15, -54), at(15, -14), planks, 14);
  picture.Box(at(-15, -54), at(15, -34), planks);
  return picture;
}

Painting Village() {
  Painting picture(280, 220);
  Patch(picture, {140, kFoot - 4}, 136, Rgb(0xc9b47e, .9f), .55f);
  Hut(picture, {146, kFoot + 14}, 1);
  Hut(picture, {78, kFoot - 16}, .85f);
  Hut(picture, {192, kFoot - 30}, .78f);
  return picture;
}

// ---- the sheet and the settings ----

class Scenery {
 public:
  explicit Scenery(std::filesystem::path assets) : assets_(std::move(assets)) {}

  // Goes onto the sheet and is drawn through the "heights" template that all sorted pieces share.
  void AddSorted(const std::string& name, const Painting& picture) {
    Add(name, picture);
    Append(templated_,
           fmt::format(R"("name": "{0}", "drawType": "Mesh", "isSort": true, "assetPath": "{1}heights",
   "atlasPath": "{1}scenery_table", "spritesName": ["{0}"])",
                       name, kTerrainFolder));
  }
  void AddInstanced(const std::string& name, const Painting& picture) {
    picture.Save(assets_ / (kTerrainFolder + name + ".png"), true);  // an instance shows its whole texture
    Append(instanced_, fmt::format(R"("name": "{0}", "sprite": "{1}{0}", "material": "Sprites/Default")",
                                   name, kTerrainFolder));
  }
  // Goes onto the sheet like the sorted ones, but gets a template of its own, which Save writes
  // from the remembered name.
  void AddPooled(const std::string& name, const Painting& picture) {
    Add(name, picture);
    Append(templated_, fmt::format(R"("name": "{0}", "drawType": "Instance", "assetPath": "{1}{0}")", name,
                                   kTerrainFolder));
    pooled_.push_back(name);
  }

  void Save() const {
    // With `true` the picture also lists its sprites by name, which the "scenery:NAME" references
    // below rely on.
    sheet_.Save(assets_, "scenery", true);
    WriteMeshTemplate(
        assets_, "heights", 200,
        fmt::format(R"("shader": "Sprites/Default", "values": {{"_MainTex": "{}scenery"}})", kTerrainFolder));
    for (const std::string& name : pooled_) {
      WriteAsset(
          assets_, name + ".template.json",
          fmt::format(
              R"({{"name": "{0}", "components": [{{"class": "SpriteRenderer", "sprite": "{1}scenery:{0}"}}]}})",
              name, kTerrainFolder));
    }
    WriteAsset(assets_, "decorations.data.json",
               R"({"class": "TiledMapDrawPrefabsDecoratesSetting", "elements": [)" + templated_ + "]}");
    WriteAsset(assets_, "litter.data.json",
               R"({"class": "TiledMapDrawSpritesDecoratesSetting", "elements": [)" + instanced_ + "]}");
  }

 private:
  static void Append(std::string& list, const std::string& fields) {
    list += (list.empty() ? "\n  {" : ",\n  {") + fields + "}";
  }
  void Add(const std::string& name, const Painting& picture) {
    const Vec2 size = picture.Size();
    // At is clear outside the painting, so the gutter round the sprite comes out transparent.
    sheet_.Add(name, int(size.x), int(size.y), {size.x / 2, kFoot}, [&](Vec2 p) { return picture.At(p); });
  }

  const std::filesystem::path assets_;
  // Just large enough: the rows take 364 + 284 + 284 = 932 of 936 pixels with their gutters. One
  // more row makes SpriteSheet::Add throw.
  SpriteSheet sheet_{2048, 936};
  std::string templated_, instanced_;
  std::vector<std::string> pooled_;
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: scenery ASSETS_FOLDER\n", 2;
  Scenery scenery(arguments[1]);
  // Sprites fill the sheet in the order added. Towns and mountains share the first row, 2000 of
  // 2048 pixels wide, and the eight woods take two more; another order may not fit.
  scenery.AddPooled("town", Town());
  scenery.AddPooled("village", Village());
  // The peaks are 158, 186 and 214 high, so all three reach the snow that starts near 138.
  for (unsigned i = 1; i <= 3; ++i)
    scenery.AddSorted(fmt::format("mountain{}", i), Mountain(i * 20, 130 + float(i) * 28));
  for (unsigned i = 1; i <= 4; ++i) scenery.AddSorted(fmt::format("forest{}", i), Wood(i, 4 + int(i), Fir));
  for (unsigned i = 1; i <= 4; ++i)
    scenery.AddSorted(fmt::format("grove{}", i), Wood(i + 10, 2 + int(i), LeafTree));
  for (unsigned i = 1; i <= 2; ++i) scenery.AddInstanced(fmt::format("rocks{}", i), Rocks(i));
  scenery.AddInstanced("flowers1", Flowers(1, Rgb(0xfffbea)));
  scenery.AddInstanced("flowers2", Flowers(2, Rgb(0xffdc55)));
  scenery.Save();
}
