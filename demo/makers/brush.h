// Paints in the manner of a cartoon: shapes with a dark line round them, lit from the upper left. A brush has
// units of its own, so that one drawing serves at any place, size and angle.
#pragma once

#include <vector>

#include "painting.h"

// Describes shapes by their distance from an edge and paints them through a movable frame of axes.
// Builders such as Polygon, Oval and Stroke return a box and a distance function. A Brush turns
// each pixel back into its own units, asks the shape for the distance there and scales it to
// pixels, so edges stay equally sharp at any size. At and BothSides give changed copies, while all
// copies paint into the same Painting, which must outlive them.
inline float Hypot(Vec2 v) { return std::hypot(v.x, v.y); }
inline Color Darker(Color c, float part) { return Mix(c, Rgb(0x140c24, c.a), part); }
inline Color Lighter(Color c, float part) { return Mix(c, Rgb(0xfff8e0, c.a), part); }

using Points = std::vector<Vec2>;

struct Shape {
  // The box must hold the whole shape, since nothing beyond it is painted.
  Vec2 low, high;
  std::function<float(Vec2)> distance;  // from its edge; negative inside
};

inline float FromSegment(Vec2 p, Vec2 a, Vec2 b, float* along = nullptr) {
  const Vec2 way = b - a, to = p - a;
  // The tiny addend keeps the division valid when both ends are the same point, and clamping keeps
  // the nearest point between the ends.
  const float t =
      std::clamp((to.x * way.x + to.y * way.y) / (way.x * way.x + way.y * way.y + 1e-9f), 0.f, 1.f);
  if (along) *along = t;
  return Hypot(to - way * t);
}

// Needs at least one point. The box is widened by the margin on all sides, including round the
// first point.
inline Shape Around(const Points& points, float margin, std::function<float(Vec2)> distance) {
  Shape shape{points[0], points[0], std::move(distance)};
  for (const Vec2 p : points) {
    shape.low = {std::min(shape.low.x, p.x - margin), std::min(shape.low.y, p.y - margin)};
    shape.high = {std::max(shape.high.x, p.x + margin), std::max(shape.high.y, p.y + margin)};
  }
  return shape;
}

// A curve through the points. One that is given twice becomes a corner.
inline Points Smooth(const Points& points, bool closed) {
  const int count = int(points.size());
  const auto at = [&](int i) {
    // A closed curve wraps round to its other end; an open one repeats its end points as their own
    // neighbors.
    return points[std::size_t(closed ? (i + count) % count : std::clamp(i, 0, count - 1))];
  };
  Points curve;
  for (int i = 0; i < count - !closed; ++i) {
    const Vec2 a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
    // Five steps for each stretch, from 0 to .8; the next stretch supplies the end. Two equal
    // points add nothing here, but as neighbors they stop the curve from rounding the corner.
    for (float t = 0; t < .9f && b != c; t += .2f) {
      const Vec2 bend = a * 2 - b * 5 + c * 4 - d + (b * 3 - a - c * 3 + d) * t;
      curve.push_back(b + (c - a + bend * t) * (t / 2));
    }
  }
  if (!closed) curve.push_back(points.back());
  return curve;
}

inline Points Mirrored(Points half) {  // the right half of an outline, from its top
  // Going backwards keeps the outline in order. Points on the axis are not doubled: {0, 3}, {2,
  // 0}, {0, -3} gains only {-2, 0}.
  for (std::size_t i = half.size(); i-- > 0;)
    if (half[i].x != 0) half.push_back({-half[i].x, half[i].y});
  return half;
}

inline Shape Polygon(const Points& corners) {
  return Around(corners, 0, [=](Vec2 p) {
    float nearest = 1e9f;
    bool inside = false;
    for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
      const Vec2 a = corners[j], b = corners[i];
      nearest = std::min(nearest, FromSegment(p, a, b));
      // Each edge that crosses the ray to the right flips the answer, so an odd number means
      // inside. Level edges fail the first test, which also avoids a division by zero.
      inside ^= (a.y > p.y) != (b.y > p.y) && p.x < a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x);
    }
    return inside ? -nearest : nearest;
  });
}
inline Shape Blob(const Points& points) { return Polygon(Smooth(points, true)); }

inline Shape Oval(Vec2 middle, float wide, float high) {
  return {middle - Vec2{wide, high}, middle + Vec2{wide, high}, [=](Vec2 p) {
            // Exact for a circle only. For half axes of 10 and 5 a point at {20, 0} gets 5 where
            // the true distance is 10, but the sign and the edge are right.
            return (Hypot((p - middle) * Vec2{1 / wide, 1 / high}) - 1) * std::min(wide, high);
          }};
}
inline Shape Circle(Vec2 middle, float radius) { return Oval(middle, radius, radius); }

// Along a curve through the points, from one half width to another.
inline Shape Stroke(const Points& points, float from, float to) {
  const Points line = Smooth(points, false);
  return Around(line, std::max(from, to), [=](Vec2 p) {
    float nearest = 1e9f, along = 0;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
      const float off = FromSegment(p, line[i], line[i + 1], &along);
      // The half width goes by the count of pieces, not by length, and the line needs at least two
      // points.
      nearest = std::min(nearest, off - std::lerp(from, to, (float(i) + along) / float(line.size() - 1)));
    }
    return nearest;
  });
}
inline Shape Stroke(const Points& points, float half) { return Stroke(points, half, half); }

class Brush {
 public:
  // Its origin and unit in pixels; nothing is painted outside the frame.
  Brush(Painting& picture, Vec2 frameLow, Vec2 frameHigh, Vec2 origin, float unit)
      : picture_(&picture), low_(frameLow), high_(frameHigh), origin_(origin), x_{unit, 0}, y_{0, unit} {}

  Brush At(Vec2 place, float degrees = 0, float scale = 1) const {  // turned counter-clockwise
    const float cosine = std::cos(degrees / 57.2958f) * scale, sine = std::sin(degrees / 57.2958f) * scale;
    Brush moved = *this;
    moved.origin_ = ToPixels(place);
    // Both axes turn and scale together, so they stay at right angles and equally long, as
    // FromPixels requires. Calls can be chained, each in the units of the brush before it.
    moved.x_ = x_ * cosine + y_ * sine;
    moved.y_ = y_ * cosine - x_ * sine;
    return moved;
  }
  void BothSides(const std::function<void(const Brush&)>& paint) const {
    Brush mirror = *this;
    mirror.x_ = x_ * -1;
    // The mirrored side comes first, so where the two overlap the unmirrored one is on top.
    paint(mirror);
    paint(*this);
  }

  void Flat(const Shape& shape, const Ink& ink, float grown = 0) const {  // grown: in pixels
    const float unit = Hypot(x_);
    // A turned box is no longer upright, so all four corners are needed. One more pixel leaves
    // room for the smooth edge.
    const Shape box = Around({ToPixels(shape.low), ToPixels(shape.high),
                              ToPixels({shape.low.x, shape.high.y}), ToPixels({shape.high.x, shape.low.y})},
                             grown + 1, {});
    const auto distance = [&](Vec2 p) {
      const bool framed = p.x > low_.x && p.y > low_.y && p.x < high_.x && p.y < high_.y;
      // A distance of 1 counts as outside the shape and so cuts the picture off at the frame.
      return framed ? shape.distance(FromPixels(p - origin_)) * unit - grown : 1;
    };
    picture_->Fill(box.low, box.high, distance, [&](Vec2 p) { return ink(FromPixels(p - origin_)); });
  }

  // `depth`: how far the shade reaches in from the lower right edge, in its units.
  void Solid(const Shape& shape, Color color, float depth = 2) const {
    const float unit = Hypot(x_);
    // The direction of the light is fixed in the picture and brought back into the brush's units,
    // so that turned and mirrored parts are still lit from the same side.
    const Vec2 toLight = FromPixels(Vec2{-.75f, .66f} * (depth * unit));
    // The dark line is the shape itself, grown by 1 to 1.9 pixels and painted beneath the body.
    Flat(shape, Darker(color, .8f), std::clamp(unit * .45f, 1.f, 1.9f));
    Flat(shape, [&](Vec2 p) {
      const Color body = Darker(color, .14f * (shape.high.y - p.y) / (shape.high.y - shape.low.y));
      // Light falls where a small step towards the light already leaves the shape, which is a rim
      // at the upper left.
      const Color lit = Mix(body, Lighter(color, .4f), shape.distance(p + toLight * .45f) * unit + .5f);
      // The shade is found in the opposite direction with the full step, so it is wider than the
      // light and covers it where they meet.
      return Mix(lit, Darker(color, .42f), shape.distance(p - toLight) * unit + .5f);
    });
  }

  void Glow(Vec2 middle, float radius, Color color) const {
    Flat(Circle(middle, radius), [=](Vec2 p) {
      const float near = std::max(1 - Hypot(p - middle) / radius, 0.f);
      // Fades smoothly at both ends: full in the middle, half at half the radius, nothing at the
      // rim.
      return Color{color.r, color.g, color.b, color.a * near * near * (3 - 2 * near)};
    });
  }

 private:
  Vec2 ToPixels(Vec2 p) const { return origin_ + x_ * p.x + y_ * p.y; }
  Vec2 FromPixels(Vec2 way) const {
    // Projects onto the two axes and divides by their squared length. This undoes ToPixels only
    // for axes at right angles and of equal length, mirrored or not.
    return Vec2{way.x * x_.x + way.y * x_.y, way.x * y_.x + way.y * y_.y} * (1 / (x_.x * x_.x + x_.y * x_.y));
  }

  Painting* picture_;
  Vec2 low_, high_, origin_, x_, y_;
};
