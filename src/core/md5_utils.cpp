#include "core/md5_utils.h"

#include <fmt/format.h>
#include <openssl/evp.h>

#include "base/files.h"
#include "base/methods.h"

namespace TolvekCore::Misc {

std::string MD5Utils::GetMD5(std::string_view str) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (!EVP_Digest(str.data(), str.size(), digest, &size, EVP_md5(), nullptr)) {
    throw std::runtime_error("MD5 is not available");
  }
  std::string text;
  for (const unsigned char byte : std::span(digest, size)) text += fmt::format("{:02x}", byte);
  return text;
}

std::string MD5Utils::GetMD5(std::span<const std::uint8_t> bytes) {
  return GetMD5(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

platform::Text MD5Utils::GetMD5(const std::filesystem::directory_entry& info) {
  const std::filesystem::path& path = info.path();
  if (path.filename().native().starts_with('.')) return {};
  const std::optional<std::string> bytes = platform::ReadFile(path);
  if (!bytes) throw std::runtime_error("no such file: " + path.string());
  return GetMD5(*bytes);
}

DESCRIBE(MD5Utils) {
  METHOD("GetMD5", [](std::string_view str) { return MD5Utils::GetMD5(str); });
}

}  // namespace TolvekCore::Misc
