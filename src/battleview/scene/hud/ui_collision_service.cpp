/*
 * Keeps an unordered cache of labels and lays it out at most once per OnUpdate, however often
 * registrations, removals or camera moves set the dirty flag. A layout sorts and projects the
 * labels, pushes overlapping ones up, then writes the results to their objects. The order matters,
 * since a push treats labels at lower indices as settled.
 */
#include "battleview/scene/hud/ui_collision_service.h"

#include <algorithm>
#include <cmath>

#include "base/hotfix.h"
#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/hud/follow_ui.h"
#include "battleview/scene/hud/ui_projection.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "core/stable_sort.h"

using namespace platform;

namespace BattleNew::Views::Services {

void UICollisionService::Prepared() { Listen(); }

void UICollisionService::BattlePrepare() {
  if (IsRestart) Listen();
}

void UICollisionService::Listen() {
  const Ref<CameraService> camera = SceneManager->CameraService;
  hooks.Add(*camera, camera->OnCameraMoved, {this, &UICollisionService::SetUpdateDirty});
}

void UICollisionService::Release() {
  SceneService::Release();
  Reset();
}

void UICollisionService::Reset() {
  hooks.Clear();
  collisionCaches.clear();
}

void UICollisionService::Register(std::uint8_t uuid) {
  HOTFIX(this, uuid);
  // A second registration changes nothing: to take over a new position or offset, the unit must be
  // unregistered first.
  if (std::ranges::count(collisionCaches, uuid, &CollisionCache::UUID)) return;
  const Ref<SceneFollowUIService> labels = SceneManager->SceneFollowUIService;
  const auto follow = labels ? labels->GetFollowUI(uuid) : nullptr;
  const auto unit = SceneManager->UnitService->GetObject(uuid);
  if (!unit || !follow) return;
  collisionCaches.push_back(
      {uuid, unit->Position() + follow->addPos, follow->Offset, {}, {}, follow->object});
  SetUpdateDirty();
}

void UICollisionService::UnRegister(std::uint8_t uuid) {
  HOTFIX(this, uuid);
  // A removal needs a new layout too, as labels that had been pushed above this one can drop back.
  if (std::erase_if(collisionCaches, [&](const auto& cache) { return cache.UUID == uuid; })) SetUpdateDirty();
}

void UICollisionService::OnUpdate() {
  if (!std::exchange(updateCollision, false)) return;
  SetRectanglePos();
  CheckCollision();
  SetAnPos();
}

void UICollisionService::SetRectanglePos() {
  const bool deeperFirst = BattleManager->ShowAttacker;
  // With deeperFirst, z 8 comes before z 5, otherwise after it; at equal z the smaller x comes
  // first.
  TolvekCore::StableSort(collisionCaches, [=](const CollisionCache& first, const CollisionCache& second) {
    const Vec3 a = first.ScenePos, b = second.ScenePos;
    return a.z == b.z ? a.x < b.x : (a.z > b.z) == deeperFirst;
  });
  const auto toUi = UiProjection::Onto(BattleManager->UIRoot, BattleManager->UICamera);
  for (CollisionCache& cache : collisionCaches) {
    const Vec3 anchor = toUi(cache.ScenePos);
    // Both start from the projected place, so pushes from the last layout don't add up.
    cache.CollisionPos = cache.RectanglePos = Vec2{anchor.x, anchor.y} + cache.OffsetPos;
  }
}

void UICollisionService::CheckCollision() {
  for (std::size_t i = 1; i < collisionCaches.size(); ++i) {
    Vec2& label = collisionCaches[i].CollisionPos;
    // Scans the labels already settled. With these at y 60 and 0 and a new one at 5, all at the
    // same x, the first is 55 away and passes, but the second pushes the label to 51.
    for (std::size_t j = 0; j < i;) {
      const Vec2 other = collisionCaches[j++].CollisionPos;
      if (!(std::fabs(label.x - other.x) < width && std::fabs(label.y - other.y) < height)) continue;
      const float above = other.y + height + 1;
      if (above <= label.y) continue;  // so far off the screen that the push is lost in rounding
      label.y = above;
      // The new height may hit a label already passed: in the example, 51 is only 9 from 60, so
      // the label ends at 111.
      j = 0;
    }
  }
}

void UICollisionService::SetAnPos() const {
  for (const CollisionCache& cache : collisionCaches)
    if (cache.RectTransform) SetAnchoredPosition(*cache.RectTransform, cache.CollisionPos);
}

DESCRIBE(UICollisionService::CollisionCache) {
  LOCALS(UUID, ScenePos, OffsetPos, RectanglePos, CollisionPos, RectTransform);
}
DESCRIBE(UICollisionService, SceneService) {
  HIDDEN(collisionCaches, updateCollision);
  CONSTRUCTORS(());
  METHODS(Register, UnRegister);
}

}  // namespace BattleNew::Views::Services
