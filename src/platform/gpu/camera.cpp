#include "platform/gpu/camera.h"

#include <cmath>
#include <numbers>

#include "base/log.h"
#include "base/methods.h"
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

Matrix Perspective(Vec2 half, float near, float far) {  // half: at distance 1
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
  for (Camera* camera : running) {
    if (camera->object->tag == "MainCamera") return camera;
  }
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
  const auto plane = [&](int row, float sign) {  // the last row plus or minus another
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

void Camera::Record(const DrawList& draws, CommandList& out) const {
  constexpr int kNearFirst = 2500;  // solid things: what is hidden then costs nothing
  struct Key {
    int order, queue;
    int material, mesh;  // of solid things that can be joined, which then stay together
    float distance;
    std::uint32_t item;
    auto operator<=>(const Key&) const = default;
  };
  const Matrix view = WorldToCamera();
  static std::vector<Key> keys;
  keys.clear();
  for (std::uint32_t i = 0; i < draws.items_.size(); ++i) {
    const DrawList::Item& item = draws.items_[i];
    if (!HasLayer(cullingMask, item.showing.layer)) continue;
    if (item.showing.only && item.showing.only.Get() != this) continue;
    const Vec3 at = draws.places_[item.first].Origin();
    const float distance = view.x[2] * at.x + view.y[2] * at.y + view.z[2] * at.z;
    const int queue = item.draw.material->state.queue;
    const bool together = queue < kNearFirst && !item.draw.material->GetShader()->each.empty();
    keys.push_back({item.showing.order, queue, together ? item.draw.material->Id() : 0,
                    together && item.draw.mesh ? item.draw.mesh->Id() : 0,
                    queue < kNearFirst ? distance : -distance, i});
  }
  std::ranges::sort(keys);

  out.View(Projection() * view, object->Position(), viewport);
  if (clearFlags != ClearFlags::Nothing) out.Clear(background, clearFlags != ClearFlags::Depth);
  const std::span places(draws.places_);
  const std::span looks(draws.looks_);
  for (const Key& key : keys) {
    const DrawList::Item& item = draws.items_[key.item];
    out.Add(item.draw, places.subspan(item.first, item.count),
            looks.subspan(item.firstLook, item.hasLooks ? item.count : 0));
  }
}

namespace {

struct Effect {
  Component* component;
  ImageEffect* image;

  void Render(const Shared<Texture>& from, const Shared<Texture>& to) const {
    const long draws = deviceCounters.draws;
    if (component->IsRunning()) Guarded([&] { image->RenderImage(from, to); }, "image effect");
    if (deviceCounters.draws == draws) Blit(from, to);  // it only looked
  }
};

struct Shot {  // what one camera does for the picture
  Ref<Camera> camera;
  std::vector<Effect> effects;

  explicit Shot(Ref<Camera> from) : camera(from) {
    for (Component* component : camera->object->Components()) {
      auto* image = component->IsRunning() ? dynamic_cast<ImageEffect*>(component) : nullptr;
      if (image) effects.push_back({component, image});
    }
  }
};

// Cameras that share a target. While effects are still to come, all goes into temporary pictures. `keep`:
// what was in the target before is still wanted.
void RenderInto(const Shared<Texture>& target, bool keep, std::span<const Shot> shots,
                const DrawList& draws) {
  const Vec2 size = target ? target->Size() : ScreenSize();
  const auto newPicture = [&] { return Temporary(int(size.x), int(size.y), true); };
  std::size_t effectsLeft = 0;
  for (const Shot& shot : shots) effectsLeft += shot.effects.size();
  Shared<Texture> now = effectsLeft ? newPicture() : target;

  const auto run = [&](auto record) {
    static CommandList list;  // keeps its memory, which is as large as the scene
    list.Reset();
    list.Target(now);
    record(list);
    list.Run();
    list.Reset();  // lets go of what it drew
  };
  const auto clear = [&](bool colors) { run([&](CommandList& list) { list.Clear({0, 0, 0, 1}, colors); }); };
  if (!keep || effectsLeft) clear(true);
  for (const Shot& shot : shots) {
    if (shot.camera) {  // else an effect has ended it
      run([&](CommandList& list) { shot.camera->Record(draws, list); });
      for (const Shared<CommandList>& commands : shot.camera->beforeEffects) commands->Run();
    }
    for (const Effect& effect : shot.effects) {
      const Shared<Texture> to = --effectsLeft ? newPicture() : target;
      effect.Render(now, to);
      now = to;
    }
    if (!shot.effects.empty() && &shot != &shots.back()) clear(false);  // the next camera has another depth
  }
}

}  // namespace

void RenderCamera(Camera& camera, const DrawList& draws) {
  const Shot shot(&camera);
  RenderInto(Shared<Texture>(camera.target), true, {&shot, 1}, draws);
}

void RenderCameras(const DrawList& draws, const Shared<Texture>& output) {
  std::vector<Shot> screen;
  std::vector<std::pair<Shared<Texture>, std::vector<Shot>>> pictures;  // which the screen may show
  for (const Ref<Camera>& camera : Camera::Running()) {
    if (!camera->target) {
      screen.emplace_back(camera);
      continue;
    }
    auto known =
        std::ranges::find(pictures, camera->target, [](const auto& picture) { return picture.first; });
    if (known == pictures.end()) known = pictures.insert(known, {camera->target, {}});
    known->second.emplace_back(camera);
  }
  for (const auto& [target, shots] : pictures) RenderInto(target, true, shots, draws);
  RenderInto(output, false, screen, draws);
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
