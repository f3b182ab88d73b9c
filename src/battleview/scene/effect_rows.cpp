#include "battleview/scene/effect_rows.h"

#include <algorithm>

#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/clips/clip_action_pool.h"
#include "config/game_rows.h"

using namespace platform;

namespace BattleNew::Views {

const BattleEffectViewConfig* FindEffectRow(std::int64_t id) {
  return id > 0 ? TolvekCore::ConfigManager2::GetConfigFromDic<BattleEffectViewConfig>(id) : nullptr;
}

Actions::ClipHandle PlayEffectRow(BattleManager& manager, const BattleEffectViewConfig* row,
                                  Ref<SceneObject> parent, const RoleViewConfig* roleView,
                                  const Actions::PlayEffectExtendData* extendData) {
  const Shared<BattlePlayer> player = manager.BattlePlayer;
  if (!row || !parent || !player || !manager.ClipActionPool) return {};
  const auto clip = manager.ClipActionPool->Spawn<Actions::PlayEffect>(false, true);
  const Actions::ClipHandle handle = clip.Get();
  clip->SetEffect(*row, parent, roleView, extendData);
  player->AddClip(clip.Get(), true);
  return handle;
}

bool LastingEffects::Has(std::int64_t key) const { return std::ranges::count(entries_, key, &Entry::key); }

void LastingEffects::Keep(std::int64_t key, Actions::ClipHandle clip) {
  if (clip == Actions::ClipHandle()) return;
  Stop(key);
  entries_.push_back({key, clip});
}

void LastingEffects::Stop(std::int64_t key) {
  const auto found = std::ranges::find(entries_, key, &Entry::key);
  if (found == entries_.end()) return;
  const Actions::ClipHandle clip = found->clip;
  entries_.erase(found);
  clip.Complete();
}

void LastingEffects::StopAll() {
  while (!entries_.empty()) Stop(entries_.front().key);
}

}  // namespace BattleNew::Views
