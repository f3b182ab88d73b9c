// The main object. Its creation brings the game's services up, in this order: asset loader, application
// object, loading hooks, graphics, configuration, scripts. Then it keeps one-shot timers and answers the
// system's notice of low memory, until a soft restart destroys it.
#pragma once

#include "assets/asset_loader.h"
#include "game/yb_custom_setting.h"
#include "platform/scene/singleton.h"

namespace platform {
class ObjectArchive;
}
namespace Engine::Bundle {
class IBundleDecryptor;
class IBundleProcessor;
}  // namespace Engine::Bundle

class GraphicsSettingAsset;

class Main : public OvoSingleton<Main> {
 public:
  using Action = platform::Delegate<void()>;

  static constexpr std::string_view GSAsset = "GraphicsSettingAsset", GameSystemConfig = "GameSystemConfig";
  static constexpr int MBSize = 1048576;
  static inline std::string currLanguageString, currtCommonCountry;  // for AssetReplace

  // Prepares the remote packages of a build that fetches its bundles, as a routine of `host`. `answer` gets
  // whether that worked.
  static inline platform::Delegate<void(platform::Ref<Component> host, platform::Delegate<void(bool)> answer)>
      InitResource = SetUpRemotePackages;

  bool LuaLoginSceneLoadindCompleted = false;  // set by scripts: their first screen is ready
  float lastLowTime = 0;  // game time

  void Init() override;
  void InitAsseter(Action call);
  void OnAsseterInit();
  void Dispose() override;

  // Calls once, in the first frame whose game time is later than `cd` seconds from now; of those due together
  // the newest first. An error in it is logged.
  void AddTime(Action call, float cd);
  void OnLowMemory();

  static std::string AssetReplace(std::string_view path);  // to the current language and country
  // Both throw for an unknown name.
  static platform::Shared<Engine::Bundle::IBundleProcessor> CreateCustomProcessor(std::string_view typeName);
  static platform::Shared<Engine::Bundle::IBundleDecryptor> CreateCustomDecryptor(std::string_view typeName);

  void OnFrame() override;

 private:
  struct ABCTime {
    float endTime;
    Action call;
  };
  void SetUpPackages();
  void OnPackagesSetUp(bool success);
  void FetchDatabase(Action installed);
  void InstallLoader(platform::Shared<platform::ObjectArchive> database);
  void StartGraphics(platform::Shared<GraphicsSettingAsset> settings, Engine::Ambrel::BindId);
  void InitConfiguration();
  platform::Text LoadSheet(std::string_view assetPath);

  std::vector<ABCTime> timeList;  // in the order added
};

namespace GameUtility {
void SetLuaLoginSceneLoadindCompleted();
}
