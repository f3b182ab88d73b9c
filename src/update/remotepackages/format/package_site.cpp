#include "update/remotepackages/format/package_site.h"

#include <algorithm>

#include "base/bytes.h"
#include "base/deflate.h"
#include "base/type.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/format/packers.h"

namespace RemotePackage {

using platform::FilesByName;

namespace {

bool Carries(const PackageInfo& package, const std::vector<std::string>& patterns) {
  for (int i = 0; i < package.AbCount(); ++i) {
    const auto fits = [&](const std::string& pattern) {
      return package.GetAbPathByIndex(i).starts_with(pattern);
    };
    if (std::ranges::any_of(patterns, fits)) return true;
  }
  return false;
}

void AddGroups(const std::vector<PackageLayout::Group>& groups, const RemoteResConfig& index,
               PackageGroups& into) {
  for (const PackageLayout::Group& group : groups) {
    PackageGroupInfo& added = into.AddGroup(group.name);
    for (const PackageInfo& package : index.PackageList())
      if (Carries(package, group.patterns) && !Carries(package, group.except))
        added.AbList.push_back(&package);
    AddGroups(group.children, index, added);
  }
}

std::map<std::string, PackageInfo> PackagesOf(const FilesByName& bundles, const PackageLayout& layout) {
  std::map<std::string, PackageInfo> packages;
  for (const auto& bundle : bundles) {
    const std::string& path = bundle.first;
    const auto rule =
        std::ranges::find_if(layout.rules, [&](auto& one) { return path.starts_with(one.pattern); });
    const bool ruled = rule != layout.rules.end(), packed = ruled && !rule->package.empty();
    const std::string& name = packed ? rule->package : path;
    PackageInfo& package = packages[name];
    package.Path = name;
    package.Packed = packed;
    if (ruled) package.Priority = rule->priority;
    if (packed) package.AbList.push_back(path);
  }
  return packages;
}

}  // namespace

FilesByName PackageSiteOf(const FilesByName& bundles, const PackageLayout& layout,
                          const std::string& version) {
  FilesByName site;
  RemoteResConfig index;
  for (auto& [name, package] : PackagesOf(bundles, layout)) {
    NamedFiles contents;
    for (const std::string& path : package.AbList) contents.emplace_back(path, bundles.at(path));
    const std::string& file = site["abs/" + name] =
        package.Packed ? PackageDefaultPacker::BytesOf(contents) : bundles.at(name);
    package.Size = std::int32_t(file.size());
    package.Crc = platform::SwapBytes(platform::Crc32(file));
    index.AddRemotePackage(std::move(package));
  }
  AddGroups(layout.groups, index, index);
  site[version + "/ABConfig.bytes"] = index.ToBytes();
  return site;
}

DESCRIBE(PackageLayout::Rule) { FIELDS(pattern, package, priority); }
DESCRIBE(PackageLayout::Group) { FIELDS(name, patterns, except, children); }
DESCRIBE(PackageLayout) { FIELDS(rules, groups); }

}  // namespace RemotePackage
