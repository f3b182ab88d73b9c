// Reads the screen as it was drawn. A window forgets its picture when it shows it, so ask beforehand:
//   ScreenCopy screen;  co_await FrameEnd();  screen.Read(area);
#pragma once

#include "platform/gpu/image_file.h"
#include "platform/gpu/shapes.h"

namespace platform {

class ScreenCopy {  // takes every picture that is drawn while it lives, which is slow
 public:
  ScreenCopy();
  ~ScreenCopy();
  ScreenCopy(const ScreenCopy&) = delete;
  ScreenCopy& operator=(const ScreenCopy&) = delete;

  // In pixels from the lower left, rounded; what lies beside the screen is black. Throws when nothing has
  // been drawn, and for an empty or a huge area.
  Bitmap Read(const Area& area) const;

  static void TakeAll(const Shared<Texture>& drawn);  // for whoever has drawn the frame; null: the window

 private:
  Bitmap picture_;
};

}  // namespace platform
