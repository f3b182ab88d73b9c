#include "platform/device/signature.h"

#include <fmt/format.h>
#include <fmt/ranges.h>
#include <openssl/evp.h>

#include <array>
#include <charconv>
#include <memory>
#include <stdexcept>

namespace platform {
namespace {

constexpr std::size_t kSignatureSize = 64;
using KeyBytes = std::array<unsigned char, 32>;
using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

// Null when the digits are no key.
Key MakeKey(std::string_view digits, decltype(&EVP_PKEY_new_raw_public_key) make) {
  KeyBytes bytes;
  bool good = digits.size() == 2 * bytes.size();
  for (std::size_t i = 0; good && i < bytes.size(); ++i) {
    const char* pair = digits.data() + 2 * i;
    good = std::from_chars(pair, pair + 2, bytes[i], 16).ptr == pair + 2;
  }
  return {good ? make(EVP_PKEY_ED25519, nullptr, bytes.data(), bytes.size()) : nullptr, &EVP_PKEY_free};
}

Key PrivateKey(std::string_view digits) {
  Key key = MakeKey(digits, &EVP_PKEY_new_raw_private_key);
  if (!key) throw std::invalid_argument("a key has 64 hexadecimal digits");
  return key;
}

const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

}  // namespace

std::optional<std::string_view> VerifySigned(std::string_view signedBytes, std::string_view publicKey) {
  const Key key = MakeKey(publicKey, &EVP_PKEY_new_raw_public_key);
  if (!key || signedBytes.size() < kSignatureSize) return std::nullopt;
  const std::string_view text = signedBytes.substr(0, signedBytes.size() - kSignatureSize);
  const Context context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
  const bool genuine = EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
                       EVP_DigestVerify(context.get(), Bytes(text) + text.size(), kSignatureSize, Bytes(text),
                                        text.size()) == 1;
  return genuine ? std::optional(text) : std::nullopt;
}

std::string Sign(std::string_view bytes, std::string_view privateKey) {
  const Key key = PrivateKey(privateKey);
  const Context context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
  unsigned char signature[kSignatureSize];
  std::size_t size = kSignatureSize;
  if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
      EVP_DigestSign(context.get(), signature, &size, Bytes(bytes), bytes.size()) != 1)
    throw std::runtime_error("cannot sign");
  return std::string(bytes).append(std::begin(signature), std::end(signature));
}

std::string PublicKeyOf(std::string_view privateKey) {
  KeyBytes bytes{};
  std::size_t size = bytes.size();
  EVP_PKEY_get_raw_public_key(PrivateKey(privateKey).get(), bytes.data(), &size);
  return fmt::format("{:02x}", fmt::join(bytes, ""));
}

}  // namespace platform
