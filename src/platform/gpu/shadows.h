// Where the settings of projected shadows are kept. Nothing here draws any.
#pragma once

#include "platform/gpu/camera.h"

namespace platform {

enum class ShadowType : int { None, FuzzyProjection, ModelProjection, ShadowMap };

class ShadowManager : public Component {
 public:
  Ref<Camera> viewCamera;
  float ZClipFar = 1000;  // how far from it shadows reach
};

}  // namespace platform
