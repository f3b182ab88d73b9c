/*
 * Builds a band's mesh anew, in world space, whenever it is drawn, recorded or measured. Fill asks
 * the derived class for its points, puts two corners beside each one and joins neighbors by two
 * triangles. Lines give their listed positions; trails collect points in OnLateFrame and start at
 * the object's present place.
 */
#include "platform/gpu/ribbon.h"

#include "base/methods.h"
#include "platform/gpu/camera.h"
#include "platform/scene/time.h"

namespace platform {

void RibbonRenderer::Fill() const {
  const std::vector<Vec3> points = Points();
  // Cleared before the check, so that fewer than two points leave an empty mesh and not the
  // previous band.
  mesh_->Clear();
  if (points.size() < 2) return;
  const Ref<Camera> camera = Camera::Main();
  const Vec3 look = camera ? camera->object->Rotation() * Vec3{0, 0, 1} : Vec3{0, 0, 1};

  const std::size_t count = points.size();
  const std::span<Vec3> corners = mesh_->Resize<Vec3>(Channel::Position, count * 2);
  const std::span<Vec2> uvs = mesh_->Resize<Vec2>(Channel::Uv0, count * 2);
  const std::span<Color32> colors = mesh_->Resize<Color32>(Channel::Color, count * 2);
  std::vector<std::uint32_t>& triangles = mesh_->Triangles();
  for (std::size_t i = 0; i < count; ++i) {
    const float part = float(i) / float(count - 1);
    // The direction runs from the previous point to the next one, or along the only segment at
    // either end. Its cross product with the view direction lies across the band. When both are
    // parallel the length is 0, and the band narrows to a point there instead of dividing by zero.
    const Vec3 across = Cross(points[std::min(i + 1, count - 1)] - points[i ? i - 1 : 0], look);
    const float length = Length(across);
    const float half = (startWidth + (endWidth - startWidth) * part) / 2;
    const Vec3 side = length > 0 ? across * (half / length) : Vec3{};
    corners[i * 2] = points[i] - side;
    corners[i * 2 + 1] = points[i] + side;
    uvs[i * 2] = {part, 0};
    uvs[i * 2 + 1] = {part, 1};
    colors[i * 2] = colors[i * 2 + 1] = ToColor32(startColor + (endColor - startColor) * part);
    const auto first = std::uint32_t(i * 2);
    if (i + 1 < count)
      triangles.insert(triangles.end(), {first, first + 1, first + 3, first + 3, first + 2, first});
  }
}

void RibbonRenderer::Draw(DrawList& draws) {
  Fill();
  draws.Add({.mesh = mesh_, .material = FirstMaterial(), .block = block}, Matrix(), Shown());
}

void RibbonRenderer::Record(CommandList& list, const Shared<Material>& material, int) const {
  Fill();
  list.Add({.mesh = mesh_, .material = material, .block = block, .pose = Pose()});
}

Box RibbonRenderer::Bounds() const {
  Fill();
  return mesh_->Bounds();
}

std::vector<Vec3> LineRenderer::Points() const {
  std::vector<Vec3> points = positions;
  if (!useWorldSpace)
    for (Vec3& point : points) point = object->World() * point;
  return points;
}

void TrailRenderer::OnLateFrame() {
  const double now = Time::Now();
  // Old points go first: if that empties the trail, a resting object gets a new point at once.
  std::erase_if(trail_, [&](const Point& point) { return point.born + time < now; });
  const Vec3 here = object->Position();
  if (trail_.empty() || Length(here - trail_.back().place) >= minVertexDistance)
    trail_.push_back({here, now});
}

std::vector<Vec3> TrailRenderer::Points() const {
  std::vector<Vec3> points{object->Position()};
  // `trail_` is oldest first, but the band starts at the object, so the newest point must come
  // next.
  for (std::size_t i = trail_.size(); i--;) points.push_back(trail_[i].place);
  return points;
}

DESCRIBE(RibbonRenderer, Renderer) { FIELDS(startWidth, endWidth, startColor, endColor); }
DESCRIBE(LineRenderer, RibbonRenderer) { FIELDS(positions, useWorldSpace); }
DESCRIBE(TrailRenderer, RibbonRenderer) {
  FIELDS(time, minVertexDistance);
  METHODS(Clear);
}

}  // namespace platform
