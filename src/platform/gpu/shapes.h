// Plain shapes of pictures and scenes: rectangles, boxes, rays and planes.
#pragma once

#include <algorithm>

#include "base/vector.h"

namespace platform {

// A rectangle in any plane. y grows up in scenes, UI and textures, down in the developers' windows.
struct Area {
  float x = 0, y = 0, width = 0, height = 0;

  float MaxX() const { return x + width; }
  float MaxY() const { return y + height; }
  Vec2 Min() const { return {x, y}; }
  Vec2 Max() const { return {x + width, y + height}; }
  Vec2 Size() const { return {width, height}; }
  Vec2 Center() const { return {x + width / 2, y + height / 2}; }
  bool IsEmpty() const { return !(width > 0 && height > 0); }
  bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < MaxX() && p.y < MaxY(); }
  bool Contains(const Area& o) const {
    return o.x >= x && o.y >= y && o.MaxX() <= MaxX() && o.MaxY() <= MaxY();
  }
  bool Overlaps(const Area& o) const { return x < o.MaxX() && o.x < MaxX() && y < o.MaxY() && o.y < MaxY(); }
  friend bool operator==(const Area&, const Area&) = default;
};
inline Area AreaBetween(Vec2 min, Vec2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
inline Area Overlap(const Area& a, const Area& b) {  // empty when they do not meet
  const Vec2 min{std::max(a.x, b.x), std::max(a.y, b.y)};
  const Vec2 max{std::min(a.MaxX(), b.MaxX()), std::min(a.MaxY(), b.MaxY())};
  return AreaBetween(min, {std::max(min.x, max.x), std::max(min.y, max.y)});
}

struct Ray {
  Vec3 origin, direction{0, 0, 1};
  Vec3 At(float distance) const { return origin + direction * distance; }
};

struct Plane {  // the side to which the normal points has positive distances
  Vec3 normal;
  float distance = 0;
  float To(Vec3 point) const { return Dot(normal, point) + distance; }
};

// Axis-aligned. A new one holds nothing and grows with Add.
struct Box {
  Vec3 min{1e30f, 1e30f, 1e30f}, max{-1e30f, -1e30f, -1e30f};

  bool IsEmpty() const { return max.x < min.x; }
  Vec3 Center() const { return (min + max) * .5f; }
  Vec3 Size() const { return max - min; }
  void Add(Vec3 point) {
    min = {std::min(min.x, point.x), std::min(min.y, point.y), std::min(min.z, point.z)};
    max = {std::max(max.x, point.x), std::max(max.y, point.y), std::max(max.z, point.z)};
  }
  friend bool operator==(const Box&, const Box&) = default;
};
Box Moved(const Box& box, const Matrix& place);  // the box round the moved corners

// Distance along the ray to the box; negative when it misses. 0 when it starts inside.
float Hit(const Ray& ray, const Box& box);

}  // namespace platform
