#include "platform/canvas/selectable.h"

#include "base/methods.h"
#include "platform/canvas/event_system.h"
#include "platform/motion/animation.h"

namespace platform {

void Selectable::SetInteractable(bool on) {
  if (std::exchange(interactable, on) != on) ShowState(false);
}

void Selectable::OnEnable() { ShowState(true); }
void Selectable::OnDisable() {
  hovered_ = pressed_ = selected_ = false;
  ShowState(true);
}

void Selectable::Select() {
  if (const Ref<EventSystem> system = EventSystem::Current()) system->SetSelected(object);
}

// ---- events ----

bool Selectable::MayAct(const PointerEventData& data) const {
  return data.button == PointerButton::Left && IsRunning() && IsInteractable();
}

void Selectable::OnPointerEnter(PointerEventData&) {
  hovered_ = true;
  ShowState(false);
}
void Selectable::OnPointerExit(PointerEventData&) {
  hovered_ = false;
  ShowState(false);
}
void Selectable::OnPointerDown(PointerEventData& data) {
  if (data.button != PointerButton::Left) return;
  if (IsInteractable()) Select();
  pressed_ = true;
  ShowState(false);
}
void Selectable::OnPointerUp(PointerEventData& data) {
  if (data.button != PointerButton::Left) return;
  pressed_ = false;
  ShowState(false);
}
void Selectable::OnSelect(BaseEventData&) {
  selected_ = true;
  ShowState(false);
}
void Selectable::OnDeselect(BaseEventData&) {
  selected_ = false;
  ShowState(false);
}

// ---- how it looks ----

SelectionState Selectable::State() const {
  if (!IsInteractable()) return SelectionState::Disabled;
  if (pressed_) return SelectionState::Pressed;
  if (selected_) return SelectionState::Selected;
  return hovered_ ? SelectionState::Highlighted : SelectionState::Normal;
}

void Selectable::ShowState(bool atOnce) {
  const SelectionState state = State();
  const Ref<Graphic> target = Target();
  if (transition == Transition::ColorTint && target) {
    const Color tints[] = {colors.normal, colors.highlighted, colors.pressed, colors.selected,
                           colors.disabled};
    target->CrossFadeColor(tints[int(state)], atOnce ? 0 : colors.fadeDuration);
  } else if (transition == Transition::SpriteSwap) {
    const Shared<Sprite> shown[] = {nullptr, sprites.highlighted, sprites.pressed, sprites.selected,
                                    sprites.disabled};
    if (const Ref<Image> image = target.As<Image>()) image->SetOverrideSprite(shown[int(state)]);
  } else if (transition == Transition::Animation) {
    const std::string* names[] = {&triggers.normal, &triggers.highlighted, &triggers.pressed,
                                  &triggers.selected, &triggers.disabled};
    if (const Ref<Animator> animator = object->Get<Animator>()) animator->SetTrigger(*names[int(state)]);
  }
}

DESCRIBE_ENUM(SelectionState, Normal, Highlighted, Pressed, Selected, Disabled)
DESCRIBE_ENUM(Transition, None, ColorTint, SpriteSwap, Animation)
DESCRIBE(StateColors) { FIELDS(normal, highlighted, pressed, selected, disabled, fadeDuration); }
DESCRIBE(StateSprites) { FIELDS(highlighted, pressed, selected, disabled); }
DESCRIBE(StateTriggers) { FIELDS(normal, highlighted, pressed, selected, disabled); }
DESCRIBE(Selectable, Component) {
  FIELDS(interactable, transition, targetGraphic, colors, sprites, triggers);
  INTERFACES(HoverHandler, PressHandler, SelectionHandler);
  METHODS(SetInteractable, IsInteractable, State, Select);
}

}  // namespace platform
