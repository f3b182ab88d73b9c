// For components that follow the size of their rectangle. While one runs below a canvas, OnSizeChanged is
// called before its first picture, and before each picture for which the size has changed, whatever the
// cause. Layouts have settled by then; what the listener changes is in that picture.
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
