#include "battleview/scene/hud/ui_projection.h"

#include <array>
#include <cstring>

#include "platform/gpu/camera.h"

using namespace platform;

namespace BattleNew::Views {
namespace {

// All that decides where a camera shows a point.
struct View {
  int id = 0;
  std::uint32_t placements = 0;
  bool orthographic = false;
  float opening = 0;
  Vec2 corner, size;  // of its viewport, in pixels
  bool operator==(const View&) const = default;
};

View ViewOf(const Camera* camera) {
  if (!camera) return {};
  const Vec2 target = camera->TargetSize();
  return {camera->Id(),
          camera->object->Placements(),
          camera->orthographic,
          camera->orthographic ? camera->orthographicSize : camera->fieldOfView,
          camera->viewport.Min() * target,
          camera->viewport.Size() * target};
}

// Maps a point of the world to (x, y, z); x / z and y / z are its pixel.
Matrix ToPixels(const Camera* camera, const View& view) {
  if (!camera) return {{1, 0, 0, 0}, {0, 1, 0, 0}, {}, {0, 0, 1, 0}};
  const Vec2 half = view.size * .5f, middle = view.corner + half;
  const Matrix spread{{half.x, 0, 0, 0}, {0, half.y, 0, 0}, {}, {middle.x, middle.y, 1, 0}};
  return spread * (camera->Projection() * camera->WorldToCamera());
}

// Maps pixels back to the plane z = 0 of `toPixels`; x and y must be divided by z here, too.
Matrix IntoPlane(const Matrix& toPixels) {
  const Vec3 x = toPixels.Direction({1, 0, 0}), y = toPixels.Direction({0, 1, 0}), origin = toPixels.Origin();
  const Vec3 a = Cross(y, origin), b = Cross(origin, x), c = Cross(x, y);
  if (Dot(c, origin) == 0) return {{}, {}, {}, {}};
  return {{a.x, b.x, c.x, 0}, {a.y, b.y, c.y, 0}, {a.z, b.z, c.z, 0}, {}};
}

struct Known {
  int rect = 0;
  std::uint32_t placements = 0;
  View main, ui;
  Matrix matrix;
};
std::array<Known, 2> known;  // a battle projects into its UI root and into the layer of its bars

}  // namespace

UiProjection UiProjection::Onto(Ref<SceneObject> rect, Ref<Camera> uiCamera) {
  const Camera* camera = Camera::Main().Get();
  if (!camera || !rect) return {};
  if (known[0].rect != rect.Id()) std::swap(known[0], known[1]);
  Known& last = known[0];
  const View main = ViewOf(camera), ui = ViewOf(uiCamera.Get());
  if (last.rect != rect.Id() || last.placements != rect->Placements() || last.main != main || last.ui != ui) {
    const Matrix back = IntoPlane(ToPixels(uiCamera.Get(), ui) * rect->World());
    last = {rect.Id(), rect->Placements(), main, ui, back * ToPixels(camera, main)};
  }
  UiProjection projection;
  projection.matrix_ = last.matrix;
  return projection;
}

bool UiProjection::ShowsAs(const UiProjection& other) const {
  return !std::memcmp(&matrix_, &other.matrix_, sizeof matrix_);
}

void SetAnchoredPosition(SceneObject& object, Vec2 position) {
  Rect rect = object.GetRect() ? *object.GetRect() : Rect{};
  rect.position = position;
  object.SetRect(rect);
}

}  // namespace BattleNew::Views
