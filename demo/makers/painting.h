// Soft-edged shapes on a picture, for the makers that paint.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>

#include "base/files.h"
#include "platform/gpu/image_file.h"

using platform::Color, platform::Vec2;

// Paints shapes into a grid of float colours. Each shape describes itself as a signed distance in
// pixels, and Fill turns that distance into coverage, asks the ink for a colour and lets Blend lay
// it over what is there. Later shapes therefore cover earlier ones. ToBitmap rounds to bytes only
// at the end, so many thin layers lose nothing on the way.
inline Color Rgb(unsigned hex, float alpha = 1) {
  return {float(hex >> 16) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, alpha};
}

inline Color Mix(Color a, Color b, float part) {
  const float t = std::clamp(part, 0.f, 1.f);
  return {std::lerp(a.r, b.r, t), std::lerp(a.g, b.g, t), std::lerp(a.b, b.b, t), std::lerp(a.a, b.a, t)};
}

// What a point is painted with.
struct Ink : std::function<Color(Vec2)> {
  using function::function;
  // Not explicit, so that a bare Color can be passed wherever an Ink is wanted.
  Ink(Color plain) : function([plain](Vec2) { return plain; }) {}
};

// `from` and `to` must differ, as their difference is divided by; beyond them Mix holds the end
// colours.
inline Ink Upwards(float from, Color low, float to, Color high) {
  return [=](Vec2 p) { return Mix(low, high, (p.y - from) / (to - from)); };
}

class Painting {  // y goes up
 public:
  Painting(int width, int height)
      : width_(width), height_(height), pixels_(std::size_t(width * height), Color{0, 0, 0, 0}) {}

  // `distance` from the shape's edge is negative inside it; the shape lies between `low` and `high`.
  void Fill(Vec2 low, Vec2 high, const std::function<float(Vec2)>& distance, const Ink& ink) {
    // The box is widened by a pixel or so for the soft edge and cut to the picture, so shapes may
    // hang over its border.
    for (int y = std::max(int(low.y) - 1, 0); y < std::min(int(high.y) + 2, height_); ++y) {
      for (int x = std::max(int(low.x) - 1, 0); x < std::min(int(high.x) + 2, width_); ++x) {
        const Vec2 p{float(x) + .5f, float(y) + .5f};
        // The edge is one pixel wide: distance -.5 is fully covered, 0 half, .5 not at all.
        const float covered = std::clamp(.5f - distance(p), 0.f, 1.f);
        if (covered > 0) Blend(pixels_[std::size_t(y * width_ + x)], ink(p), covered);
      }
    }
  }
  void Wash(const Ink& ink) {
    Fill({}, {float(width_), float(height_)}, [](Vec2) { return -1.f; }, ink);
  }
  void Box(Vec2 low, Vec2 high, const Ink& ink, float round = 0) {
    const Vec2 middle = (low + high) * .5f, half = (high - low) * .5f;
    const auto distance = [=](Vec2 p) {
      // Measured from a box shrunk by `round`, which is taken off again at the end. With a half
      // width of 10 and `round` 2, a point 10 to the right at mid height gives 2 - 2 = 0, the
      // edge.
      const float x = std::fabs(p.x - middle.x) - half.x + round,
                  y = std::fabs(p.y - middle.y) - half.y + round;
      return std::hypot(std::max(x, 0.f), std::max(y, 0.f)) + std::min(std::max(x, y), 0.f) - round;
    };
    Fill(low, high, distance, ink);
  }
  // With `round` equal to half the side, the shrunk box is a single point and the distance that of
  // a circle.
  void Disc(Vec2 middle, float radius, const Ink& ink) {
    Box(middle - Vec2{radius, radius}, middle + Vec2{radius, radius}, ink, radius);
  }
  void Triangle(Vec2 a, Vec2 b, Vec2 c, const Ink& ink) {  // counter-clockwise
    // Positive to the right of the edge, which is outside when the corners run counter-clockwise.
    const auto beyond = [](Vec2 p, Vec2 from, Vec2 to) {
      const Vec2 edge = to - from;
      return ((p.x - from.x) * edge.y - (p.y - from.y) * edge.x) / std::hypot(edge.x, edge.y);
    };
    Fill(
        {std::min({a.x, b.x, c.x}), std::min({a.y, b.y, c.y})},
        {std::max({a.x, b.x, c.x}), std::max({a.y, b.y, c.y})},
        [=](Vec2 p) { return std::max({beyond(p, a, b), beyond(p, b, c), beyond(p, c, a)}); }, ink);
  }
  void Land(const std::function<float(float)>& ridge, const Ink& ink) {
    Fill({}, {float(width_), float(height_)}, [&](Vec2 p) { return (p.y - ridge(p.x)) * .8f; }, ink);
  }

  Vec2 Size() const { return {float(width_), float(height_)}; }
  Color At(Vec2 p) const {  // clear outside
    const bool inside = p.x >= 0 && p.y >= 0 && p.x < Size().x && p.y < Size().y;
    return inside ? pixels_[std::size_t(int(p.y) * width_ + int(p.x))] : Color{0, 0, 0, 0};
  }

  platform::Bitmap ToBitmap() const {
    platform::Bitmap image{width_, height_, {}};
    const auto byte = [](float value) {
      return std::uint8_t(std::lround(std::clamp(value, 0.f, 1.f) * 255));
    };
    for (const Color& c : pixels_) image.pixels.push_back({byte(c.r), byte(c.g), byte(c.b), byte(c.a)});
    return image;
  }
  void Save(const std::string& path, bool alpha) const {
    platform::ReplaceFile(path, platform::EncodePng(ToBitmap(), alpha));
  }

 private:
  static void Blend(Color& under, Color over, float covered) {
    const float top = over.a * covered, alpha = top + under.a * (1 - top);
    // Half coverage over a clear pixel gives .5 / .5 = 1, so the new colour is taken whole and no
    // black seeps in from the empty picture.
    if (alpha > 0) under = Mix(under, over, top / alpha);
    // Mix has blended the alpha as well, so it is set anew here.
    under.a = alpha;
  }

  int width_, height_;
  std::vector<Color> pixels_;
};
