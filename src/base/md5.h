// MD5 digests, as 32 lower-case hexadecimal digits. They tell whether data is intact, never whether it is
// genuine.
#pragma once

#include <memory>
#include <stop_token>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace platform {

// A digest fed piece by piece, on any one thread.
class Md5Sum {
 public:
  Md5Sum();
  Md5Sum& Add(std::string_view bytes);
  // Throws when the file can't be read, or `stop` is requested before its end.
  Md5Sum& AddFile(const std::string& path, const std::stop_token& stop = {});
  std::string Finish();  // returns the digest and begins anew

 private:
  std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> state_;
};

bool IsMd5(std::string_view text);  // 32 hexadecimal digits, in either case
bool HasMd5(const std::string& path, std::string_view md5,
            const std::stop_token& stop = {});  // throws as AddFile does

}  // namespace platform
