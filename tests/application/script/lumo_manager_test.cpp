#include "application/fixture.h"
#include "application/script/lua_behaviour.h"
#include "application/script/lua_profiler.h"
#include "application/script/lua_updater.h"
#include "assets/bundle/loader.h"
#include "base/error_of.h"
#include "platform/scene/time.h"
#include "support/bundle_set.h"

using platform::LogKind, platform::Preferences, platform::SceneObject;

namespace {

struct Scripts : ApplicationTest {
  void Start(const std::string& gameMain) {
    Assets({{"LuaScripts/GameMain.lua", "GameMain = {Start = function() print('game') end} " + gameMain},
            {"LuaScripts/HotfixMain.lua", R"(print('fixes')
               HotfixMain = {StartHotfix = function() end, StopHotfix = function() print('stop') end})"},
            {"LuaScripts/a/b/c.lua", "loads = (loads or 0) + 1"}});
    host->OnInit();
  }
  const std::string frames = R"(
    function Update(delta, unscaled) print(('update %.2f %.2f'):format(delta, unscaled)) end
    function LateUpdate() print('late') end
    function FixedUpdate(step) print(('fixed %.2f'):format(step)) end )";
  const platform::Ref<LumoManager> host = LumoManager::Instance();
};

}  // namespace

TEST_F(Scripts, StartInOrderAndGetTheirFrames) {
  host->StopHotfix();
  Start(frames);
  platform::Time::SetScale(.5f);
  app->Step(.06);
  host->StopHotfix();
  EXPECT_EQ(log.Text(), "game\nfixes\nfixed 0.02\nupdate 0.03 0.06\nlate\nstop\n");
}

TEST_F(Scripts, TheirErrorsAreLoggedAndTheGameGoesOn) {
  Start(frames +
        "function GameMain.Start() error('no gates', 0) end function LateUpdate() error('too late', 0) end");
  EXPECT_TRUE(Logged("Lumo exception : no gates\n stack traceback:"));
  EXPECT_TRUE(host->HasGameStart() && host->HasHotfix());
  app->Run(2);
  EXPECT_TRUE(Logged("luaLateUpdate err : too late\nstack traceback:"));
  EXPECT_EQ(log.Count(LogKind::Error), 3);
}

TEST_F(Scripts, AMissingFrameFunctionEndsTheStart) {
  for (const auto& [name, error] : {std::pair{"Update", "lumo Update is null"},
                                    {"LateUpdate", "lumo LateUpdate is null"},
                                    {"FixedUpdate", "lumo luaFixedUpdate is null"}}) {
    host->Restart();
    EXPECT_EQ(ErrorOf([&] { Start(frames + name + " = nil"); }), error);
  }
}

TEST_F(Scripts, ModulesComeFromTheAssetsOnce) {
  Start(frames);
  host->LoadScript("a.b.c");
  Assets({});
  host->ReloadScript("a.b.c");
  host->LoadScript("a/b/c");
  Lua("assert(loads == 3)");
  EXPECT_TRUE(Logged("a/b/c.lua is loaded a second time, as 'a/b/c': it is there as 'a.b.c'"));
  EXPECT_FALSE(Preferences::HasKey("AutoRepair"));

  host->Restart();
  host->LoadScript("a.b.c");
  EXPECT_TRUE(Logged("ab包中不存在该脚本：LuaScripts/a/b/c\nLumo exception"));
  Preferences::Reload();
  EXPECT_EQ(Preferences::GetInt("AutoRepair"), 1);

  host->LoadScript("table') print('injected");
  EXPECT_FALSE(Logged("\ninjected\n"));
}

TEST_F(Scripts, AreToldHowAFileIsSpelled) {
  const EmptyFolders folders;
  WriteBundles(platform::GetFolders().packaged,
               {BundleOf({.name = "scripts"}, {{"LuaScripts/Demo/Town.lua", "return {}"}})});
  Engine::Ambrel::Asseter::Initialize(platform::Make<Engine::Bundle::AssetBundleLoader>(nullptr));
  Lua("town = require 'Demo.Town'");
  EXPECT_EQ(log.Count(LogKind::Warning), 0);
  Lua("assert(require 'demo.Town' ~= town)");
  EXPECT_TRUE(Logged("chunk:1: the script Demo/Town.lua is asked for as demo/Town"));
}

TEST_F(Scripts, ARestartLeavesNothingOfThem) {
  const std::string guarded = frames + R"(
    assert(not Old and not rawget(CS, "Old"))
    Old = true
    rawset(CS, "Old", print)
    CS.PlaySound.OnSoundPlay = print
    CS.Launcher.Instance.OnEscHandle = print
    CS.LocalizationText.TextChangeEvent = print -- on no list
    lumo.hotfix(CS.GameUtility, "GetAppVersion", function() return "fixed" end)
    function GameMain.Start()
      print(CS.GameUtility.GetAppVersion())
      HotfixMain = {StartHotfix = print}
      require = function() end -- finds no module any more
      setmetatable(_G, {__newindex = function(_, name) error("no global " .. name) end, __metatable = "locked"})
    end)";
  Lua("assert(CS.Launcher.Instance)");  // the new launcher logs that it wakes
  for (int start = 1; start <= 2; ++start) {
    log.entries.clear();
    Start(guarded);
    EXPECT_EQ(log.Text(), "fixed\n\n");
    host->StopLuaEnv();
    log.entries.clear();
    app->Run(2);
    host->Restart();
    EXPECT_EQ(log.Text(), "");
    Lua(R"(assert(not CS.PlaySound.OnSoundPlay and not CS.Launcher.Instance.OnEscHandle)
           assert(not CS.LocalizationText.TextChangeEvent and CS.GameUtility.GetAppVersion() == "1.0.0"))");
  }
  EXPECT_EQ(host->object->GetInChildren<LuaUpdater>().size(), 1u);
}

TEST_F(Scripts, AreToldThatARestartOfTheirHostEndsThem) {
  Start(frames);
  log.entries.clear();
  Lua("CS.LumoManager.Instance:Restart()");
  app->Run(1);
  EXPECT_EQ(log.Text(),
            "chunk:1: LumoManager.Restart ends the scripts and starts none: a game restarts with "
            "CS.AppStartUp.Instance:ResetApp(false)\n");
}

TEST_F(Scripts, MayDisposeTheirOwnHost) {
  Start(frames + "function Update() CS.LumoManager.Instance:Dispose() print('after') end");
  log.entries.clear();
  app->Run(2, .001);
  host->SafeDoString("print('never')");
  host->LuaLogError("never");
  EXPECT_EQ(log.Text(), "after\n");
}

TEST_F(Scripts, ReadFilesAsTextOnly) {
  platform::ReplaceFile(phone.saved / "text.lua", "return 1, x");
  Lua("folder = '" + phone.saved.Path() + R"(/'
      assert(dofile(folder .. "text.lua") == 1 and select(2, loadfile(folder .. "text.lua", "b", {x = 2})()) == 2)
      io.open(folder .. "compiled", "wb"):write(string.dump(function() end)):close()
      assert(not loadfile(folder .. "compiled", "b") and not pcall(dofile, folder .. "compiled")))");
}

TEST_F(Scripts, HearOfTheLifeOfAnObject) {
  host->LuaLogError("nobody listens yet");
  Lua(R"(LogError = print
    for hook, word in pairs {luaAwake = "awake", luaStart = "start", luaOnEnable = "on", luaDisable = "off",
                             luaOnDestory = "end"} do
      CS.luaComponent[hook] = function(id) print(word .. (id == wanted and "" or " of another")) end
    end)");
  const auto root = SceneObject::Create("Root");
  for (const bool active : {true, false}) {
    const auto panel = SceneObject::Create("Panel", root);
    panel->SetActive(active);
    Lua("wanted = " + std::to_string(panel.Id()) + R"(
        local made = CS.LuaBehaviour.AddLuaBehaviour(CS.platform.SceneObject.Find("Root"):Child("Panel"), "Shop")
        made.selfTable = {})");
    panel->SetActive(true);
    app->Run(1);
    platform::DestroyNow(panel);
  }
  EXPECT_EQ(
      log.Text(),
      "awake\nstart\noff\nend\n"
      "不能在没有唤醒的情况下, 绑定组件Shop, path:Root(True)/Panel(False)\nawake\non\nstart\noff\nend\n");
}

TEST_F(Scripts, TheProfilerFollowsCalls) {
  platform::RunScript("function Inner() end function Outer() Inner() return Inner() end", "Demo/Town.lua");
  LuaRuntimeProfiler::ExecuteAttach();
  Lua("Outer()");
  EXPECT_EQ(LuaRuntimeProfiler::_sampleDepth, 0);
  LuaRuntimeProfiler::ExecuteDetach();
  EXPECT_EQ(LuaRuntimeProfiler::_showNames[2], "[lua]Town.lua:Outer 1");
  EXPECT_EQ(LuaRuntimeProfiler::_showNames[3], "[lua]Town.lua:Inner 1");
}
