// MD5 of texts, bytes and files, as scripts ask for it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

#include "base/array.h"
#include "base/md5.h"

namespace TolvekCore::Misc {

using platform::IsMd5;
using platform::Md5Sum;

struct MD5Utils {
  static std::string GetMD5(std::string_view str);
  static std::string GetMD5(std::span<const std::uint8_t> bytes);
  // Absent for a hidden file, whose name begins with "."; throws when it can't be read.
  static platform::Text GetMD5(const std::filesystem::directory_entry& info);
};

}  // namespace TolvekCore::Misc
