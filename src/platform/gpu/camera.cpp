#include "platform/gpu/camera.h"

#include <cmath>
#include <numbers>

#include "base/methods.h"
#include "platform/gpu/ball.h"
#include "platform/gpu/screen.h"
#include "platform/scene/layers.h"

namespace platform {
namespace {

std::vector<Camera*> running;  // in the order in which they began

Matrix Orthographic(Vec2 half, float near, float far) {
  const float depth = far - near;
  return {
      {1 / half.x, 0, 0, 0}, {0, 1 / half.y, 0, 0}, {0, 0, 2 / depth, 0}, {0, 0, -(far + near) / depth, 1}};
}

Matrix Perspective(Vec2 half, float near, float far) {  // `half`: of the size seen at distance 1
  const float depth = far - near;
  return {{1 / half.x, 0, 0, 0},
          {0, 1 / half.y, 0, 0},
          {0, 0, (far + near) / depth, 1},
          {0, 0, -2 * far * near / depth, 0}};
}

}  // namespace

void Camera::OnEnable() { running.push_back(this); }
void Camera::OnDisable() { std::erase(running, this); }

std::vector<Ref<Camera>> Camera::Running() {
  std::vector<Ref<Camera>> cameras;
  for (Camera* camera : running) {
    const auto deeper = [&](const Ref<Camera>& other) { return other->depth > camera->depth; };
    cameras.insert(std::ranges::find_if(cameras, deeper), camera);
  }
  return cameras;
}

Ref<Camera> Camera::Main() {
  for (Camera* camera : running)
    if (camera->object->tag == "MainCamera") return camera;
  return {};
}

// ---- where things are seen ----

Vec2 Camera::TargetSize() const { return target ? target->Size() : ScreenSize(); }

float Camera::Aspect() const {
  const Vec2 size = TargetSize() * viewport.Size();
  return size.y > 0 ? size.x / size.y : 1;
}

Vec2 Camera::HalfSizeAt(float distance) const {
  const float half =
      orthographic ? orthographicSize : distance * std::tan(fieldOfView * std::numbers::pi_v<float> / 360);
  return {half * Aspect(), half};
}

Matrix Camera::WorldToCamera() const {
  const Quat turn = object->Rotation();
  const Vec3 right = turn * Vec3{1, 0, 0}, up = turn * Vec3{0, 1, 0}, forward = turn * Vec3{0, 0, 1};
  const Vec3 eye = object->Position();
  return {{right.x, up.x, forward.x, 0},
          {right.y, up.y, forward.y, 0},
          {right.z, up.z, forward.z, 0},
          {-Dot(right, eye), -Dot(up, eye), -Dot(forward, eye), 1}};
}

Matrix Camera::Projection() const {
  return orthographic ? Orthographic(HalfSizeAt(1), nearClipPlane, farClipPlane)
                      : Perspective(HalfSizeAt(1), nearClipPlane, farClipPlane);
}

Vec3 Camera::WorldToViewport(Vec3 world) const {
  const Vec3 seen = WorldToCamera() * world;
  const Vec2 half = HalfSizeAt(seen.z);
  const auto part = [](float at, float whole) { return whole == 0 ? .5f : at / whole / 2 + .5f; };
  return {part(seen.x, half.x), part(seen.y, half.y), seen.z};
}

Vec3 Camera::ViewportToWorld(Vec3 point) const {
  const Vec2 half = HalfSizeAt(point.z);
  return object->Position() +
         object->Rotation() * Vec3{(point.x * 2 - 1) * half.x, (point.y * 2 - 1) * half.y, point.z};
}

Vec3 Camera::WorldToScreen(Vec3 world) const {
  const Vec3 part = WorldToViewport(world);
  const Vec2 pixels = (viewport.Min() + Vec2{part.x, part.y} * viewport.Size()) * TargetSize();
  return {pixels.x, pixels.y, part.z};
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const {
  const Vec2 size = TargetSize();
  return ViewportToWorld({(screen.x / size.x - viewport.x) / viewport.width,
                          (screen.y / size.y - viewport.y) / viewport.height, screen.z});
}

Ray Camera::ViewportRay(Vec2 point) const {
  const Vec3 start = ViewportToWorld({point.x, point.y, nearClipPlane});
  const Vec3 way = ViewportToWorld({point.x, point.y, farClipPlane}) - start;
  return {start, way * (1 / Length(way))};
}

Ray Camera::ScreenRay(Vec2 screen) const {
  const Vec2 part = screen * Vec2{1 / TargetSize().x, 1 / TargetSize().y} - viewport.Min();
  return ViewportRay({part.x / viewport.width, part.y / viewport.height});
}

std::array<Plane, 6> Camera::Frustum() const {
  const Matrix m = Projection() * WorldToCamera();
  const auto plane = [&](int row, float sign) {  // the matrix's last row plus or minus another
    Plane p{{m.x[3] + sign * m.x[row], m.y[3] + sign * m.y[row], m.z[3] + sign * m.z[row]},
            m.origin[3] + sign * m.origin[row]};
    const float scale = 1 / Length(p.normal);
    return Plane{p.normal * scale, p.distance * scale};
  };
  return {plane(0, 1), plane(0, -1), plane(1, 1), plane(1, -1), plane(2, 1), plane(2, -1)};
}

bool Sees(const std::array<Plane, 6>& frustum, const Box& box) {
  return std::ranges::all_of(frustum, [&](const Plane& plane) {  // the corner furthest along the normal
    return plane.To({plane.normal.x > 0 ? box.max.x : box.min.x, plane.normal.y > 0 ? box.max.y : box.min.y,
                     plane.normal.z > 0 ? box.max.z : box.min.z}) >= 0;
  });
}

// ---- drawing ----

// Leaves out solid things only: they have most vertices, and shaders don't move those far from the mesh.
static bool IsOutside(const std::array<Plane, 6>& frustum, const DrawList& draws,
                      const DrawList::Item& item) {
  if (!item.draw.material->state.depthWrite || item.draw.mesh->Bounds().IsEmpty()) return false;
  return std::ranges::none_of(draws.Places(item), [&](const Place& place) {
    const Ball ball = BallRound(*item.draw.mesh, place);
    return std::ranges::none_of(frustum,
                                [&](const Plane& side) { return side.To(ball.center) < -ball.radius; });
  });
}

void Camera::Record(const DrawList& draws, CommandList& out) const {
  constexpr int kNearFirst = 2500;  // queues below it are solid: near ones first, so hidden pixels are free
  struct Key {
    int order, queue;
    int material, mesh;  // ids: solid draws that can be joined stay together; else 0
    float distance;
    std::uint32_t item;
    auto operator<=>(const Key&) const = default;
  };
  const Matrix view = WorldToCamera();
  const std::array<Plane, 6> frustum = Frustum();
  static std::vector<Key> keys;
  keys.clear();
  for (std::uint32_t i = 0; i < draws.Items().size(); ++i) {
    const DrawList::Item& item = draws.Items()[i];
    if (!HasLayer(cullingMask, item.showing.layer)) continue;
    if (item.showing.only && item.showing.only.Get() != this) continue;
    if (item.showing.casting == ShadowCasting::ShadowsOnly || IsOutside(frustum, draws, item)) continue;
    const Vec3 at = draws.Places(item)[0].Origin();
    const float distance = view.x[2] * at.x + view.y[2] * at.y + view.z[2] * at.z;
    const int queue = item.draw.material->state.queue;
    const bool together = queue < kNearFirst && !item.draw.material->GetShader()->each.empty();
    keys.push_back({item.showing.order, queue, together ? item.draw.material->Id() : 0,
                    together && item.draw.mesh ? item.draw.mesh->Id() : 0,
                    queue < kNearFirst ? distance : -distance, i});
  }
  if (!std::ranges::is_sorted(keys)) std::ranges::sort(keys);  // flat scenes mostly are

  out.View(Projection() * view, object->Position(), viewport);
  if (clearFlags != ClearFlags::Nothing) out.Clear(background, clearFlags != ClearFlags::Depth);
  for (const Key& key : keys) {
    const DrawList::Item& item = draws.Items()[key.item];
    out.Add(item.draw, draws.Places(item), draws.Looks(item));
  }
}

void MaterialEffect::RenderImage(const Shared<Texture>& from, const Shared<Texture>& to) {
  Blit(from, to, material);
}

DESCRIBE_ENUM(ClearFlags, Skybox, SolidColor, Depth, Nothing)
DESCRIBE(ImageEffect) {}
DESCRIBE(MaterialEffect, Component) {
  INTERFACES(ImageEffect);
  FIELDS(material);
}
DESCRIBE(Camera, Component) {
  FIELDS(depth, cullingMask, clearFlags, background, orthographic, orthographicSize, fieldOfView,
         nearClipPlane, farClipPlane, viewport, target, renderingPath, useOcclusionCulling, allowHDR,
         allowMSAA);
  METHODS(Main, WorldToScreen, ScreenToWorld, WorldToViewport, ViewportToWorld);
}

}  // namespace platform
