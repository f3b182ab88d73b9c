// The index of everything that can be downloaded, "ABConfig.bytes": the packages, the bundles that each
// carries, and a tree of named groups. Built once, then only read; packages and groups stay where they are as
// long as their index lives.
#pragma once

#include <cstdint>
#include <deque>
#include <list>
#include <memory>
#include <memory_resource>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace platform {
struct Reader;
}

namespace RemotePackage {

// A single-bundle package is that bundle's file; a packed one carries the bundles of `AbList`.
struct PackageInfo {
  std::int32_t Id = 0;  // its place in the index
  std::string Path;  // below the packages' root, on the server and in the cache
  std::int32_t Size = 0;
  std::int32_t Priority = 0;  // the larger, the earlier in its group
  std::uint32_t Crc = 0;  // as PackageUtils::StreamCrc gives it
  bool Packed = false;
  std::vector<std::string> AbList;

  int AbCount() const { return Packed ? int(AbList.size()) : 1; }
  const std::string& GetAbPathByIndex(int index) const {
    return Packed ? AbList.at(std::size_t(index)) : Path;
  }
  bool ContainsAb(std::string_view abPath) const;
};

struct PackageGroupInfo;

struct PackageGroups {  // names need not be unique
  std::list<PackageGroupInfo> Children;

  const PackageGroupInfo* GetGroup(std::string_view name) const;  // the first direct child, or null
  PackageGroupInfo& AddGroup(std::string name);
  void RemoveGroup(std::string_view name);  // all of that name
};

struct PackageGroupInfo : PackageGroups {
  std::string Name;
  std::vector<const PackageInfo*> AbList;  // without those of child groups
};

class RemoteResConfig : public PackageGroups {
 public:
  RemoteResConfig() = default;
  RemoteResConfig(const RemoteResConfig&) = delete;
  RemoteResConfig& operator=(const RemoteResConfig&) = delete;

  static std::shared_ptr<RemoteResConfig> From(std::string_view bytes);  // throws for damaged bytes
  // Both throw when a group has a package of another index; ToBytes also for more than 65,535 packages.
  std::string ToBytes() const;
  std::string ToString() const;  // for people

  const auto& PackageList() const { return packageList; }
  const auto& PackageMap() const { return packageMap; }  // by bundle path
  const PackageInfo* GetRemotePackageByABName(std::string_view abName) const;  // null when none carries it
  const PackageInfo& GetRemotePackage(std::uint16_t index) const { return packageList.at(index); }

  const PackageInfo& AddRemotePackage(
      PackageInfo packageInfo);  // throws for a bundle that another package carries

 private:
  void ReadGroups(platform::Reader& reader, std::int64_t count, PackageGroups& into, int depth) const;
  void WriteGroup(std::string& out, const PackageGroupInfo& group) const;
  void DumpGroup(std::string& out, const PackageGroupInfo& group, const std::string& tabs) const;
  std::uint16_t PlaceOf(const PackageInfo* package) const;

  const PackageInfo& Enter(PackageInfo& added);

  std::deque<PackageInfo> packageList;
  std::pmr::monotonic_buffer_resource region_;  // for the thousands of nodes of packageMap, freed together
  std::pmr::unordered_map<std::string_view, const PackageInfo*> packageMap{&region_};
};

}  // namespace RemotePackage
