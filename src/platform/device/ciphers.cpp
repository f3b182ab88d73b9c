#include "platform/device/ciphers.h"

#include <fmt/format.h>
#include <openssl/evp.h>

#include <array>
#include <memory>
#include <stdexcept>

namespace platform {
namespace {

constexpr std::size_t kBlock = 8;

const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

std::optional<std::string> RunDes(std::string_view in, std::string_view key, std::string_view vector,
                                  bool encrypt) {
  if (key.size() != kBlock || vector.size() != kBlock)
    throw std::invalid_argument("a DES key and its vector have 8 bytes");
  // Triple DES with one key three times is DES, for which the library would need its legacy module.
  const std::string keys = fmt::format("{0}{0}{0}", key);
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                &EVP_CIPHER_CTX_free);
  std::string out(in.size() + kBlock, 0);
  auto* const to = reinterpret_cast<unsigned char*>(out.data());
  int body = 0, tail = 0;
  if (!EVP_CipherInit_ex(context.get(), EVP_des_ede3_cbc(), nullptr, Bytes(keys), Bytes(vector), encrypt) ||
      !EVP_CipherUpdate(context.get(), to, &body, Bytes(in), int(in.size())) ||
      !EVP_CipherFinal_ex(context.get(), to + body, &tail))
    return std::nullopt;
  out.resize(std::size_t(body + tail));
  return out;
}

}  // namespace

std::string Sha1Of(std::string_view bytes) {
  std::array<unsigned char, 20> digest{};
  if (!EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_sha1(), nullptr))
    throw std::runtime_error("there is no SHA-1");
  return fmt::format("{:02x}", fmt::join(digest, ""));
}

std::string EncryptDes(std::string_view plain, std::string_view key, std::string_view vector) {
  return RunDes(plain, key, vector, true).value();
}

std::optional<std::string> DecryptDes(std::string_view cipher, std::string_view key,
                                      std::string_view vector) {
  return RunDes(cipher, key, vector, false);
}

}  // namespace platform
