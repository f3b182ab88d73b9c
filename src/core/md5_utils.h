// MD5 digests, as 32 lower-case hexadecimal digits. They tell whether data is intact, never whether it is
// genuine.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

#include "base/array.h"

namespace TolvekCore::Misc {

struct MD5Utils {
  static std::string GetMD5(std::string_view str);
  static std::string GetMD5(std::span<const std::uint8_t> bytes);
  // Absent for a hidden file, whose name begins with "."; throws when it can't be read.
  static platform::Text GetMD5(const std::filesystem::directory_entry& info);
};

}  // namespace TolvekCore::Misc
