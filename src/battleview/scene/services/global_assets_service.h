// Finds the assets that every battle needs by their names in the table "BattlePreloadConfig". Of pooled
// templates it knows the paths; the others, the plain assets, it loads once and keeps.
#pragma once

#include <map>
#include <vector>

#include "battleview/runtime/scene_service.h"
#include "platform/assets/kinds.h"

namespace BattleSystemConfig {
enum class ESkillSource : std::int32_t;
enum class ESkillType : std::int32_t;
}  // namespace BattleSystemConfig

namespace BattleNew::Views::Services {

class GlobalAssetsService : public SceneService {
 public:
  using Asset = platform::Ref<platform::Object>;

  bool IsReady = false;  // the plain assets have been loaded

  void CollectingPreloadInfos();  // adds the pooled templates to the preload plan
  void LoadGlobalAsset();  // once loaded, raises the scene manager's OnAssetsLoaded; joins a running load
  void UObjAssetReady(platform::Delegate<void()> callback);  // reloads plain assets, or joins a running load

  // Absent or null for an unknown name. GetAsset knows only preloaded templates, GetPath all pooled ones.
  platform::Text GetAsset(std::string_view name) const;
  platform::Text GetPath(std::string_view key) const;
  Asset GetUObjAsset(std::string_view name) const;
  template <class T>
  platform::AssetOf<T> GetUObjAsset(std::string_view name) const {  // null also if it is no T
    return platform::AssetAs<T>(GetUObjAsset(name));
  }

  // Ignore empty names and paths and null assets; a name that is taken throws.
  void AddAsset(platform::Text name, platform::Text assetPath);
  void AddUObjAsset(platform::Text name, Asset obj);

  // The name of a cast's painting effect; absent for casts that have none.
  platform::Text GetSkillPaintPoolName(int camp, BattleSystemConfig::ESkillSource skillSource,
                                       BattleSystemConfig::ESkillType skillType) const;

  void BattlePrepare() override;
  void Destroy() override;

 private:
  friend void Describe(platform::Describer<GlobalAssetsService>);
  template <class T>
  using ByName = std::map<std::string, T, std::less<>>;
  void OnLoaded(const std::string& name, Asset asset);
  void BecomeReady();

  ByName<platform::Text> assetMap, preloadDic;
  ByName<Asset> assetUObjMap;
  std::vector<platform::Delegate<void()>> waiting_;  // for the running load
  int loading_ = 0, load_ = 0;  // assets still to come; the load's number
};

}  // namespace BattleNew::Views::Services
