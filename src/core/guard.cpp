#include "core/guard.h"

#include "base/any.h"
#include "base/methods.h"

namespace Guard {
namespace {

// Scripts see only an error's message, so the argument's name is added to it.
template <class T, void (*check)(const T&, std::string_view)>
void ForScripts(const T& argumentValue, std::string_view argumentName) {
  try {
    check(argumentValue, argumentName);
  } catch (const ArgumentNullException& error) {
    throw std::invalid_argument(std::string(error.what()) + " Parameter name: " + error.ParamName);
  }
}

void TextNotEmpty(const platform::Text& text, std::string_view name) { NotEmptyOrNull(text, name); }

using Texts = std::vector<platform::Text>;
using Values = std::vector<platform::Any>;

}  // namespace

DESCRIBE_NAMESPACE(Guard) {
  FUNCTIONS(AssertException);
  METHOD("NotNull", &ForScripts<platform::Any, NotNull>);
  METHOD("NotEmptyOrNull", &ForScripts<platform::Text, TextNotEmpty>);
  METHOD("ElementNotEmptyOrNull", &ForScripts<Texts, ElementNotEmptyOrNull>);
  METHOD("CountGreaterZero", &ForScripts<Values, CountGreaterZero>);
}

}  // namespace Guard
