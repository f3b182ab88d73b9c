#include "assets/bundle/loader.h"

#include <algorithm>
#include <limits>
#include <unordered_set>

#include "assets/asseter.h"
#include "assets/bundle/downloads_plan.h"
#include "assets/bundle/paths.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/device/disk.h"
#include "platform/scene/scene.h"

namespace Engine::Bundle {

using namespace platform;
using Ambrel::Asseter, Ambrel::kNoBinding;

namespace {

LoadAssetAsyncRequest::AssetRequest NewCaller(std::string_view subAssetName, bool loadAllSubAssets) {
  return {.subAssetName = std::string(subAssetName),
          .loadAllSubAssets = loadAllSubAssets,
          .requestTime = Asseter::Now(),
          .monitor = Asseter::AssetLoadMonitor};
}

void LogUnknown(std::string_view assetPath) { LogError("未找到资源:" + std::string(assetPath)); }

Ref<ResourceRefKeeper> KeeperOf(Asset target) {
  const Ref<SceneObject> object = target.As<SceneObject>();
  return object ? object->Get<ResourceRefKeeper>() : nullptr;
}

// Keeps a bundle open while processors or a new copy's hooks run: they may force a recycle check.
class InUse {
 public:
  explicit InUse(Ref<RuntimeBundleInfo> bundle) : bundle_(bundle) {
    if (bundle_) ++bundle_->ReferenceCount;
  }
  InUse(const InUse&) = delete;
  ~InUse() {
    if (bundle_) --bundle_->ReferenceCount;
  }

 private:
  const Ref<RuntimeBundleInfo> bundle_;
};

Ref<RuntimeBundleInfo> BundleOf(const AssetBundleLoader& loader, Asset original) {
  const Ref<ResourceRefKeeper> keeper = KeeperOf(original);
  return keeper ? loader.FindOpenBundle(keeper->bundleId) : nullptr;
}

Ref<SceneObject> CountCopy(Ref<SceneObject> copy) {
  if (const Ref<ResourceRefKeeper> keeper = KeeperOf(copy)) keeper->AddRef();
  return copy;
}

// One listener's error keeps neither the others nor the loader from their work.
void Raise(const Delegate<void(RuntimeBundleInfo&)>& event, RuntimeBundleInfo& bundle) {
  for (const auto& listener : event.Entries())
    if (listener) Guarded([&] { listener(bundle); });
}

}  // namespace

void AssetBundleLoader::BundleLoaderBehaviourBrige::OnLateFrame() {
  if (OnLateUpdate) OnLateUpdate();
}

AssetBundleLoader::AssetBundleLoader(Shared<BundleRecycleStrategy> bundleRecycleStrategy)
    : RecycleStrategy(bundleRecycleStrategy ? bundleRecycleStrategy : Make<FixedTimeCheckRecycleStrategy>()) {
}

void AssetBundleLoader::Initialize() {
  HOTFIX(this);
  if (std::exchange(initlized, true)) throw std::logic_error("重复初始化");
  const SceneObject host = platform::SceneObject::Create("BundleLoaderBrige");
  host->KeepAcrossLoads();
  brige = host->Add<BundleLoaderBehaviourBrige>();
  RecycleStrategy->Loader = this;
  RecycleStrategy->Initialize();

  ReadDatabase();
  PreloadBundles();
}

void AssetBundleLoader::ReadDatabase() {
  try {
    const RuntimeBundleInfo::Archive archive = OpenDatabase();
    database = AssetAs<BundleDatabase>(archive->Load(BundleDatabase::DatabaseName));
    archive->Unload(false);
    if (!database) throw std::runtime_error("the bundle database can't be read");
    database->Initialize();
  } catch (...) {  // at the next start the packaged database replaces a downloaded one
    if (IsFile(BundlePathUtils::ExternalDatabasePath())) Guarded(DownloadsPlan::WriteClearing);
    throw;
  }
}

RuntimeBundleInfo::Archive AssetBundleLoader::OpenDatabase() {
  return ObjectArchive::Open(BundlePathUtils::GetDatabasePath(ForceLoadStreamingAssetsBundles));
}

void AssetBundleLoader::PreloadBundles() {
  for (const int id : database->preloads)
    --Hold(database->bundleInfos.at(std::size_t(id)), {.filesOnly = true})->ReferenceCount;
}

void AssetBundleLoader::Release() {
  HOTFIX(this);
  if (!std::exchange(initlized, false)) return;
  RecycleStrategy->Release();
  if (database) database->Destroy();
  if (brige) DestroyNow(brige->object);
  uncompleteLoadAssetsMap.clear();
  waitLoadAssetRequests.clear();
  loadingAssetRequests.clear();
  for (auto* bundles : {&loadedBundleMap, &opening_}) {
    for (const auto& [id, bundle] : std::exchange(*bundles, {})) {
      bundle->Close();
      bundle->Destroy();
    }
  }
}

// ---- bundles ----

std::vector<AssetBundleLoader::Bundle> AssetBundleLoader::OpenBundles() const {
  HOTFIX(this);
  std::vector<Bundle> bundles;
  for (const auto& [id, bundle] : loadedBundleMap) bundles.push_back(bundle);
  std::ranges::sort(bundles, {}, [](const Bundle& bundle) { return bundle->BundleId(); });
  return bundles;
}

Ref<RuntimeBundleInfo> AssetBundleLoader::FindOpenBundle(int bundleId) const {
  const auto found = loadedBundleMap.find(bundleId);
  return found == loadedBundleMap.end() || found->second->unloading ? nullptr : found->second.Get();
}

bool AssetBundleLoader::IsPersistent(const BundleInfo& bundleInfo) const {
  const auto basic = std::ranges::find(database->basics, bundleInfo.id);
  return (basic != database->basics.end() && basic != database->basics.begin()) || bundleInfo.Persistent();
}

// A bundle takes references on its dependencies only once, however many callers come before its archive.
AssetBundleLoader::Bundle AssetBundleLoader::Hold(const BundleInfo& bundleInfo, Walk walk) {
  Bundle bundle(FindOpenBundle(bundleInfo.id).Get());
  if (!bundle && opening_.contains(bundleInfo.id)) bundle = opening_[bundleInfo.id];
  if (bundle) {
    ++bundle->ReferenceCount;
    return bundle;
  }

  bundle = Make<RuntimeBundleInfo>(*this, bundleInfo, IsPersistent(bundleInfo));
  bundle->ReferenceCount = 1;
  opening_[bundleInfo.id] = bundle;
  if (walk.later) HoldDependencies(*bundle, walk);
  if (walk.filesOnly || !Fetch(*bundle))
    bundle->LoadAssetBundle(walk.later ? RuntimeBundleInfo::Preload::No
                                       : RuntimeBundleInfo::Preload::AsFlagged);
  HoldDependencies(*bundle, walk);
  return bundle;
}

void AssetBundleLoader::HoldDependencies(RuntimeBundleInfo& bundle, Walk walk) {
  if (!bundle.dependencies.empty()) return;
  const int count = bundle.info.depends.size();
  bundle.dependencies.resize(std::size_t(count));
  for (int step = 0; step < count; ++step) {
    const int i = walk.later ? count - 1 - step : step;
    const Bundle dependency = Hold(database->bundleInfos.at(std::size_t(bundle.info.depends[i])), walk);
    bundle.dependencies[std::size_t(i)] = dependency;
  }
}

bool AssetBundleLoader::HasAllCome(const RuntimeBundleInfo& bundle) const {
  if (opening_.empty()) return true;
  std::unordered_set<const RuntimeBundleInfo*> seen{&bundle};
  for (std::vector<const RuntimeBundleInfo*> ahead{&bundle}; !ahead.empty();) {
    const RuntimeBundleInfo* next = ahead.back();
    ahead.pop_back();
    if (opening_.contains(next->BundleId())) return false;
    for (const Ref<RuntimeBundleInfo> dependency : next->dependencies)
      if (dependency && seen.insert(dependency.Get()).second) ahead.push_back(dependency.Get());
  }
  return true;
}

AssetBundleLoader::Bundle AssetBundleLoader::GetOrCreateBundleRuntimeInfo(const BundleInfo& bundleInfo) {
  Bundle bundle = Hold(bundleInfo, {});
  --bundle->ReferenceCount;
  return bundle;
}

void AssetBundleLoader::GetOrCreateBundleRuntimeInfoAsync(const BundleInfo& bundleInfo,
                                                          Delegate<void(RuntimeBundleInfo&)> callback) {
  const Bundle bundle = Hold(bundleInfo, {.later = true});
  WalkHost()->StartRoutine(AwaitBundle(bundle, std::move(callback)), Component::Ends::Destroyed);
}

Routine AssetBundleLoader::AwaitBundle(Bundle bundle, Delegate<void(RuntimeBundleInfo&)> callback) {
  while (bundle && !HasAllCome(*bundle)) co_await NextFrame();
  if (!bundle) co_return;  // the loader was released
  --bundle->ReferenceCount;
  if (callback) callback(*bundle);
}

void AssetBundleLoader::BundleLoaded(RuntimeBundleInfo& bundle) {
  loadedBundleMap[bundle.BundleId()] = Bundle(&bundle);
  opening_.erase(bundle.BundleId());
  Raise(OnBundleLoaded, bundle);
}

void AssetBundleLoader::BundleUnloaded(RuntimeBundleInfo& bundle) {
  const Bundle going(&bundle);
  for (const Ref<RuntimeBundleInfo> dependency : bundle.dependencies) {
    if (!dependency || --dependency->ReferenceCount > 0) continue;
    if (dependency->loaded && !dependency->IsAlive()) dependency->UnloadAssetBundle();
  }
  if (going) Raise(OnBundleUnloaed, bundle);
  const auto listed = loadedBundleMap.find(bundle.BundleId());  // a listener may have opened it anew
  if (listed != loadedBundleMap.end() && listed->second == going) loadedBundleMap.erase(listed);
  if (going) bundle.Destroy();
}

// ---- loads ----

LoadAssetAsyncRequest::Answer AssetBundleLoader::LoadNow(std::string_view assetPath, Binder referenceBinder,
                                                         Caller& caller) {
  LoadAssetAsyncRequest::Answer answer;
  if (const AssetInfo* asset = database->GetAssetInfo(assetPath)) {
    const Bundle bundle = GetOrCreateBundleRuntimeInfo(*asset->bundleInfo);
    caller.bindId = BindReference(*bundle, referenceBinder, caller.assetBindId);
    if (const InUse loading(bundle); caller.loadAllSubAssets)
      answer.assets = bundle->LoadSubAssets(*asset, caller.assetBindId);
    else
      answer.asset = bundle->LoadAsset(*asset, caller.subAssetName, caller.assetBindId);
    // Again: the bundle could not be unloaded while `loading` held it.
    if (bundle && answer.IsEmpty()) bundle->Unbind(caller.assetBindId);
  } else {
    LogUnknown(assetPath);
  }
  caller.ReportAtOnce(assetPath, answer);
  return answer;
}

void AssetBundleLoader::LoadLater(std::string_view assetPath, Binder referenceBinder, Caller& caller) {
  const AssetInfo* asset = database->GetAssetInfo(assetPath);
  if (!asset) {
    caller.ReportAtOnce(assetPath, {});
    LogUnknown(assetPath);
    return caller.Call({}, kNoBinding);
  }
  const Ref<RuntimeBundleInfo> open = FindOpenBundle(asset->bundleInfo->id);
  if (open && HasAllCome(*open)) return RequestAsset(*open, *asset, assetPath, referenceBinder, caller);

  GetOrCreateBundleRuntimeInfoAsync(
      *asset->bundleInfo,
      [this, asset = *asset, path = std::string(assetPath), referenceBinder, caller = std::move(caller)](
          RuntimeBundleInfo& bundle) mutable { RequestAsset(bundle, asset, path, referenceBinder, caller); });
}

Asset AssetBundleLoader::LoadAsset(std::string_view assetPath, std::string_view subAssetName,
                                   Binder referenceBinder, Out<BindId> bindId) {
  bindId = kNoBinding;
  HOTFIX(this, assetPath, subAssetName, referenceBinder, bindId);
  Caller caller = NewCaller(subAssetName, false);
  const Asset asset = LoadNow(assetPath, referenceBinder, caller).asset;
  bindId = caller.bindId;
  return asset;
}

Assets AssetBundleLoader::LoadAllSubAssets(std::string_view assetPath, Binder referenceBinder,
                                           Out<BindId> bindId) {
  bindId = kNoBinding;
  HOTFIX(this, assetPath, referenceBinder, bindId);
  Caller caller = NewCaller({}, true);
  Assets assets = LoadNow(assetPath, referenceBinder, caller).assets;
  bindId = caller.bindId;
  return assets;
}

void AssetBundleLoader::LoadAssetAsync(std::string_view assetPath, std::string_view subAssetName,
                                       Binder referenceBinder, Ambrel::AssetCallback callback) {
  HOTFIX(this, assetPath, subAssetName, referenceBinder, callback);
  Caller caller = NewCaller(subAssetName, false);
  caller.singleFileCallback = std::move(callback);
  LoadLater(assetPath, referenceBinder, caller);
}

void AssetBundleLoader::LoadAllSubAssetsAsync(std::string_view assetPath, Binder referenceBinder,
                                              Ambrel::AssetsCallback callback) {
  HOTFIX(this, assetPath, referenceBinder, callback);
  Caller caller = NewCaller({}, true);
  caller.loadSubAssetsCallback = std::move(callback);
  LoadLater(assetPath, referenceBinder, caller);
}

// ---- bindings and copies ----

Ambrel::BindId AssetBundleLoader::BindReference(RuntimeBundleInfo& bundle, Binder referenceBinder,
                                                int& assetBindId) {
  assetBindId = -1;
  if (!referenceBinder || bundle.persistent) return kNoBinding;
  assetBindId = bindIdCache;
  bindIdCache = bindIdCache % std::numeric_limits<int>::max() + 1;
  bundle.Bind(referenceBinder, assetBindId);
  return BindId(bundle.BundleId()) << 32 | assetBindId;
}

Ambrel::BindId AssetBundleLoader::Bind(std::string_view assetPath, Binder referenceBinder) {
  HOTFIX(this, assetPath, referenceBinder);
  const AssetInfo* asset = database->GetAssetInfo(assetPath);
  const Ref<RuntimeBundleInfo> bundle = asset ? FindOpenBundle(asset->bundleInfo->id) : nullptr;
  int assetBindId = -1;
  return bundle ? BindReference(*bundle, referenceBinder, assetBindId) : kNoBinding;
}

bool AssetBundleLoader::Unbind(BindId bindId) {
  HOTFIX(this, bindId);
  const Ref<RuntimeBundleInfo> bundle = FindOpenBundle(int(bindId >> 32));
  return bundle && bundle->Unbind(int(bindId));
}

void AssetBundleLoader::ForceAssetRecyleCheck() {
  HOTFIX(this);
  RecycleStrategy->OnForceAssetRecyleCheck();
}

Ref<SceneObject> AssetBundleLoader::Instantiate(SceneObject original, SceneObject transform) {
  HOTFIX(this, original, transform);
  const InUse copying(BundleOf(*this, original));
  return CountCopy(IAssetLoader::Instantiate(original, transform));
}

Ref<SceneObject> AssetBundleLoader::Instantiate(SceneObject original, SceneObject transform,
                                                bool instantiateInWorldSpace) {
  HOTFIX(this, original, transform, instantiateInWorldSpace);
  const InUse copying(BundleOf(*this, original));
  return CountCopy(IAssetLoader::Instantiate(original, transform, instantiateInWorldSpace));
}

KeptObject AssetBundleLoader::Instantiate(Asset original) {  // no HOTFIX: a script cannot give a KeptObject
  const InUse copying(BundleOf(*this, original));
  KeptObject copy = IAssetLoader::Instantiate(original);
  CountCopy(copy.Get().As<platform::SceneObject>());
  return copy;
}

void AssetBundleLoader::Destroy(Asset target) {
  HOTFIX(this, target);
  if (const Ref<ResourceRefKeeper> keeper = KeeperOf(target)) keeper->RemoveRef();
  IAssetLoader::Destroy(target);
}

void AssetBundleLoader::DestroyImmediate(Asset target) {
  HOTFIX(this, target);
  if (const Ref<ResourceRefKeeper> keeper = KeeperOf(target)) keeper->RemoveRef();
  IAssetLoader::DestroyImmediate(target);
}

DESCRIBE(AssetBundleLoader, Ambrel::IAssetLoader) {
  LOCALS(Concurrent, UseNativeShater, ForceLoadStreamingAssetsBundles, OnBundleLoaded, OnBundleUnloaed);
  PROPERTY(RecycleStrategy, GetRecycleStrategy);
  METHODS(OpenBundles);
  // Described again, so that hot fixes can name this class's own methods.
  METHODS(Initialize, Release, LoadAsset, LoadAllSubAssets, LoadAssetAsync, LoadAllSubAssetsAsync, Bind,
          Unbind, ForceAssetRecyleCheck, Destroy, DestroyImmediate);
  using Place = Ref<SceneObject>;
  METHOD("Instantiate",
         [](AssetBundleLoader& self, Asset original) { return self.Instantiate(original).ToAny(); });
  METHOD("Instantiate", [](AssetBundleLoader& self, Place original, Place parent) {
    return self.Instantiate(original, parent);
  });
  METHOD("Instantiate", [](AssetBundleLoader& self, Place original, Place parent, bool inWorldSpace) {
    return self.Instantiate(original, parent, inWorldSpace);
  });
}

}  // namespace Engine::Bundle
