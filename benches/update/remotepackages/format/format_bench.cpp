/*
 * Measures how fast a package index is read back from its bytes, and how much longer the checksum
 * of a package file takes than plainly reading it.
 */
#include <fmt/core.h>

#include <fstream>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "benches/bench.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/format/package_utils.h"

using namespace RemotePackage;

FIGURE("packages.index", "MB/s") {  // 20,000 packages in 200 groups
  RemoteResConfig index;
  PackageGroupInfo* group = nullptr;
  for (unsigned i = 0; i < 20000; ++i) {
    // Package 0 opens the first group, so the pointer is set before its first use; then every
    // hundredth opens another.
    if (i % 100 == 0) group = &index.AddGroup(fmt::format("group{}", i));
    group->AbList.push_back(
        &index.AddRemotePackage({.Path = fmt::format("art/units/unit{}_{:032x}.bundle", i, i)}));
  }
  const std::string bytes = index.ToBytes();
  // One byte per nanosecond is 1000 MB/s, hence the factor.
  return double(bytes.size()) * 1e3 / Nanoseconds([&] { Keep(RemoteResConfig::From(bytes)); });
}

FIGURE("packages.check", "times") {  // compared with plainly reading its file
  const TemporaryFolder folder;
  const std::string path = folder / "package";
  platform::ReplaceFile(path, std::string(64 << 20, 'p'));
  const double reading = Nanoseconds([&] {
    std::ifstream file(path, std::ios::binary);
    // A short read would end the loop unseen, but 64 MiB are exactly 1024 pieces of 64 KiB.
    for (char piece[64 << 10]; file.read(piece, sizeof piece);) Keep(piece);
  });
  return Nanoseconds([&] { Keep(PackageUtils::StreamCrc(path)); }) / reading;
}
