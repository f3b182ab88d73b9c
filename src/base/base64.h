// Bytes as Base64 text and back: the standard alphabet, with padding.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);  // nullopt when malformed

}  // namespace platform
