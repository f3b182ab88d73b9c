#include "battleview/scene/units/soldier_controller.h"

#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/script_events.h"
#include "battleview/runtime/view_tools.h"
#include "battleview/scene/bullets/dummy_bullet_service.h"
#include "battleview/scene/hud/group_ui_service.h"
#include "battleview/scene/hud/ui_projection.h"
#include "config/game_rows.h"
#include "platform/scene/facing.h"

using namespace platform;

namespace BattleNew::Views::Units {

SoldierController::SoldierController(BattleNew::BattleManager& battleManager,
                                     Ref<SceneObjects::UnitObject> unit, const RoleViewConfig* row)
    : UnitObject(unit),
      BattleManager(&battleManager),
      Physics(Make<SceneObjects::BattlePhysics>(unit)),
      roleViewConfig(row) {
  if (row && row->HpUIOffset.size() > 1) HpUIOffset = {row->HpUIOffset[0], row->HpUIOffset[1], 0};
}

void SoldierController::Release() {
  isReleased_ = true;
  OnSoldierAttack = nullptr;
  delays_.CallOff();
  continuedEffects.StopAll();
}

std::int64_t SoldierController::Sid() const { return roleViewConfig ? roleViewConfig->id : 0; }

void SoldierController::PlayAnim(std::string_view animName, WrapMode wrap, float speed,
                                 float randomBasisTime) {
  if (UnitObject && !isReleased_) UnitObject->PlayAnimation(animName, wrap, speed, randomBasisTime);
}

void SoldierController::Dead() {
  if (std::exchange(IsDead, true)) return;
  if (UnitObject && !isReleased_) UnitObject->ResumeAnim();  // or the frozen would not fall
  PlayAnim("Dead", WrapMode::Once, 1, 0);
}

void SoldierController::Attack(Vec3 targetPos, std::uint64_t targetUUID, int targetIndex, float cdDelay) {
  if (isReleased_) return;
  if (parameter.StartEffectID != 0) {
    delays_.After(*BattleManager->Timer, parameter.DelayPlayStartTime + cdDelay,
                  [this] { StartEffect = PlayEffect(parameter.StartEffectID, parameter.StartEffectOffset); });
  }
  if (parameter.BulletEffectID != 0 && parameter.BulletSpeed > 0) Shoot(targetPos);
  if (BattleAmbrelCallLua::OnRoleAtk) BattleAmbrelCallLua::OnRoleAtk(UnitObject->UUID, Sid());
  if (OnSoldierAttack) OnSoldierAttack(targetUUID, targetIndex);
}

void SoldierController::Shoot(Vec3 targetPos) {
  const Vec3 start =
      UnitObject->ShootingPoint ? UnitObject->ShootingPoint->Position() : UnitObject->Position();
  BattleManager->SceneManager->DummyBulletService->CreateBullet(
      parameter.BulletSpeed, start + parameter.BulletInitOffset, targetPos,
      FindEffectRow(parameter.BulletEffectID), nullptr);
}

Actions::ClipHandle SoldierController::PlayEffect(std::int64_t effectID, Vec3 offset) {
  const Ref<SceneObject> parent = UnitObject->EffectParent();
  const Actions::PlayEffectExtendData place{{}, offset, Forward(*parent)};
  return PlayEffectRow(*BattleManager, FindEffectRow(effectID), parent, roleViewConfig.Get(), &place);
}

void SoldierController::PlayContinueEffect(std::int64_t effectID, std::int64_t effectFlag) {
  if (continuedEffects.Has(effectFlag)) return;
  continuedEffects.Keep(effectFlag, PlayEffectRow(*BattleManager, FindEffectRow(effectID),
                                                  UnitObject->EffectParent(), roleViewConfig.Get()));
}

void SoldierController::RefreshUIPos() {
  RefreshUIPos(UiProjection::Onto(BattleManager->FloatingUIRoot, BattleManager->UICamera),
               *BattleManager->SceneManager->GroupUIService);
}

void SoldierController::RefreshUIPos(const UiProjection& project, Services::GroupUIService& hud) {
  UIPostion = project(UnitObject->Position() + BattleNewUtils::UIFollowOffset);
  hud.UpdateHpUIPos(UUID, UIPostion + HpUIOffset);
  PositionChangeFlag = false;
}

DESCRIBE(SoldierController, SharedObject) {
  LOCALS(IsDead, UUID, UIPostion, parameter, OnSoldierAttack);
  CONSTRUCTORS((BattleNew::BattleManager&, Ref<SceneObjects::UnitObject>, const RoleViewConfig*));
  METHODS(Initialize, Release, BattleResult, PlayAnim, Dead, PlayContinueEffect, StopContinueEffect);
  METHOD("RefreshUIPos", [](SoldierController& self) { self.RefreshUIPos(); });
}

namespace Armys {

static Vec3 OffsetOf(const Array<float>& numbers) {
  return numbers.size() > 2 ? Vec3{numbers[0], numbers[1], numbers[2]} : Vec3{};
}

SoldierAttackParameter ParameterOf(const DummySoldierViewConfig& row) {
  return {row.StartEffectID, OffsetOf(row.StartEffectOffset),  row.DelayTime, row.BulletEffect,
          row.BulletSpeed,   OffsetOf(row.BulletInitPosOffset)};
}

DESCRIBE(SoldierAttackParameter) {
  FIELDS(StartEffectID, StartEffectOffset, DelayPlayStartTime, BulletEffectID, BulletSpeed, BulletInitOffset);
  METHOD("new", &ParameterOf);
}

}  // namespace Armys

}  // namespace BattleNew::Views::Units
