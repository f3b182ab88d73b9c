// Remembers the callbacks that an object has added to the lists of others, and can remove them all.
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

  // `list` must be a member of `owner`. An action that is already on it isn't added again. Give methods,
  // since no two lambdas are equal.
  void Add(platform::Object& owner, Action& list, Action action);
  void Remove(const Action& action);  // from all lists
  void Clear();  // a list that is being called still calls them

 private:
  struct Entry {
    platform::Ref<platform::Object> owner;
    Action* list;
    Action action;
  };
  std::vector<Entry> entries_;
};

}  // namespace BattleNew
