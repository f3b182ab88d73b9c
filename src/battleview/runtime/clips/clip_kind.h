// CLIP_KIND, for the sources of clip kinds, describes a kind to the scripts and gives them its factory,
//   BattleAmbrelCallLua.SpawnDelayAction(battleManager, waitCompleted, suspendable)
// which takes a clip from the battle's pool. It ends with the fields that scripts fill, and the private ones:
//   CLIP_KIND(SpawnDelayAction, DelayAction, ActionClip, (DelayTime), ())
#pragma once

#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/clips/clip_action_pool.h"
#include "battleview/runtime/scene_manager.h"

namespace BattleNew::Views::Actions {

void AddClipFactory(const platform::Method& factory);

template <class T>
platform::Shared<T> SpawnClip(BattleManager& battleManager, bool waitCompleted, bool suspendable) {
  return battleManager.ClipActionPool->Spawn<T>(waitCompleted, suspendable);
}

}  // namespace BattleNew::Views::Actions

// Adds the factory in a DESCRIBE that CLIP_KIND can't express.
#define CLIP_FACTORY(factory) AddClipFactory(::platform::MakeMethod(#factory, &SpawnClip<decltype(d)::Class>))

#define CLIP_KIND(factory, Kind, Base, forScripts, own) \
  DESCRIBE(Kind, Base) {                                \
    CLIP_LIST(LOCALS, PX_BARE forScripts)               \
    CLIP_LIST(HIDDEN, PX_BARE own)                      \
    CLIP_FACTORY(factory);                              \
  }
#define CLIP_LIST(list, ...) __VA_OPT__(list(__VA_ARGS__);)
