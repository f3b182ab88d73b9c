// Pages and windows: the three kinds of QirSwitchableUI. Each keeps the last Open called before its start,
// fades in and out with its animator, and once closed is destroyed or, when `isStatic`, switched off. Open
// ends the closing of a static one at once. They differ in when they count as open, which their listeners
// rely on:
//   QirWindowBase  opens, fades in, calls back          fades out, closes, calls back
//   QirPage        fades in, calls back, opens          closes, fades out, calls back
//   QirWindow      opens, body, mask, calls back        body, mask, closes, calls back
#pragma once

#include "ui/framework/manager/switchable_ui.h"

namespace platform {
class Button;
}

namespace TolvekAmbrel::GUI::QirUI {

namespace Animtion {
class QirUIAnimator;
}

namespace layout {

class AnimatedUI : public Core::QirSwitchableUI {
 public:
  void Open(CallBack openedDoFunc = {}) final;
  void fadeOutCompleteDo(CallBack closedDoFunc);
  bool Closes() const { return closes_; }  // while its closing's callback runs
  void EndClosing();  // at once, or its end would hide this UI although it has been asked for again

 protected:
  void initFinish() override;
  virtual void Show(CallBack opened) = 0;  // called once this UI has started and is active

  // `then` is called at once without an animator, and never when this UI has been destroyed meanwhile.
  void FadeIn(CallBack then);
  void FadeOut(CallBack then);
  CallBack WhileAlive(CallBack call);
  void CloseAndEnd(const CallBack& closed);

  void DropCloneSuffix();
  void TellOpened();  // raises GameEvent::OnUIOpened

  platform::Ref<Animtion::QirUIAnimator> _uiAnimator;

 private:
  CallBack _InitEventFunc;
  bool closes_ = false;  // during its closing's callback, until that asks for it again
};

class QirWindowBase : public AnimatedUI {
 public:
  using AnimatedUI::_uiAnimator;  // set in the template, never looked for

  void Close(CallBack closedDoFunc = {}) override;
  void OnAwake() override;

 private:
  void Show(CallBack opened) override;
};

// Fills a layer; the manager turns from one page to the next.
class QirPage : public AnimatedUI {
 public:
  void openCall(CallBack openedDoFunc = {});
  void Close(CallBack closedDoFunc = {}) override;
  void Destroy() override;  // a frame later

  void OnAwake() override;
  void Initialization() override;

 private:
  void Show(CallBack opened) override;
  platform::Routine DestroyNextFrame();
};

// The image on its object dims what lies behind. Its body is the child "Window#", which has the animator.
class QirWindow : public AnimatedUI {
 public:
  bool HideBGMask = false;

  platform::Ref<platform::SceneObject> BGMask() const { return _BGMask; }
  platform::Ref<platform::SceneObject> window() const { return _window; }
  // May be null. The owner decides what a click on it does.
  platform::Ref<platform::Button> closeBtn() const { return _closeBtn; }

  void Close(CallBack closedDoFunc = {}) override;
  void Initialization() override;
  void OnEnable() override;

 private:
  void Show(CallBack opened) override;
  void SwitchMask();
  void FadeMask(float alpha, CallBack then);

  platform::Ref<platform::SceneObject> _BGMask, _window;
  platform::Ref<platform::Button> _closeBtn;
};

}  // namespace layout
}  // namespace TolvekAmbrel::GUI::QirUI
