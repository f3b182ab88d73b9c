#include "application/loading/global_dialog.h"

#include <filesystem>
#include <system_error>

#include "application/loading/launcher_loading.h"
#include "base/files.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/label.h"
#include "platform/device/device.h"
#include "platform/scene/templates.h"

using platform::Label, platform::Ref, platform::SceneObject;

static Ref<SceneObject> DialogParent() {
  const Ref<LauncherLoading> loading = LauncherLoading::launcherLoading;
  if (loading && loading->object->IsActive()) return loading->object;
  const std::string path = "QirUIArea/UICanvas/UIRoot/TopLayer";
  const Ref<SceneObject> layer = SceneObject::Find(path);
  if (!layer) throw std::runtime_error("未找到层级:" + path);
  return layer;
}

// `closed`: what a click destroys, or null.
static void SetUpButton(SceneObject& button, std::string_view text, const GlobalDialog::Action& callback,
                        Ref<SceneObject> closed) {
  button.SetActive(bool(callback));
  if (!callback) return;
  button.Child("Text")->Get<Label>()->SetText(text);
  button.Get<platform::Button>()->onClick += [callback, closed] {
    platform::Destroy(closed);
    if (callback) callback();
  };
}

void GlobalDialog::ShowDialog(const platform::Text& title, const platform::Text& message,
                              const platform::Text& button1, Action button1Callback,
                              const platform::Text& button2, Action button2Callback, bool destroyObjDialog) {
  HOTFIX(title, message, button1, button1Callback, button2, button2Callback, destroyObjDialog);
  const Ref<SceneObject> original = NeedBuiltInTemplate("Launcher/LoadingAlert");
  const Ref<SceneObject> dialog = newest = platform::Instantiate(original, DialogParent());
  dialog->Add<platform::EventSystem>();  // the scene may have none
  dialog->Child("Lbl_Title")->Get<Label>()->SetText(title);
  dialog->Child("Lbl_Content")->Get<Label>()->SetText(message);
  const Ref<SceneObject> closed = destroyObjDialog ? dialog : nullptr;
  SetUpButton(*dialog->Child("Op/Btn_Cancel"), button1, button1Callback, closed);
  SetUpButton(*dialog->Child("Op/Btn_Sure"), button2, button2Callback, closed);
}

void GlobalDialog::ShowDialog(const platform::Text& title, const platform::Text& message,
                              const platform::Text& button, Action closeCallback) {
  HOTFIX(title, message, button, closeCallback);
  ShowDialog(title, message, button, std::move(closeCallback), "", nullptr, true);
}

void GlobalDialog::ShowDialog(const platform::Text& title, const platform::Text& message,
                              const platform::Text& button1, const platform::Text& button2,
                              platform::Delegate<void(int)> closeCallback) {
  HOTFIX(title, message, button1, button2, closeCallback);
  const auto answer = [&](int button) -> Action {
    return [closeCallback, button] {
      if (closeCallback) closeCallback(button);
    };
  };
  ShowDialog(title, message, button1, answer(0), button2, answer(1), true);
}

// A full disk may be why a download failed, and the player can make room.
static std::string_view CauseOf(std::string_view messageKey) {
  constexpr std::uintmax_t kScarce = 10 << 20;  // bytes; the largest bundles need about as much
  std::error_code error;
  const auto room = std::filesystem::space(platform::GetFolders().persistent, error);
  return messageKey == "Res_Load_Error" && !error && room.available < kScarce ? "error_disk_full"
                                                                              : messageKey;
}

void GlobalDialog::OfferRetry(std::string_view messageKey, Action retry) {
  HOTFIX(messageKey, retry);
  constexpr auto text = LauncherLoading::LauncherText;
  ShowDialog(text("SDK_Init_Title"), text(CauseOf(messageKey)), text("SDK_Init_Btn1"), std::move(retry),
             text("SDK_Init_Btn2"), platform::RequestQuit, true);
}

DESCRIBE(GlobalDialog) {
  using Words = const platform::Text&;
  using Action = GlobalDialog::Action;
  METHODS(OfferRetry);
  METHOD("ShowDialog", static_cast<void (*)(Words, Words, Words, Action)>(GlobalDialog::ShowDialog));
  METHOD("ShowDialog", static_cast<void (*)(Words, Words, Words, Words, platform::Delegate<void(int)>)>(
                           GlobalDialog::ShowDialog));
  METHOD("ShowDialog",
         static_cast<void (*)(Words, Words, Words, Action, Words, Action, bool)>(GlobalDialog::ShowDialog));
}
