/*
 * Feeds bytes or files into one OpenSSL digest context and writes the result as hexadecimal text.
 * The constructor starts the context and Finish starts it again, so one Md5Sum can make several
 * digests in turn.
 */
#include "base/md5.h"

#include <fmt/format.h>
#include <openssl/evp.h>

#include <fstream>
#include <stdexcept>

#include "base/any_case.h"

namespace platform {

Md5Sum::Md5Sum() : state_(EVP_MD_CTX_new(), &EVP_MD_CTX_free) {
  if (!state_ || !EVP_DigestInit_ex(state_.get(), EVP_md5(), nullptr))
    throw std::runtime_error("MD5 is not available");
}

Md5Sum& Md5Sum::Add(std::string_view bytes) {
  EVP_DigestUpdate(state_.get(), bytes.data(), bytes.size());
  return *this;
}

// When this throws, the pieces read so far stay in the digest until Finish.
Md5Sum& Md5Sum::AddFile(const std::string& path, const std::stop_token& stop) {
  std::ifstream file(path, std::ios::binary);
  char piece[64 << 10];
  // The last, short read fails but still has a gcount above 0, so its bytes are added; the next
  // one yields 0 and ends the loop.
  while (!stop.stop_requested() && file.read(piece, sizeof piece).gcount() > 0)
    Add({piece, std::size_t(file.gcount())});
  if (stop.stop_requested()) throw std::runtime_error("stopped while reading " + path);
  // An empty file has reached eof and passes; one that never opened has not, and throws.
  if (!file.eof() || file.bad()) throw std::runtime_error("cannot read " + path);
  return *this;
}

std::string Md5Sum::Finish() {
  unsigned char digest[16];
  EVP_DigestFinal_ex(state_.get(), digest, nullptr);
  // A null type keeps the MD5 chosen in the constructor.
  EVP_DigestInit_ex(state_.get(), nullptr, nullptr);
  return fmt::format("{:02x}", fmt::join(digest, ""));
}

bool IsMd5(std::string_view text) {
  return text.size() == 32 && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}

bool HasMd5(const std::string& path, std::string_view md5, const std::stop_token& stop) {
  return EqualsInAnyCase(Md5Sum().AddFile(path, stop).Finish(), md5);
}

}  // namespace platform
