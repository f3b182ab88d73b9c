// The road from the launcher to the running scripts, and round again on a soft restart:
//   settings and languages -> the SDK's answers -> splash -> update -> StartAppStep -> running
// A restart ends the scripts and the managers, loads the scene anew and joins that road at the SDK's extra
// data, but shows no splash; the launcher, this object and the Lua environment stay. Waits have no time
// limit: what the player can mend is shown in a dialog, and a start that has failed offers him another
// (start_watch.h).
#pragma once

#include <functional>
#include <optional>

#include "application/languages.h"
#include "base/any.h"
#include "game/start/start_watch.h"
#include "platform/scene/singleton.h"

namespace platform {
class Graphic;
}
class LaodingStep;
class Launcher;

struct HotUpdateSettings {
  std::string AssetServer, Token;
  bool HookMode;
  eLanguageEnum LanguagePackage, CVPackage;
  bool IsRemoveSeparatePackage;
};

class AppStartUp : public OvoSingleton<AppStartUp> {
 public:
  using Action = platform::Delegate<void()>;
  using Routine = platform::Routine;

  // Makes the loading step that updates the bundles: a BuitinBundleUpdater, unless a test puts another here.
  static platform::Delegate<platform::Shared<LaodingStep>(HotUpdateSettings)> CreateUpdateStep;

  // For the scripts' own use.
  bool LoaginSucess = false;
  static inline Action _loaginSucessEvent;
  static inline int _loaginSucessEventFign = 1;

  // Holds the splash and the loading screen; null while the game runs.
  platform::Ref<platform::SceneObject> loadingRoot;
  platform::Ref<platform::SceneObject> GetOrCreateLoadingRoot();
  void RemoveLoading();

  bool GameIsRunning() const { return started_ && !isResetAppIng; }
  bool HasGivenUp() const;  // true while a dialog offers the player another start
  // Begins a restart, unless one is running, and returns the one that runs.
  platform::Ref<platform::Running> ResetApp(bool showUpadatAsset);
  Routine CoResetApp(bool showUpadatAsset);

  void SDKInit();
  void InitSDKExtrData();
  void SetOpenNotchState(int /*cmd*/, const platform::Any& /*content*/) { isOpenNotch = true; }
  void GetScreenType(int /*cmd*/, const platform::Any& /*content*/) { hasSceneType = true; }
  Routine COSDKInit();
  Routine COInitSDKExtrData();
  Routine COOpenNotch();
  Routine COGetScreenType();

  static void COGetVersionInfo(Launcher& launcher);
  void InitAppInfo();
  Routine COInitAppInfo();

  platform::Ref<platform::SceneObject> PlaySplashAnimation(Action complete);  // the film, then the crest
  void PlayKavrinCG(Action complete);
  static Routine _delay(float second, Action action);
  static Routine _fade(platform::Ref<platform::Graphic> image, float alphaValue, float duration,
                       Action onComplete);

  void Init() override;
  void OnStart() override;
  void OnLateFrame() override;

 private:
  void Begin(Routine start);  // stops a start that is under way
  void BeginAnew();
  Routine Start();
  Routine StartSdk();
  Routine UntilDone(std::function<bool()> isDone, const char* tips);
  Routine ShowSplash();
  Routine UpdateBundles();
  Routine StartScripts();
  void OnSdkInit(int cmd, const platform::Any& content, std::string_view state);
  void OnExtraData(int cmd, const platform::Any& content, std::string_view state);
  void ShowSdkError(std::string_view messageKey, void (AppStartUp::*retry)());

  platform::Ref<platform::Running> starting_;  // the first start, or a restart
  std::optional<StartWatch> watch_;  // until the game runs
  bool started_ = false, splashDone_ = false, isResetAppIng = false;
  // What the SDK has answered.
  bool sdkIsInit = false, isGetSDKExtrData = false, isOpenNotch = false, hasSceneType = false;
};
