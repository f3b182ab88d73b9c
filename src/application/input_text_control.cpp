#include "application/input_text_control.h"

#include <algorithm>

#include "application/pattern.h"
#include "base/methods.h"
#include "platform/canvas/input_field.h"

// Patterns are compiled for each keystroke: a few microseconds, and scripts may change the list at any time.
char16_t InputTextControl::FilterPlatformEmoji(const std::string&, int, char16_t addedChar) {
  const auto refuses = [&](const std::string& pattern) {
    return Pattern(pattern).Find({&addedChar, 1}).has_value();
  };
  return std::ranges::any_of(platformEmoji, refuses) ? 0 : addedChar;
}

void InputTextControl::OnCreate() {
  _inputField = object->Get<platform::InputField>();
  _inputField->onEndEdit += {this, &InputTextControl::OnValueChanged};
  if (!isOpenPlatformEmoji) _inputField->onValidateInput += {this, &InputTextControl::FilterPlatformEmoji};
}

DESCRIBE(InputTextControl, platform::Component) {
  FIELDS(isCheckStatic);
  STATICS(platformEmoji, isOpenPlatformEmoji);
  METHODS(OnValueChanged);
}
