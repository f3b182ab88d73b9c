#include "update/hotupdate/publisher.h"

#include <filesystem>
#include <set>
#include <stdexcept>

#include "assets/bundle/paths.h"
#include "base/json.h"
#include "base/log.h"
#include "platform/assets/object_archive.h"
#include "update/hotupdate/configuration.h"
#include "update/hotupdate/md5_map.h"

namespace Engine::Bundle::Update {

using platform::FilesByName;

FilesByName ServerFilesOf(const FilesByName& bundleSet, const std::string& token) {
  const auto need = [&](std::string_view name) -> const std::string& {
    const auto found = bundleSet.find(name);
    if (found == bundleSet.end()) throw std::runtime_error("a version needs " + std::string(name));
    return found->second;
  };
  const Md5Map bundles(platform::ObjectArchive::FromBytes(need(BundleDatabase::DatabasePath)));
  bundles.Check();
  const std::string version = BundlePathUtils::VersionIn(need(BundleDatabase::VersionPath)).ToString();

  FilesByName files;
  for (const std::string_view name : {BundleDatabase::DatabasePath, BundleDatabase::VersionPath})
    files[version + "/" + std::string(name)] = need(name);
  for (int i = 0; i < bundles.Count(); ++i)
    files["bundles/" + bundles.Md5(i) + ".bundle"] = need(InstalledFile(bundles.Bundle(i).Name()));
  files[std::string(UpdateConfig::kFile)] =
      platform::ToJson(UpdateConfig{.Platforms = {{.Token = token, .Version = version}}});
  return files;
}

std::vector<std::string> DeleteUnlistedBundles(const std::string& folder) {
  namespace fs = std::filesystem;
  if (!fs::exists(folder + "/bundles")) return {};
  std::set<std::string> listed;
  for (const fs::directory_entry& version : fs::directory_iterator(folder)) {
    const std::string database = version.path() / BundleDatabase::DatabasePath;
    try {
      if (!version.is_directory() || !fs::exists(database)) continue;
      const Md5Map bundles(platform::ObjectArchive::Open(database));
      bundles.Check();
      for (int i = 0; i < bundles.Count(); ++i) listed.insert("bundles/" + bundles.Md5(i) + ".bundle");
    } catch (const std::exception& error) {
      platform::LogWarning(database + ": " + error.what() +
                           "; no bundle is deleted while this file is there");
      return {};
    }
  }
  std::vector<std::string> unlisted;
  for (const fs::directory_entry& file : fs::directory_iterator(folder + "/bundles")) {
    const std::string name = "bundles/" + file.path().filename().string();
    if (name.ends_with(".bundle") && !listed.contains(name)) unlisted.push_back(name);
  }
  for (const std::string& name : unlisted) fs::remove(folder + "/" + name);
  return unlisted;
}

}  // namespace Engine::Bundle::Update
