// Ed25519 signatures: whether bytes are genuine. A signed text is the text, then its 64 bytes of signature.
// Keys are written as 64 hexadecimal digits. For any thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

// Returns the text without its signature. None when the signature is missing or wrong, or the key is invalid.
std::optional<std::string_view> VerifySigned(std::string_view signedBytes, std::string_view publicKey);

// For the publisher's side; both throw std::invalid_argument for an invalid key.
std::string Sign(std::string_view bytes, std::string_view privateKey);
std::string PublicKeyOf(std::string_view privateKey);

}  // namespace platform
