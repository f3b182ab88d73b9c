/*
 * Carries one bundle through its life: opens the archive, loads assets into two caches, keeps
 * track of who holds it, and closes it. The ways of opening meet in Open, which takes the archive,
 * runs the processor and then tells the loader, after a failure too. Loads look in the caches
 * first, and one that finds nothing gives its binding back. IsAlive weighs counted copies, waiting
 * loads and bindings; the recycle strategy asks it before unloading. ResourceRefKeeper does the
 * counting for copies of scene objects.
 */
#include "assets/bundle/runtime_bundle.h"

#include <fmt/format.h>

#include <algorithm>

#include "assets/asseter.h"
#include "assets/bundle/downloads_check.h"
#include "assets/bundle/loader.h"
#include "assets/bundle/paths.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/gpu/renderer.h"

namespace Engine::Bundle {

using namespace platform;

namespace {

void UseOwnShader(Material& material) {
  const Shared<Shader> old = material.GetShader();
  if (!old) return;
  // Looks for a shader of the same name outside the material. When none is found, the material
  // keeps the one it came with.
  const Shared<Shader> own = Shader::Find(old->name);
  if (!own) return LogError("未找到shader");
  // Copied first and written back after the change, so that the material keeps its state whatever
  // SetShader does to it.
  const State state = material.state;
  material.SetShader(own);
  material.state = state;
}

}  // namespace

RuntimeBundleInfo::RuntimeBundleInfo(AssetBundleLoader& loader, const BundleInfo& bundleInfo,
                                     bool isPersistent)
    : persistent(isPersistent), bundleLoader(&loader), info(bundleInfo) {}

// Counts cache entries, not distinct assets. An asset loaded with three sub-assets gives 1 + 3 =
// 4; one without any is in both caches and gives 2.
int RuntimeBundleInfo::AssetsCount() const {
  int count = int(mainAssetCache.size());
  for (const auto& [id, table] : subAssetCache) count += table.Count();
  return count;
}

std::string RuntimeBundleInfo::ToString() const { return fmt::format("{}:{}", Name(), ReferenceCount); }

// ---- opening ----

std::string RuntimeBundleInfo::FilePath() const {
  return BundlePathUtils::GetBundleFilePath(Name(), bundleLoader->ForceLoadStreamingAssetsBundles);
}

void RuntimeBundleInfo::LoadAssetBundle(Preload preload) {
  // Wrapped in a function so that the path and the decryptor are worked out inside the try of
  // Open. A bundle name that GetBundleFilePath refuses then marks the bundle as failed instead of
  // throwing at the caller.
  const auto open = [this] {
    const Shared<IBundleDecryptor> decryptor = info.Decryptor();
    return decryptor ? decryptor->LoadFromFile(FilePath(), info.CRC())
                     : ObjectArchive::Open(FilePath(), info.CRC());
  };
  Open(open, preload);
}

void RuntimeBundleInfo::LoadAssetBundleAsync(Archive archive) {
  // Once loaded, only a different archive is taken. Before that, an empty one goes on to Open,
  // where Take throws and the failure is recorded.
  if (loaded && (!archive || archive == assetBundle)) return;
  Open([&] { return archive; }, Preload::No);
}

Routine RuntimeBundleInfo::LoadAssetBundleAsync(Delegate<void()> call) {
  // An installed LoadImp does the opening itself. The routine ends at once, and `call` comes from
  // the callback, or not at all if the bundle has gone by then.
  if (LoadImp) {
    LoadImp(FilePath(), [self = Ref<RuntimeBundleInfo>(this), call](Archive archive) {
      if (!self) return;
      self->LoadAssetBundleAsync(archive);
      if (call) call();
    });
    co_return;
  }
  const Shared<IBundleDecryptor> decryptor = info.Decryptor();
  const Shared<OpenRequest> opening = decryptor ? decryptor->LoadFromFileAsync(FilePath(), info.CRC())
                                                : ObjectArchive::OpenAsync(FilePath(), info.CRC());
  co_await opening;
  Open([&] { return opening->Result(); }, Preload::No);
  if (call) call();
}

void RuntimeBundleInfo::Open(const std::function<Archive()>& open, Preload preload) {
  try {
    Take(open());
    if (const Shared<IBundleProcessor> processor = info.Processor()) processor->ProcessBundle(*assetBundle);
    if (preload == Preload::AsFlagged && info.PreloadAllAssets())
      for (const AssetInfo& asset : info.assetInfos) LoadAsset(asset, {}, 0);
  } catch (const std::exception& error) {
    // Reached by errors from the processor and from preloading too, so a bundle can count as
    // failed although its archive is open.
    loadeFailed = true;
    LogError(fmt::format("资源包加载失败:{}\n{}", Name(), error.what()));
    DownloadsCheck::Suspect(info);
  }
  // Close may have run in the meantime; the loader must not then list the bundle as open.
  if (!unloading) bundleLoader->BundleLoaded(*this);
  // Set last: until then IsAlive goes by the two counters alone and leaves the bindings untouched.
  loaded = true;
}

void RuntimeBundleInfo::Take(Archive archive) {
  if (!archive || !archive->IsOpen()) throw std::runtime_error("no archive came");
  // The caches may still hold assets from the earlier archive, so it is kept and unloaded only in
  // Close.
  if (assetBundle) replaced_.push_back(assetBundle);
  assetBundle = std::move(archive);
  loadeFailed = false;
  // Asked for when the archive needs it, so dependencies that open later are included. The
  // function holds a Ref, which can go empty, because the bundle itself owns the archive.
  assetBundle->dependencies = [self = Ref<RuntimeBundleInfo>(this)] {
    std::vector<Archive> archives;
    if (!self) return archives;
    self->bundleLoader->HoldDependencies(*self, {});  // not yet done when the bundle preloads assets
    for (const Ref<RuntimeBundleInfo> dependency : self->dependencies)
      if (dependency && dependency->CanLoad()) archives.push_back(dependency->assetBundle);
    return archives;
  };
}

// ---- loading ----

Asset RuntimeBundleInfo::LoadAsset(const AssetInfo& assetInfo, std::string_view subAssetName,
                                   int assetBindId) {
  Asset asset;
  if (CanLoad()) {
    // A named sub-asset needs the whole table loaded first. Two of the same name are tolerated
    // here, while LoadSubAssets throws for them.
    if (!subAssetName.empty())
      NeedSubAssets(assetInfo, Twins::LaterWins);
    else if (!TryLoadCache(assetInfo.id, {}))
      LoadMainAssetCompleted(assetInfo, assetBundle->Load(assetInfo.loadPath));
    asset = TryLoadCache(assetInfo.id, subAssetName);
  }
  // The caller was bound before the load; without this a failed load would go on holding the
  // bundle.
  if (!asset) Unbind(assetBindId);
  return asset;
}

Assets RuntimeBundleInfo::LoadSubAssets(const AssetInfo& assetInfo, int assetBindId) {
  Assets assets;
  if (CanLoad()) {
    NeedSubAssets(assetInfo, Twins::Throw);
    assets = TryLoadSubAssetsCache(assetInfo.id);
  }
  if (assets.size() == 0) Unbind(assetBindId);
  return assets;
}

// A table that is already cached is used as it is, so `twins` matters only to the load that fills
// it.
void RuntimeBundleInfo::NeedSubAssets(const AssetInfo& assetInfo, Twins twins) {
  if (subAssetCache.contains(assetInfo.id)) return;
  LoadSubAssetsCompleted(assetInfo, assetBundle->LoadWithSubAssets(assetInfo.loadPath), twins);
}

Asset RuntimeBundleInfo::TryLoadCache(int assetId, std::string_view subAssetName) const {
  if (subAssetName.empty()) {
    const auto main = mainAssetCache.find(assetId);
    return main == mainAssetCache.end() ? Asset() : main->second;
  }
  const auto table = subAssetCache.find(assetId);
  return table == subAssetCache.end() ? Asset() : table->second.Find(subAssetName);
}

Assets RuntimeBundleInfo::TryLoadSubAssetsCache(int assetId) const {
  const auto table = subAssetCache.find(assetId);
  // No table gives a missing array, which tells callers that the sub-assets haven't been loaded.
  return table == subAssetCache.end() ? Assets() : table->second.ToArray();
}

void RuntimeBundleInfo::ReportMissing(std::string_view lead, const AssetInfo& assetInfo) const {
  LogError(std::string(lead).append(assetInfo.loadPath));
  DownloadsCheck::Suspect(info);
}

void RuntimeBundleInfo::LoadMainAssetCompleted(const AssetInfo& assetInfo, Asset asset) {
  if (!asset) return ReportMissing("资源加载失败:", assetInfo);
  mainAssetCache[assetInfo.id] = asset;
  MarkTemplate(asset);
  if (const Shared<IBundleProcessor> processor = info.Processor()) processor->ProcessAsset(asset);
  ReplaceShader(asset);
}

void RuntimeBundleInfo::LoadSubAssetsCompleted(const AssetInfo& assetInfo, const std::vector<Asset>& assets,
                                               Twins twins) {
  if (assets.empty()) {
    // Remembers the failure as an empty table, so that later calls neither load nor report the
    // asset again.
    subAssetCache.try_emplace(assetInfo.id);
    return ReportMissing("加载资源失败:", assetInfo);
  }
  mainAssetCache[assetInfo.id] = assets[0];
  MarkTemplate(assets[0]);

  Ambrel::SubAssetTable table;
  if (!table.AddAtlasSprites(assets[0])) {
    // The first asset is the main one and is left out when others follow: of four, numbers 1 to 3
    // go into the table. A lone asset goes in itself, so it can be found by its name.
    for (std::size_t i = assets.size() > 1 ? 1 : 0; i < assets.size(); ++i) {
      if (table.Add(assets[i])) continue;
      if (twins == Twins::Throw)
        throw std::invalid_argument("two sub-assets are called " + NameOfAsset(assets[i]));
      table.Set(assets[i]);
    }
  }
  subAssetCache.try_emplace(assetInfo.id, std::move(table));  // a synchronous load may have been quicker
}

void RuntimeBundleInfo::MarkTemplate(Asset asset) const {
  // Marks the cached object with the bundle's id, so that copies made from it carry the id that
  // AddRef looks up.
  if (const auto object = asset.As<SceneObject>()) object->GetOrAdd<ResourceRefKeeper>()->bundleId = info.id;
}

void RuntimeBundleInfo::ReplaceShader(Asset target) const {
  if (!bundleLoader->UseNativeShater) return;
  if (const auto material = target.As<Material>()) return UseOwnShader(*material);
  const Ref<SceneObject> object = target.As<SceneObject>();
  if (!object) return;
  for (Component* component : object->Components()) {
    const Renderer* renderer = SceneObject::As<Renderer>(component);
    if (!renderer) continue;
    for (const Shared<Material>& material : renderer->materials)
      if (material) UseOwnShader(*material);
  }
  // Children that are switched off are skipped with all below them, and keep the bundle's shaders.
  for (const Ref<SceneObject> child : object->Children())
    if (child->ActiveSelf()) ReplaceShader(child);
}

// ---- holding ----

void RuntimeBundleInfo::Bind(Binder referenceBinder, int assetBindId) {
  // Keeps the references sorted by id, which the binary searches need. With 3 and 7 present, 9 is
  // appended, 5 goes in between, and 7 again replaces the old holder.
  const bool newest = references.empty() || references.back().assetBindId < assetBindId;
  if (newest) return references.push_back({assetBindId, referenceBinder});
  RemoveBinding(assetBindId);
  references.insert(std::ranges::lower_bound(references, assetBindId, {}, &Binding::assetBindId),
                    {assetBindId, referenceBinder});
}

bool RuntimeBundleInfo::RemoveBinding(int assetBindId) {
  const auto found = std::ranges::lower_bound(references, assetBindId, {}, &Binding::assetBindId);
  if (found == references.end() || found->assetBindId != assetBindId) return false;
  references.erase(found);
  return true;
}

bool RuntimeBundleInfo::Unbind(int assetBindId) {
  // A negative id stands for no binding, and a persistent bundle is never let go.
  if (assetBindId < 0 || persistent) return false;
  const bool removed = RemoveBinding(assetBindId);
  // Runs even when nothing was removed: a bundle opened for a load that failed may be idle as
  // well.
  if (references.empty()) CheckInTime();
  return removed;
}

void RuntimeBundleInfo::Unbind(const std::vector<int>& bindIds) {
  for (const int assetBindId : bindIds) RemoveBinding(assetBindId);
  // One check after the whole list, so the bundle isn't queued while bindings are still being
  // taken away.
  if (references.empty()) CheckInTime();
}

void RuntimeBundleInfo::CheckInTime() {
  // Bundles without the flag wait for the strategy's regular check.
  if (info.inTimeUnload && bundleLoader) bundleLoader->RecycleStrategy->CheckBundle(*this);
}

bool RuntimeBundleInfo::IsAlive() {
  if (persistent) return true;
  const bool referenced = ReferenceCount > 0 || waitAsyncLoadTimes > 0;
  if (!loaded) return referenced;
  // Drops the bindings whose holders have gone without unbinding. The question therefore changes
  // `references`, and this is where forgotten bindings end.
  std::erase_if(references, [](const Binding& binding) { return !binding.holder; });
  return referenced || !references.empty();
}

void RuntimeBundleInfo::UnloadAssetBundle() {
  if (unloading) return;
  // Close sets `unloading`, so a second call, perhaps from a listener that the loader tells,
  // returns at the top.
  Close();
  bundleLoader->BundleUnloaded(*this);
}

void RuntimeBundleInfo::Close() {
  unloading = true;
  if (assetBundle) assetBundle->Unload(true);
  for (const Archive& archive : replaced_) archive->Unload(true);
}

// ---- copies ----

void ResourceRefKeeper::AddRef() {
  const auto* loader = dynamic_cast<AssetBundleLoader*>(Ambrel::Asseter::Loader().Get());
  // A keeper counts once however often this is called, and with another kind of loader it counts
  // nothing.
  if (!loader || runtimeBundleInfo) return;
  runtimeBundleInfo = loader->FindOpenBundle(bundleId);
  if (!runtimeBundleInfo) throw std::logic_error(fmt::format("资源包未加载不能挂载该脚本:{}", bundleId));
  ++runtimeBundleInfo->ReferenceCount;
}

void ResourceRefKeeper::RemoveRef() {
  if (removedRef || !runtimeBundleInfo) return;
  // Set before anything can throw, so that the destructor, which calls this again, can't lower the
  // count twice.
  removedRef = true;
  if (runtimeBundleInfo->BundleId() != bundleId)
    throw std::logic_error(fmt::format("资源包已经被卸载了，但是对象还持有它的引用:{}", bundleId));
  // The last copy to go may leave the bundle idle, so it is offered for unloading at once.
  if (--runtimeBundleInfo->ReferenceCount == 0) runtimeBundleInfo->CheckInTime();
}

// A copy that has never been active gets no OnDestroy.
ResourceRefKeeper::~ResourceRefKeeper() {
  // RemoveRef can throw, and an exception that leaves a destructor ends the program.
  Guarded([this] { RemoveRef(); });
}

DESCRIBE(RuntimeBundleInfo, SharedObject) {
  LOCALS(persistent, loaded, loadeFailed, ReferenceCount, waitAsyncLoadTimes);
  READ_ONLY(persistent, loaded, loadeFailed, ReferenceCount, waitAsyncLoadTimes);
  PROPERTY(Id, BundleId);
  PROPERTY(Name, Name);
  PROPERTY(WeakBindCount, WeakBindCount);
  PROPERTY(AssetsCount, AssetsCount);
  PROPERTY(IsAlive, IsAlive);
  METHODS(ToString);
}
DESCRIBE(ResourceRefKeeper, Component) {
  FIELDS(bundleId);
  METHODS(AddRef, RemoveRef);
}

}  // namespace Engine::Bundle
