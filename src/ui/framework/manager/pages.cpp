#include "ui/framework/manager/pages.h"

#include "application/application.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/image.h"
#include "ui/framework/manager/game_event.h"
#include "ui/framework/manager/ui_animator.h"
#include "ui/framework/manager/ui_manager.h"
#include "ui/framework/widgets/qir_graphic.h"

using platform::Image, platform::Ref, QirMesh::WithAlpha;

namespace TolvekAmbrel::GUI::QirUI::layout {

using Animtion::QirUIAnimator;

// ---- what the three share ----

void AnimatedUI::Open(CallBack openedDoFunc) {
  const Ref<AnimatedUI> self = this;
  if (isStatic) EndClosing();
  if (!self) return;
  object->SetActive(true);  // also before the start, which a Close may have put off
  if (!self) return;
  if (isStarted()) return Show(openedDoFunc);
  _InitEventFunc = [this, openedDoFunc] { Open(openedDoFunc); };
}

void AnimatedUI::EndClosing() {
  if (std::exchange(closes_, false)) object->SetActive(false);  // so that it opens as any other time
  if (_uiAnimator) _uiAnimator->StopLeaving();
}

void AnimatedUI::initFinish() {
  const Ref<AnimatedUI> self = this;
  QirSwitchableUI::initFinish();
  if (const CallBack request = std::exchange(_InitEventFunc, nullptr); request && self) request();
}

void AnimatedUI::fadeOutCompleteDo(CallBack closedDoFunc) {
  const Ref<AnimatedUI> self = this;
  closes_ = true;
  if (closedDoFunc) platform::Guarded(closedDoFunc, "Close");  // this UI goes though it fails
  if (self && (std::exchange(closes_, false) || !isStatic)) isStatic ? object->SetActive(false) : Destroy();
}

void AnimatedUI::CloseAndEnd(const CallBack& closed) {
  QirSwitchableUI::Close();
  fadeOutCompleteDo(closed);
}

AnimatedUI::CallBack AnimatedUI::WhileAlive(CallBack call) {
  return [self = Ref<AnimatedUI>(this), call] {
    if (self && call) call();
  };
}

void AnimatedUI::FadeIn(CallBack then) {
  then = WhileAlive(then);
  _uiAnimator ? _uiAnimator->fadeIN(then) : then();
}

void AnimatedUI::FadeOut(CallBack then) {
  then = WhileAlive(then);
  isStarted() && _uiAnimator ? _uiAnimator->fadeOUT(then) : then();  // it is unseen before its start
}

void AnimatedUI::DropCloneSuffix() { object->name = TolvekCore::Replace(object->name, "(Clone)", ""); }

void AnimatedUI::TellOpened() {
  if (const auto bus = App::QNApplication::Instance()->GlobalEvent)
    bus->Raise(TolvekGame::GameEvent::OnUIOpened, Id(), object->name, object);
}

// ---- plain windows ----

void QirWindowBase::OnAwake() {
  AnimatedUI::OnAwake();
  DropCloneSuffix();
  TellOpened();
}

void QirWindowBase::Show(CallBack opened) {
  QirSwitchableUI::Open();
  FadeIn(opened);
}

void QirWindowBase::Close(CallBack closedDoFunc) {
  FadeOut([this, closedDoFunc] { CloseAndEnd(closedDoFunc); });
}

// ---- pages ----

void QirPage::OnAwake() {
  AnimatedUI::OnAwake();
  DropCloneSuffix();
  TellOpened();
}

void QirPage::Initialization() {
  _uiAnimator = object->Get<QirUIAnimator>();
  AnimatedUI::Initialization();
}

void QirPage::openCall(CallBack openedDoFunc) {
  const Ref<QirPage> self = this;
  if (isStatic) EndClosing();
  if (!self) return;
  object->SetActive(true);
  Show(openedDoFunc);
}

void QirPage::Show(CallBack opened) {
  if (!_uiAnimator) SetAlpha(1);
  FadeIn([self = Ref<QirPage>(this), opened] {
    if (opened) opened();
    if (self) self->QirSwitchableUI::Open();
  });
}

void QirPage::Close(CallBack closedDoFunc) {
  QirSwitchableUI::Close();
  // That ignores a page that was only turned to. In the cache it would keep out a new one of its path.
  if (_UIManager) _UIManager->CloseUI(*this);
  FadeOut([this, closedDoFunc] { CloseAndEnd(closedDoFunc); });  // once more: an opening may have ended
}

void QirPage::Destroy() { StartRoutine(DestroyNextFrame(), Ends::Destroyed); }

platform::Routine QirPage::DestroyNextFrame() {
  co_await platform::NextFrame();
  AnimatedUI::Destroy();
}

// ---- windows with a mask ----

void QirWindow::Initialization() {
  _BGMask = object;
  SwitchMask();
  _window = object->Child("Window#");
  _uiAnimator = _window->Get<QirUIAnimator>();
  if (const auto button = _window->Child("closeBtn")) _closeBtn = button->Get<platform::Button>();
  if (_uiAnimator && _uiAnimator->FadeIN != Animtion::QirUIAnimationType::none)
    _window->GetOrAdd<platform::CanvasGroup>()->alpha = 0;
  AnimatedUI::Initialization();
}

void QirWindow::OnEnable() {
  if (!isStarted()) return;
  SwitchMask();
  AnimatedUI::OnEnable();
}

void QirWindow::SwitchMask() {
  if (const Ref<Image> mask = object->Get<Image>()) mask->SetEnabled(!HideBGMask);
}

void QirWindow::FadeMask(float alpha, CallBack then) {
  constexpr float kSeconds = .5f;
  then = WhileAlive(then);
  const Ref<Image> mask = object->Get<Image>();
  if (!mask || !_uiAnimator) return then();
  if (alpha == 0 && !_uiAnimator->Leaves()) return then();  // an opening has cut the closing short
  Animtion::TweenColor(*mask, WithAlpha(mask->color, alpha), kSeconds)
      ->SetTarget(_uiAnimator)  // so that it ends with the animator's own motions
      ->OnComplete(then);
}

void QirWindow::Show(CallBack opened) {
  constexpr float kMaskAlpha = .8f;
  const Ref<QirWindow> self = this;
  QirSwitchableUI::Open();
  if (const Ref<Image> mask = object->Get<Image>(); mask && _uiAnimator)
    mask->SetColor(WithAlpha(mask->color, 0));
  FadeIn([this, opened] { FadeMask(kMaskAlpha, opened); });
  if (self) TellOpened();
}

void QirWindow::Close(CallBack closedDoFunc) {
  FadeOut([this, closedDoFunc] { FadeMask(0, [this, closedDoFunc] { CloseAndEnd(closedDoFunc); }); });
}

DESCRIBE(AnimatedUI, Core::QirSwitchableUI) { METHODS(fadeOutCompleteDo); }
DESCRIBE(QirWindowBase, AnimatedUI) { FIELDS(_uiAnimator); }
DESCRIBE(QirPage, AnimatedUI) { METHODS(openCall); }
DESCRIBE(QirWindow, AnimatedUI) {
  FIELDS(HideBGMask);
  PROPERTY(BGMask, BGMask);
  PROPERTY(window, window);
  PROPERTY(closeBtn, closeBtn);
}

}  // namespace TolvekAmbrel::GUI::QirUI::layout
