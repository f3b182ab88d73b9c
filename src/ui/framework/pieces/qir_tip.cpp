#include "ui/framework/pieces/qir_tip.h"

#include "base/log.h"
#include "base/script_calls.h"
#include "core/text.h"
#include "platform/scene/time.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Components {

void QirTip::Initialization() {
  const Ref<QirTip> self = this;
  _uiAnimator = object->Get<Animtion::QirUIAnimator>();
  _bg = object->Child("bg#");
  if (const Ref<SceneObject> echo = object->Child("bg#/echo#")) _echo = echo->Get<Label>();
  if (!opened_) object->SetActive(false);
  _isStarted = true;
  if (self && autoOpenOnEnable) open();
  if (!self) return;
  ShowMessage();
  if (messageIsSet_ || object->IsActive()) StartFitting();  // else the background keeps its authored size
}

void QirTip::OnEnable() {
  QirUIComponent::OnEnable();
  if (_isStarted && autoOpenOnEnable) open();
}

// ---- what it says ----

void QirTip::SetMessage(std::string_view value) {
  _message = value;
  messageIsSet_ = true;
  if (_echo) setTipMessage();
}

void QirTip::setTipMessage() {
  ShowMessage();
  StartFitting();
}

void QirTip::ShowMessage() {
  _message = TolvekCore::Replace(_message, "\\n", "\n");
  if (_echo) _echo->SetText(_message);
}

Routine QirTip::FitBackground() {
  co_await NextFrame();
  if (!_bg || !_echo) co_return;
  constexpr float kMargin = 10;
  NeedRect(*_bg);
  Rect rect = *_bg->GetRect();
  rect.sizeDelta = {_echo->PreferredWidth() + kMargin, _echo->PreferredHeight() + kMargin};
  _bg->SetRect(rect);
}

// ---- coming and going; any callback may destroy it ----

void QirTip::open(Action openedDoFunc) {
  const Ref<QirTip> self = this;
  if (onOpen) onOpen();
  if (self && _uiAnimator) _uiAnimator->StopLeaving();  // else the end of a fade-out would hide it again
  if (!self) return;
  opened_ = true;  // only now, as that end resets it
  if (customOpen) return customOpen(openedDoFunc);
  if (!object->IsActive()) object->SetActive(true);
  if (!self) return;
  if (_uiAnimator)
    _uiAnimator->fadeIN(openedDoFunc);
  else if (openedDoFunc)
    openedDoFunc();
  if (self) CheckAutoClose();
}

void QirTip::close(Action closedDoFunc) {
  const Ref<QirTip> self = this;
  StopRoutine(closing_);
  if (onClose) onClose();
  if (!self) return;
  if (customClose) return customClose(closedDoFunc);
  const auto end = [self, closedDoFunc] {
    if (self) self->opened_ = false;
    if (closedDoFunc) Guarded(closedDoFunc, "close");
    if (!self || (self->isStatic && self->opened_)) return;  // opened again, for its next message
    self->isStatic ? self->object->SetActive(false) : Destroy(self->object);
  };
  _uiAnimator ? _uiAnimator->fadeOUT(end) : end();
}

void QirTip::delayClose(int delayTime) {
  autoCloseOnDelayTime = float(delayTime);
  CheckAutoClose();
}

void QirTip::CheckAutoClose() {
  if (!object->ActiveSelf() || !(autoCloseOnDelayTime > 0)) return;
  StopRoutine(closing_);  // two would count twice as fast
  _autoCloseValue = 0;
  closing_ = StartRoutine(CloseLater(), Ends::Destroyed);
}

Routine QirTip::CloseLater() {
  do {
    co_await NextFrame();
    if (!object->ActiveSelf()) co_return;  // its owner has hidden it, or a pool
    _autoCloseValue += Time::Delta();
  } while (!(_autoCloseValue > autoCloseOnDelayTime));
  close();
}

DESCRIBE(QirTip, Core::QirUIComponent) {
  FIELDS(isStatic, autoOpenOnEnable, autoCloseOnDelayTime, _message);
  LOCALS(onOpen, onClose, customOpen, customClose);
  PROPERTY(message, message, SetMessage);
  METHODS(setTipMessage, delayClose);
  METHOD("open", [](QirTip& self) { self.open(); });
  METHOD("close", [](QirTip& self) { self.close(); });
  METHODS(open, close);
  LetScriptsCall(QirTip::Action());  // the argument of customOpen and customClose
}

}  // namespace TolvekAmbrel::GUI::QirUI::Components
