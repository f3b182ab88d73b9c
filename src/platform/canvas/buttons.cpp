#include "platform/canvas/buttons.h"

#include "base/log.h"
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

namespace {

std::vector<Toggle*> toggles;  // all there are; a destroyed one has no id

std::vector<Ref<Toggle>> TogglesOn(const ToggleGroup& group) {  // also those in hidden windows
  std::vector<Ref<Toggle>> on;
  for (Toggle* toggle : toggles)
    if (toggle->isOn && toggle->group.Get() == &group && toggle->Id()) on.push_back(toggle);
  return on;
}

}  // namespace

Toggle::Toggle() { toggles.push_back(this); }
Toggle::~Toggle() { std::erase(toggles, this); }

void Toggle::OnEnable() {
  Selectable::OnEnable();
  if (isOn) SetIsOn(true, false);
  shown_ = isOn;
  ShowValue(true);
}
void Toggle::OnAnimated() {
  Selectable::OnAnimated();
  SetIsOn(std::exchange(isOn, shown_));
}

void Toggle::SetGroup(Ref<ToggleGroup> value) {
  group = value;
  if (isOn) SetIsOn(true);
}

void Toggle::SetIsOn(bool on, bool tell) {
  const bool isLast = group && group->ActiveToggles() == std::vector{Ref<Toggle>(this)};
  if (isLast && !group->allowSwitchOff) on = true;
  const bool changed = std::exchange(isOn, on) != on;
  shown_ = on;
  if (on && group) {
    const ScopedValue allowed(group->allowSwitchOff, true);
    // When nobody is told, as on enabling, hidden ones stay on: the last one shown wins.
    for (const Ref<Toggle>& other : tell ? TogglesOn(*group) : group->ActiveToggles())
      if (other && other != this) other->SetIsOn(false, tell);
  }
  ShowValue(false);
  if (!changed || !tell || !onValueChanged) return;
  if (IsRunning()) return onValueChanged(isOn);
  Guarded([&] { onValueChanged(isOn); }, "hidden toggle");  // the data that its listener knows may have gone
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
  std::vector<Ref<Toggle>> active = TogglesOn(*this);
  std::erase_if(active, [](Ref<Toggle> toggle) { return !toggle->IsRunning(); });
  return active;
}

void ToggleGroup::SetAllTogglesOff(bool tell) {
  const ScopedValue allowed(allowSwitchOff, true);
  for (const Ref<Toggle>& toggle : TogglesOn(*this)) toggle->SetIsOn(false, tell);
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
