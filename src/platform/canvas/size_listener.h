// For components that follow the size of their rectangle. While one runs below a canvas, it is told before
// its first picture and before each one for which the size is another, whoever changed it: its own code, a
// parent, a layout, the screen. Layouts have settled by then; what the listener changes is in that picture.
#pragma once

#include <optional>

#include "base/vector.h"

namespace platform {

class SizeListener {
 public:
  virtual ~SizeListener() = default;
  virtual void OnSizeChanged() = 0;

 private:
  friend class CanvasContent;
  std::optional<Vec2> told_;
};

}  // namespace platform
