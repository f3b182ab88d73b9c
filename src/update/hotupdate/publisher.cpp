#include "update/hotupdate/publisher.h"

#include <stdexcept>

#include "assets/bundle/paths.h"
#include "base/json.h"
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

}  // namespace Engine::Bundle::Update
