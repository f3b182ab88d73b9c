// A started battle scene without a battle in it, and clips that write a diary: "a>" when a starts, "a." when
// it completes, "a!" when it is interrupted.
#pragma once

#include <gtest/gtest.h>

#include "battleview/runtime/clips/timing_clips.h"
#include "battleview/shown_battle.h"

class ClipTest : public testing::Test, public ShownBattle {
 protected:
  using LuaAction = BattleNew::Views::Actions::LuaAction;

  ClipTest() {
    Open(platform::Make<BattleNew::LocalBattleSimulator>(platform::Make<BattleNew::BattleEnv>()));
    manager->BattleStart();
    player = manager->BattlePlayer;
    clips = manager->ClipActionPool;
    log.entries.clear();
  }
  void TearDown() override {
    player->Stop();  // while the diary is there
    EXPECT_EQ(Errors(), "");
  }

  template <class T = LuaAction>
  platform::Shared<T> Noted(const std::string& name) {
    const auto clip = clips->Spawn<T>();
    clip->OnExecute = Note(name + ">");
    clip->Completed = [this, name](bool normally) { Note(name + (normally ? "." : "!"))(); };
    return clip;
  }
  template <class T = LuaAction>
  platform::Shared<T> Waiting(const std::string& name) {
    const auto clip = Noted<T>(name);
    player->AddClip(clip.Get(), false);
    return clip;
  }
  std::function<void()> Note(const std::string& word) {
    return [this, word] { diary_ += (diary_.empty() ? "" : " ") + word; };
  }

  // Both tell what is new since they were last asked.
  std::string Heard() { return std::exchange(diary_, {}); }
  std::string Errors() {
    std::string errors;
    for (const platform::LogEntry& entry : std::exchange(log.entries, {})) {
      if (entry.kind == platform::LogKind::Error || entry.kind == platform::LogKind::Exception)
        errors += entry.message + "\n";
    }
    return errors;
  }

  platform::Shared<BattleNew::Views::BattlePlayer> player;
  platform::Shared<BattleNew::Views::ClipActionPool> clips;

 private:
  std::string diary_;
};
