#include "assets/bundle/game_loader.h"

#include <unordered_set>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"

namespace Engine::Bundle {

using namespace platform;

namespace {

void Discard(bool /*success*/, Shared<ObjectArchive> archive) {
  if (archive) archive->Unload(true);
}

}  // namespace

AssetBundleLoaderEx::AssetBundleLoaderEx(Shared<BundleRecycleStrategy> bundleRecycleStrategy,
                                         Ref<Component> host, bool usenativeshader, Archive databaseArchive)
    : AssetBundleLoader(std::move(bundleRecycleStrategy)), app(host), dbBundle(std::move(databaseArchive)) {
  UseNativeShater = usenativeshader;
}

void AssetBundleLoaderEx::Initialize() {
  AssetBundleLoader::Initialize();
  if (LoadImp) brige->StartRoutine(FetchLostBundles(), Component::Ends::Destroyed);
}

AssetBundleLoaderEx::Archive AssetBundleLoaderEx::OpenDatabase() {
  if (!LoadImp) return AssetBundleLoader::OpenDatabase();
  if (!dbBundle) throw std::runtime_error("the bundle database was not fetched");
  return dbBundle;
}

bool AssetBundleLoaderEx::Fetch(RuntimeBundleInfo& bundle) {
  if (!LoadImp) return false;
  const Fetched take = [waiting = Ref<RuntimeBundleInfo>(&bundle)](bool, Archive archive) {
    // A late archive is only released, not unloaded: the hook may have given it to a newer bundle object.
    if (waiting && !waiting->unloading) waiting->LoadAssetBundleAsync(archive);
  };
  const std::string fileName = std::string(bundle.Name()).append(BundleDatabase::Ext);
  if (!Guarded([&] { LoadImp(fileName, take); })) take(false, nullptr);
  return true;
}

// An open bundle may need a lost one until the game ends, and the network may come back.
Routine AssetBundleLoaderEx::FetchLostBundles() {
  while (true) {
    co_await Seconds(30);
    for (const Bundle& bundle : OpenBundles()) {
      if (!bundle) continue;
      // What gave no sub-assets may have named something in a lost bundle.
      std::erase_if(bundle->subAssetCache, [](const auto& entry) { return entry.second.Count() == 0; });
      if (!bundle->assetBundle) Fetch(*bundle);
    }
  }
}

Ref<Component> AssetBundleLoaderEx::WalkHost() const {
  return LoadImp && app ? app : AssetBundleLoader::WalkHost();
}

void AssetBundleLoaderEx::PreloadAssets(const std::vector<std::string>& assets) {
  HOTFIX(this, assets);
  if (!LoadImp) return;
  std::unordered_set<std::string> preloadCache;
  for (const std::string& assetPath : assets) {
    const AssetInfo* asset = database->GetAssetInfo(assetPath);
    if (asset && preloadCache.emplace(asset->loadPath).second) LoadImp(asset->loadPath, &Discard);
  }
}

DESCRIBE(AssetBundleLoaderEx, AssetBundleLoader) { METHODS(PreloadAssets); }

}  // namespace Engine::Bundle
