// What is below a mask is seen only within it: within the shape that a graphic draws, or within a rectangle,
// which is cheaper and lets a list join its draws.
#pragma once

#include "platform/gpu/material.h"
#include "platform/scene/scene.h"

namespace platform {

class Camera;

class Mask : public Component {  // stands beside the graphic whose shape it takes
 public:
  bool showMaskGraphic = true;  // else only its shape counts
  // Whether pointers reach the mask and what is below it at this point. Here: within the rectangle.
  virtual bool IsRaycastLocationValid(Vec2 screenPoint, Ref<Camera> eventCamera);
};

class RectMask : public Component {};

// Masks count in the bits of the stencil buffer: at depth d, the lower d bits are set where all masks above
// allow.
enum class StencilUse : std::uint8_t {
  Inside,  // draws where the masks allow
  Begin,  // draws there, too, and sets the next bit
  BeginOnly,  // without being seen itself
  End  // clears that bit again
};
constexpr int kMaxMaskDepth = 7;

// The material with this use of the stencil. Variants are shared, and follow their original's values when
// asked for again.
Shared<Material> StencilMaterial(const Shared<Material>& base, StencilUse use, int depth);

}  // namespace platform
