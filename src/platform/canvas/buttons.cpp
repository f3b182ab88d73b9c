#include "platform/canvas/buttons.h"

#include "base/methods.h"
#include "base/scoped_value.h"

namespace platform {

void Button::OnPointerClick(PointerEventData& data) {
  if (MayAct(data) && onClick) onClick();
}
void Button::OnSubmit(BaseEventData&) {
  if (IsRunning() && IsInteractable() && onClick) onClick();
}

// ---- toggles ----

void Toggle::OnEnable() {
  Selectable::OnEnable();
  Join(group);
  if (isOn) SetIsOn(true, false);
  shown_ = isOn;
  ShowValue(true);
}
void Toggle::OnDisable() {
  Join({});
  Selectable::OnDisable();
}
void Toggle::OnAnimated() {
  Selectable::OnAnimated();
  if (IsRunning()) Join(group);
  SetIsOn(std::exchange(isOn, shown_));
}

void Toggle::Join(Ref<ToggleGroup> next) {
  if (joined_ == next) return;
  if (joined_) std::erase(joined_->toggles_, this);
  joined_ = next;
  if (joined_) joined_->toggles_.push_back(this);
}

void Toggle::SetGroup(Ref<ToggleGroup> value) {
  group = value;
  if (IsRunning()) Join(group);
  if (isOn) SetIsOn(true);
}

void Toggle::SetIsOn(bool on, bool tell) {
  const std::vector<Toggle*> others = joined_ ? joined_->toggles_ : std::vector<Toggle*>{};
  const auto isOther = [&](const Toggle* other) { return other != this && other->isOn; };
  const bool mustStay = isOn && !others.empty() && !joined_->allowSwitchOff;
  if (mustStay && std::ranges::none_of(others, isOther)) on = true;
  const bool changed = std::exchange(isOn, on) != on;
  shown_ = on;
  if (on) {
    for (Toggle* other : others)
      if (isOther(other)) other->SetIsOn(false, tell);
  }
  if (on && group && !joined_) {  // in a hidden window, whose toggles the group doesn't list
    for (const Ref<Toggle>& other : group->object->GetInChildren<Toggle>(true))
      if (other->group == group && isOther(other.Get())) other->SetIsOn(false, tell);
  }
  ShowValue(false);
  if (changed && tell && onValueChanged) onValueChanged(on);
}

void Toggle::ShowValue(bool atOnce) {
  if (graphic) graphic->CrossFadeAlpha(isOn ? 1 : 0, atOnce ? 0 : fadeDuration);
}

void Toggle::OnPointerClick(PointerEventData& data) {
  if (MayAct(data)) SetIsOn(!isOn);
}
void Toggle::OnSubmit(BaseEventData&) {
  if (IsRunning() && IsInteractable()) SetIsOn(!isOn);
}

std::vector<Ref<Toggle>> ToggleGroup::ActiveToggles() const {
  std::vector<Ref<Toggle>> active;
  for (Toggle* toggle : toggles_)
    if (toggle->isOn) active.push_back(toggle);
  return active;
}

void ToggleGroup::SetAllTogglesOff(bool tell) {
  const ScopedValue allowed(allowSwitchOff, true);
  for (const Ref<Toggle>& toggle : ActiveToggles()) toggle->SetIsOn(false, tell);
}

DESCRIBE(Button, Selectable) {
  LOCALS(onClick);
  INTERFACES(ClickHandler);
  METHOD("AddClick", [](Button& self, Delegate<void()> called) { self.onClick += called; });
}
DESCRIBE(Toggle, Selectable) {
  FIELDS(isOn, graphic, fadeDuration, group);
  LOCALS(onValueChanged);
  INTERFACES(ClickHandler);
  METHODS(SetGroup);
  METHOD("SetIsOn", [](Toggle& self, bool on) { self.SetIsOn(on); });
  METHOD("AddValueChanged", [](Toggle& self, Delegate<void(bool)> called) { self.onValueChanged += called; });
}
DESCRIBE(ToggleGroup, Component) {
  FIELDS(allowSwitchOff);
  METHODS(ActiveToggles);
  METHOD("SetAllTogglesOff", [](ToggleGroup& self) { self.SetAllTogglesOff(); });
}

}  // namespace platform
