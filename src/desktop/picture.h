// Takes frames in place of the screen, to save them as files. It needs a platform::Screen, shown or not.
#pragma once

#include <string>

#include "platform/gpu/frame.h"

class Picture {
 public:
  Picture();

  // Call one of these as the frame's `render`: what scripts submit for a frame is gone once that has ended.
  void Paint() const { platform::DrawFrame(texture_); }
  static void Skip();  // collects the draws, but paints nothing

  void Save(const std::string& file) const;  // as a PNG

 private:
  platform::Shared<platform::Texture> texture_;
};
