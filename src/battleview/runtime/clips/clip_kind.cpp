/*
 * Gives the scripts the functions that set a clip's flags and hang callbacks on it, and the
 * namespace in which the factories of the clip kinds are gathered. Both callback functions go
 * through Append, so several scripts can listen to one clip.
 */
#include "battleview/runtime/clips/clip_kind.h"

namespace BattleNew::Views::Actions {

void AddClipFactory(const platform::Method& factory) {
  // Adds to the same type that the DESCRIBE_NAMESPACE below fills, so scripts find factories and
  // functions in one place.
  platform::AddMethods(platform::NamespaceType("BattleNew::BattleAmbrelCallLua"), {factory});
}

}  // namespace BattleNew::Views::Actions

namespace BattleNew::BattleAmbrelCallLua {
namespace {

using Views::Actions::ActionClip;

template <class Listener>
void Append(Listener& listeners, const Listener& callback) {
  if (listeners)
    listeners += callback;
  else
    listeners = callback;  // the usual case needs no list
}

void SetActionParam(ActionClip& action, bool waitCompleted, bool suspendable) {
  action.WaitCompleted = waitCompleted;
  action.Suspendable = suspendable;
}

// These callbacks last for this use of the clip.
void RegisterActionClipOnExecute(ActionClip& actionClip, const Action& callback) {
  Append(actionClip.OnExecute, callback);
}
void RegisterActionClipCompleted(ActionClip& actionClip, const platform::Delegate<void(bool)>& callback) {
  Append(actionClip.Completed, callback);
}

}  // namespace

DESCRIBE_NAMESPACE(BattleNew::BattleAmbrelCallLua) {
  FUNCTIONS(SetActionParam, RegisterActionClipOnExecute, RegisterActionClipCompleted);
}

}  // namespace BattleNew::BattleAmbrelCallLua
