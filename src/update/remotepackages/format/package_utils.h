// Check values of packages, and two questions about errors. For any thread.
#pragma once

#include <cstdint>
#include <exception>
#include <string>

#include "update/remotepackages/format/packers.h"

namespace platform {
struct HttpAnswer;
}

namespace RemotePackage::PackageUtils {

// What the index holds of a file: its CRC-32 with the bytes reversed. Both throw for a file that can't be
// read.
std::uint32_t StreamCrc(const std::string& path);
std::string GetHashString(const NamedFiles& files);  // the plain CRC-32 of them all, as 8 hexadecimal digits

bool IsNetResultError(const platform::HttpAnswer& request);
bool IsDiskFullIOException(const std::exception& ex);

}  // namespace RemotePackage::PackageUtils
