// Sits on the holder of one effect and ends that holder when the effect has left it or is no longer wanted.
#pragma once

#include "base/delegate.h"
#include "platform/scene/scene.h"

namespace TolvekAmbrel::View {
class EffectDescript;
}

namespace BattleNew::Views::SceneObjects {

class EffectHandle : public platform::Component {
 public:
  using Effect = platform::Ref<TolvekAmbrel::View::EffectDescript>;
  // May take the effect away before it ends with the holder.
  using Disposing = platform::Delegate<void(int index, platform::Ref<platform::SceneObject> effect)>;

  bool IsDispose = false;  // set by whoever wants it ended

  void Init(int slot, Effect effect, Disposing disposing);  // shows the effect
  void Init() { isInit = true; }
  bool IsInit() const { return isInit; }
  void Dispose();

  void OnFrame() override;

 private:
  bool isInit = false;
  Effect effectHandler;
  int index = 0;
  Disposing onDispose;
};

}  // namespace BattleNew::Views::SceneObjects
