#include "platform/canvas/sliders.h"

#include <cmath>

#include "base/methods.h"

namespace platform {

// ---- handles ----

void HandleControl::Span(Ref<SceneObject> rect, float from, float to) const {
  if (!rect || !rect->GetRect()) return;
  Rect placed = *rect->GetRect();
  At(placed.anchorMin, Axis()) = IsReversed() ? 1 - to : from;
  At(placed.anchorMax, Axis()) = IsReversed() ? 1 - from : to;
  rect->SetRect(placed);
}

void HandleControl::OnPointerDown(PointerEventData& data) {
  Selectable::OnPointerDown(data);
  if (!MayAct(data) || !handle) return;
  const auto point = ScreenToLocal(*handle, data.position, data.PressCamera());
  const Area area = LocalArea(*handle);
  const bool held = point && area.Contains(*point);
  grip_ = held ? At(*point - area.Center(), Axis()) : 0;
  if (!held) Follow(data);
}

void HandleControl::OnDrag(PointerEventData& data) {
  if (MayAct(data)) Follow(data);
}

void HandleControl::Follow(const PointerEventData& data) {
  const Ref<SceneObject> track = handle ? handle->Parent() : nullptr;
  if (!track) return;
  const auto point = ScreenToLocal(*track, data.position, data.PressCamera());
  const Area area = LocalArea(*track);
  const float whole = At(area.Size(), Axis()), way = whole * (1 - HandleLength());
  if (!point || way <= 0) return;
  const float at = At(*point - area.Min(), Axis()) - grip_ - whole * HandleLength() / 2;
  const float part = std::clamp(at / way, 0.f, 1.f);
  MoveTo(IsReversed() ? 1 - part : part);
}

void HandleControl::OnMove(AxisEventData& data) {
  const float way = At(data.move, Axis());
  if (IsRunning() && IsInteractable() && way != 0) Step(IsReversed() ? -way : way);
}

// ---- sliders ----

float Slider::NormalizedValue() const {
  return maxValue == minValue ? 0 : std::clamp((value - minValue) / (maxValue - minValue), 0.f, 1.f);
}

void Slider::SetValue(float number, bool tell) {
  number = std::clamp(number, std::min(minValue, maxValue), std::max(minValue, maxValue));
  if (wholeNumbers) number = std::round(number);
  const bool changed = std::exchange(value, number) != number;
  ShowValue();
  if (changed && tell && onValueChanged) onValueChanged(number);
}

void Slider::Step(float ways) { SetValue(value + ways * (wholeNumbers ? 1 : (maxValue - minValue) * .1f)); }

void Slider::ShowValue() const {
  const float part = NormalizedValue();
  Span(fill, 0, part);
  Span(handle, part, part);
}

void Slider::OnEnable() {
  Selectable::OnEnable();
  ShowValue();
}
void Slider::OnAnimated() {
  Selectable::OnAnimated();
  SetValue(value);
}

// ---- scroll bars ----

void Scrollbar::SetValue(float number, bool tell) {
  number = std::clamp(number, 0.f, 1.f);
  if (numberOfSteps > 1) number = std::round(number * float(numberOfSteps - 1)) / float(numberOfSteps - 1);
  const bool changed = std::exchange(value, number) != number;
  ShowValue();
  if (changed && tell && onValueChanged) onValueChanged(number);
}

void Scrollbar::SetSize(float part) {
  size = std::clamp(part, 0.f, 1.f);
  ShowValue();
}

void Scrollbar::ShowValue() const {
  const float start = std::clamp(value, 0.f, 1.f) * (1 - size);
  Span(handle, start, start + size);
}

void Scrollbar::OnEnable() {
  Selectable::OnEnable();
  ShowValue();
}
void Scrollbar::OnAnimated() {
  Selectable::OnAnimated();
  SetValue(value);
}

DESCRIBE_ENUM(SlideDirection, LeftToRight, RightToLeft, BottomToTop, TopToBottom)
DESCRIBE(HandleControl, Selectable) {
  FIELDS(handle, direction);
  INTERFACES(DragHandler);
}
DESCRIBE(Slider, HandleControl) {
  FIELDS(fill, minValue, maxValue, value, wholeNumbers);
  LOCALS(onValueChanged);
  METHODS(NormalizedValue);
  METHOD("SetValue", [](Slider& self, float value) { self.SetValue(value); });
  METHOD("AddValueChanged",
         [](Slider& self, Delegate<void(float)> called) { self.onValueChanged += called; });
}
DESCRIBE(Scrollbar, HandleControl) {
  FIELDS(value, size, numberOfSteps);
  LOCALS(onValueChanged);
  METHODS(SetSize);
  METHOD("SetValue", [](Scrollbar& self, float value) { self.SetValue(value); });
  METHOD("AddValueChanged",
         [](Scrollbar& self, Delegate<void(float)> called) { self.onValueChanged += called; });
}

}  // namespace platform
