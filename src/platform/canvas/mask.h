// Masks limit what is drawn of the objects below them: Mask to the shape that a graphic draws, RectMask to a
// rectangle, which is cheaper and lets a list share draws.
#pragma once

#include "platform/gpu/material.h"
#include "platform/scene/scene.h"

namespace platform {

class Camera;

class Mask : public Component {  // stands beside the graphic whose shape it takes
 public:
  bool showMaskGraphic = true;  // else only its shape counts
  // Whether pointers reach the mask and what is below it at this point; by default, within the rectangle.
  virtual bool IsRaycastLocationValid(Vec2 screenPoint, Ref<Camera> eventCamera);
};

class RectMask : public Component {};

// Below d masks, the lower d bits of the stencil buffer are set where all of them allow drawing.
enum class StencilUse : std::uint8_t {
  Inside,  // draws where the masks allow
  Begin,  // draws there, and sets the next bit
  BeginOnly,  // sets that bit without drawing
  End  // clears that bit again, without drawing
};
constexpr int kMaxMaskDepth = 7;

// A shared variant of `base` with this use of the stencil. Call this again when `base` has changed.
Shared<Material> StencilMaterial(const Shared<Material>& base, StencilUse use, int depth);

}  // namespace platform
