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
  char piece[64 << 10];
  std::uint32_t crc = 0;
  while (const int size = stream.Read(piece, 0, sizeof piece))
    crc = platform::Crc32({piece, std::size_t(size)}, crc);
  return crc;
}

}  // namespace

std::uint32_t StreamCrc(const std::string& path) { return platform::SwapBytes(CrcOf({path})); }

std::string GetHashString(const NamedFiles& files) {
  std::vector<std::string> paths;
  for (const auto& [name, path] : files) paths.push_back(path);
  return fmt::format("{:08x}", CrcOf(paths));
}

bool IsNetResultError(const platform::HttpAnswer& request) { return !request.Error().empty(); }
bool IsDiskFullIOException(const std::exception& ex) { return platform::IsDiskFull(ex); }

}  // namespace RemotePackage::PackageUtils
