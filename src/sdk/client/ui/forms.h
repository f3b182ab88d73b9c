// Helpers for the parts of panels, used by the SDK and the older account SDK.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "platform/canvas/input_field.h"
#include "platform/scene/scene.h"

namespace VandSpace {

using Click = platform::Delegate<void()>;
using Inputs = std::vector<platform::Ref<platform::InputField>>;

// Both throw, and name the path, when the template lacks it.
platform::SceneObject& ChildOf(const platform::SceneObject& panel, std::string_view path);
template <class T>
platform::Ref<T> PartOf(const platform::SceneObject& panel, std::string_view path) {
  const platform::Ref<T> part = ChildOf(panel, path).Get<T>();
  if (!part) throw std::runtime_error(panel.name + ": " + std::string(path) + " is of another kind");
  return part;
}

// For texts of any length, as servers send them. The panel grows with the text up to the screen's height, and
// the parts above and below move apart; beyond that, a label with `bestFit` shrinks its text.
void SetLongText(platform::Label& label, std::string_view text);

void AddClick(const platform::SceneObject& panel, std::string_view button, const Click& click);
platform::Ref<platform::Label> CaptionOf(const platform::SceneObject& control);  // on its first child
void ShowInFront(platform::SceneObject& panel);
void TurnSpinner(platform::SceneObject& spinner);  // call it each frame
void SwitchFocusOnTab(const Inputs& inputs);  // call it each frame

// Runs a panel with the label "Tips" and the buttons "Cancel" and "Confirm"; a click on either destroys it.
// Each Ask binds the buttons again: after two, a click calls its latest callback twice.
class TwoWayQuestion {
 public:
  void Ask(platform::SceneObject& panel, std::string_view text, Click onLeft, Click onRight);
  Click Left() const { return Answer(&State::left); }
  Click Right() const { return Answer(&State::right); }

 private:
  struct State {
    platform::Ref<platform::SceneObject> panel;
    Click left, right;
  };
  Click Answer(Click State::* side) const;
  const std::shared_ptr<State> state_ = std::make_shared<State>();  // outlives a panel that a click destroys
};

namespace VandUtils {

void SetTextWithLocal(platform::Label& text, std::string_view content);  // a text's key, or plain text
template <class T = platform::InputField>
std::vector<platform::Ref<T>> FindAllInputField(const platform::Component& component) {
  return component.object->GetInChildren<T>();
}
platform::Ref<platform::InputField> GetFocusInput(const Inputs& inputs);
void SwitchFocus(const Inputs& inputs);  // to the next; from the last, or from none, to the first
void ClearInputFeilds(const Inputs& inputs);

}  // namespace VandUtils
}  // namespace VandSpace
