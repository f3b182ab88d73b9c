#include "sdk/client/ui/notices.h"

#include "platform/canvas/label.h"
#include "sdk/client/ui/forms.h"
#include "sdk/client/ui/localization.h"

using namespace platform;

namespace VandSpace {

void VandTips::OnCreate() {
  text_ = PartOf<Label>(*object, "Tips/Text");
  object->SetActive(false);  // until it has something to say
}

void VandTips::ShowTips(std::string_view tips, std::initializer_list<std::string_view> adds) {
  std::string text = VandLocalizationManager::GetLocalText(tips);
  for (const std::string_view add : adds) text += add;
  if (text.empty()) return;
  text_->SetText(text);
  ShowInFront(*object);
  StartRoutine(HideLater(), Ends::Destroyed);
}

Routine VandTips::HideLater() {
  co_await Seconds(showTime);
  Hide();
}

void VandTips::Hide() {
  object->SetActive(false);
  DestroySelf();
}

void VandLoading::show() {
  constexpr int kLongest = 28;
  ShowInFront(*object);
  VandTimmer::Instance()->RemoveTimmer(timer);
  timer = std::make_shared<VandTimmer::TimmerEntity>(VandTimmer::TimerCallback(this, &VandLoading::hide),
                                                     false, 1, kLongest, 0, false);
  VandTimmer::Instance()->AddTimmer(timer);
}

void VandLoading::hide() {
  object->SetActive(false);
  if (timer) VandTimmer::Instance()->RemoveTimmer(std::exchange(timer, nullptr));
}

void VandLoading::OnFrame() { TurnSpinner(*object); }

}  // namespace VandSpace
