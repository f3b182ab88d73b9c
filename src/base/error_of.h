// Runs `call` and returns the message of the exception that it throws, or nullopt:
//   if (const auto error = ErrorOf([&] { file.Save(); })) LogError(*error);
#pragma once

#include <exception>
#include <optional>
#include <string>

template <class F>
std::optional<std::string> ErrorOf(F&& call) {
  try {
    call();
    return std::nullopt;
  } catch (const std::exception& error) {
    return error.what();
  }
}
