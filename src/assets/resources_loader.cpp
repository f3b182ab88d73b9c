#include "assets/resources_loader.h"

#include <fmt/format.h>

#include <algorithm>

#include "assets/asseter.h"
#include "base/clock.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/assets/object_archive.h"

namespace Engine::Ambrel {
namespace {

// Reports one load to the monitor that was installed at its start.
class Report {
 public:
  void OfAsset(std::string_view assetPath, std::string_view subAssetName, Asset asset) const {
    if (monitor_) monitor_->AssetLoadComplete(assetPath, subAssetName, true, asset, 0, Elapsed());
    if (asset) return;
    platform::LogError(subAssetName.empty() ? fmt::format("资源加载失败:{}", assetPath)
                                            : fmt::format("资源加载失败:{}->{}", assetPath, subAssetName));
  }
  void OfSubAssets(std::string_view assetPath, const Assets& assets) const {
    if (monitor_) monitor_->SubAssetsLoadComplete(assetPath, true, assets, 0, Elapsed());
  }

 private:
  double Elapsed() const { return platform::SteadySeconds() - start_; }

  const platform::Shared<IAssetLoadMonitor> monitor_ = Asseter::AssetLoadMonitor;
  const double start_ = platform::SteadySeconds();
};

}  // namespace

ResourcesLoader::ResourcesLoader() : resources_(&platform::BuiltInResources()) {}
ResourcesLoader::ResourcesLoader(platform::Shared<platform::ObjectArchive> resources)
    : resources_(std::move(resources)) {}
ResourcesLoader::~ResourcesLoader() = default;

void ResourcesLoader::Initialize() {
  HOTFIX(this);
  const SceneObject host = platform::SceneObject::Create("ResourcesLoaderBehaviourBrige");
  host->KeepAcrossLoads();
  brige = host->Add<ResourcesLoaderBehaviourBrige>();
}

void ResourcesLoader::Release() {
  HOTFIX(this);
  if (brige) platform::Destroy(brige->object);
}

// ---- the caches ----

const SubAssetTable* ResourcesLoader::FindTable(std::string_view assetPath, Atlases atlases) {
  if (const auto known = subAssetCache.find(assetPath); known != subAssetCache.end()) return &known->second;
  const std::vector<Asset> objects = resources_->LoadWithSubAssets(assetPath);
  if (objects.empty()) return nullptr;
  tabled_.emplace_back(objects[0]);
  SubAssetTable& table = subAssetCache[std::string(assetPath)];
  if (atlases == Atlases::AsSprites && table.AddAtlasSprites(objects[0])) return &table;
  for (std::size_t i = 1; i < objects.size(); ++i) table.Add(objects[i]);
  return &table;
}

Asset ResourcesLoader::FindAsset(std::string_view assetPath, std::string_view subAssetName) {
  if (!subAssetName.empty()) {
    const SubAssetTable* table = FindTable(assetPath, Atlases::AsSprites);
    return table ? table->Find(subAssetName) : nullptr;
  }
  if (const auto known = mainAssetCache.find(assetPath); known != mainAssetCache.end())
    return known->second.Get();
  return (mainAssetCache[std::string(assetPath)] = resources_->Load(assetPath)).Get();
}

Assets ResourcesLoader::FindSubAssets(std::string_view assetPath) {
  const SubAssetTable* table = FindTable(assetPath, Atlases::AsTheyAre);
  return table ? table->ToArray() : Assets();
}

// ---- synchronous loads ----

Asset ResourcesLoader::LoadAsset(std::string_view assetPath, std::string_view subAssetName,
                                 Binder referenceBinder, platform::Out<BindId> bindId) {
  bindId = kNoBinding;
  HOTFIX(this, assetPath, subAssetName, referenceBinder, bindId);
  const Report report;
  const Asset asset = FindAsset(assetPath, subAssetName);
  report.OfAsset(assetPath, subAssetName, asset);
  return asset;
}

Assets ResourcesLoader::LoadAllSubAssets(std::string_view assetPath, Binder referenceBinder,
                                         platform::Out<BindId> bindId) {
  bindId = kNoBinding;
  HOTFIX(this, assetPath, referenceBinder, bindId);
  const Report report;
  const Assets assets = FindSubAssets(assetPath);
  report.OfSubAssets(assetPath, assets);
  return assets;
}

// ---- asynchronous loads ----

void ResourcesLoader::LoadAssetAsync(std::string_view assetPath, std::string_view subAssetName,
                                     Binder referenceBinder, AssetCallback callback) {
  HOTFIX(this, assetPath, subAssetName, referenceBinder, callback);
  brige->StartRoutine(AnswerAsset(std::string(assetPath), std::string(subAssetName), std::move(callback)));
}

void ResourcesLoader::LoadAllSubAssetsAsync(std::string_view assetPath, Binder referenceBinder,
                                            AssetsCallback callback) {
  HOTFIX(this, assetPath, referenceBinder, callback);
  brige->StartRoutine(AnswerSubAssets(std::string(assetPath), std::move(callback)));
}

platform::Routine ResourcesLoader::AnswerAsset(std::string assetPath, std::string subAssetName,
                                               AssetCallback callback) {
  const Report report;
  const bool reads = !subAssetName.empty() && !subAssetCache.contains(assetPath);
  const Asset asset = FindAsset(assetPath, subAssetName);
  if (reads) co_await platform::NextFrame();
  report.OfAsset(assetPath, subAssetName, asset);
  if (callback) callback(asset, kNoBinding);
}

platform::Routine ResourcesLoader::AnswerSubAssets(std::string assetPath, AssetsCallback callback) {
  const Report report;
  const bool reads = !subAssetCache.contains(assetPath);
  const Assets assets = FindSubAssets(assetPath);
  if (reads) co_await platform::NextFrame();
  report.OfSubAssets(assetPath, assets);
  if (callback) callback(assets, kNoBinding);
}

DESCRIBE(ResourcesLoader, IAssetLoader) {
  CONSTRUCTORS(());
  d.type.construct = nullptr;  // it has no stored form
  // Described again, so that hot fixes can name this class's own methods.
  METHODS(Initialize, Release, LoadAsset, LoadAllSubAssets, LoadAssetAsync, LoadAllSubAssetsAsync);
}

}  // namespace Engine::Ambrel
