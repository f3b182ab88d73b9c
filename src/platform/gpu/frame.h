// Draws a frame: all that is visible adds its draws to a list, then the cameras draw from it.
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

// The list of this frame's draws, for code that draws from other hooks. Emptied after each frame.
DrawList& FrameDraws();

// Draws the frame into `output`, which then counts as the screen; null: into the window.
void DrawFrame(const Shared<Texture>& output = {});

// The first half of DrawFrame, for tests: collects the draws, and needs no device.
const DrawList& CollectDraws();

// Draws what one camera sees now into its target, outside DrawFrame. Does nothing without a device.
void DrawCameraNow(Camera& camera);

}  // namespace platform
