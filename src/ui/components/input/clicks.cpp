#include "ui/components/input/clicks.h"

#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "platform/script/scripts.h"

using namespace platform;

void SimpleToggle::SetIsOn(bool on) {
  if (std::exchange(mIsOn, on) != on && OnToggleChanged) OnToggleChanged(*this);
  if (OnObj) OnObj->SetActive(mIsOn);  // the callback may have turned it back
  if (OffObj) OffObj->SetActive(!mIsOn);
}

void QirDropDown::OnCreate() {
  Dropdown::OnCreate();
  arrow = object->Child("Arrow");
}

void QirDropDown::Show() {
  Dropdown::Show();
  if (arrow && IsOpen()) arrow->SetLocalScale({1, -1, 1});
}

void QirDropDown::Hide() {
  Dropdown::Hide();
  if (arrow) arrow->SetLocalScale({1, 1, 1});
}

void ClickAnimator::OnCreate() {
  listener = object->Get<EventTriggerListener>();
  if (listener) listener->onClick += {this, &ClickAnimator::OnClick};
}

void ClickAnimator::OnClick(SceneObject&, PointerEventData&) {
  if (animator) animator->Play(aniName, 0);
}

void UIPopBackgroundCloseAction::OnStart() {
  const Ref<Canvas> canvas = object->GetInParents<Canvas>();
  if (!canvas) return;
  bindTarget = canvas->object;
  if (!CloseWindowFunc && ScriptsAreOpen())
    CloseWindowFunc = FindScript<void(const std::string&)>("PopWindowHelper.CloseWindow");
  EventTriggerListener::Get(object)->onClick = {this, &UIPopBackgroundCloseAction::OnClick};
}

void UIPopBackgroundCloseAction::OnClick(SceneObject&, PointerEventData&) {
  if (!stopCloseAction && CloseWindowFunc && bindTarget) CloseWindowFunc(bindTarget->name);
}

DESCRIBE(SimpleToggle, Component) {
  FIELDS(mIsOn, OnObj, OffObj);
  LOCALS(OnToggleChanged);
  INTERFACES(ClickHandler, SelectionHandler);
  PROPERTY(IsOn, IsOn, SetIsOn);
  METHODS(AddOnToggleChanged);
}
DESCRIBE(QirDropDown, Dropdown) {}
DESCRIBE(ClickAnimator, Component) { FIELDS(animator, aniName); }
DESCRIBE(UIPopBackgroundCloseAction, Component) {
  FIELDS(bindTarget, stopCloseAction);
  STATICS(CloseWindowFunc);
  METHODS(SetBindTarget, SetStopCloseAction, Release);
}
