// A player at the SDK's panels, whose parts are found by their names or paths among the active objects.
#pragma once

#include <stdexcept>
#include <string>

#include "platform/canvas/buttons.h"
#include "platform/canvas/input_field.h"

namespace SdkPanels {

// Finds parts of the shown panels by name or path, then reads or works them. Find gives null for
// what is missing or inactive; Part, which Press and Enter use, throws instead, while Shown
// returns an empty text.
inline platform::Ref<platform::SceneObject> Find(std::string_view path) {
  const std::size_t slash = path.find('/');
  const auto first = platform::SceneObject::Find(path.substr(0, slash));
  // "A/B/C" looks up "A" in the scene, then "B/C" below it.
  const auto found = first && slash != path.npos ? first->Child(path.substr(slash + 1)) : first;
  return found && found->IsActive() ? found : nullptr;
}

template <class T>
T& Part(std::string_view path) {
  if (!Find(path)) throw std::runtime_error("not shown: " + std::string(path));
  return *Find(path)->Get<T>();
}

inline void Press(std::string_view button) {
  // A copy, so the handler stays alive even if the click destroys its button.
  const auto click = Part<platform::Button>(button).onClick;
  if (Part<platform::Button>(button).interactable) click();
}
inline void Enter(std::string_view input, std::string_view text) {
  Part<platform::InputField>(input).SetText(text);
}
inline std::string Shown(std::string_view label) {
  return Find(label) ? Part<platform::Label>(label).text : "";
}

}  // namespace SdkPanels
