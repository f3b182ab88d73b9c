// The two panels that ask something. An answer destroys the panel; the next question makes a new one.
#pragma once

#include <string_view>

#include "sdk/client/ui/forms.h"
#include "sdk/client/ui/panels.h"

namespace VandSpace {

// The sprites with which a game may restyle the SDK's panels; built-in resources.
inline constexpr std::string_view kCustomPanel = "Images/CustomStyle/Vand_bg";
inline constexpr std::string_view kCustomLeft = "Images/CustomStyle/Vand_left";
inline constexpr std::string_view kCustomRight = "Images/CustomStyle/Vand_right";

// A title, a message, and two buttons or one. One callback runs, once the dialog is gone.
class VandDialog : public VandSingleUI<VandDialog> {
  using Words = std::string_view;

 public:
  static constexpr VandResPathAttr kResPath{"VandSDK/Prefabs/VandDialogView"};
  static constexpr VandResTypeAttr kResType{VandResType::Template};

  // SetAll, SetCallback and Show in one.
  static void Ask(Words title, Words msg, Words leftBtnText, Words rightBtnText, Click onLeft, Click onRight);

  // Arguments: keys of texts, or plain text.
  void SetAll(Words title, Words msg, Words leftBtnText, Words rightBtnText);
  void SetAll(Words title, Words msg, Words middileBtnText);  // shows the middle button alone

  // Arguments: plain text, no keys.
  void SetTitle(Words title);
  void SetMessage(Words msg);
  void SetLeftBtnText(Words text);
  void SetRightBtnText(Words text);
  void SetMiddleBtnText(Words text);

  void SetCallback(Click onClickleft, Click onClickRight, Click onClickMiddle);  // any may be empty
  void Show() { ShowInFront(*object); }
  void Hide() { object->SetActive(false); }

  void OnCreate() override { Hide(); }
  void OnStart() override;

 private:
  Click onClickLeft, onClickRight, onClickMiddle;
};

// Asks whether the player really wants to pay. Visible once made; destroyed after its callback.
class VandConfirmDialog : public VandSingleUI<VandConfirmDialog> {
 public:
  static constexpr VandResPathAttr kResPath{"VandSDK/Prefabs/VandSecondConfirmView"};
  static constexpr VandResTypeAttr kResType{VandResType::Template};

  void SetTips(std::string_view tipContent, Click onClickLeftBtn, Click onClickRightBtn) {
    question_.Ask(*object, tipContent, std::move(onClickLeftBtn), std::move(onClickRightBtn));
  }

  void OnCreate() override {}

 private:
  TwoWayQuestion question_;
};

}  // namespace VandSpace
