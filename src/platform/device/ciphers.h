// SHA-1 and DES, for peers and stored data that speak them. Neither protects anything today: to tell whether
// bytes are genuine, see signature.h. For any thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

std::string Sha1Of(std::string_view bytes);  // 40 lower-case hexadecimal digits

// In CBC mode, padded as PKCS#7 says. Key and vector have 8 bytes; else both throw std::invalid_argument.
std::string EncryptDes(std::string_view plain, std::string_view key, std::string_view vector);
// None when the length or the padding is wrong, as it mostly is under another key.
std::optional<std::string> DecryptDes(std::string_view cipher, std::string_view key, std::string_view vector);

}  // namespace platform
