// Beside an input field: refuses typed characters that the game's fonts and servers cannot take.
#pragma once

#include <string>
#include <vector>

#include "platform/scene/scene.h"

namespace platform {
class InputField;
}

class InputTextControl : public platform::Component {
 public:
  // Regular expressions for what is refused. They see one UTF-16 unit at a time, so \p{Cs} refuses everything
  // beyond the basic plane.
  static inline std::vector<std::string> platformEmoji = {R"(\p{Cs})", R"(\p{Co})", R"(\p{Cn})",
                                                          R"([\u2702-\u27B0])"};
  static inline bool isOpenPlatformEmoji = false;  // true: fields made from now on refuse nothing
  static inline bool _canCheck = true;

  bool isCheckStatic = false;

  // Returns the character, or 0 to refuse it. Throws for a malformed expression.
  char16_t FilterPlatformEmoji(const std::string& text, int charIndex, char16_t addedChar);
  void OnValueChanged(const std::string& /*text*/) {}

  void OnCreate() override;

 private:
  platform::Ref<platform::InputField> _inputField;
};
