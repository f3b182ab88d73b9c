// The loader of a build without bundles: it reads the built-in resources, binds nothing, keeps all that it
// has loaded and remembers missing main assets. Only asynchronous requests that read sub-assets take a frame.
#pragma once

#include <map>

#include "assets/sub_assets.h"
#include "platform/assets/kinds.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"

namespace platform {
class ObjectArchive;
}

namespace Engine::Ambrel {

class ResourcesLoader : public IAssetLoader {
 public:
  class ResourcesLoaderBehaviourBrige : public platform::Component {};

  ResourcesLoader();
  explicit ResourcesLoader(platform::Shared<platform::ObjectArchive> resources);  // replace the built-in ones
  ~ResourcesLoader() override;

  void Initialize() override;
  void Release() override;
  Asset LoadAsset(std::string_view assetPath, std::string_view subAssetName, Binder referenceBinder,
                  platform::Out<BindId> bindId) override;
  Assets LoadAllSubAssets(std::string_view assetPath, Binder referenceBinder,
                          platform::Out<BindId> bindId) override;
  void LoadAssetAsync(std::string_view assetPath, std::string_view subAssetName, Binder referenceBinder,
                      AssetCallback callback) override;
  void LoadAllSubAssetsAsync(std::string_view assetPath, Binder referenceBinder,
                             AssetsCallback callback) override;
  BindId Bind(std::string_view, Binder) override { return kNoBinding; }
  bool Unbind(BindId) override { return true; }
  void ForceAssetRecyleCheck() override {}

 private:
  enum class Atlases { AsSprites, AsTheyAre };
  const SubAssetTable* FindTable(std::string_view assetPath, Atlases atlases);
  Asset FindAsset(std::string_view assetPath, std::string_view subAssetName);
  Assets FindSubAssets(std::string_view assetPath);
  platform::Routine AnswerAsset(std::string assetPath, std::string subAssetName, AssetCallback callback);
  platform::Routine AnswerSubAssets(std::string assetPath, AssetsCallback callback);

  platform::Shared<platform::ObjectArchive> resources_;
  std::map<std::string, platform::KeptObject, std::less<>> mainAssetCache;
  std::vector<platform::KeptObject> tabled_;  // the assets that subAssetCache refers into
  std::map<std::string, SubAssetTable, std::less<>> subAssetCache;
  platform::Ref<ResourcesLoaderBehaviourBrige> brige;
};

}  // namespace Engine::Ambrel
