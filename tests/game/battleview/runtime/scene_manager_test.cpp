#include "battleview/runtime/scene_manager.h"

#include <gtest/gtest.h>

#include "battleview/runtime/analyzers.h"
#include "game/battleview/shown_battle.h"

namespace {

using namespace BattleNew;
using platform::Make;

struct Witness : Views::SceneService {
  std::string& heard;
  const char name;
  int steps = 0;

  Witness(std::string& heard, char name) : heard(heard), name(name) {}
  void Say(std::string_view stage) { heard += std::string(stage) + name + " "; }
  void Step() { ++steps; }

  void Preload() override { Say("load"); }
  void Prepare() override { Say("prepare"); }
  void Prepared() override { Say("prepared"); }
  void BattlePrepare() override { Say(IsRestart ? "again" : "battle"); }
  void BattlePrepared() override { Say("ready"); }
  void BattleStart() override {
    Say("start");
    HookUpdate({this, &Witness::Step});
  }
  void Reset() override { Say("reset"); }
  void Release() override {
    Say("release");
    SceneService::Release();
  }
  void Destroy() override { Say("destroy"); }
};

TEST(SceneServices, GoThroughTheStagesInOrderAndAreHookedOnce) {
  std::string heard;
  ShownBattle shown;
  const auto first = Make<Witness>(heard, '1');
  shown.scene->AddService(first);
  shown.scene->AddService(nullptr);
  shown.scene->AddService(Make<Witness>(heard, '2'));
  EXPECT_EQ(shown.scene->GetService<Witness>().Get(), first.Get());

  shown.Open();
  EXPECT_EQ(std::exchange(heard, ""),
            "load1 load2 prepare1 prepare2 prepared1 prepared2 battle1 battle2 ready1 ready2 ");
  shown.manager->BattleStart();
  shown.manager->ReStart(shown.NewSource());
  EXPECT_EQ(std::exchange(heard, ""), "start2 start1 reset2 reset1 again1 again2 start2 start1 ");
  shown.Step(5);
  EXPECT_EQ(first->steps, 5);

  shown.scene->OnRelease = [&] { heard += "told "; };
  shown.scene->Release();
  shown.Step(5);
  EXPECT_EQ(first->steps, 5);
  shown.scene->Destroy();
  EXPECT_EQ(heard, "told release2 release1 destroy2 destroy1 ");
}

TEST(SceneServices, MayBeWrittenAndAddedByScripts) {
  ShownBattle shown;
  shown.Lua(R"(local Services, scene = CS.BattleNew.Views.Services, manager.SceneManager
               assert(not scene.BuffService)
               scene:AddService(Services.BuffService())
               assert(scene.BuffService and not scene.MoveService)
               assert(scene:GetService('BuffService') == scene.BuffService and not scene:GetService('MoveService'))
               assert(scene:GetService('BattleNew.Views.Services.BuffService') == scene.BuffService)
               assert(not pcall(scene.GetService, scene, 'Misspelt'))
               weather = {heard = ''}
               for _, stage in ipairs{'Prepared', 'Reset', 'Release'} do
                 weather[stage] = function(self)
                   self.heard = self.heard .. stage .. ' '
                   if stage == 'Release' then manager:Exit() end
                 end
               end
               scene:AddService(Services.LuaService(weather)))");
  shown.Open();
  shown.Lua("weather.Prepare = error; manager.SceneManager:Prepare(); manager.SceneManager:Reset()");
  shown.manager->Exit();
  shown.manager->Exit();
  shown.Lua("assert(weather.heard == 'Prepared Prepared Reset Release ', weather.heard)");

  shown.scene->AddPreloadAsset("a", [](auto) {}, true);
  shown.scene->AddPreloadSubAssets("a", [](auto&) {}, false);
  const auto& entry = shown.scene->PreloadAssets().back();
  EXPECT_TRUE(entry.IsLoadAllSubAssetss && entry.MustIncludeAsset && entry.OnLoadCompleted &&
              entry.OnLoadAllCompleted);
}

struct Analyzer : Instrction::InstructionAnalyzer {
  void ToEffectClip(BattleSystem::ViewBaseData*) override {}
};

TEST(Analyzers, AreWiredAndOneThatFailsIsLogged) {
  using namespace Instrction;
  const RegisteInstructionAnalyzerAttribute broken(
      0, []() -> platform::Shared<InstructionAnalyzer> { throw std::runtime_error("no such analyzer"); });
  const RegisteInstructionAnalyzerAttribute empty(1, nullptr), good(2, NewAnalyzer<Analyzer>);
  ShownBattle shown;
  shown.Open();
  const auto analyzers = shown.manager->InstructionAnalyzeManager;
  analyzers->Register(2, nullptr);
  EXPECT_TRUE(shown.Logged("BattleFrame--no such analyzer"));
  EXPECT_FALSE(analyzers->Find(0) || analyzers->Find(1));
  EXPECT_EQ(analyzers->Find(2)->Player.Get(), shown.manager->BattlePlayer.Get());
}

}  // namespace
