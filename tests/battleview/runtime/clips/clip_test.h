// The fixture for clips: as much of a battle as they need, and clips that write a diary: "a>" when a starts,
// "a." when it completes, "a!" when it is interrupted.
#pragma once

#include <gtest/gtest.h>

#include "assets/asseter.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/clips/clip_action_pool.h"
#include "battleview/runtime/clips/timing_clips.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/timer.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"
#include "presentation/pool/pool_manager.h"
#include "support/caught_log.h"
#include "support/slow_loader.h"

// Tests step the frames themselves, so nothing moves on between two calls of Step.
class ClipTest : public testing::Test {
 protected:
  using LuaAction = BattleNew::Views::Actions::LuaAction;

  // The order matters: the loader comes before whatever asks for assets, and the manager before
  // the timer, player and clip pool that are tied to it.
  ClipTest() {
    Engine::Ambrel::Asseter::Initialize(loader);
    loader->files["effect"] = platform::SceneObject::Create("effect", platform::TemplateRoot());
    PoolManager::Instance().Create("Battle");
    manager = platform::Make<BattleNew::BattleManager>();
    manager->IsEffectPlay = true;
    manager->Timer = platform::Make<BattleNew::Timer>(manager);
    manager->Timer->Initalize();
    player = manager->BattlePlayer = platform::Make<BattleNew::Views::BattlePlayer>();
    player->BattleManager = manager;
    player->SceneManager = manager->SceneManager;
    clips = manager->ClipActionPool = platform::Make<BattleNew::Views::ClipActionPool>(*manager);
    clips->Initialize();

    manager->Root = platform::SceneObject::Create("Battle");
    const auto frames = manager->Root->Add<BattleNew::BattleManager::BehaviourBrige>();
    // The player goes first, so its own update sees a clip that ends in the manager's update only
    // a frame later.
    frames->OnUpdate = [this] { player->OnUpdate(), manager->OnUpdate(); };
    frames->OnFixedUpdate = [this] { manager->OnFixedUpdate(); };
  }
  // The errors are read after Destroy, so those logged while shutting down count too. Scripts are
  // closed only once the manager has let go of its things.
  ~ClipTest() override {
    manager->Destroy();
    EXPECT_EQ(Errors(), "");
    if (platform::ScriptsAreOpen()) platform::CloseScripts();
    PoolManager::Instance().DestroySelf();
    Engine::Ambrel::Asseter::Release();
  }

  // The seconds are per frame: Step(10, .02) covers 0.2 s.
  void Step(int frames, double seconds = 1 / 60.0) { app.Run(frames, seconds); }
  // Scripts are opened on first use, so tests without Lua do not pay for them.
  void Lua(std::string_view chunk) {
    if (!platform::ScriptsAreOpen()) platform::OpenScripts();
    platform::ScriptTable::Globals().Set("manager", manager);
    platform::RunScript(chunk);
  }

  // Makes a clip that keeps the diary but is not given to the player. Completed passes true for a
  // normal end, the opposite of Complete's argument.
  template <class T = LuaAction>
  platform::Shared<T> Noted(const std::string& name) {
    const auto clip = clips->Spawn<T>();
    clip->OnExecute = Note(name + ">");
    clip->Completed = [this, name](bool normally) { Note(name + (normally ? "." : "!"))(); };
    return clip;
  }
  // Also adds the clip to the player, where it waits for Play.
  template <class T = LuaAction>
  platform::Shared<T> Waiting(const std::string& name) {
    const auto clip = Noted<T>(name);
    player->AddClip(clip.Get(), false);
    return clip;
  }
  // Returns a function; the word is written when that is called, not now.
  std::function<void()> Note(const std::string& word) {
    return [this, word] { diary_ += (diary_.empty() ? "" : " ") + word; };
  }

  // Both return what is new since the last call.
  std::string Heard() { return std::exchange(diary_, {}); }
  // Empties the whole log, other kinds of entries included, so log.Count has to be asked before
  // this.
  std::string Errors() {
    std::string errors;
    for (const platform::LogEntry& entry : std::exchange(log.entries, {}))
      if (entry.kind == platform::LogKind::Error || entry.kind == platform::LogKind::Exception)
        errors += entry.message + "\n";
    return errors;
  }

  // Declared first and therefore destroyed last, after the manager, player and clips.
  platform::App app;
  CaughtLog log;
  const platform::Shared<SlowLoader> loader = platform::Make<SlowLoader>();  // has only the template "effect"
  platform::Shared<BattleNew::BattleManager> manager;
  platform::Shared<BattleNew::Views::BattlePlayer> player;
  platform::Shared<BattleNew::Views::ClipActionPool> clips;

 private:
  std::string diary_;
};
