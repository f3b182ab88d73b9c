// Writes the database of a set of bundles, for the pack tool and for tests. Ids, hashes, sums and sizes are
// worked out here; paths that share their hash go into the table of exact names.
#pragma once

#include <string>
#include <vector>

#include "assets/bundle/database.h"

namespace Engine::Bundle {

struct PackedAsset {
  std::string name;  // the path that callers ask for
  std::string loadPath;  // inside the archive
};

struct PackedBundle {
  std::string name;
  std::string archive;  // its bytes, from PackArchive
  std::vector<PackedAsset> assets;
  std::vector<std::string> depends;  // by name
  std::string processor, decryptor;  // full type names; empty: none
  bool crc = true, persistent = false, basic = false, preload = false, preloadAllAssets = false;
  bool inTimeUnload = false;
  int languageTextPackage = -1, languageMusicPackage = -1;  // either makes it a split bundle

  std::string File() const;  // what "bundles/NAME.bundle" holds: the archive, after the decryptor's prefix
};

// Both throw std::invalid_argument for a name or path given twice, and for an unknown dependency.
platform::Shared<BundleDatabase> MakeDatabase(const std::vector<PackedBundle>& bundles);
std::string PackDatabase(const std::vector<PackedBundle>& bundles);  // what "database.bundle" holds

}  // namespace Engine::Bundle
