// What a call throws, as text; none when all goes well.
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
