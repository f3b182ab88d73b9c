#include "battleview/scene/hud/follow_ui.h"

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/preload_names.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/hud/ui_projection.h"
#include "battleview/scene/objects/unit_object.h"
#include "battleview/scene/services/global_assets_service.h"
#include "battleview/scene/units/army_controller.h"
#include "platform/scene/time.h"

using namespace platform;

namespace BattleNew::Views::Components {

void SceneObjectFollowUI::Bind(BattleManager& manager, SceneObjects::SceneObject& unit) {
  hooks_.Clear();  // from an earlier Bind
  hasDirtyMarkListener = false;
  battleManager = &manager;
  sceneObject = &unit;
  cameraService = manager.SceneManager->CameraService;
  unit.FollowUI = this;
  uuid_ = unit.UUID;
  hooks_.Add(manager, manager.OnLateUpdate, {this, &SceneObjectFollowUI::OnUpdate});
  AddDirtyMarkListener();
}

void SceneObjectFollowUI::Unbind() {
  hooks_.Clear();
  hasDirtyMarkListener = false;
  battleManager = nullptr;
  sceneObject = nullptr;
}

void SceneObjectFollowUI::AddDirtyMarkListener() {
  if (hasDirtyMarkListener || !cameraService) return;
  hasDirtyMarkListener = updatePosition = true;
  hooks_.Add(*cameraService, cameraService->OnCameraMoved, {this, &SceneObjectFollowUI::MarkPositionDirty});
}

void SceneObjectFollowUI::RemoveDirtyMarkListener() {
  hasDirtyMarkListener = false;
  hooks_.Remove({this, &SceneObjectFollowUI::MarkPositionDirty});
}

void SceneObjectFollowUI::OnUpdate() {
  if (!sceneObject || !battleManager || !std::exchange(updatePosition, false)) return;
  const auto toUi = UiProjection::Onto(battleManager->UIRoot, battleManager->UICamera);
  const Vec3 anchor = toUi(sceneObject->Position() + addPos);
  SetAnchoredPosition(*object, Vec2{anchor.x, anchor.y} + Offset);
}

void ChiefFollowUI::OnUpdate() {
  SceneObjectFollowUI::OnUpdate();
  curTime += Time::Delta();
  if (curTime > hideTime) HideSlider();
}

void ChiefFollowUI::Unbind() {
  curTime = hideTime = 0;
  HideSlider();
  SceneObjectFollowUI::Unbind();
}

void ChiefFollowUI::HideSlider() const {
  if (hpSlider && hpSlider->object->LocalScale() != Vec3{}) hpSlider->object->SetLocalScale({});
}

DESCRIBE(SceneObjectFollowUI, Component) {
  LOCALS(Offset);
  PROPERTY(UUID, UUID);
  METHODS(Bind, Unbind, MarkPositionDirty, AddDirtyMarkListener, RemoveDirtyMarkListener);
}
DESCRIBE(ChiefFollowUI, SceneObjectFollowUI) {
  FIELDS(hpSlider, buffRoot, hpTipRoot, skillRoot, tipRoot);
  PROPERTY(SkillRoot, SkillRoot);
  PROPERTY(TipRoot, TipRoot);
}
DESCRIBE(UnitFollowUI, SceneObjectFollowUI) { FIELDS(hpSlider); }

}  // namespace BattleNew::Views::Components

namespace BattleNew::Views::Services {

void SceneFollowUIService::BattlePrepared() {
  SceneService::BattlePrepared();
  attackerUnitTemplate = SceneManager->GlobalAssetsService->GetAsset(PreloadNames::FollowAttackUnit);
  defenderUnitTemplate = SceneManager->GlobalAssetsService->GetAsset(PreloadNames::FollowDefendUnit);
  if (attackerUnitTemplate.empty()) LogError("空的attackerUnitTemplate!");
  if (defenderUnitTemplate.empty()) LogError("空的defenderUnitTemplate!");
}

void SceneFollowUIService::Release() {
  SceneService::Release();
  ClearAllFollowUI();
}

void SceneFollowUIService::Reset() { ClearAllFollowUI(); }

void SceneFollowUIService::CreateFollowUI(Units::Armys::ArmyController& controller) {
  CreateFollowUI(*controller.Chief);
}

void SceneFollowUIService::CreateFollowUI(SceneObjects::SceneObject& unit) {
  HOTFIX(this, unit);
  using SceneObjects::ECamp;
  if (!unit.HasFollowUI) return;
  if (unit.Camp != ECamp::Attacker && unit.Camp != ECamp::Defender)
    return LogError("未找到对应的阵营:" + std::to_string(unit.Camp));
  const Text path = unit.Camp == ECamp::Attacker ? attackerUnitTemplate : defenderUnitTemplate;
  coming_[unit.UUID].Spawn(
      *SceneManager->PoolService, path, BattleManager->UIRoot,
      [this, view = Ref<SceneObjects::SceneObject>(&unit), uuid = unit.UUID](Ref<SceneObject> instance) {
        Adopt(instance, view && view->UUID == uuid ? view : nullptr);
      });
}

void SceneFollowUIService::Adopt(Ref<SceneObject> instance, Ref<SceneObjects::SceneObject> unit) {
  const FollowUI follow = instance ? instance->Get<Components::SceneObjectFollowUI>() : nullptr;
  if (!follow) return;
  if (!unit || GetFollowUI(unit->UUID)) return SceneManager->PoolService->BattlePoolDespawn(instance);
  follow->Offset = followUIOffset;
  follow->Bind(*BattleManager, *unit);
  follows[unit->UUID] = follow;
}

SceneFollowUIService::FollowUI SceneFollowUIService::GetFollowUI(std::uint64_t uuid) {
  HOTFIX(this, uuid);
  const auto found = follows.find(uuid);
  return found == follows.end() ? nullptr : found->second;
}

void SceneFollowUIService::SetFollowUIOffset(float x, float y) {
  HOTFIX(this, x, y);
  followUIOffset = {x, y};
}

void SceneFollowUIService::OnUnitDeath(std::uint64_t uuid) {
  HOTFIX(this, uuid);
  if (const auto coming = coming_.find(uuid); coming != coming_.end()) coming->second.CallOff();
  if (const auto entry = follows.extract(uuid)) Recycle(entry.mapped());
}

void SceneFollowUIService::ClearAllFollowUI() {
  HOTFIX(this);
  for (auto& [uuid, spawns] : coming_) spawns.CallOff();
  for (const auto& [uuid, follow] : std::exchange(follows, {})) Recycle(follow);
}

void SceneFollowUIService::Recycle(FollowUI follow) {
  if (!follow) return;
  follow->Unbind();
  SceneManager->PoolService->BattlePoolDespawn(follow->object);
}

// What scripts get as `Follows`: a live view of the service's map.
class FollowUIView : public SharedObject {
 public:
  explicit FollowUIView(Ref<SceneFollowUIService> owner) : service(owner) {}
  SceneFollowUIService::FollowUI Item(std::uint64_t uuid) const { return service->GetFollowUI(uuid); }
  bool ContainsKey(std::uint64_t uuid) const { return service->Follows().contains(uuid); }
  int Count() const { return int(service->Follows().size()); }
  std::vector<std::uint64_t> Keys() const {
    std::vector<std::uint64_t> keys;
    for (const auto& [uuid, follow] : service->Follows()) keys.push_back(uuid);
    return keys;
  }

  Ref<SceneFollowUIService> service;
};

DESCRIBE(FollowUIView, SharedObject) {
  HIDDEN(service);
  METHODS(Item, ContainsKey);
  PROPERTY(Count, Count);
  PROPERTY(Keys, Keys);
}
DESCRIBE(SceneFollowUIService, SceneService) {
  using Self = SceneFollowUIService;
  HIDDEN(follows, coming_, followUIOffset, attackerUnitTemplate, defenderUnitTemplate);
  CONSTRUCTORS(());
  METHODS(GetFollowUI, SetFollowUIOffset, OnUnitDeath, ClearAllFollowUI);
  METHOD("CreateFollowUI", [](Self& self, Units::Armys::ArmyController& army) { self.CreateFollowUI(army); });
  METHOD("CreateFollowUI", [](Self& self, SceneObjects::SceneObject& unit) { self.CreateFollowUI(unit); });
  PROPERTY(Follows, ([](Self& self) { return Make<FollowUIView>(&self); }));
}

}  // namespace BattleNew::Views::Services
