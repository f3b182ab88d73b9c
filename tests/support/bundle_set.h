// Writes sets of made-up asset bundles into folders.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "assets/bundle/writer.h"
#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/assets/kinds.h"
#include "platform/device/archive.h"
#include "platform/gpu/material.h"

// While it lives, the packaged and the persistent folder are new and empty.
class EmptyFolders {
 public:
  EmptyFolders() {
    platform::Shader::Find("");  // the library is read once, and from the game's own folder
    platform::GetFolders().packaged = root_ / "packaged";
    platform::GetFolders().persistent = root_ / "persistent";
  }
  ~EmptyFolders() { platform::GetFolders() = before_; }

 private:
  const platform::Folders before_ = platform::GetFolders();
  const TemporaryFolder root_;
};

// Returns `bundle` with `files` packed as its assets, each named without its suffix.
inline Engine::Bundle::PackedBundle BundleOf(Engine::Bundle::PackedBundle bundle,
                                             const std::vector<std::pair<std::string, std::string>>& files) {
  for (const auto& [name, bytes] : files) {
    const platform::AssetFileName file = platform::ReadAssetFileName(name);
    if (!file.isCompanion) bundle.assets.push_back({std::string(file.path), std::string(file.path)});
  }
  bundle.archive = platform::PackArchive(files);
  return bundle;
}

inline void WriteBundles(const std::string& folder,
                         const std::vector<Engine::Bundle::PackedBundle>& bundles) {
  platform::ReplaceFile(folder + "/database.bundle", PackDatabase(bundles));
  for (const auto& bundle : bundles)
    platform::ReplaceFile(folder + "/bundles/" + bundle.name + ".bundle", bundle.File());
}
