// World point to UI point: where the main camera shows a point of the scene, counted in a rectangle that the
// UI camera sees. The way through both cameras is one matrix, made again only when one of the three changed.
#pragma once

#include "base/object.h"
#include "base/vector.h"

namespace platform {
class Camera;
class SceneObject;
}  // namespace platform

namespace BattleNew::Views {

class UiProjection {
 public:
  // As the cameras stand now: ask once for a crowd, and don't keep it. Without a UI camera, units of the UI's
  // world are pixels. Without a main camera or a rectangle, and for one seen from its edge, all is (0, 0, 0).
  static UiProjection Onto(platform::Ref<platform::SceneObject> rect,
                           platform::Ref<platform::Camera> uiCamera);

  platform::Vec3 operator()(platform::Vec3 world) const {  // z is 0
    const platform::Vec3 seen = matrix_ * world;
    if (seen.z == 0) return {};
    const float scale = 1 / seen.z;
    return {seen.x * scale, seen.y * scale, 0};
  }

 private:
  platform::Matrix matrix_{{}, {}, {}, {}};  // gives x and y times z
};

// Moves an object's pivot that far from its anchors. One without a rectangle gets one.
void SetAnchoredPosition(platform::SceneObject& object, platform::Vec2 position);

}  // namespace BattleNew::Views
