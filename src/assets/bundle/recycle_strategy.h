// Decides when a bundle that nothing holds any more is unloaded. The loader itself only unloads a
// dependency whose last user has been unloaded.
#pragma once

#include <cstddef>
#include <deque>
#include <unordered_map>
#include <vector>

#include "base/type.h"

namespace Engine::Bundle {

class AssetBundleLoader;
class RuntimeBundleInfo;

class BundleRecycleStrategy : public platform::SharedObject {
 public:
  platform::Ref<AssetBundleLoader> Loader;  // set before Initialize

  virtual void Initialize() = 0;
  virtual void Release() = 0;
  virtual void OnForceAssetRecyleCheck() = 0;  // called when memory is short
  // Called when a bundle with inTimeUnload may have become idle.
  virtual void CheckBundle(RuntimeBundleInfo& runtimeBundleInfo) = 0;
};

// Looks at all open bundles at a fixed interval. An idle one gets a deadline, and is unloaded by the first
// check after that; being found in use clears the deadline.
class FixedTimeCheckRecycleStrategy : public BundleRecycleStrategy {
 public:
  explicit FixedTimeCheckRecycleStrategy(float checkFrequencyTime = 1, float delayUnloadedBundleTime = 2,
                                         int unloadUnusedBundleNumberOfFrame = 40);

  float CheckFrequencyTime;  // seconds of game time: a paused game checks nothing
  float DelayUnloadedBundleTime;  // seconds of real time
  int UnloadUnusedBundleNumberOfFrame;  // most unloads in the frame of a check; the rest follow in the next

  void Initialize() override;
  void Release() override;
  void OnForceAssetRecyleCheck() override;  // unloads every idle bundle, at once
  void CheckBundle(RuntimeBundleInfo& runtimeBundleInfo) override;  // if idle, unloads it after the frame

  void OnBundleLoaded(RuntimeBundleInfo& runtimeBundleInfo);
  void OnBundleUnloaed(RuntimeBundleInfo& runtimeBundleInfo);
  void OnUpdate();

 private:
  friend void Describe(platform::Describer<FixedTimeCheckRecycleStrategy>);
  struct ItemInfo {
    int id = 0;
    platform::Ref<RuntimeBundleInfo> BundleInfo;
    double WillDieTime = -1;  // real time; negative: none
  };
  void Check();
  bool UnloadNext();  // false when the bundle has gone, or is in use again

  std::vector<ItemInfo> loadedBundles;
  std::unordered_map<int, std::size_t> places_;  // in loadedBundles, by bundle id
  std::deque<platform::Ref<RuntimeBundleInfo>> unloadingBundles;
  float lastCehckTime = 0;
  int currentFrameUnloadCount = 0;
};

}  // namespace Engine::Bundle
