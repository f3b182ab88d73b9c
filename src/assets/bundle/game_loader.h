// The loader that the game installs: the bundle loader, with a hook for builds that keep their bundles on a
// server. The hook fetches every archive by name, in place of opening files.
#pragma once

#include <string>
#include <vector>

#include "assets/bundle/loader.h"

namespace Engine::Bundle {

class AssetBundleLoaderEx : public AssetBundleLoader {
 public:
  using Archive = RuntimeBundleInfo::Archive;
  using Fetched = platform::Delegate<void(bool success, Archive archive)>;

  // The fetch hook; empty: files. It calls `done` on the main thread, within the call or later, and may do so
  // again with a better archive. A null archive fails the open, and the loader asks again later. Synchronous
  // loads get null meanwhile.
  static inline platform::Delegate<void(std::string_view fileName, Fetched done)> LoadImp;
  static inline std::string Database{BundleDatabase::DatabasePath};  // the name to fetch the database by

  // `dbBundle`: what the hook gave for `Database`. `host` runs the routines that wait for bundles.
  AssetBundleLoaderEx(platform::Shared<BundleRecycleStrategy> bundleRecycleStrategy,
                      platform::Ref<platform::Component> host, bool usenativeshader, Archive dbBundle = {});

  void Initialize() override;
  void PreloadAssets(const std::vector<std::string>& assets);  // warms the hook's cache; nothing stays open

 private:
  Archive OpenDatabase() override;
  bool Fetch(RuntimeBundleInfo& bundle) override;
  platform::Routine FetchLostBundles();
  platform::Ref<platform::Component> WalkHost() const override;

  platform::Ref<platform::Component> app;
  Archive dbBundle;
};

}  // namespace Engine::Bundle
