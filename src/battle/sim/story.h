// Ties a battle to a story that scripts play meanwhile: an effect starts it, EndStoryBattle on the scene ends
// it, and the story's row names effects for the battle's start and the story's end. Nothing happens unless
// the battle's data ask for a story.
#pragma once

#include <span>

#include "battle/config/tables.h"
#include "battle/sim/scene.h"

namespace BattleSystem {

class StoryBattleManager : public BattleObject {
 public:
  bool IsServerOpen = false;
  bool isOpen = true;
  bool isLocalOpen = false;  // open without IsServerOpen; the story ends at once
  ZRBattle* const Battle;
  const StoryBattleConfig* storyBattleCfg = nullptr;  // no sheet links one: always null, so without effects

  explicit StoryBattleManager(ZRBattle& battle) : Battle(&battle) {}
  bool IsOpen() const { return isOpen && (IsServerOpen || isLocalOpen); }

  void Init();
  void OnStoryBattleStart(std::span<const std::string> arg);  // in a web battle it ends at once
  void OnStoryBattleEnd(EventArgs args);
  void OnDispose();
};

}  // namespace BattleSystem
