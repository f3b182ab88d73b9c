// The window that shows the game, and its size. Without a display the window is an invisible one on the
// software rasteriser: pictures are the same. Events wait in SDL's queue for whoever reads input.
#pragma once

#include <string>

#include "base/vector.h"
#include "platform/gpu/shapes.h"

namespace platform {

class Material;

class Screen {  // one at a time; the device lives as long
 public:
  // Throws when there is no device. `visible` is a wish: there may be no display.
  Screen(int width, int height, bool visible, const std::string& title = "");
  ~Screen();
  Screen(const Screen&) = delete;
  Screen& operator=(const Screen&) = delete;

  void Present();  // shows what was drawn, and takes a new size of the window into account

 private:
  void *window_, *context_;
};

bool HasDisplay();  // whether a window can be seen; tries it, unless there is a Screen already
bool HasScreen();  // whether there is a device to draw with
bool IsSupported(const Material& material);  // whether its shader compiles; true without a device

// In pixels. Without a window it is what was set last, so that layouts can be tested without a device.
Vec2 ScreenSize();
void SetScreenSize(Vec2 pixels);
Area SafeArea();  // the part that no notch covers, from the lower left

}  // namespace platform
