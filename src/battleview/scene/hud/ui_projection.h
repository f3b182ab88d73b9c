// Converts points of the scene to UI positions: where the main camera shows them, in the coordinates of a
// rectangle that the UI camera sees. Both cameras are combined in one matrix, made again only when a camera
// or the rectangle has changed.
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
  // For the cameras as they stand now: get one for many points, and don't keep it. Without `uiCamera`, units
  // of the UI's world are pixels. Without a main camera or `rect`, and for a rectangle seen edge-on, every
  // point gives (0, 0, 0).
  static UiProjection Onto(platform::Ref<platform::SceneObject> rect,
                           platform::Ref<platform::Camera> uiCamera);

  platform::Vec3 operator()(platform::Vec3 world) const {  // the result's z is 0
    const platform::Vec3 seen = matrix_ * world;
    if (seen.z == 0) return {};
    const float scale = 1 / seen.z;
    return {seen.x * scale, seen.y * scale, 0};
  }
  bool ShowsAs(const UiProjection& other) const;  // whether every point gives the same

 private:
  platform::Matrix matrix_{{}, {}, {}, {}};  // its x and y must still be divided by z
};

// Places the object's pivot relative to its anchors. Adds a rectangle if it has none.
void SetAnchoredPosition(platform::SceneObject& object, platform::Vec2 position);

}  // namespace BattleNew::Views
