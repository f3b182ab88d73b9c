/*
 * Keeps a record of which action went onto which list, so that an object can take its callbacks
 * back. The list pointers are followed only while the owner that holds the list still exists.
 */
#include "battleview/runtime/hooks.h"

#include <algorithm>

#include "base/methods.h"
#include "base/script_calls.h"

namespace BattleNew {

// Drops entries of dead owners and an equal earlier entry first, so adding the same pair twice
// leaves one entry.
void Hooks::Add(platform::Object& owner, Action& list, Action action) {
  std::erase_if(entries_, [&](const Entry& entry) {
    return !entry.owner || (entry.list == &list && entry.action == action);
  });
  // An action that was on the list before is still recorded, so Clear takes it off too.
  if (!std::ranges::count(list.Entries(), action)) list += action;
  entries_.push_back({&owner, &list, std::move(action)});
}

void Hooks::Remove(const Action& action) {
  for (const Entry& entry : entries_)
    if (entry.owner && entry.action == action) *entry.list -= action;
  std::erase_if(entries_, [&](const Entry& entry) { return entry.action == action; });
}

void Hooks::Clear() {
  for (const Entry& entry : entries_)
    if (entry.owner) *entry.list -= entry.action;
  entries_.clear();
}

// How scripts join a list that others are on:
//   manager.OnUpdate = CS.BattleNew.Callbacks.Combine(manager.OnUpdate, OnUpdate)
namespace Callbacks {
DESCRIBE_NAMESPACE(BattleNew::Callbacks) {
  // The list comes by value: the script must assign the result back.
  METHOD("Combine", [](Action list, Action action) { return list += action; });
  METHOD("Remove", [](Action list, Action action) { return list -= action; });
  platform::LetScriptsCall(Action());
}
}  // namespace Callbacks

}  // namespace BattleNew
