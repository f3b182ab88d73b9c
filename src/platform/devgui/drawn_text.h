// Reports the texts that the windows draw, so that a test can read a page, and press a button by its caption.
#pragma once

#include <string>

#include "base/delegate.h"
#include "platform/devgui/gui_style.h"

namespace platform {

struct DrawnText {
  std::string text;
  Vec2 middle;  // of its control, in pixels from the lower left corner of the screen
  Color tint;
};

// Called, in drawing order, for each text that a style draws within sight.
inline Delegate<void(const DrawnText&)> onTextDrawn;

}  // namespace platform
