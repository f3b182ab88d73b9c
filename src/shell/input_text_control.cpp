#include "shell/input_text_control.h"

#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include <algorithm>
#include <memory>

#include "base/methods.h"
#include "base/utf.h"
#include "platform/ui/input_field.h"

// Compiled for each keystroke: a few microseconds, and scripts may change the list at any time.
static bool Matches(const std::string& pattern, char16_t unit) {
  const std::u16string units = platform::ToUtf16(pattern);
  int error = 0;
  PCRE2_SIZE at = 0;
  const std::unique_ptr<pcre2_code, decltype(&pcre2_code_free)> code(
      pcre2_compile(reinterpret_cast<PCRE2_SPTR>(units.data()), units.size(), PCRE2_UCP | PCRE2_ALT_BSUX,
                    &error, &at, nullptr),
      pcre2_code_free);
  if (!code) throw std::invalid_argument("not a regular expression: " + pattern);
  const std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> match(
      pcre2_match_data_create(1, nullptr), pcre2_match_data_free);
  const PCRE2_UCHAR subject = unit;
  return pcre2_match(code.get(), &subject, 1, 0, PCRE2_NOTEMPTY, match.get(), nullptr) >= 0;
}

char16_t InputTextControl::FilterPlatformEmoji(const std::string&, int, char16_t addedChar) {
  const auto refuses = [&](const std::string& pattern) { return Matches(pattern, addedChar); };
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
