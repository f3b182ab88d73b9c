/*
 * Checks each frame whether the held effect is gone or its end was requested, and then disposes of
 * the holder. Before an Init call nothing is checked, so a holder may be empty until then.
 */
#include "battleview/scene/objects/effect_handle.h"

#include "base/methods.h"
#include "presentation/views/effects.h"

namespace BattleNew::Views::SceneObjects {

void EffectHandle::Init(int slot, Effect effect, Disposing disposing) {
  index = slot;
  effectHandler = effect;
  onDispose = std::move(disposing);
  effect->object->SetActive(true);
  isInit = true;
}

void EffectHandle::OnFrame() {
  if (isInit && (IsDispose || object->ChildCount() == 0)) Dispose();
}

void EffectHandle::Dispose() {
  platform::Destroy(object);  // at the end of the frame, whatever the callback does
  // Taking the callback out first means that a repeated or nested Dispose can't report the effect
  // twice.
  const Disposing disposing = std::exchange(onDispose, nullptr);
  if (effectHandler && object->ChildCount() > 0 && disposing) disposing(index, effectHandler->object);
}

DESCRIBE(EffectHandle, platform::Component) {
  LOCALS(IsDispose);
  PROPERTY(IsInit, IsInit);
  METHODS(Dispose);
  METHOD("Init", [](EffectHandle& self) { self.Init(); });
  METHOD("Init", [](EffectHandle& self, int index, EffectHandle::Effect effect,
                    EffectHandle::Disposing onDispose) { self.Init(index, effect, onDispose); });
}

}  // namespace BattleNew::Views::SceneObjects
