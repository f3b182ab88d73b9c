#include "update/remotepackages/format/package_utils.h"

#include <fmt/core.h>

#include "base/bytes.h"
#include "base/deflate.h"
#include "platform/device/disk.h"
#include "platform/device/http.h"
#include "update/remotepackages/format/multi_file_read_stream.h"

namespace RemotePackage::PackageUtils {
namespace {

std::uint32_t CrcOf(const std::vector<std::string>& paths) {
  MultiFileReadStream stream(paths);
  std::vector<char> piece(256 << 10);  // this size reads fastest
  Crc32 crc;
  while (const int size = stream.Read(piece, 0, int(piece.size())))
    crc.HashCore({piece.data(), std::size_t(size)});
  return crc.HashFinal();
}

}  // namespace

void Crc32::HashCore(std::string_view bytes) {
  if (polynomial_ == DefaultPolynomial) {  // used by all packages; the processor has help for it
    hash_ = ~platform::Crc32(bytes, ~hash_);
    return;
  }
  for (const char byte : bytes) {
    hash_ ^= std::uint8_t(byte);
    for (int bit = 0; bit < 8; ++bit) hash_ = hash_ >> 1 ^ (hash_ & 1 ? polynomial_ : 0);
  }
}

std::uint32_t StreamCrc(const std::string& path) { return platform::SwapBytes(CrcOf({path})); }

std::string GetHashString(const NamedFiles& files) {
  std::vector<std::string> paths;
  for (const auto& [name, path] : files) paths.push_back(path);
  return fmt::format("{:08x}", CrcOf(paths));
}

bool IsNetResultError(const platform::HttpAnswer& request) { return !request.Error().empty(); }
bool IsDiskFullIOException(const std::exception& ex) { return platform::IsDiskFull(ex); }

}  // namespace RemotePackage::PackageUtils
