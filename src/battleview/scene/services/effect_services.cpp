/*
 * Tracks spawned effects and buff icons and returns them to the pool when they end. BuffService
 * keeps two maps per unit UUID, effects by buffId and icons by localConfigId, so several buffs can
 * share one icon that counts their layers. CacheEffectService holds single nodes under a logic id,
 * and EffectService provides a parent node under the battle's root.
 */
#include "battleview/scene/services/effect_services.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/hud/follow_ui.h"
#include "battleview/scene/objects/object_map.h"
#include "battleview/scene/objects/scene_object.h"
#include "battleview/scene/services/pool_service.h"
#include "platform/canvas/label.h"
#include "ui/framework/widgets/qir_image.h"

using namespace platform;

namespace BattleNew::Views::Services {

// Null is accepted, so entries without a node can be passed as they are.
static void GiveBack(const SceneService& service, Ref<SceneObject> node) {
  if (node) service.SceneManager->PoolService->BattlePoolDespawn(node);
}

void EffectService::Prepare() {
  // A root that still hangs under the current battle's Root is reused, so repeated calls create no
  // second one.
  if (!EffectRoot || EffectRoot->Parent() != BattleManager->Root)
    EffectRoot = SceneObject::Create("EffectRoot", BattleManager->Root);
}

void EffectService::BattlePrepare() {
  if (!IsPrepared) Prepare();
}

// ---- buffs ----

void BuffService::BuffItemInfo::AddLayer(int layer) {
  BuffLayer += layer;
  UpdateItemLayer();
}

void BuffService::BuffItemInfo::DelLayer(int layer) {
  BuffLayer -= layer;
  UpdateItemLayer();
}

template <class T>
static Ref<T> PartOf(Ref<SceneObject> item, std::string_view name) {
  // Gives null for a missing item, map component, name or part, and both users then skip the
  // update.
  const auto parts = item ? item->Get<Components::UObjectMap>() : nullptr;
  return parts ? parts->Find<T>(name) : nullptr;
}

void BuffService::BuffItemInfo::UpdateItemLayer() const {
  const Ref<Label> count = PartOf<Label>(BuffItem, "OverlayNum");
  // A single layer shows no number; 3 layers show "3".
  if (count) count->SetText(BuffLayer == 1 ? "" : std::to_string(BuffLayer));
}

void BuffService::BuffItemInfo::LoadBuffIcon(std::string_view path, std::string_view spriteName) const {
  if (const Ref<QirImage> icon = PartOf<QirImage>(BuffItem, "Icon")) icon->LoadImage(path, spriteName);
}

void BuffService::EndBuff(Unit target, std::int64_t buffId, std::int64_t localConfigId, int overlayNum) {
  HOTFIX(this, target, buffId, localConfigId, overlayNum);
  const std::uint64_t uuid = target->UUID;
  const auto buffs = bufferMaps.find(uuid);
  if (buffs == bufferMaps.end()) return;
  // Since the entry is taken out first, a second end of the same buffId returns below and can't
  // remove layers twice.
  const auto buff = buffs->second.extract(buffId);
  if (!buff) return;
  GiveBack(*this, buff.mapped().Effect);

  const auto items = buffItemMaps.find(uuid);
  // Tested with contains, because operator[] would insert an empty item for an unknown id.
  if (items == buffItemMaps.end() || !items->second.contains(localConfigId)) return;
  BuffItemInfo& item = items->second[localConfigId];
  item.DelLayer(overlayNum);
  // With 3 layers, an end with overlayNum 2 leaves 1 and the icon stays; another with 1 leaves 0,
  // and the icon goes back.
  if (item.BuffLayer < 1) GiveBack(*this, items->second.extract(localConfigId).mapped().BuffItem);
}

void BuffService::Release() {  // the scene manager has already despawned everything
  SceneService::Release();
  bufferMaps.clear();
  buffItemMaps.clear();
}

void BuffService::Reset() {
  // The exchange empties the field before the first node is despawned, so code reached from there
  // finds no entry that is being given back.
  for (const auto& [uuid, buffs] : std::exchange(bufferMaps, {}))
    for (const auto& [id, buff] : buffs) GiveBack(*this, buff.Effect);
  for (const auto& [uuid, items] : std::exchange(buffItemMaps, {}))
    for (const auto& [id, item] : items) GiveBack(*this, item.BuffItem);
}

// ---- lasting effects ----

Ref<SceneObject> CacheEffectService::GetCache(std::int64_t logicUniqueId) {
  HOTFIX(this, logicUniqueId);
  const auto found = cacheDic.find(logicUniqueId);
  // An unknown id gives null and, thanks to find, adds no entry.
  return found == cacheDic.end() ? nullptr : found->second;
}

void CacheEffectService::Despawn(std::int64_t logicUniqueId) {
  HOTFIX(this, logicUniqueId);
  if (const auto entry = cacheDic.extract(logicUniqueId)) GiveBack(*this, entry.mapped());
}

void CacheEffectService::Release() {
  SceneService::Release();
  Reset();
}

void CacheEffectService::Reset() {
  for (const auto& [id, node] : std::exchange(cacheDic, {})) GiveBack(*this, node);
}

// Passes its arguments to HOTFIX and touches neither map itself.
void BuffService::StartBuff(Unit unit, Chief chief, std::int64_t buffId, std::int64_t effectId,
                            const platform::Text& continueEffectPath, const platform::Text& effectIcon,
                            int overlayNum) {
  HOTFIX(this, unit, chief, buffId, effectId, continueEffectPath, effectIcon, overlayNum);
}

void BuffService::RefreshBuff(Unit unit, Chief chief, std::int64_t buffId, std::int64_t effectId,
                              const platform::Text& effectIcon, int overlayNum) {
  HOTFIX(this, unit, chief, buffId, effectId, effectIcon, overlayNum);
}

CacheEffectService::Node CacheEffectService::Spawn(std::int64_t logicUniqueId, const platform::Text& poolName,
                                                   Node effectRoot) {
  HOTFIX(this, logicUniqueId, poolName, effectRoot);
  // A null node, with cacheDic left as it was.
  return {};
}

DESCRIBE(EffectService, SceneService) {
  LOCALS(EffectRoot);
  HIDDEN(index);
  CONSTRUCTORS(());
  METHODS(GetIndex, CreateEffect, ReleaseEffect);
}
DESCRIBE(BuffService, SceneService) {
  HIDDEN(bufferMaps, buffItemMaps);
  CONSTRUCTORS(());
  METHODS(StartBuff, RefreshBuff, EndBuff);
}
DESCRIBE(CacheEffectService, SceneService) {
  HIDDEN(cacheDic);
  CONSTRUCTORS(());
  METHODS(Spawn, GetCache, Despawn);
}

}  // namespace BattleNew::Views::Services
