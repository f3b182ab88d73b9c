// The two panels without buttons: a toast, and the spinner that turns while the SDK waits for its server.
#pragma once

#include <initializer_list>
#include <string_view>

#include "platform/scene/routine.h"
#include "sdk/client/timer_manager.h"

namespace platform {
class Label;
}

namespace VandSpace {

class VandTips : public VandSingleUI<VandTips> {
 public:
  static constexpr VandResPathAttr kResPath{"VandSDK/Prefabs/VandTipsView"};
  static constexpr VandResTypeAttr kResType{VandResType::Template};
  float showTime = 3;  // in seconds; another text doesn't prolong it

  void ShowTips(std::string_view tips, std::initializer_list<std::string_view> adds = {});  // a key or a text
  void Hide();  // ends the panel

  void OnCreate() override;

 private:
  platform::Routine HideLater();
  platform::Ref<platform::Label> text_;
};

class VandLoading : public VandSingleUI<VandLoading> {
 public:
  static constexpr VandResPathAttr kResPath{"VandSDK/Prefabs/VandLoadingView"};
  static constexpr VandResTypeAttr kResType{VandResType::Template};

  void show();  // for 28 seconds at most. Calls are not counted: the first hide() hides it
  void hide();

  void OnFrame() override;

 private:
  VandTimmer::Entity timer;
};

}  // namespace VandSpace
