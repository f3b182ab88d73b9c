// The second half of an asynchronous load: from the open bundle to the caller's answer.
#include "assets/bundle/requests.h"

#include <fmt/format.h>

#include "assets/asseter.h"
#include "assets/bundle/loader.h"
#include "base/log.h"

namespace Engine::Bundle {

using namespace platform;
using Ambrel::Asseter;
using Answer = LoadAssetAsyncRequest::Answer;
using Caller = LoadAssetAsyncRequest::AssetRequest;

// Fills only the field that fits the caller. An empty sub-asset name makes TryLoadCache look for
// the main asset.
Answer Caller::FromCache(const RuntimeBundleInfo& bundle, int assetId) const {
  if (loadAllSubAssets) return {.assets = bundle.TryLoadSubAssetsCache(assetId)};
  return {.asset = bundle.TryLoadCache(assetId, subAssetName)};
}

void Caller::Report(std::string_view assetPath, bool syncLoad, const Answer& answer, double waitTime,
                    double loadTime) const {
  if (!monitor) return;
  if (loadAllSubAssets)
    monitor->SubAssetsLoadComplete(assetPath, syncLoad, answer.assets, waitTime, loadTime);
  else
    monitor->AssetLoadComplete(assetPath, subAssetName, syncLoad, answer.asset, waitTime, loadTime);
}

void Caller::ReportAtOnce(std::string_view assetPath, const Answer& answer) const {
  // An answer from the cache is reported as synchronous, with no waiting time and all the time
  // since the request as load time.
  if (monitor) Report(assetPath, true, answer, 0, Asseter::Now() - requestTime);
}

void Caller::Call(const Answer& answer, Ambrel::BindId binding) const {
  if (loadSubAssetsCallback) loadSubAssetsCallback(answer.assets, binding);
  if (singleFileCallback) singleFileCallback(answer.asset, binding);
}

void AssetBundleLoader::RequestAsset(RuntimeBundleInfo& bundle, const AssetInfo& assetInfo,
                                     std::string_view assetPath, Binder referenceBinder, Caller& caller) {
  // Binds before the asset is there, so that the bundle is held from now on. AnswerCallers takes
  // the binding back if nothing comes.
  caller.bindId = BindReference(bundle, referenceBinder, caller.assetBindId);
  if (const Answer cached = caller.FromCache(bundle, assetInfo.id); cached.asset || cached.assets) {
    // Guarded apart from the callback, so that an exception in the monitor doesn't cost the caller
    // its answer.
    Guarded([&] { caller.ReportAtOnce(assetPath, cached); });
    Guarded([&] { caller.Call(cached, caller.bindId); });
    return;
  }

  // The entry stays until RunRequest has finished loading, so a caller can still join a request
  // that is already running.
  Shared<LoadAssetAsyncRequest>& request = uncompleteLoadAssetsMap[assetInfo.id];
  if (!request) {
    request = Make<LoadAssetAsyncRequest>();
    request->assetPath = assetPath;
    request->assetInfo = assetInfo;
    request->runtimeBundleInfo = &bundle;
    waitLoadAssetRequests.push_back(request);
  }
  // Read before the caller is moved away in the next line. The flag only ever goes from false to
  // true; RunRequest watches for that change.
  request->containsLoadSubAsset |= caller.WantsSubAssets();
  request->requests.push_back(std::move(caller));
  // IsAlive counts this, which keeps the recycle strategy off the bundle. AnswerCallers lowers it
  // once for each caller.
  ++bundle.waitAsyncLoadTimes;
  TryDispatchAsyncLoad();
}

// A request that ends in its first step calls this again; the outer call then goes on, in order.
void AssetBundleLoader::TryDispatchAsyncLoad() {
  if (std::exchange(dispatching_, true)) return;
  while (brige && loadingAssetRequests.size() < Concurrent && !waitLoadAssetRequests.empty()) {
    const Shared<LoadAssetAsyncRequest> request = std::move(waitLoadAssetRequests.front());
    waitLoadAssetRequests.pop_front();
    // Entered before the routine starts, since that may finish in its first step and erase the
    // entry. Entered afterwards, it would stay and take up one of the Concurrent places.
    loadingAssetRequests[request->assetInfo.id] = request;
    brige->StartRoutine(RunRequest(request), Component::Ends::Destroyed);
  }
  dispatching_ = false;
}

// The routine owns the request through its parameter, because both maps drop it before the callers
// are answered.
Routine AssetBundleLoader::RunRequest(Shared<LoadAssetAsyncRequest> request) {
  const Ref<RuntimeBundleInfo> bundle = request->runtimeBundleInfo;
  const AssetInfo asset = request->assetInfo;
  double beginLoadTime = Asseter::Now();

  while (bundle && !bundle->loadeFailed) {
    const bool withSubAssets = request->containsLoadSubAsset;
    // A synchronous load may have filled the cache since the request was made; then there is
    // nothing to load.
    if (withSubAssets ? bundle->subAssetCache.contains(asset.id) : bool(bundle->TryLoadCache(asset.id, {})))
      break;

    const Shared<platform::AssetRequest> loading = bundle->assetBundle->LoadAsync(asset.loadPath);
    co_await NextFrame();  // even from a quick disk, answers come a frame later
    co_await loading;
    // If the first caller wants the main asset and another asks for a sub-asset meanwhile, the
    // flag no longer matches and the result is dropped. The second round loads with sub-assets,
    // which fills the main cache too. As the flag can't go back, two rounds are the most. If the
    // bundle has gone, the loop condition ends it.
    if (!bundle || withSubAssets != request->containsLoadSubAsset) {  // a late caller wants sub-assets
      beginLoadTime = Asseter::Now();
      continue;
    }
    // An exception from a processor must not end the routine here, or the request would keep its
    // place and its callers would get no answer.
    Guarded([&] {
      withSubAssets ? bundle->LoadSubAssetsCompleted(asset, loading->AllAssets())
                    : bundle->LoadMainAssetCompleted(asset, loading->Asset());
    });
    break;
  }

  // Whoever asks from now on starts a new request.
  loadingAssetRequests.erase(asset.id);
  uncompleteLoadAssetsMap.erase(asset.id);
  // The freed place is filled before the callbacks run, as one of them may release the loader.
  TryDispatchAsyncLoad();
  AnswerCallers(*request, beginLoadTime);
}

void AssetBundleLoader::AnswerCallers(const LoadAssetAsyncRequest& request, double beginLoadTime) {
  const Ref<RuntimeBundleInfo> bundle = request.runtimeBundleInfo;
  const bool failed = !bundle || bundle->loadeFailed;
  const double loadTime = Asseter::Now() - beginLoadTime;
  // All failures are reported before the first callback runs, with the whole time given as waiting
  // time and none as load time.
  if (failed)
    for (const Caller& caller : request.requests)
      Guarded([&] { caller.Report(request.assetPath, false, {}, loadTime, 0); });

  for (const Caller& caller : request.requests) {
    if (!initlized) return;  // the last callback has released the loader
    // The bundle is tested again for each caller, since an earlier callback may have unloaded it.
    Answer answer = failed || !bundle ? Answer() : caller.FromCache(*bundle, request.assetInfo.id);
    // Whoever asked for all sub-assets gets an array of length 0, not a missing one.
    if (caller.loadAllSubAssets && !answer.assets) answer.assets.Resize(0);
    // Lowered before Unbind, whose idle check would otherwise still see a waiting load and leave
    // the bundle open.
    if (bundle) --bundle->waitAsyncLoadTimes;
    if (bundle && answer.IsEmpty()) bundle->Unbind(caller.assetBindId);
    if (!failed) {
      if (!answer.asset && !caller.subAssetName.empty())
        LogError(fmt::format("资源加载失败:{}->{}", request.assetInfo.loadPath.View(), caller.subAssetName));
      const double waitTime = beginLoadTime - caller.requestTime;
      Guarded([&] { caller.Report(request.assetPath, false, answer, waitTime, loadTime); });
    }
    Guarded([&] { caller.Call(answer, answer.IsEmpty() ? Ambrel::kNoBinding : caller.bindId); });
  }
}

}  // namespace Engine::Bundle
