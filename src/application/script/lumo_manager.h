// The host of the one Lua environment: it finds the scripts' modules among the assets, starts GameMain and
// HotfixMain, and at a soft restart clears the environment for the next start. Main thread only.
//   running -StopLuaEnv-> stopped -Restart-> cleared -OnInit-> running
#pragma once

#include <map>
#include <memory>

#include "base/delegate.h"
#include "platform/scene/singleton.h"
#include "platform/script/scripts.h"

class LuaUpdater;

// The open environment, as an object that scripts and tools can be handed. Errors leave as ScriptError.
class LuaEnv : public platform::Object {
 public:
  explicit LuaEnv(platform::FindModule loader) { platform::OpenScripts(std::move(loader)); }
  ~LuaEnv() override;

  void DoString(std::string_view chunk) { platform::RunScript(chunk, "chunk"); }
  void FullGc() { platform::CollectScriptGarbage(); }
  void Tick();  // once a frame; frees what scripts have dropped, even when they allocate nothing

  // Logs what a script threw: `lead`, its message, `between`, its stack.
  static void Report(std::string_view lead, const std::exception& error, std::string_view between);
  static inline int reported = 0;  // errors so far

 private:
  int ticks_ = 0;
};

class LumoManager : public OvoSingleton<LumoManager> {
 public:
  static constexpr std::string_view luaScriptsFolder = "LuaScripts", gameMainScriptName = "GameMain",
                                    hotfixMainScriptName = "HotfixMain";

  bool HasGameStart() const { return hasGameStart_; }  // both keep their value across a restart
  bool HasHotfix() const { return hasHotfix_; }
  bool IsStopped() const { return isStopped_; }  // a restart is under way: modules can't be found yet
  platform::Ref<LuaEnv> GetLuaEnv() const { return luaEnv.get(); }  // null once disposed

  void Init() override;
  void InitLuaEnv();
  void Startup() override;
  void OnInit();  // starts both scripts, then LuaUpdater, which throws when one of its globals is missing
  void StartGameMain();
  void StartHotfix();
  void StopHotfix();

  // None of these throws: a failure is logged.
  void SafeDoString(std::string_view scriptContent);
  void LoadScript(std::string_view scriptName);
  void ReloadScript(std::string_view scriptName);

  // Returns the source of the module "a.b", whose name becomes "a/b"; absent when there is no such asset.
  platform::Text CustomLoader(std::string& filepath);
  static void LuaPathReplaceNoGC(std::string& path);
  void LuaLogError(std::string_view msg);  // to the scripts' LogError, if they have one

  void DeleteDelegate();  // afterwards the program holds no script function, hot fixes included
  void StopLuaEnv();
  void Restart();
  void Dispose() override;

  void OnFrame() override;
  void OnDestroy() override;

 private:
  void EndFrameCalls();

  std::unique_ptr<LuaEnv> luaEnv;
  platform::Ref<LuaUpdater> luaUpdater;
  std::map<std::string, platform::Text, std::less<>> assetsLuaCaching;  // by asset path
  platform::Delegate<void(std::string_view)> luaLogErrorAction;
  bool hasGameStart_ = false, hasHotfix_ = false, isStopped_ = false;
};
