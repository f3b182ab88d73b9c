// A component on the object that holds one effect. It destroys that object when the effect has left it or
// IsDispose is set.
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
  // Called before the holder is destroyed; may take the effect away.
  using Disposing = platform::Delegate<void(int index, platform::Ref<platform::SceneObject> effect)>;

  bool IsDispose = false;  // set to end the effect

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
