/*
 * Records strokes from the input events and recognises the finished drawing among the templates
 * below its object. Begin, Follow and End collect samples for each pointer; when the last pointer
 * lifts, End turns the drawing into a PointCloud. A cloud has a fixed number of points, centred
 * and scaled, so that two can be compared point by point whatever their strokes were. The nearest
 * template within MaxMatchDistance wins.
 */
#include "platform/input/point_cloud.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/type.h"
#include "platform/input/input.h"
#include "platform/scene/messages.h"
#include "platform/scene/scene.h"

namespace platform {
namespace {

constexpr std::size_t kPoints = 32;
constexpr std::size_t kMostSamples = 2000;  // of a stroke
constexpr float kNever = std::numeric_limits<float>::infinity();
constexpr int kMouse = -1;  // as a pointer; fingers count from 0

float Between(Vec2 a, Vec2 b) { return std::hypot(a.x - b.x, a.y - b.y); }

float Extent(std::span<const Vec2> points) {  // the longer side of their box
  if (points.empty()) return 0;
  const auto across = std::ranges::minmax(points, {}, &Vec2::x),
             up = std::ranges::minmax(points, {}, &Vec2::y);
  return std::max(across.max.x - across.min.x, up.max.y - up.min.y);
}

// Spreads kPoints points evenly along the ink; none when there is no ink.
std::vector<Vec2> Resampled(std::span<const Stroke> strokes) {
  // Visits the lines within strokes, not the gaps between them. A stroke of a single point has no
  // line, and so no ink.
  const auto forEachLine = [&](auto visit) {
    for (const Stroke& stroke : strokes)
      for (std::size_t i = 1; i < stroke.size(); ++i) visit(stroke[i - 1], stroke[i]);
  };
  float ink = 0, passed = 0;
  forEachLine([&](Vec2 from, Vec2 to) { ink += Between(from, to); });
  std::vector<Vec2> points;
  // How far along the ink the next point lies, half a step in from the ends: 320 pixels of ink
  // give points at 5, 15 and so on up to 315.
  const auto next = [&] { return (float(points.size()) + .5f) * ink / kPoints; };
  forEachLine([&](Vec2 from, Vec2 to) {
    const float length = Between(from, to);
    // One long line can take several points, and a short one none. A line without length never
    // gets here, so the division is sound.
    while (points.size() < kPoints && next() < passed + length)
      points.push_back(from + (to - from) * ((next() - passed) / length));
    passed += length;
  });
  return points;
}

// Each point of `a`, from `start` on, takes the nearest one left in `free`. The early ones had the choice,
// and count most.
float PairedDistance(std::span<const Vec2> a, std::vector<Vec2> free, std::size_t start) {
  // Both lists must have kPoints points, or `free` would run out. It is a copy, because points are
  // taken from it.
  float sum = 0;
  for (std::size_t i = 0; i < kPoints; ++i) {
    const Vec2 point = a[(start + i) % kPoints];
    const auto nearest =
        std::ranges::min_element(free, {}, [&](Vec2 other) { return Between(point, other); });
    sum += float(kPoints - i) * Between(point, *nearest);
    free.erase(nearest);
  }
  // The weights 32, 31 down to 1 add up to 528, so this is a weighted mean.
  return sum / (kPoints * (kPoints + 1) / 2);
}

}  // namespace

PointCloud::PointCloud(std::span<const Stroke> strokes) : points_(Resampled(strokes)) {
  const float size = Extent(points_);
  // An empty cloud stands for a drawing without size. The loops below then do nothing, and no
  // division by zero occurs.
  if (points_.size() < kPoints || !(size > 0)) points_.clear();
  Vec2 middle;
  for (const Vec2 point : points_) middle = middle + point * (1.f / kPoints);
  for (Vec2& point : points_) point = (point - middle) * (1 / size);
}

float PointCloud::DistanceTo(const PointCloud& other) const {
  float least = kNever;
  if (points_.empty() || other.points_.empty()) return least;
  // Taking the nearest point greedily depends on who chooses first, so eight starting points are
  // tried, in both directions, and the best counts.
  for (std::size_t start = 0; start < kPoints; start += 4) {
    least = std::min({least, PairedDistance(points_, other.points_, start),
                      PairedDistance(other.points_, points_, start)});
  }
  return least;
}

void PointCloudRecognizer::OnFrame() {
  for (const InputEvent& event : Input::Events()) {
    const bool left = event.id == 0;
    switch (event.kind) {
      case InputEvent::FingerDown:
        Begin(event.id, event.position);
        break;
      case InputEvent::FingerMove:
        Follow(event.id, event.position);
        break;
      case InputEvent::FingerUp:
        End(event.id, event.position);
        break;
      case InputEvent::MouseDown:
        if (left) Begin(kMouse, event.position);
        break;
      case InputEvent::MouseMove:
        // Ignored by Follow unless the left button began a stroke.
        Follow(kMouse, event.position);
        break;
      case InputEvent::MouseUp:
        if (left) End(kMouse, event.position);
        break;
      case InputEvent::FingerCancel:
        // One cancelled finger gives up the whole drawing: the others are forgotten as well, and
        // their up events match nothing.
        down_.clear();
        break;
      default:
        break;
    }
  }
  if (Input::Touches().empty() && !Input::MouseHeld(0)) down_.clear();  // let go while the program slept
}

void PointCloudRecognizer::Begin(int pointer, Vec2 position) {
  // A drawing lasts while at least one pointer is down, so strokes belong together only if they
  // overlap in time.
  if (down_.empty()) strokes_.clear();
  // An index, since strokes_ may move its elements as it grows.
  down_[pointer] = strokes_.size();
  strokes_.push_back({position});
  OfferMessage(*object, "OnFingerDown", "");
}

void PointCloudRecognizer::Follow(int pointer, Vec2 position) {
  const auto held = down_.find(pointer);
  if (held == down_.end()) return;
  Stroke& stroke = strokes_[held->second];
  // Measured from the last sample kept, so slow movement still adds up to a new one.
  if (stroke.size() < kMostSamples && Between(stroke.back(), position) >= MinDistanceBetweenSamples)
    stroke.push_back(position);
}

void PointCloudRecognizer::End(int pointer, Vec2 position) {
  Follow(pointer, position);
  // The pointer is removed first, so that `down_` is empty exactly when the last one lifts. An
  // unknown pointer ends nothing.
  if (!down_.erase(pointer) || !down_.empty() || !IsLargeEnough(strokes_)) return;
  const PointCloud drawn(strokes_);
  float least = MaxMatchDistance;
  Ref<PointCloudGestureTemplate> best;
  for (const auto& shape : object->GetInChildren<PointCloudGestureTemplate>()) {
    const float distance = drawn.DistanceTo(PointCloud(shape->strokes));
    // A distance of exactly MaxMatchDistance still matches, and of equal templates the later one
    // wins. Infinite distances drop out under any finite limit.
    if (distance > least) continue;
    least = distance;
    best = shape;
  }
  if (best) OfferMessage(*object, "OnCustomGesture", std::string(best->name));
}

bool PointCloudRecognizer::IsLargeEnough(std::span<const Stroke> drawing) const {
  // One stroke of enough width or height suffices; small ones beside it still count as part of the
  // shape.
  return std::ranges::any_of(drawing, [&](const Stroke& stroke) { return Extent(stroke) >= MinSize; });
}

DESCRIBE(PointCloudGestureTemplate, Component) { FIELDS(name, strokes); }
DESCRIBE(PointCloudGestureRenderer, Component) { FIELDS(GestureTemplate); }
DESCRIBE(PointCloudRecognizer, Component) { FIELDS(MinDistanceBetweenSamples, MinSize, MaxMatchDistance); }

}  // namespace platform
