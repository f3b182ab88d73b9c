#include "sdk/client/ui/forms.h"

#include <algorithm>

#include "base/log.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/input_field.h"
#include "platform/input/input.h"
#include "platform/scene/time.h"
#include "sdk/client/ui/localization.h"

using namespace platform;

namespace VandSpace {

SceneObject& ChildOf(const SceneObject& panel, std::string_view path) {
  const Ref<SceneObject> child = panel.Child(path);
  if (!child) throw std::runtime_error(panel.name + " has no " + std::string(path));
  return *child;
}

void SetLongText(Label& label, std::string_view text) {
  constexpr float kMargins = 48;  // above and below the panel together
  label.SetText(text);
  const SceneObject& words = *label.object;
  const Ref<SceneObject> panel = words.Parent();
  const Ref<Canvas> canvas = words.GetInParents<Canvas>();
  if (!canvas) return;

  const Rect at = *words.GetRect();
  const auto isRoundText = [&at](const Rect& box) {
    return box.OffsetMin().y <= at.OffsetMin().y && box.OffsetMax().y >= at.OffsetMax().y;
  };
  const bool isFrame = panel->Size().y > 0;  // a panel without a height only groups its parts
  float frame = isFrame ? panel->Size().y : canvas->PixelSize().y;
  for (int i = 0; i < panel->ChildCount(); ++i) {
    const SceneObject& part = *panel->Child(i);
    if (&part != &words && isRoundText(*part.GetRect())) frame = std::min(frame, part.Size().y);
  }

  const float screen = canvas->PixelSize().y / canvas->ScaleFactor();
  const float growth = std::min(label.PreferredHeight() - words.Size().y, screen - kMargins - frame);
  if (!(growth > 0)) return;
  const auto change = [growth](SceneObject& part, float taller, float higher) {
    Rect rect = *part.GetRect();
    rect.sizeDelta.y += growth * taller;
    rect.position.y += growth * higher;
    part.SetRect(rect);
  };
  if (isFrame) change(*panel, 1, 0);
  for (int i = 0; i < panel->ChildCount(); ++i) {
    SceneObject& part = *panel->Child(i);
    const Rect& box = *part.GetRect();
    isRoundText(box) ? change(part, 1, 0) : change(part, 0, box.position.y > at.position.y ? .5f : -.5f);
  }
}

void AddClick(const SceneObject& panel, std::string_view button, const Click& click) {
  PartOf<Button>(panel, button)->onClick += click;
}

Ref<Label> CaptionOf(const SceneObject& control) { return control.Child(0)->Get<Label>(); }

void ShowInFront(SceneObject& panel) {
  if (const Ref<SceneObject> canvas = panel.Parent()) panel.SetSiblingIndex(canvas->ChildCount() - 1);
  panel.SetActive(true);
}

void TurnSpinner(SceneObject& spinner) {
  constexpr float kDegreesPerSecond = -200;
  spinner.SetLocalRotation(
      FromEuler(ToEuler(spinner.LocalRotation()) + Vec3{0, 0, kDegreesPerSecond * Time::Delta()}));
}

void SwitchFocusOnTab(const Inputs& inputs) {
  if (Input::Pressed(Key::Tab)) VandUtils::SwitchFocus(inputs);
}

void TwoWayQuestion::Ask(SceneObject& panel, std::string_view text, Click onLeft, Click onRight) {
  SetLongText(*PartOf<Label>(panel, "Tips"), text);
  *state_ = {&panel, std::move(onLeft), std::move(onRight)};
  AddClick(panel, "Cancel", Left());
  AddClick(panel, "Confirm", Right());
}

Click TwoWayQuestion::Answer(Click State::* side) const {
  return [state = state_, side] {
    if (const Click callback = *state.*side) Guarded(callback);
    DestroyNow(state->panel);
  };
}

void VandUtils::SetTextWithLocal(Label& text, std::string_view content) {
  text.SetText(VandLocalizationManager::GetLocalText(content));
}

Ref<InputField> VandUtils::GetFocusInput(const Inputs& inputs) {
  const auto found =
      std::ranges::find_if(inputs, [](const auto& input) { return input && input->IsFocused(); });
  return found == inputs.end() ? Ref<InputField>() : *found;
}

void VandUtils::SwitchFocus(const Inputs& inputs) {
  if (inputs.empty()) return;
  const Ref<InputField> focused = GetFocusInput(inputs);
  const std::size_t next = focused ? std::size_t(std::ranges::find(inputs, focused) - inputs.begin()) + 1 : 0;
  if (focused) focused->DeactivateInputField();
  inputs[next % inputs.size()]->ActivateInputField();
}

void VandUtils::ClearInputFeilds(const Inputs& inputs) {
  for (const Ref<InputField>& input : inputs) input->SetText("");
}

}  // namespace VandSpace
