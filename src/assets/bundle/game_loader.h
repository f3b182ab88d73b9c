// The loader that the game installs. It is the bundle loader, but that a build which keeps its bundles on a
// server can have every archive fetched by name in place of opening files.
#pragma once

#include <string>
#include <vector>

#include "assets/bundle/loader.h"

namespace Engine::Bundle {

class AssetBundleLoaderEx : public AssetBundleLoader {
 public:
  using Archive = RuntimeBundleInfo::Archive;
  using Fetched = platform::Delegate<void(bool success, Archive archive)>;

  // The fetch hook; empty: files. It answers on the main thread, within the call or later, and may answer
  // again with a better archive. No archive is a failed open. A load that can't wait gives none until then.
  static inline platform::Delegate<void(std::string_view fileName, Fetched done)> LoadImp;
  static inline std::string Database{BundleDatabase::DatabasePath};  // the name to fetch the database by

  // `dbBundle`: what the hook gave for `Database`. Loads wait for their bundles on `host`.
  AssetBundleLoaderEx(platform::Shared<BundleRecycleStrategy> bundleRecycleStrategy,
                      platform::Ref<platform::Component> host, bool usenativeshader, Archive dbBundle = {});

  void PreloadAssets(const std::vector<std::string>& assets);  // warms the hook's cache; nothing stays open

 private:
  Archive OpenDatabase() override;
  bool Fetch(RuntimeBundleInfo& bundle) override;
  platform::Ref<platform::Component> WalkHost() const override;

  platform::Ref<platform::Component> app;
  Archive dbBundle;
};

}  // namespace Engine::Bundle
