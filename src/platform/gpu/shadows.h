// Shadows of the sun. Before the cameras draw, what casts shadows is drawn as the sun sees it into a shadow
// map that is fitted to the view: see `environment.shadows`.
#pragma once

#include "platform/gpu/camera.h"
#include "platform/gpu/environment.h"

namespace platform {

class ShadowManager : public Component {  // settings that whoever directs the scene puts in `environment`
 public:
  Ref<Camera> viewCamera;
  float ZClipFar = 1000;  // how far from it shadows reach
};

// While enabled, lets the renderers cast shadows that were on its object or below when it was enabled.
class ShadowCaster : public Component {
 public:
  void OnEnable() override { Cast(ShadowCasting::On); }
  void OnDisable() override { Cast(ShadowCasting::Off); }

 private:
  void Cast(ShadowCasting casting);
};

// Draws this frame's shadow map, and passes it to the shaders.
void CastShadows(const DrawList& draws);

}  // namespace platform
