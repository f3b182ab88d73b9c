// `./run --watch` and `--replay`: what the command line asks the game's scripts to show in place of the town,
// and how they check and report it.
#pragma once

#include <string>

#include "battle/sim/headless.h"

class WatchCommand {
 public:
  // Set by scripts: shows a battle; with `isReplay`, from its stored record and not as a fight.
  static inline platform::Delegate<void(std::string_view record, bool isReplay)> Show;
  // The scripts set both. How long loading takes depends on the machine, so its frames are not counted.
  static inline bool IsLoading = false, IsOver = false;  // IsOver: the result has been shown

  static std::string Packaged(std::string_view name);  // reads the game's file battles/NAME, or throws
  // A battle's record, with the player's inputs if it has any. Throws for a damaged one.
  static platform::Shared<FightWeb> Read(std::string_view record);
};

// Follows a live battle from before its start, and reports on it as `./run --battle` does.
class BattleReferee : public platform::SharedObject {
 public:
  explicit BattleReferee(BattleSystem::ZRBattle& battle);

  std::string Report() const;  // whole only after the frame in which the battle ended

 private:
  class Listener;
  BattleSystem::Held<BattleSystem::ZRBattle> battle_;
  Listener* listener_;  // in the battle's region
};
