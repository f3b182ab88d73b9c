#include "platform/scene/debug_lines.h"

#include "base/scoped_value.h"

namespace platform {

void DebugLines::Pass(Pen pen) {
  const ScopedValue drawing(pen_, std::move(pen));
  if (onPass) onPass();
}

void DebugLines::Draw(Vec3 from, Vec3 to, Color color) {
  if (pen_) pen_(from, to, color);
}

}  // namespace platform
