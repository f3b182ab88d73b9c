// The system's side of typing: the on-screen keyboard, the window of the input method, and the clipboard.
#pragma once

#include <string>
#include <string_view>

#include "base/vector.h"

namespace platform {

// From now on the system sends typed text. `low` and `high` are the corners of the place where it appears, in
// pixels of the screen: the system keeps it free.
void BeginTextEntry(Vec2 low, Vec2 high);
void EndTextEntry();

// The pixels that the on-screen keyboard covers, with its own input line; -1 while there is no keyboard, as
// always on a desktop. A port to a phone sets it.
int KeyboardHeight();
void SetKeyboardHeight(int pixels);

std::string ClipboardText();
void SetClipboardText(std::string_view text);  // without a window, the program's own

}  // namespace platform
