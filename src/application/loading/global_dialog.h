// The launcher's dialog: a message with up to two buttons, over the loading screen or, when that isn't shown,
// on the top layer of the UI. It throws when there is neither.
#pragma once

#include <string_view>

#include "base/delegate.h"

namespace platform {
class SceneObject;
}

struct GlobalDialog {
  using Action = platform::Delegate<void()>;

  static inline platform::Ref<platform::SceneObject> newest;  // null once it has closed

  // A button without a callback is hidden; an absent text shows as empty.
  static void ShowDialog(const platform::Text& title, const platform::Text& message,
                         const platform::Text& button1, Action button1Callback, const platform::Text& button2,
                         Action button2Callback, bool destroyObjDialog);
  static void ShowDialog(const platform::Text& title, const platform::Text& message,
                         const platform::Text& button, Action closeCallback);
  static void ShowDialog(const platform::Text& title, const platform::Text& message,
                         const platform::Text& button1, const platform::Text& button2,
                         platform::Delegate<void(int button)> closeCallback);  // 0 or 1

  // Shows why the game can't start, the launcher's text for `messageKey`, and offers to retry or to quit.
  static void OfferRetry(std::string_view messageKey, Action retry);
};
