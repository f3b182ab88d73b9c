// What stands for the screen when frames are wanted as files. It needs a platform::Screen, seen or not.
#pragma once

#include <string>

#include "platform/gpu/frame.h"

class Picture {
 public:
  Picture();

  // Either is the frame's `render`: what scripts submit for a frame is gone once that has ended.
  void Paint() const { platform::DrawFrame(texture_); }
  static void Skip();  // all of our own work for a frame, without the rasteriser's

  void Save(const std::string& file) const;  // as a PNG

 private:
  platform::Shared<platform::Texture> texture_;
};
