// Lets a bird or a cloud drift toward the lower right of the map. When it is too far from the camera, scripts
// are asked in every frame to put it somewhere else. Without their callback nothing drifts.
#pragma once

#include "base/delegate.h"
#include "platform/scene/scene.h"

class MapEffectMove : public platform::Component {
 public:
  enum class effectType : int { Bird = 1, Cloud = 2 };
  static inline platform::Delegate<void(platform::Ref<platform::SceneObject> effect, int index)>
      _ReSetObjPosition;
  static void Release() { _ReSetObjPosition = nullptr; }

  int index = 1;  // the scripts' number for the effect
  int etype = -1;  // -1 stands still; any number but an effectType drifts away for good
  int movespeed = 10;  // hundredths of a unit along x, each second
  platform::Ref<platform::SceneObject> CameraTransform;

  void OnFrame() override;

 private:
  float tempDistance = 0;
};
