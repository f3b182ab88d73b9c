// The older account SDK's canvas, and the small screens that its forms share. There is one of each screen
// while it is open: GetInstance makes it from its template, remove ends it.
#pragma once

#include <string>
#include <string_view>

#include "sdk/client/ui/forms.h"
#include "sdk/client/ui/panels.h"

namespace QNSDKSpace {

using VandSpace::Click;

class QNUI {
 public:
  static QNUI& GetInstance() { return VandSpace::Lasting<QNUI>(); }
  platform::Ref<platform::SceneObject> getCanvas() const { return parent; }

  void init();  // a second call keeps the canvas
  void Login();
  void ShowLoading();

  template <class T>
  platform::Ref<T> initGameObject(std::string_view name, bool dontDestroy) {
    return MakeObject(name, VandSpace::VandResType::NewObject, dontDestroy)->template Add<T>();
  }
  template <class T>
  platform::Ref<T> initPrefab(std::string_view path, bool dontDestroy) {
    return MakeObject(path, VandSpace::VandResType::Template, dontDestroy)->template Add<T>();
  }

 private:
  platform::Ref<platform::SceneObject> MakeObject(std::string_view path, VandSpace::VandResType type,
                                                  bool dontDestroy) const;
  platform::Ref<platform::SceneObject> parent;
};

// The channel's mark, which payments carry: the text of a packaged file.
class QNOperation : public platform::Component {
 public:
  static platform::Ref<QNOperation> getInstance();
  void Init() { initImpl(); }
  void initImpl();
  const std::string& getMark() const { return mark; }  // empty until it is read
  void remove() {}

 private:
  std::string mark;
};

template <class T>
class QNScreen : public platform::Component {
 public:
  static platform::Ref<T> GetInstance() {
    if (!instance) instance = QNUI::GetInstance().initPrefab<T>(T::kTemplate, false);
    return instance;
  }
  void remove() { platform::DestroyNow(object); }

 private:
  static inline platform::Ref<T> instance;
};

template <class T>
class QNForm : public QNScreen<T> {  // the tab key goes round its input fields
 public:
  void OnStart() override { inputs = VandSpace::VandUtils::FindAllInputField(*this); }
  void OnFrame() override { VandSpace::SwitchFocusOnTab(inputs); }

 private:
  VandSpace::Inputs inputs;
};

class QNTips : public QNScreen<QNTips> {
 public:
  static constexpr std::string_view kTemplate = "QNSDK/Prefabs/QN_Tips";

  // Shows `tips` for 101 frames, then calls `callback`. A further call replaces both, and counts anew.
  void showTips(std::string_view tips, Click callback = {});
  void OnFrame() override;

 private:
  int counter_ = 0;
  Click callback_;
};

class QNLoading : public QNScreen<QNLoading> {
 public:
  static constexpr std::string_view kTemplate = "QNSDK/Prefabs/QNLoading";

  void show() { VandSpace::ShowInFront(*object); }
  void hide() { remove(); }
  void OnFrame() override { VandSpace::TurnSpinner(VandSpace::ChildOf(*object, "Image")); }
};

class QNPaySecondConfirm : public QNScreen<QNPaySecondConfirm> {
 public:
  static constexpr std::string_view kTemplate = "QNSDK/Prefabs/QNSecondConfirmView";

  void SetTips(std::string_view tipContent, Click onClickLeftBtn, Click onClickRightBtn) {
    question_.Ask(*object, tipContent, std::move(onClickLeftBtn), std::move(onClickRightBtn));
  }
  void OnClickLeft() { question_.Left()(); }
  void OnClickRight() { question_.Right()(); }

 private:
  VandSpace::TwoWayQuestion question_;
};

}  // namespace QNSDKSpace
