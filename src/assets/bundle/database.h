// The list of a build's bundles: what each holds and needs, and by which path each asset is loaded. Stored as
// two data assets in "database.bundle": the loader reads BundleDatabase, the hot update both. The file may
// have been downloaded, so Initialize checks every id in it; afterwards nothing changes.
#pragma once

#include <cstdint>
#include <map>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "assets/bundle/processors.h"
#include "platform/assets/data_assets.h"

namespace Engine::Bundle {

class BundleDatabase;
struct BundleInfo;

enum class BundleLoadFlags : std::uint8_t {
  None = 0,
  CRC = 1,
  Persistent = 2,
  Processor = 4,
  Decryptor = 8,
  PreloadAllAssets = 16,
  SplitBundle = 32
};
constexpr BundleLoadFlags operator|(BundleLoadFlags a, BundleLoadFlags b) {
  return BundleLoadFlags(int(a) | int(b));
}

struct AssetInfo {
  platform::Text name;  // the path that callers ask for
  std::int32_t nameHash = 0;  // LowerHashCode of `name`; 0: found by the exact name
  platform::Text loadPath;  // inside the archive

  std::int32_t id = 0;  // numbered through the whole database
  const BundleInfo* bundleInfo = nullptr;

  void Initialize(std::int32_t assetId, const BundleInfo& bundle) {
    id = assetId;
    bundleInfo = &bundle;
  }
};

struct BundleInfo {
  std::int32_t id = 0;  // its place in the database
  platform::Text name;  // of its file below "bundles/", without ".bundle"
  BundleLoadFlags flags = BundleLoadFlags::None;
  std::int32_t languageTextPackage = -1, languageMusicPackage = -1;  // -1: none
  platform::Array<AssetInfo> assetInfos;
  platform::Array<std::int32_t> depends;  // bundles that must be open while this one is
  bool inTimeUnload = false;  // unloaded with its last binding or copy, without delay

  platform::Ref<BundleDatabase> bundleDatabase;

  std::string_view Name() const { return name; }
  bool Has(BundleLoadFlags flag) const { return int(flags) & int(flag); }
  bool PreloadAllAssets() const { return Has(BundleLoadFlags::PreloadAllAssets); }
  bool SplitBundle() const { return Has(BundleLoadFlags::SplitBundle); }

  // Unset unless the bundle has the flag and an entry in the database's side table.
  std::uint32_t CRC() const;  // 0: not checked
  bool Persistent() const;
  platform::Shared<IBundleProcessor> Processor() const;
  platform::Shared<IBundleDecryptor> Decryptor() const;
};

class BundleDatabase : public platform::DataAsset {
 public:
  static constexpr std::string_view Ext = ".bundle", DatabaseName = "database",
                                    DatabasePath = "database.bundle", VersionPath = "version.txt",
                                    VersionPathWithoutExtension = "version";

  // Called for type names other than the two built in; may return null.
  static inline platform::Delegate<platform::Shared<IBundleProcessor>(std::string_view)>
      CreateCustomProcessor;
  static inline platform::Delegate<platform::Shared<IBundleDecryptor>(std::string_view)>
      CreateCustomDecryptor;
  static platform::Shared<IBundleProcessor> CreateProcessor(std::string_view typeName);
  static platform::Shared<IBundleDecryptor> CreateDecryptor(std::string_view typeName);

  std::int32_t assetHashMapCount = 0, assetNameMapCount = 0;
  std::vector<std::string> processors, decryptors;  // full type names
  std::vector<std::int32_t> basics;  // all but the first are never unloaded
  std::vector<std::int32_t> preloads;  // opened at the start
  std::vector<BundleInfo> bundleInfos;
  platform::Array<std::uint8_t> bundleExternalBytes;  // the side table in its stored form

  // The side table, by bundle id.
  std::map<std::int32_t, std::uint32_t> crcMap;
  std::map<std::int32_t, std::int8_t> processorMap, decryptorMap;  // indexes into the lists above
  std::vector<std::int32_t> persistents;

  void OnAfterLoad() override;
  void OnBeforeSave() override;

  void Initialize();  // throws when the database contradicts itself, and what a factory throws
  const std::vector<BundleInfo>& BundleInfos() const { return bundleInfos; }

  // Null when unknown. Hashed paths are found whatever the case of A to Z, and by their hash alone.
  const AssetInfo* GetAssetInfo(std::string_view path) const;

 private:
  friend struct BundleInfo;
  friend void Describe(platform::Describer<BundleDatabase>);
  struct Slot {
    std::int32_t nameHash = 0, assetId = 0;  // hash 0: free
  };
  void CheckIds() const;
  void IndexAssets();
  std::size_t PlaceOf(std::int32_t nameHash) const;  // its slot, or the free one for it

  std::vector<platform::Shared<IBundleProcessor>> processorList;
  std::vector<platform::Shared<IBundleDecryptor>> decryptorList;
  std::vector<Slot> assetHashInfoMap;  // open addressing, never full
  std::unordered_map<std::string_view, const AssetInfo*> assetMap;
  std::vector<const AssetInfo*> assets_;  // by id
};

class BundleUpdateDatabase : public platform::DataAsset {
 public:
  static constexpr std::string_view DatabaseName = "UpdateDatabase";

  // Loads it with its database from an open "database.bundle"; null when either is missing.
  static platform::Shared<BundleUpdateDatabase> Load(platform::ObjectArchive& archive);

  platform::Shared<BundleDatabase> database;  // from the same archive
  std::vector<std::uint32_t> Size;  // of each bundle's file, by id
  std::vector<std::string> MD5;

  const platform::Shared<BundleDatabase>& DataBase() const { return database; }
};

}  // namespace Engine::Bundle
