// The form in which a player gives name and identity number, where the SDK's server demands them. It closes
// when the player is verified, and stays after a failure for another try. While the server is still checking,
// the form asks for the result three times within 30 seconds.
#pragma once

#include <string_view>

#include "platform/scene/routine.h"
#include "sdk/client/ui/forms.h"
#include "sdk/client/ui/panels.h"

namespace platform {
class Button;
}

namespace VandSpace {

class VandRealName : public VandSingleUI<VandRealName> {
 public:
  static constexpr VandResPathAttr kResPath{"VandSDK/Prefabs/VandRealNameDialogView"};
  static constexpr VandResTypeAttr kResType{VandResType::Template};
  using OnSuccess = platform::Delegate<void(int flag, std::string_view crc)>;
  using OnFailure = platform::Delegate<void(std::string_view msg)>;

  void show(OnSuccess realNameSuc, OnFailure realNameFail);  // after two calls, a click submits twice
  void startQueryRealNameStatus();
  void remove() { platform::DestroyNow(object); }

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override { SwitchFocusOnTab(inputs); }

 private:
  struct Verdict;
  static constexpr int kPollingTime = 30;

  void Submit();
  void OnSubmitted(std::string_view result);
  void OnSubmitError(std::string_view error);
  platform::Routine Poll();
  void QueryStatus(bool last);
  void OnStatus(const Verdict& verdict, bool last);
  void ClearStatus();
  void Succeed(const Verdict& verdict);
  void Fail(std::string_view msg);

  platform::Ref<platform::InputField> nameInput, cardInput;
  platform::Ref<platform::Button> confirmBtn;
  Inputs inputs;
  OnSuccess onRealNameSuc;
  OnFailure onRealNameFail;
  platform::Ref<platform::Running> polling_;
};

}  // namespace VandSpace
