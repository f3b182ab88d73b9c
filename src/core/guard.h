// Checks of arguments that throw.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "core/text.h"

namespace Guard {

struct ArgumentNullException : std::invalid_argument {
  std::string ParamName;
  explicit ArgumentNullException(std::string_view name, const std::string& message = "Value cannot be null.")
      : invalid_argument(message), ParamName(name) {}
};

inline bool AssertException(bool expr, const std::string& msg) {
  if (!expr) throw std::runtime_error(msg);
  return true;
}

template <class T>
void NotNull(const T& argumentValue, std::string_view argumentName) {
  if (!argumentValue) throw ArgumentNullException(argumentName);
}

inline void NotEmptyOrNull(std::string_view argumentValue, std::string_view argumentName) {
  if (argumentValue.empty()) throw ArgumentNullException(argumentName);
}

template <class List>
void ElementNotEmptyOrNull(const List& argumentValue, std::string_view argumentName) {
  for (std::string_view element : argumentValue)
    if (element.empty())
      throw ArgumentNullException(argumentName, "Argument element can not be Empty or Null.");
}

template <class List>
void CountGreaterZero(const List& argumentValue, std::string_view argumentName) {
  if (std::size(argumentValue) == 0) throw ArgumentNullException(argumentName);
}

template <class TException>
void Requires(bool condition) {
  if (!condition) throw TException();
}

}  // namespace Guard
