// One clip from the pool and back: spawned, added, completed, and recycled in the next frame step.
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/clips/clip_action_pool.h"
#include "battleview/runtime/clips/timing_clips.h"
#include "benches/bench.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "presentation/pool/pool_manager.h"

namespace {

using namespace BattleNew;
constexpr int kClipsInFrame = 20;

// As much of a battle as clips need.
struct ClipStage {
  // The "Battle" pool is created first. The player and the manager must know each other before
  // Step updates both, and the clip pool is made from the finished manager.
  ClipStage() {
    PoolManager::Instance().Create("Battle");
    manager = platform::Make<BattleManager>();
    manager->BattlePlayer = platform::Make<Views::BattlePlayer>();
    manager->BattlePlayer->BattleManager = manager;
    manager->ClipActionPool = platform::Make<Views::ClipActionPool>(*manager);
    manager->ClipActionPool->Initialize();
  }
  // Runs before the members go, so the pools are destroyed while the manager and the app still
  // exist.
  ~ClipStage() { PoolManager::Instance().DestroySelf(); }

  void Step() {
    manager->BattlePlayer->OnUpdate();
    manager->OnUpdate();
  }

  platform::App app;
  platform::Shared<BattleManager> manager;
};

FIGURE("battleview.clip", "ns") {
  ClipStage stage;
  const auto frame = [&] {
    // Each clip is completed as soon as it is added, so one Step follows 20 finished clips. The
    // figure for a clip therefore includes a twentieth of that Step.
    for (int i = 0; i < kClipsInFrame; ++i) {
      const auto clip = stage.manager->ClipActionPool->Spawn<Views::Actions::LuaAction>(true, true);
      stage.manager->BattlePlayer->AddClip(clip.Get(), true);
      clip->Complete();
    }
    stage.Step();
  };
  return Nanoseconds(frame, kClipsInFrame);
}

FIGURE("battleview.script_clip", "ns") {
  ClipStage stage;
  // PlayClips does in Lua what the loop of battleview.clip does in C++. C++ enters the script once
  // a frame, while spawning, adding and completing cross back for each clip, so the two figures
  // show the price of the script.
  platform::OpenScripts();
  platform::RunScript(R"(
    local Battles = CS.BattleNew.BattleAmbrelCallLua
    function PlayClips(manager, count)
      local player = manager.BattlePlayer
      for _ = 1, count do
        local clip = Battles.SpawnLuaAction(manager, true, true)
        player:AddClip(clip, true)
        clip:Complete()
      end
    end)");
  const auto play = platform::FindScript<void(BattleManager&, int)>("PlayClips");
  // The comma makes the Step follow the script within the same timed call.
  const double time = Nanoseconds([&] { play(*stage.manager, kClipsInFrame), stage.Step(); }, kClipsInFrame);
  platform::CloseScripts();
  return time;
}

}  // namespace
