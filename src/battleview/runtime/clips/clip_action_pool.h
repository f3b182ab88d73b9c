// The pool of clips: a list of idle ones for each kind. It takes completed clips back in the next frame step,
// so that none is used again while its listeners may still look at it.
//   const auto clip = manager.ClipActionPool->Spawn<Actions::PlayEffect>();
//   clip->SetEffect(row, position);
//   lasting_ = clip.Get();  // a ClipHandle
//   manager.BattlePlayer->AddClip(clip.Get(), true);
#pragma once

#include <vector>

#include "battleview/runtime/clips/battle_player.h"
#include "core/object_pool.h"

namespace BattleNew::Views {

class ClipActionPool : public platform::SharedObject {
 public:
  explicit ClipActionPool(BattleManager& battleManager);  // whose BattlePlayer is set

  void Initialize();
  void Release();  // stops the player: no clip outlives the scene that it plays in

  template <class T>
  platform::Shared<T> Spawn() {
    static const int kind = NewKind();
    const platform::Shared<Actions::ActionClip> idle = TakeIdle(kind);
    platform::Shared<T> clip = idle ? platform::Shared<T>(static_cast<T*>(idle.Get())) : platform::Make<T>();
    Adopt(*clip, kind);
    return clip;
  }
  template <class T>
  platform::Shared<T> Spawn(bool waitCompleted, bool suspendable) {
    platform::Shared<T> clip = Spawn<T>();
    clip->WaitCompleted = waitCompleted;
    clip->Suspendable = suspendable;
    return clip;
  }

  void OnUpdate();
  void ActionPlayCompleted(Actions::ActionClip* action);

 private:
  static int NewKind();
  platform::Shared<Actions::ActionClip> TakeIdle(int kind);
  void Adopt(Actions::ActionClip& clip, int kind);
  void Recycle();

  platform::Ref<BattleManager> battleManager;
  platform::Ref<BattlePlayer> battlePlayer;
  bool isListening_ = false;
  std::vector<Actions::HeldClip> waitRecycleQueue;
  std::vector<TolvekCore::FreeList<Actions::ActionClip>> pools;  // by kind
};

}  // namespace BattleNew::Views
