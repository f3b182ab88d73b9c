// The picture of a frame: all that is visible adds its draws, then the cameras look.
#pragma once

#include "platform/gpu/draw_list.h"
#include "platform/scene/component.h"

namespace platform {

class Camera;

// Base of components that show something: renderers, canvases, windows. There is nothing to register.
class Visible : public Component {
 public:
  // Makes meshes anew where something changed. Called for all before any draws, and again when a font's
  // picture ran full meanwhile.
  virtual void Prepare() {}
  virtual void Draw(DrawList& draws) = 0;

 protected:
  Visible();
  ~Visible() override;

 private:
  const std::size_t serial_;
};

// For whoever draws from other hooks: what is added is seen in this frame's picture, once.
DrawList& FrameDraws();

// Output: what stands for the screen, with its size; none: the window.
void DrawFrame(const Shared<Texture>& output = {});

// Its first half, which needs no device: the draws of this frame, for tests.
const DrawList& CollectDraws();

// What one camera sees now, into its target, between two frames' pictures. Nothing without a device.
void DrawCameraNow(Camera& camera);

}  // namespace platform
