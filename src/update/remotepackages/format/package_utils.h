// Check values of packages, and two questions about errors. For any thread.
#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <string_view>

#include "update/remotepackages/format/packers.h"

namespace platform {
struct HttpAnswer;
}

namespace RemotePackage::PackageUtils {

class Crc32 {
 public:
  static constexpr std::uint32_t DefaultPolynomial = 0xEDB88320, DefaultSeed = 0xFFFFFFFF;
  explicit Crc32(std::uint32_t polynomial = DefaultPolynomial, std::uint32_t seed = DefaultSeed)
      : polynomial_(polynomial), seed_(seed), hash_(seed) {}

  void Initialize() { hash_ = seed_; }
  void HashCore(std::string_view bytes);
  std::uint32_t HashFinal() const { return ~hash_; }

 private:
  std::uint32_t polynomial_, seed_, hash_;
};

// The check value that the index holds: a CRC-32 with its bytes reversed. Both throw for unreadable files.
std::uint32_t StreamCrc(const std::string& path);
std::string GetHashString(const NamedFiles& files);  // the plain CRC-32 of all files, as 8 hexadecimal digits

bool IsNetResultError(const platform::HttpAnswer& request);
bool IsDiskFullIOException(const std::exception& ex);

}  // namespace RemotePackage::PackageUtils
