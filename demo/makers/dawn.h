// The kingdom at dawn, as the entrance shows it and the film before it.
#pragma once

#include "painting.h"

// Paints a land at dawn in layers from back to front: sky, mountains, a castle on its hill, then
// an army and trees on a near road. PaintDawn runs the other painters in that order, and the order
// must stay, as a land hides the feet of what was painted just before it. Heights grow upwards.
// Scattered places and sizes come from Chance with fixed numbers, so two calls with the same
// `light` and `behind` agree and the frames of a film don't flicker.
inline float Chance(int n) {  // from 0 to 1, always the same for one n
  unsigned h = unsigned(n) * 2654435761u;
  h = (h ^ h >> 15) * 2246822519u;
  return float((h ^ h >> 13) & 0xFFFF) / 0xFFFF;
}

// Blends the chances of the two whole numbers around x by a smoothstep, whose slope is 0 at both,
// so no kinks show. A seed only shifts the start by 1000: seed 1 at x 0 equals seed 0 at x 1000.
inline float Noise(float x, int seed) {  // smooth, from -1 to 1
  const float part = x - std::floor(x);
  const int n = int(std::floor(x)) + seed * 1000;
  return std::lerp(Chance(n), Chance(n + 1), part * part * (3 - 2 * part)) * 2 - 1;
}

// ---- things, each standing on `foot` ----

inline void Banner(Painting& picture, Vec2 foot, float height, Color pole, Color cloth) {
  const float length = height * .55f, breadth = height * .15f;
  const Vec2 top = foot + Vec2{0, height};
  const auto distance = [=](Vec2 p) {
    const float along = (p.x - top.x) / length;
    // The wave grows with `along`, so the cloth stays fixed at the pole. Its phase is foot.x, so a
    // banner ripples as its bearer moves and stands still on the castle.
    const float middle = top.y - breadth * 1.2f + std::sin(along * 7 + foot.x) * breadth * .35f * along;
    return std::max(
        {top.x - p.x, p.x - top.x - length, std::fabs(p.y - middle) - breadth * (1 - along * .9f)});
  };
  // At the pole the cloth lies .2 to 2.2 breadths below the top and narrows from there, so 3
  // breadths hold every wave.
  picture.Fill(top - Vec2{0, breadth * 3}, top + Vec2{length, 0}, distance, cloth);
  picture.Box(foot - Vec2{1, 0}, top + Vec2{1, 0}, pole);
}

inline void Wall(Painting& picture, Vec2 foot, float width, float height, float tooth, const Ink& stone) {
  const float left = foot.x - width / 2, top = foot.y + height;
  picture.Box({left, foot.y}, {left + width, top}, stone);
  // Teeth and gaps are about equally wide: the castle's 26 / .9 gives 14 teeth. The wall must have
  // room for two, as the spacing divides by teeth - 1.
  const int teeth = int((width / tooth + 1) / 2);
  for (int i = 0; i < teeth; ++i) {
    const float x = left + (width - tooth) * float(i) / float(teeth - 1);
    picture.Box({x, top - 1}, {x + tooth, top + tooth}, stone);
  }
}

inline void Castle(Painting& picture, Vec2 foot, float unit, const Ink& stone, Color pole, Color light,
                   Color cloth) {
  struct Tower {
    float x, width, height;
    bool flies;
  };
  Wall(picture, foot, 26 * unit, 7 * unit, unit * .9f, stone);
  for (const Tower& tower : {Tower{-12, 4, 11, true},
                             {-4.8f, 3.8f, 14, false},
                             {4.8f, 3.8f, 13, false},
                             {12, 4, 11, true},
                             {0, 6.4f, 18, true}}) {
    const Vec2 base = foot + Vec2{tower.x * unit, 0}, top = base + Vec2{0, tower.height * unit};
    const float half = tower.width * unit / 2, eaves = half + unit * .7f;
    const Vec2 tip = top + Vec2{0, eaves * 1.9f};
    // The pole starts one unit below the tip and is painted before the roof, which then covers its
    // foot.
    if (tower.flies) Banner(picture, tip - Vec2{0, unit}, 5.5f * unit, pole, cloth);
    picture.Box(base - Vec2{half, 0}, top + Vec2{half, 1}, stone);
    picture.Triangle(top - Vec2{eaves, 0}, top + Vec2{eaves, 0}, tip, stone);
    picture.Box(top - Vec2{.4f, 3.2f} * unit, top + Vec2{.4f, -1.4f} * unit, light, unit * .4f);
  }
  picture.Box(foot + Vec2{-1.5f, 0} * unit, foot + Vec2{1.5f, 3.5f} * unit, light);
  picture.Disc(foot + Vec2{0, 3.5f * unit}, 1.5f * unit, light);
}

inline void Pine(Painting& picture, Vec2 foot, float height, Color color) {
  // The last part starts at .44 and is .56 high, so the tree ends exactly at `height`.
  for (const float part : {0.f, .22f, .44f}) {
    const Vec2 base = foot + Vec2{0, height * part}, side{height * (.27f - part * .26f), 0};
    picture.Triangle(base - side, base + side, base + Vec2{0, height * .56f}, color);
  }
}

inline void Soldier(Painting& picture, Vec2 foot, float unit, Color color) {
  const auto at = [&](float x, float y) { return foot + Vec2{x, y} * unit; };
  // The feet reach one unit below `foot`, so that the road painted later covers them even in
  // mid-step.
  picture.Triangle(at(-2.4f, -1), at(-1.1f, -1), at(.4f, 7), color);
  picture.Triangle(at(.9f, -1), at(2.2f, -1), at(-.6f, 7), color);
  picture.Box(at(-1.6f, 3.6f), at(1.5f, 9), color, unit);
  picture.Disc(at(.1f, 10.1f), 1.25f * unit, color);
  picture.Triangle(at(-1.5f, 10.4f), at(1.7f, 10.4f), at(.1f, 12.6f), color);
  picture.Disc(at(1.5f, 6.2f), 1.9f * unit, color);
  picture.Triangle(at(2.1f, 2), at(2.7f, 2), at(4, 20), color);
}

// ---- the land ----

// `light` goes from 0, at night, to 1.
inline Color At(float light, unsigned hex) {
  // At night 16% of the colour is left, so shapes still differ; at light .3 it is .16 + .84 * .3 =
  // .41.
  return Mix(Mix(Rgb(0x0A0C20), Rgb(hex), .16f), Rgb(hex), light);
}

inline void Sky(Painting& picture, float light) {
  // At light 0 the sun's upper edge is at 170 + 132 = 302, below the level of the farthest
  // mountains, 400.
  const Vec2 sun{1130, 500 - 330 * (1 - light)};
  picture.Wash([=](Vec2 p) {
    if (p.y < 620) return Mix(At(light, 0xFFB05E), At(light, 0xA8506A), (p.y - 380) / 240);
    // Both gradients have the same colour at 620, so no edge shows, and the branch keeps the base
    // of the power from being negative.
    return Mix(At(light, 0xA8506A), At(light, 0x161C44), std::pow((p.y - 620) / 300, .8f));
  });
  for (int i = 0; i < 260; ++i) {
    const Vec2 star{Chance(i) * 1760, 700 + Chance(i + 500) * 290};
    // In full light the stars fade towards the horizon, from .8 at 908 and above to nothing at
    // 700; at night all have .8.
    const float seen = std::min((star.y - 700) / 260, .8f);
    picture.Disc(star, .6f + Chance(i + 900) * .8f, Rgb(0xFFFFFF, std::lerp(.8f, seen, light)));
  }
  picture.Wash([=](Vec2 p) {
    return Rgb(0xFFD890, light * .8f * std::exp(-std::hypot(p.x - sun.x, p.y - sun.y) / 190));
  });
  picture.Disc(sun, 132, Upwards(400, Rgb(0xFFC868), 630, Rgb(0xFFF3CC)));
}

inline void Mountains(Painting& picture, float light) {
  struct Range {
    float level, height, width;
    unsigned top, mist;
  };
  int seed = 0;
  for (const Range& range : {Range{400, 170, 330, 0x8C4E74, 0xE8946C},
                             {350, 130, 260, 0x5F3C68, 0xB86C6A},
                             {310, 80, 300, 0x402E58, 0x7A4A64}}) {
    seed += 5;
    const auto ridge = [=](float x) {
      const float valley = 1 - .8f * std::exp(-std::pow((x - 1130) / 260, 2.f));  // where the sun rises
      // One minus the absolute noise makes sharp crests where the noise crosses 0; the two finer
      // noises roughen them.
      const float peaks = 1 - std::fabs(Noise(x / range.width, seed)) + Noise(x / 70, seed + 1) * .12f +
                          Noise(x / 19, seed + 2) * .03f;
      return range.level + range.height * peaks * valley;
    };
    picture.Land(ridge, Upwards(range.level - 30, At(light, range.mist), range.level + range.height * .8f,
                                At(light, range.top)));
  }
}

constexpr int kDawnWidth = 1760, kDawnHeight = 990;  // a screen of 16 to 9 shows the middle 1280 by 720

// The army is `behind` by so many pixels.
inline void PaintDawn(Painting& picture, float light = 1, float behind = 0) {
  Sky(picture, light);
  Mountains(picture, light);

  const Color hill = At(light, 0x211B3A), near = At(light, 0x11112A), red = At(light, 0xC8322E);
  const auto castleHill = [](float x) {
    // The absolute value is needed: an odd power of a negative number would make the hill grow
    // without limit to the left of 1150.
    return 262 + 108 * std::exp(-std::pow(std::fabs(x - 1150) / 300, 3.f)) + Noise(x / 90, 31) * 5;
  };
  Castle(picture, {1150, 356}, 10.5f, hill, hill, Rgb(0xFFC35C), red);
  picture.Land(castleHill, hill);
  for (int i = 0; i < 46; ++i) {
    const float x = 1340 + Chance(i + 70) * 420;
    Pine(picture, {x, castleHill(x) - 8}, 34 + Chance(i + 170) * 36, hill);
  }

  const auto road = [](float x) { return 300 - x * .045f + Noise(x / 240, 41) * 12; };
  // One hop of up to 2 pixels for each 12.6 pixels of marching, as the sine is 0 again after pi /
  // .25.
  const float step = std::fabs(std::sin(behind * .25f)) * 2;
  for (int i = 0; i < 22; ++i) {
    // The units shrink from 4.4 to 2.93 towards the head of the column, so it seems farther away.
    // The uneven spacing depends on `i` alone, so each soldier keeps his place while the army
    // moves.
    const float x = 330 + float(i) * 23 + Chance(i + 300) * 6 - behind, unit = 4.4f - float(i) * .07f;
    if (i % 7 == 3) Banner(picture, {x + 9, road(x)}, unit * 29, near, red);
    Soldier(picture, {x, road(x) + step}, unit, near);
  }
  for (int i = 0; i < 16; ++i) {
    const float x = Chance(i + 400) * 290;
    Pine(picture, {x, road(x) - 10}, 90 + Chance(i + 450) * 110, near);
  }
  picture.Land(road, Upwards(120, Rgb(0x090A18), 290, near));
}
