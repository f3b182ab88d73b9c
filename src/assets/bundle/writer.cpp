#include "assets/bundle/writer.h"

#include <algorithm>
#include <unordered_set>

#include "core/md5_utils.h"
#include "core/string_utils.h"
#include "platform/device/archive.h"

namespace Engine::Bundle {

using Ambrel::StringHelper::LowerHashCode;
using platform::Shared;

namespace {

std::int8_t PlaceIn(std::vector<std::string>& typeNames, const std::string& typeName) {
  if (std::ranges::count(typeNames, typeName) == 0) typeNames.push_back(typeName);
  return std::int8_t(std::ranges::find(typeNames, typeName) - typeNames.begin());
}

BundleLoadFlags FlagsOf(const PackedBundle& bundle) {
  using enum BundleLoadFlags;
  const auto when = [](bool holds, BundleLoadFlags flag) { return holds ? flag : None; };
  return when(bundle.crc, CRC) | when(bundle.persistent, Persistent) |
         when(!bundle.processor.empty(), Processor) | when(!bundle.decryptor.empty(), Decryptor) |
         when(bundle.preloadAllAssets, PreloadAllAssets) |
         when(bundle.languageTextPackage >= 0 || bundle.languageMusicPackage >= 0, SplitBundle);
}

class DatabaseMaker {
 public:
  explicit DatabaseMaker(const std::vector<PackedBundle>& bundles) {
    std::unordered_set<std::string_view> paths;
    for (const PackedBundle& bundle : bundles) {
      if (!ids_.emplace(bundle.name, int(ids_.size())).second)
        throw std::invalid_argument("two bundles are called " + bundle.name);
      for (const PackedAsset& asset : bundle.assets) {
        if (!paths.insert(asset.name).second)
          throw std::invalid_argument("two assets are called " + asset.name);
        ++hashUses_[LowerHashCode(asset.name)];
      }
    }
    for (const PackedBundle& bundle : bundles) Add(bundle);
  }

  const Shared<BundleDatabase> database = platform::Make<BundleDatabase>();

 private:
  void Add(const PackedBundle& bundle) {
    const int id = ids_.at(bundle.name);
    database->bundleInfos.push_back({.id = id,
                                     .name = bundle.name,
                                     .flags = FlagsOf(bundle),
                                     .languageTextPackage = bundle.languageTextPackage,
                                     .languageMusicPackage = bundle.languageMusicPackage,
                                     .assetInfos = AssetsOf(bundle),
                                     .depends = DependsOf(bundle),
                                     .inTimeUnload = bundle.inTimeUnload});
    if (bundle.crc) database->crcMap[id] = platform::ArchiveCrc(bundle.archive);
    if (!bundle.processor.empty())
      database->processorMap[id] = PlaceIn(database->processors, bundle.processor);
    if (!bundle.decryptor.empty())
      database->decryptorMap[id] = PlaceIn(database->decryptors, bundle.decryptor);
    if (bundle.persistent) database->persistents.push_back(id);
    if (bundle.basic) database->basics.push_back(id);
    if (bundle.preload) database->preloads.push_back(id);
  }

  platform::Array<AssetInfo> AssetsOf(const PackedBundle& bundle) {
    platform::Array<AssetInfo> infos;
    AssetInfo* info = infos.Resize(int(bundle.assets.size()));
    for (const PackedAsset& asset : bundle.assets) {
      const std::int32_t hash = LowerHashCode(asset.name);
      *info = {.name = asset.name, .nameHash = hashUses_[hash] == 1 ? hash : 0, .loadPath = asset.loadPath};
      ++(info++->nameHash ? database->assetHashMapCount : database->assetNameMapCount);
    }
    return infos;
  }

  platform::Array<std::int32_t> DependsOf(const PackedBundle& bundle) const {
    platform::Array<std::int32_t> ids;
    std::int32_t* id = ids.Resize(int(bundle.depends.size()));
    for (const std::string& name : bundle.depends) {
      if (!ids_.contains(name))
        throw std::invalid_argument(bundle.name + " needs an unknown bundle: " + name);
      *id++ = ids_.at(name);
    }
    return ids;
  }

  std::unordered_map<std::string_view, int> ids_;
  std::unordered_map<std::int32_t, int> hashUses_;
};

}  // namespace

std::string PackedBundle::File() const {
  const bool prefixed = decryptor == BundleDefaultDecryptor::kTypeName;
  return std::string(prefixed ? BundleDefaultDecryptor::kPrefix : 0, '\0') + archive;
}

Shared<BundleDatabase> MakeDatabase(const std::vector<PackedBundle>& bundles) {
  return DatabaseMaker(bundles).database;
}

std::string PackDatabase(const std::vector<PackedBundle>& bundles) {
  const auto update = platform::Make<BundleUpdateDatabase>();
  for (const PackedBundle& bundle : bundles) {
    const std::string file = bundle.File();
    update->Size.push_back(std::uint32_t(file.size()));
    update->MD5.push_back(TolvekCore::Misc::MD5Utils::GetMD5(file));
  }
  return platform::PackArchive(
      {{std::string(BundleDatabase::DatabaseName) + ".data", SaveDataAsset(*MakeDatabase(bundles))},
       {std::string(BundleUpdateDatabase::DatabaseName) + ".data", SaveDataAsset(*update)}});
}

DESCRIBE(PackedBundle) {  // the fields that a game's authors may set
  FIELDS(name, processor, decryptor, crc, persistent, basic, preload, preloadAllAssets, inTimeUnload,
         languageTextPackage, languageMusicPackage);
  HIDDEN(archive, assets, depends);
}

}  // namespace Engine::Bundle
