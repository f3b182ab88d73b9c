// What somebody has added to the callback lists of others, so that all of it can be taken off again.
//   hooks_.Add(*BattleManager, BattleManager->OnUpdate, {this, &ArmyController::OnUpdate});
//   hooks_.Clear();
#pragma once

#include <vector>

#include "battleview/runtime/forward.h"

namespace BattleNew {

class Hooks {
 public:
  Hooks() = default;
  Hooks(const Hooks&) = delete;
  Hooks& operator=(const Hooks&) = delete;

  // `list` is a member of `owner`. An action that is on it already stays where it is, once: so give a method,
  // since no two lambdas are equal.
  void Add(platform::Object& owner, Action& list, Action action);
  void Remove(const Action& action);  // from whichever lists
  void Clear();  // a call of a list that is running still reaches them

 private:
  struct Entry {
    platform::Ref<platform::Object> owner;
    Action* list;
    Action action;
  };
  std::vector<Entry> entries_;
};

}  // namespace BattleNew
