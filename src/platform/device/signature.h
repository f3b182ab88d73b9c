// Ed25519 signatures: whether bytes are genuine. A signed text is the text, then its 64 bytes of signature.
// Keys are written as 64 hexadecimal digits. For any thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

// What was signed, without the signature. None when the signature is missing or false, or the key is no key.
std::optional<std::string_view> VerifySigned(std::string_view signedBytes, std::string_view publicKey);

// For those who make the game; both throw std::invalid_argument when the key is no key.
std::string Sign(std::string_view bytes, std::string_view privateKey);
std::string PublicKeyOf(std::string_view privateKey);

}  // namespace platform
