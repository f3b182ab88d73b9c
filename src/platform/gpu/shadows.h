// Projected shadows. Before the cameras look, what casts some is drawn once more from where the sun stands,
// into a map of depths that is fitted to the view: see `environment.shadows`.
#pragma once

#include "platform/gpu/camera.h"
#include "platform/gpu/environment.h"

namespace platform {

class ShadowManager : public Component {  // what scripts and scenes say of them
 public:
  Ref<Camera> viewCamera;
  float ZClipFar = 1000;  // how far from it shadows reach
};

// While it is enabled, the renderers cast shadows that lay at or below its object when that happened.
class ShadowCaster : public Component {
 public:
  void OnEnable() override { Cast(ShadowCasting::On); }
  void OnDisable() override { Cast(ShadowCasting::Off); }

 private:
  void Cast(ShadowCasting casting);
};

// Makes the map of this frame, and shows it to the shaders.
void CastShadows(const DrawList& draws);

}  // namespace platform
