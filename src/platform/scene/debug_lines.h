// Lines for developers, which players never see. Nothing is drawn unless a tool asks for a pass.
#pragma once

#include "base/color.h"
#include "base/delegate.h"
#include "base/vector.h"

namespace platform {

class DebugLines {
 public:
  using Pen = Delegate<void(Vec3 from, Vec3 to, Color color)>;

  static inline Delegate<void()> onPass;  // add functions that call Draw
  static void Pass(Pen pen);  // for tools: `pen` gets all lines
  static void Draw(Vec3 from, Vec3 to, Color color);  // does nothing outside a pass

 private:
  static inline Pen pen_;
};

}  // namespace platform
