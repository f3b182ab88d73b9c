#include "sdk/client/ui/dialogs.h"

#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "sdk/client/ui/localization.h"

using namespace platform;

namespace VandSpace {
namespace {

constexpr std::string_view kLeft = "DialogPanel/LeftBtn", kRight = "DialogPanel/RightBtn",
                           kMiddle = "DialogPanel/MiddleBtn";

std::string Local(std::string_view key) { return VandLocalizationManager::GetLocalText(key); }

}  // namespace

void VandDialog::Ask(Words title, Words msg, Words leftBtnText, Words rightBtnText, Click onLeft,
                     Click onRight) {
  const Ref<VandDialog> dialog = Instance();
  dialog->SetAll(title, msg, leftBtnText, rightBtnText);
  dialog->SetCallback(std::move(onLeft), std::move(onRight), {});
  dialog->Show();
}

void VandDialog::SetAll(Words title, Words msg, Words leftBtnText, Words rightBtnText) {
  SetTitle(Local(title));
  SetMessage(Local(msg));
  SetLeftBtnText(Local(leftBtnText));
  SetRightBtnText(Local(rightBtnText));
}

void VandDialog::SetAll(Words title, Words msg, Words middileBtnText) {
  SetTitle(Local(title));
  SetMessage(Local(msg));
  SetMiddleBtnText(Local(middileBtnText));
  for (const Words button : {kLeft, kRight, kMiddle}) ChildOf(*object, button).SetActive(button == kMiddle);
}

void VandDialog::SetTitle(Words title) { PartOf<Label>(*object, "DialogPanel/Title")->SetText(title); }
void VandDialog::SetMessage(Words msg) { SetLongText(*PartOf<Label>(*object, "DialogPanel/Message"), msg); }
void VandDialog::SetLeftBtnText(Words text) { CaptionOf(ChildOf(*object, kLeft))->SetText(text); }
void VandDialog::SetRightBtnText(Words text) { CaptionOf(ChildOf(*object, kRight))->SetText(text); }
void VandDialog::SetMiddleBtnText(Words text) { CaptionOf(ChildOf(*object, kMiddle))->SetText(text); }

void VandDialog::SetCallback(Click left, Click right, Click middle) {
  onClickLeft = std::move(left);
  onClickRight = std::move(right);
  onClickMiddle = std::move(middle);
}

void VandDialog::OnStart() {
  const auto prepare = [this](Words button, Click VandDialog::* answer, Words style) {
    AddClick(*object, button, [this, answer] {
      const Click callback = this->*answer;
      Hide();
      DestroySelf();
      if (callback) callback();
    });
    ChangeImageAtPath(ChildOf(*object, button).Get<Image>(), style);
  };
  prepare(kLeft, &VandDialog::onClickLeft, kCustomLeft);
  prepare(kRight, &VandDialog::onClickRight, kCustomRight);
  prepare(kMiddle, &VandDialog::onClickMiddle, kCustomRight);
  ChangeImageAtPath(ChildOf(*object, "DialogPanel").Get<Image>(), kCustomPanel);
}

}  // namespace VandSpace
