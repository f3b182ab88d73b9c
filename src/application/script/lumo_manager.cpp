/*
 * Owns the Lua environment and carries it through start, soft restart and disposal. InitLuaEnv
 * opens it with a module finder that goes through CustomLoader to a cache of sources and then to
 * the assets. OnInit runs GameMain, then HotfixMain, then sets up the updater for the frame calls.
 * Script text passes through SafeDoString, which logs what it throws. Both Restart and Dispose
 * first let go of the held script functions, but only Dispose destroys the environment object.
 */
#include "application/script/lumo_manager.h"

#include <fmt/core.h>

#include <algorithm>

#include "application/script/lua_updater.h"
#include "application/utility/game_utility.h"
#include "assets/asseter.h"
#include "assets/bundle/loader.h"
#include "base/hotfix.h"
#include "base/script_words.h"
#include "core/ascii.h"
#include "core/log.h"
#include "platform/assets/data_assets.h"
#include "platform/device/preferences.h"
#include "platform/scene/scripted_singleton.h"

using platform::Text;
using TolvekCore::AsciiLower, TolvekCore::Log;

namespace {

Text LoadScriptAsset(const std::string& assetPath, LumoManager& holder) {
  Text bytes;
  platform::Guarded([&] {
    const auto asset = Engine::Ambrel::Asseter::LoadAsset<platform::TextAsset>(assetPath, &holder);
    if (asset) bytes = asset->bytes;
  });
  return bytes;
}

// Bundles find a file whatever the case of its name, but `require` keeps a module for each spelling.
void WarnOfSpelling(const std::string& assetPath) {
  using namespace Engine;
  const auto* loader = dynamic_cast<const Bundle::AssetBundleLoader*>(Ambrel::Asseter::Loader().Get());
  const Bundle::AssetInfo* asset = loader ? loader->database->GetAssetInfo(assetPath) : nullptr;
  // Goes on only when the two names differ in case alone. Without a bundle loader there is no
  // database to compare with, so asset is null and nothing is said.
  if (!asset || asset->name == assetPath || AsciiLower(asset->name) != AsciiLower(assetPath)) return;
  const auto module = [](std::string_view path) {
    // The + 1 drops the slash after the folder: "LuaScripts/ui/Bag" becomes "ui/Bag".
    return path.substr(LumoManager::luaScriptsFolder.size() + 1);
  };
  platform::LogWarning(
      fmt::format("{}: the script {}.lua is asked for as {}, and loaded once for each spelling",
                  platform::ScriptPlace(), module(asset->name), module(assetPath)));
}

// Warns a script that `called` is only a step of a soft restart.
void WarnOfEnd(std::string_view called) {
  platform::LogWarning(
      fmt::format("{}: LumoManager.{} ends the scripts and starts none: a game restarts with "
                  "CS.AppStartUp.Instance:ResetApp(false)",
                  platform::ScriptPlace(), called));
}

}  // namespace

LuaEnv::~LuaEnv() {
  try {
    // An exception that left a destructor would end the program, so it is logged here.
    platform::CloseScripts();
  } catch (const std::exception& error) {
    Report("Lumo exception : ", error, "\n ");
  }
}

void LuaEnv::Tick() {
  constexpr int kFramesApart = 30;
  // Counts up first, so the collector gets its step on ticks 30, 60, 90 and so on.
  if (++ticks_ % kFramesApart == 0) platform::StepScriptGarbage();
}

void LuaEnv::Report(std::string_view lead, const std::exception& error, std::string_view between) {
  ++reported;
  const std::string_view text = error.what();
  // With "bad\nstack traceback: ..." end is 3 and the stack begins at 4, after the line break.
  // Without a traceback end is the whole length, and the second min keeps substr from throwing for
  // a start past the end.
  const std::size_t end = std::min(text.find("\nstack traceback:"), text.size());
  const std::string_view stack = text.substr(std::min(end + 1, text.size()));
  platform::LogError(fmt::format("{}{}{}{}", lead, text.substr(0, end), between, stack));
}

void LumoManager::Init() {
  HOTFIX(this);
  const Stopwatch watch;
  InitLuaEnv();
  Log::Debug("lua环境启动耗时:", watch.ElapsedMilliseconds());
}

void LumoManager::InitLuaEnv() {
  HOTFIX(this);
  // A second call keeps the open environment and its flags; a new one needs Dispose first.
  if (luaEnv) return;
  luaEnv = std::make_unique<LuaEnv>(
      [self = platform::Ref<LumoManager>(this)](std::string_view file) -> std::optional<std::string> {
        // The extension has to go, because CustomLoader turns dots into slashes and would make
        // "a/b/lua" of it. CustomLoader also edits its argument, so it gets a copy.
        std::string name(file.substr(0, file.rfind('.')));  // `file` is "a/b.lua"
        const Text bytes = self ? self->CustomLoader(name) : Text();
        return bytes ? std::optional(std::string(bytes)) : std::nullopt;
      });
  hasGameStart_ = hasHotfix_ = isStopped_ = false;
}

void LumoManager::Startup() {
  HOTFIX(this);
  if (luaEnv) OnInit();
}

void LumoManager::OnInit() {
  HOTFIX(this);
  const Stopwatch watch;
  isStopped_ = false;
  StartGameMain();
  StartHotfix();
  // Both starts return quietly without an environment, so the test is needed here, before luaEnv
  // is dereferenced.
  if (!luaEnv) return;
  // After a restart the component can still be on the object, since EndFrameCalls only empties it.
  luaUpdater = object->GetOrAdd<LuaUpdater>();
  luaUpdater->OnInit(*luaEnv);
  Log::Debug("lua初始化耗时:", watch.ElapsedMilliseconds());
}

void LumoManager::StartGameMain() {
  HOTFIX(this);
  if (!luaEnv) return;
  LoadScript(gameMainScriptName);
  SafeDoString("GameMain.Start()");
  hasGameStart_ = true;
}

void LumoManager::StartHotfix() {
  HOTFIX(this);
  if (!luaEnv) return;
  // Set before the module runs, so HotfixMain already reads HasHotfix as true while it loads.
  hasHotfix_ = true;
  LoadScript(hotfixMainScriptName);
  SafeDoString("HotfixMain.StartHotfix()");
}

void LumoManager::StopHotfix() {
  HOTFIX(this);
  if (hasHotfix_) SafeDoString("HotfixMain.StopHotfix()");
}

void LumoManager::SafeDoString(std::string_view scriptContent) {
  HOTFIX(this, scriptContent);
  if (!luaEnv) return;
  try {
    luaEnv->DoString(scriptContent);
  } catch (const std::exception& error) {
    LuaEnv::Report("Lumo exception : ", error, "\n ");
  }
}

// Escapes a name for a Lua string in single quotes.
static std::string Quotable(std::string_view name) {
  std::string escaped;
  for (const char c : name) {
    const bool special = c == '\'' || c == '\\' || c == '\n' || c == '\r';
    // Lua reads up to three decimal digits after a backslash. Writing all three, as in \039 for an
    // apostrophe, keeps a digit that follows in the name out of the escape.
    escaped += special ? fmt::format("\\{:03}", int(c)) : std::string(1, c);
  }
  return escaped;
}

void LumoManager::LoadScript(std::string_view scriptName) {
  HOTFIX(this, scriptName);
  SafeDoString(fmt::format("require('{0}')", Quotable(scriptName)));
}

void LumoManager::ReloadScript(std::string_view scriptName) {
  HOTFIX(this, scriptName);
  // While package.loaded has an entry, require returns it and doesn't run the module again. The
  // source itself still comes from assetsLuaCaching until Restart empties that.
  SafeDoString(fmt::format("package.loaded['{0}'] = nil", Quotable(scriptName)));
  LoadScript(scriptName);
}

void LumoManager::LuaPathReplaceNoGC(std::string& path) {
  HOTFIX(path);
  std::ranges::replace(path, '.', '/');
}

Text LumoManager::CustomLoader(std::string& filepath) {
  HOTFIX(this, filepath);
  // Changes the caller's string: "ui.Bag" becomes "ui/Bag", and the asset path
  // "LuaScripts/ui/Bag".
  LuaPathReplaceNoGC(filepath);
  const std::string assetPath = fmt::format("{}/{}", luaScriptsFolder, filepath);
  if (const auto cached = assetsLuaCaching.find(assetPath); cached != assetsLuaCaching.end())
    return cached->second;
  if (const Text bytes = LoadScriptAsset(assetPath, *this)) {
    // Reached on the first load of a spelling; later calls end at the cache, so the warning isn't
    // repeated.
    WarnOfSpelling(assetPath);
    return assetsLuaCaching[assetPath] = bytes;
  }
  platform::LogError("ab包中不存在该脚本：" + assetPath);
  // Saved at once, so the flag remains if the program ends soon after. The miss isn't cached, and
  // the next request searches the assets again.
  platform::Preferences::SetInt("AutoRepair", 1);
  platform::Preferences::Save();
  return {};
}

void LumoManager::LuaLogError(std::string_view msg) {
  HOTFIX(this, msg);
  if (!luaEnv) return;
  // Kept after the first successful lookup until DeleteDelegate empties it. While the scripts have
  // no LogError, each call looks again and drops the message.
  if (!luaLogErrorAction) luaLogErrorAction = platform::FindScript<void(std::string_view)>("LogError");
  if (luaLogErrorAction) luaLogErrorAction(msg);
}

void LumoManager::DeleteDelegate() {
  HOTFIX(this);
  // Dispose can run twice, by hand and then from OnDestroy, and the second time there is no
  // environment.
  if (luaEnv) platform::ReleaseScriptFunctions();
  luaLogErrorAction = nullptr;
}

void LumoManager::EndFrameCalls() {
  if (luaUpdater) luaUpdater->OnDispose();
  luaUpdater = nullptr;
}

void LumoManager::StopLuaEnv() {
  HOTFIX(this);
  isStopped_ = true;
  DeleteDelegate();
  EndFrameCalls();
}

void LumoManager::Restart() {
  HOTFIX(this);
  // The held functions belong to the environment that is cleared below, so they go first.
  // IsStopped stays true until OnInit.
  StopLuaEnv();
  assetsLuaCaching.clear();
  if (luaEnv) platform::RestartScripts();
}

void LumoManager::Dispose() {
  HOTFIX(this);
  StopLuaEnv();
  // Comes last, so that the script functions are released while their environment is still open.
  luaEnv = nullptr;
}

void LumoManager::OnFrame() {
  if (luaEnv) luaEnv->Tick();
}

void LumoManager::OnDestroy() { Dispose(); }

DESCRIBE(LuaEnv, platform::Object) { METHODS(DoString, FullGc); }

DESCRIBE(LumoManager, platform::Component) {
  DescribeSingleton(d);
  STATICS(luaScriptsFolder, gameMainScriptName, hotfixMainScriptName);
  PROPERTY(HasGameStart, HasGameStart);
  PROPERTY(HasHotfix, HasHotfix);
  METHODS(GetLuaEnv, InitLuaEnv, OnInit, StartGameMain, StartHotfix, StopHotfix, SafeDoString, LoadScript,
          ReloadScript, CustomLoader, LuaPathReplaceNoGC, LuaLogError);
  // Scripts reach these three through wrappers that warn first; calls from C++, such as those in
  // Dispose, give no warning.
  METHOD("DeleteDelegate", [](LumoManager& self) {
    WarnOfEnd("DeleteDelegate");
    self.DeleteDelegate();
  });
  METHOD("StopLuaEnv", [](LumoManager& self) {
    WarnOfEnd("StopLuaEnv");
    self.StopLuaEnv();
  });
  METHOD("Restart", [](LumoManager& self) {
    WarnOfEnd("Restart");
    self.Restart();
  });
}
