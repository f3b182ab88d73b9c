#include "platform/scene/debug_lines.h"

namespace platform {

void DebugLines::Pass(Pen pen) {
  struct PutBack {
    Pen outer;
    ~PutBack() { pen_ = outer; }
  } const putBack{std::exchange(pen_, std::move(pen))};
  if (onPass) onPass();
}

void DebugLines::Draw(Vec3 from, Vec3 to, Color color) {
  if (pen_) pen_(from, to, color);
}

}  // namespace platform
