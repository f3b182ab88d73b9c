/*
 * Feeds a text, bytes or a file through a fresh Md5Sum and returns its result; only the text form
 * is described for scripts.
 */
#include "core/md5_utils.h"

#include "base/methods.h"

namespace TolvekCore::Misc {

std::string MD5Utils::GetMD5(std::string_view str) { return Md5Sum().Add(str).Finish(); }

std::string MD5Utils::GetMD5(std::span<const std::uint8_t> bytes) {
  return GetMD5(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

platform::Text MD5Utils::GetMD5(const std::filesystem::directory_entry& info) {
  const std::filesystem::path& path = info.path();
  // Only the last part of the path counts: a/.b is skipped, .a/b is hashed.
  if (path.filename().native().starts_with('.')) return {};
  return Md5Sum().AddFile(path).Finish();
}

DESCRIBE(MD5Utils) {
  METHOD("GetMD5", [](std::string_view str) { return MD5Utils::GetMD5(str); });
}

}  // namespace TolvekCore::Misc
