// Playing a row of "BattleEffectViewConfig": how armies, soldiers and bullets show their effects.
//   trail_ = PlayEffectRow(*manager, FindEffectRow(id), bullet->EffectParent());  ...  trail_.Complete();
#pragma once

#include <cstdint>
#include <vector>

#include "battleview/runtime/clips/effect_clips.h"

namespace BattleNew::Views {

const BattleEffectViewConfig* FindEffectRow(std::int64_t id);  // null for an id below 1, and a missing row

// Plays the effect under `parent` at once; the scripts' batches don't wait for it. The handle is empty if
// `row` or `parent` is null, and outside a battle scene.
Actions::ClipHandle PlayEffectRow(BattleManager& manager, const BattleEffectViewConfig* row,
                                  platform::Ref<platform::SceneObject> parent,
                                  const RoleViewConfig* roleView = nullptr,
                                  const Actions::PlayEffectExtendData* extendData = nullptr);

// Lasting effects, at most one for each key. A key stays taken when its clip ends by itself.
class LastingEffects {
 public:
  bool Has(std::int64_t key) const;
  void Keep(std::int64_t key, Actions::ClipHandle clip);  // replaces the key's clip; ignores an empty one
  void Stop(std::int64_t key);
  void StopAll();

 private:
  struct Entry {
    std::int64_t key;
    Actions::ClipHandle clip;
  };
  std::vector<Entry> entries_;
};

}  // namespace BattleNew::Views
