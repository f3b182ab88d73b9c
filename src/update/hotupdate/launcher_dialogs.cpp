// The texts and dialogs of the update's loading step.
#include <fmt/core.h>

#include <memory>

#include "core/text.h"
#include "platform/device/device.h"
#include "update/hotupdate/launcher_step.h"

using namespace platform;

std::string BuitinBundleUpdater::GetString(std::string_view key,
                                           std::initializer_list<std::string_view> arguments) {
  std::string text = LauncherLoading::LauncherText(key);
  for (int index = 0; const std::string_view argument : arguments)
    text = TolvekCore::Replace(text, fmt::format("{{{}}}", index++), argument);
  return text;
}

std::string BuitinBundleUpdater::FormatDataSize(float bytes) {
  std::string_view unit = DATA_UTIL_B;
  for (const std::string_view larger : {DATA_UTIL_K, DATA_UTIL_M}) {
    if (bytes < 1024) break;
    bytes /= 1024;
    unit = larger;
  }
  return fmt::format("{}{}", std::int64_t(bytes), unit);
}

Routine BuitinBundleUpdater::WaitShowDialog(std::string title, std::string message, std::string button,
                                            Action closeCallback) {
  if (!closeCallback) closeCallback = [] {};
  co_await WaitShowDialog(title, message, button, closeCallback, "", nullptr, true);
}

Routine BuitinBundleUpdater::WaitShowDialog(std::string title, std::string message, std::string button1,
                                            std::string button2, Delegate<void(int)> closeCallback) {
  const auto answer = [&](int button) -> Action {
    return [closeCallback, button] {
      if (closeCallback) closeCallback(button);
    };
  };
  co_await WaitShowDialog(title, message, button1, answer(0), button2, answer(1), true);
}

Routine BuitinBundleUpdater::WaitShowDialog(std::string title, std::string message, std::string button1,
                                            Action button1Callback, std::string button2,
                                            Action button2Callback, bool destroyObjDialog) {
  const auto pressed = std::make_shared<bool>();  // the dialog may outlive this routine
  for (Action* callback : {&button1Callback, &button2Callback})
    if (*callback) *callback += [pressed] { *pressed = true; };
  ShowDialog(title, message, button1, button1Callback, button2, button2Callback, destroyObjDialog);
  co_await Until([pressed] { return *pressed; });
}

void BuitinBundleUpdater::ShowQuitOrRetry(const std::string& title, const std::string& message, First first,
                                          Action retry) {
  struct Button {
    std::string text;
    Action pressed;
  };
  Button left{GetString("btn_quit"), {this, &BuitinBundleUpdater::Quit}},
      right{GetString("btn_retry"), retry};
  if (first == First::Retry) std::swap(left, right);
  ShowDialog(title, message, left.text, left.pressed, right.text, right.pressed, true);
}

Routine BuitinBundleUpdater::WaitForRetry(std::string title, std::string message, First first) {
  const auto retry = std::make_shared<bool>();
  ShowQuitOrRetry(title, message, first, [retry] { *retry = true; });
  co_await Until([retry] { return *retry; });
  co_await CheckQuit();
}

Routine BuitinBundleUpdater::WaitForQuit(std::string title, std::string message) {
  co_await WaitShowDialog(title, message, GetString("btn_quit"), {this, &BuitinBundleUpdater::Quit});
  co_await CheckQuit();
}

void BuitinBundleUpdater::Quit() {
  _quiting = true;
  RequestQuit();
}

Routine BuitinBundleUpdater::CheckQuit() {
  co_await Until([this] { return !_quiting; });
}
