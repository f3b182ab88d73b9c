// MD5 digests, as 32 lower-case hexadecimal digits. They tell whether data is intact, never whether it is
// genuine.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "base/array.h"

struct evp_md_ctx_st;

namespace TolvekCore::Misc {

// A digest fed piece by piece, on any one thread.
class Md5Sum {
 public:
  Md5Sum();
  Md5Sum& Add(std::string_view bytes);
  Md5Sum& AddFile(const std::string& path);  // of any size; throws when it can't be read
  std::string Finish();  // and begins anew

 private:
  std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> state_;
};

bool IsMd5(std::string_view text);  // 32 hexadecimal digits, in either case

struct MD5Utils {
  static std::string GetMD5(std::string_view str);
  static std::string GetMD5(std::span<const std::uint8_t> bytes);
  // Absent for a hidden file, whose name begins with "."; throws when it can't be read.
  static platform::Text GetMD5(const std::filesystem::directory_entry& info);
};

}  // namespace TolvekCore::Misc
