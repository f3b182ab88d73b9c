#include "ui/framework/manager/switchable_ui.h"

#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "platform/scene/routine.h"
#include "ui/framework/manager/ui_animator.h"
#include "ui/framework/manager/ui_manager.h"

using platform::CanvasGroup, platform::Ref;

namespace TolvekAmbrel::GUI::QirUI::Core {

void UprefabUnitBase::OnAwake() {
  _hasOriginCanvasGroup = bool(object->Get<CanvasGroup>());
  _canvasGroup = object->GetOrAdd<CanvasGroup>();
  _orginCGAlpha = std::exchange(_canvasGroup->alpha, 0);
}

void UprefabUnitBase::Initialization() {
  if (!object->Get<Animtion::QirUIAnimator>()) SetAlpha(_orginCGAlpha);
}

void UprefabUnitBase::SetAlpha(float alpha) {
  if (_canvasGroup) _canvasGroup->alpha = alpha;
}

void UprefabUnitBase::Destroy() { platform::Destroy(object); }

void QirSwitchableUI::findUIManager() {
  if (!_UIManager) _UIManager = QirUIManager::Find();
}

void QirSwitchableUI::Initialization() {
  if (!_UIManager) _UIManager = QirUIManager::FindOrWarn();
  if (!_UIManager) return;
  if (_UIManager->isInit()) return initFinish();
  StartRoutine(waitInit(), Ends::Destroyed);
}

platform::Routine QirSwitchableUI::waitInit() {
  do {
    co_await platform::FrameEnd();
  } while (_UIManager && !_UIManager->isInit());
  if (_UIManager) initFinish();
}

void QirSwitchableUI::initFinish() {
  const Ref<QirSwitchableUI> self = this;
  _UIManager->addPageINPool(*this);
  _isStarted = true;
  if (self && onEventInit) onEventInit();
  if (self && _UIManager && _UIManager->onQirSwitchableUIInited) _UIManager->onQirSwitchableUIInited(self);
  if (self && AutoOpenOnEnable) Open();
}

void QirSwitchableUI::OnEnable() {
  if (_isStarted && !_isOpend && AutoOpenOnEnable) Open();
}

void QirSwitchableUI::Open(CallBack openedDoFunc) {
  const Ref<QirSwitchableUI> self = this;
  if (!_isStarted || _isOpend) return;
  SetAlpha(orginCGAlpha());
  if (openedDoFunc) openedDoFunc();
  if (self && onOpen) onOpen(object);
  if (self && _UIManager && _UIManager->onQirSwitchableUIOpen) _UIManager->onQirSwitchableUIOpen(self);
  _isOpend = true;
}

void QirSwitchableUI::Close(CallBack closedDoFunc) {
  const Ref<QirSwitchableUI> self = this;
  if (!_isStarted || !_isOpend) return;
  SetAlpha(0);
  if (CloseCallBack) CloseCallBack();
  if (self && _UIManager) _UIManager->CloseUI(*this);
  if (closedDoFunc) closedDoFunc();
  if (self && onClose) onClose(object);
  if (self && _UIManager && _UIManager->onQirSwitchableUIClose) _UIManager->onQirSwitchableUIClose(self);
  _isOpend = false;
}

DESCRIBE(UprefabUnitBase, App::OvoSwitch) {
  FIELDS(id);
  PROPERTY(hasOriginCanvasGroup, hasOriginCanvasGroup);
  PROPERTY(orginCGAlpha, orginCGAlpha);
  PROPERTY(canvasGroup, canvasGroup);
  METHODS(Destroy);
}
DESCRIBE(QirSwitchableUI, UprefabUnitBase) {
  FIELDS(isStatic, AutoOpenOnEnable, StateIndex, Path);
  LOCALS(StartArgs, onEventInit, CloseCallBack, onOpen, onClose);
  PROPERTY(isStarted, isStarted);
  PROPERTY(isOpend, isOpend);
  METHODS(Open, Close, findUIManager);
  METHOD("Open", [](QirSwitchableUI& self) { self.Open(); });
  METHOD("Close", [](QirSwitchableUI& self) { self.Close(); });
}

}  // namespace TolvekAmbrel::GUI::QirUI::Core
