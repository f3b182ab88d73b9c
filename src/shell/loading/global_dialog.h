// The launcher's dialog: a message with up to two buttons, over the loading screen or, when that isn't shown,
// on the top layer of the UI. It throws when there is neither.
#pragma once

#include <string_view>

#include "base/delegate.h"

struct GlobalDialog {
  using Action = platform::Delegate<void()>;

  // A button without a callback is hidden.
  static void ShowDialog(std::string_view title, std::string_view message, std::string_view button1,
                         Action button1Callback, std::string_view button2, Action button2Callback,
                         bool destroyObjDialog);
  static void ShowDialog(std::string_view title, std::string_view message, std::string_view button,
                         Action closeCallback);
  static void ShowDialog(std::string_view title, std::string_view message, std::string_view button1,
                         std::string_view button2,
                         platform::Delegate<void(int button)> closeCallback);  // 0 or 1

  // For what keeps the game from starting: the launcher's text of that key, and the choice to try again or to
  // quit.
  static void OfferRetry(std::string_view messageKey, Action retry);
};
