/*
 * Keeps a list of the open bundles, fed by the loader's events, and unloads idle ones from the
 * late update of a frame. Check, CheckBundle and OnForceAssetRecyleCheck put idle bundles in one
 * queue, which UnloadNext empties from the front. The loader's events change the list, so the code
 * that walks it only queues bundles and leaves the unloading until the walk is over.
 */
#include "assets/bundle/recycle_strategy.h"

#include <algorithm>

#include "assets/bundle/loader.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "platform/scene/time.h"

namespace Engine::Bundle {

using platform::Ref;
using platform::Time;

FixedTimeCheckRecycleStrategy::FixedTimeCheckRecycleStrategy(float checkFrequencyTime,
                                                             float delayUnloadedBundleTime,
                                                             int unloadUnusedBundleNumberOfFrame)
    : CheckFrequencyTime(checkFrequencyTime),
      DelayUnloadedBundleTime(delayUnloadedBundleTime),
      UnloadUnusedBundleNumberOfFrame(unloadUnusedBundleNumberOfFrame) {}

void FixedTimeCheckRecycleStrategy::Initialize() {
  Loader->OnBundleLoaded += {this, &FixedTimeCheckRecycleStrategy::OnBundleLoaded};
  Loader->OnBundleUnloaed += {this, &FixedTimeCheckRecycleStrategy::OnBundleUnloaed};
  Loader->brige->OnLateUpdate += {this, &FixedTimeCheckRecycleStrategy::OnUpdate};
}

void FixedTimeCheckRecycleStrategy::Release() {
  Loader->OnBundleLoaded -= {this, &FixedTimeCheckRecycleStrategy::OnBundleLoaded};
  Loader->OnBundleUnloaed -= {this, &FixedTimeCheckRecycleStrategy::OnBundleUnloaed};
  // The bridge may have gone before the strategy is released, so it is tested; the loader must
  // still be there.
  if (Loader->brige) Loader->brige->OnLateUpdate -= {this, &FixedTimeCheckRecycleStrategy::OnUpdate};
  loadedBundles.clear();
  places_.clear();
  unloadingBundles.clear();
}

void FixedTimeCheckRecycleStrategy::OnBundleLoaded(RuntimeBundleInfo& runtimeBundleInfo) {
  // Keeps the rule that places_ gives the index of each id in loadedBundles. With three entries, a
  // new id gets place 3 and the slot is added next. A known id keeps its slot, and the fresh entry
  // also clears its deadline.
  const auto [place, isNew] = places_.try_emplace(runtimeBundleInfo.BundleId(), loadedBundles.size());
  if (isNew) loadedBundles.emplace_back();
  loadedBundles[place->second] = {runtimeBundleInfo.BundleId(), &runtimeBundleInfo};
}

void FixedTimeCheckRecycleStrategy::OnBundleUnloaed(RuntimeBundleInfo& runtimeBundleInfo) {
  const auto found = places_.find(runtimeBundleInfo.BundleId());
  if (found == places_.end()) return;
  const std::size_t place = found->second;
  if (loadedBundles[place].BundleInfo.Get() != &runtimeBundleInfo) return;  // a newer one has its place
  // Fills the gap with the last entry, so nothing else moves: removing place 1 of 4 puts entry 3
  // there and records its new place.
  loadedBundles[place] = loadedBundles.back();
  places_[loadedBundles[place].id] = place;
  loadedBundles.pop_back();
  // Has to come after the place is rewritten above: when the removed entry was itself the last
  // one, that line writes its own id again.
  places_.erase(runtimeBundleInfo.BundleId());
}

void FixedTimeCheckRecycleStrategy::CheckBundle(RuntimeBundleInfo& runtimeBundleInfo) {
  HOTFIX(this, runtimeBundleInfo);
  // Only queues the bundle, without regard to DelayUnloadedBundleTime. The call can come from
  // inside a load that has just given its binding back, so the unload itself waits for OnUpdate.
  if (runtimeBundleInfo.IsAlive() || !places_.contains(runtimeBundleInfo.BundleId())) return;
  const Ref<RuntimeBundleInfo> bundle = &runtimeBundleInfo;
  if (std::ranges::find(unloadingBundles, bundle) == unloadingBundles.end())
    unloadingBundles.push_back(bundle);
}

void FixedTimeCheckRecycleStrategy::OnForceAssetRecyleCheck() {
  HOTFIX(this);
  // The walk below finds the idle bundles already queued as well; without this they would be
  // queued twice.
  unloadingBundles.clear();
  for (const ItemInfo& item : loadedBundles)
    if (item.BundleInfo && !item.BundleInfo->IsAlive()) unloadingBundles.push_back(item.BundleInfo);
  while (!unloadingBundles.empty()) UnloadNext();
}

void FixedTimeCheckRecycleStrategy::OnUpdate() {
  lastCehckTime += Time::Delta();
  if (lastCehckTime > CheckFrequencyTime) Check();
  // The count starts again only in Check. With 100 idle bundles and a limit of 40, the frame of
  // the check unloads 40; in the next frame the count goes on from 41, never equals 40, and the
  // other 60 go. Bundles that UnloadNext skips aren't counted.
  while (!unloadingBundles.empty())
    if (UnloadNext() && ++currentFrameUnloadCount == UnloadUnusedBundleNumberOfFrame) break;
}

void FixedTimeCheckRecycleStrategy::Check() {
  lastCehckTime = 0;
  currentFrameUnloadCount = 0;
  unloadingBundles.clear();
  const double now = Time::Real();
  // With a delay of 2, a bundle found idle at 10.0 gets the deadline 12.0; a check at 11.0 leaves
  // it alone, and the first at 12.0 or later queues it. A delay of 0 or less queues it the first
  // time it is found idle.
  for (auto& [id, bundle, willDieTime] : loadedBundles)
    if (!bundle || bundle->IsAlive())
      willDieTime = -1;
    else if (DelayUnloadedBundleTime <= 0 || (willDieTime >= 0 && now >= willDieTime))
      unloadingBundles.push_back(bundle);
    else if (willDieTime < 0)
      willDieTime = now + DelayUnloadedBundleTime;
}

// Looks at the bundle again, since listeners to the last unload may have loaded from it.
bool FixedTimeCheckRecycleStrategy::UnloadNext() {
  const Ref<RuntimeBundleInfo> bundle = unloadingBundles.front();
  unloadingBundles.pop_front();
  if (!bundle) return false;
  if (bundle->IsAlive()) {
    // Without this the old deadline would stand, and the bundle could go at the next check that
    // finds it idle instead of getting the whole delay again.
    loadedBundles[places_.at(bundle->BundleId())].WillDieTime = -1;
    return false;
  }
  bundle->UnloadAssetBundle();
  return true;
}

DESCRIBE(BundleRecycleStrategy, platform::SharedObject) {
  LOCALS(Loader);
  READ_ONLY(Loader);
}
DESCRIBE(FixedTimeCheckRecycleStrategy, BundleRecycleStrategy) {
  LOCALS(CheckFrequencyTime, DelayUnloadedBundleTime, UnloadUnusedBundleNumberOfFrame);
  METHODS(OnForceAssetRecyleCheck, CheckBundle);
  HIDDEN(loadedBundles, places_, unloadingBundles, lastCehckTime, currentFrameUnloadCount);
}

}  // namespace Engine::Bundle
