#include "battleview/scene/bullets/bullet_controller.h"

#include <cmath>

#include "assets/asseter_ex.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "battle/sim/skills/bullet_kinds.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/clips/effect_clips.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/bullets/arc.h"
#include "battleview/scene/effect_rows.h"
#include "battleview/scene/services/role_controller_service.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "config/game_rows.h"
#include "presentation/qn_uitls.h"

using BattleSystem::Bullet, BattleSystem::EBulletLifeEvent;
using platform::Ref, platform::Vec3;
using TolvekAmbrel::Misc::QNUitls::ToVector3U;

namespace BattleNew::Views::SceneObjects {

static Ref<UnitObject> ChiefOf(const Services::RoleControllerService& armies,
                               const BattleSystem::BattleRole* role) {
  const auto army = role ? armies.GetDrellUnitCtrl(role->UUID) : nullptr;
  return army ? army->Chief : nullptr;
}

BulletController::BulletController(BattleManager& manager)
    : BulletControllerService(manager.SceneManager->BulletControllerService),
      RoleControllerService(manager.SceneManager->RoleControllerService),
      battleManager(&manager) {}

void BulletController::Initalize(SceneObjects::SceneObject& sceneObj, Bullet& bullet) {
  SceneObject = &sceneObj;
  sceneObj.UUID = bullet.UUID & 0xFF;
  battleBullet = &bullet;

  const Ref<UnitObject> caster = ChiefOf(*RoleControllerService, bullet.RootCaster());
  startHeight = overHeight = caster && caster->ShootingPoint ? caster->ShootingPoint->Position().y : 0;
  sceneObj.SetPosition(ToVector3U(bullet.Position, startHeight));
  sceneObj.SetForward(ToVector3U(bullet.Direction, 0));
  AimAtTarget(bullet);

  bullet.AddEvent(Bullet::EBulletEvent::Hit, {this, &BulletController::OnBulletHit});
  bullet.AddEvent(EBulletLifeEvent::BulletEnd, {this, &BulletController::OnBulletEnd});
  bullet.AddEvent(EBulletLifeEvent::BulletDispose, {this, &BulletController::OnBulletDispose});
  PlayLaunchEffects(bullet);
}

void BulletController::AimAtTarget(Bullet& bullet) {
  if (dynamic_cast<BattleSystem::PointBullet*>(&bullet)) overHeight = 0;
  const auto* track = dynamic_cast<BattleSystem::TrackBullet*>(&bullet);
  if (!track) return;
  if (!track->LockedTarget) overHeight = 1;
  const Ref<UnitObject> target = ChiefOf(*RoleControllerService, track->LockedTarget);
  if (!target || !target->HitPoint) return;
  LockedTarget = target->HitPoint;
  overHeight = LockedTarget->Position().y;
}

// Playing a clip can run scripts that end the battle: after each, SceneObject may be null.
void BulletController::PlayLaunchEffects(const Bullet& bullet) {
  constexpr float kNeverAtStart = 999;  // EffectDuration of rows that are not played at the start
  const BattleEffectViewConfig* start = FindEffectRow(bullet.StartEffect);
  const BattleEffectViewConfig* continued = FindEffectRow(bullet.ContinueEffect);
  if (start && !(std::fabs(start->EffectDuration - kNeverAtStart) < kNeverAtStart * 1e-6f))
    PlayHere(start, SceneObject->Forward());
  if (SceneObject) continuedEffect = PlayEffectRow(*battleManager, continued, SceneObject->EffectParent());
}

void BulletController::PlayHere(const BattleEffectViewConfig* row, Vec3 direction) {
  const auto root = battleManager->SceneManager->UnitService->BulletRoot();
  const Actions::PlayEffectExtendData where{SceneObject->Position(), {}, direction};
  if (root) PlayEffectRow(*battleManager, row, root, nullptr, &where);
}

void BulletController::OnUpdate() {
  Bullet* bullet = battleBullet.Get();
  if (!bullet || !SceneObject) return;
  float height = startHeight;
  Vec3 forward = ToVector3U(bullet->Direction, 0);
  if (const BattleSystem::IParabolicMotion* motion = bullet->AsParabolicMotion()) {
    const double length = bullet->Distance(), progress = length > 0 ? bullet->Progress() : 1;
    if (motion->ParabolicEnable) {
      const Arc arc{Arc::SlopeOf(motion->Angle), startHeight, overHeight, length};
      height = float(arc.Height(progress));
      forward.y = float(arc.SlopeAt(progress));
    } else {
      height += (overHeight - startHeight) * float(progress);
      if (LockedTarget) forward = LockedTarget->Position() - SceneObject->Position();
    }
  }
  const Vec3 position = ToVector3U(bullet->Position, height);
  SceneObject->SetForward(forward);
  if (SceneObject) SceneObject->SetPosition(position);
}

float BulletController::GetParabolicHeight(double selta, double range, double h0, double h1,
                                           double distance) const {
  return float(Arc{selta, h0, h1, 1}.Height(range) * distance);
}

void BulletController::OnBulletEnd(TolvekCore::EventArgs) {
  if (!battleBullet || !SceneObject) return;
  const Vec3 forward = SceneObject->Forward();
  PlayHere(FindEffectRow(battleBullet->EndEffect), {forward.x, 0, forward.z});
}

void BulletController::OnBulletDispose(TolvekCore::EventArgs) {
  if (battleBullet && BulletControllerService) BulletControllerService->RemoveBullet(battleBullet->UUID);
}

void BulletController::Release() {
  LockedTarget = nullptr;
  if (const Ref<Bullet> bullet = std::exchange(battleBullet, nullptr)) {
    bullet->RemoveAllEvent(Bullet::EBulletEvent::Hit);
    bullet->RemoveAllEvent(EBulletLifeEvent::BulletEnd);
    bullet->RemoveAllEvent(EBulletLifeEvent::BulletDispose);
  }
  const auto view = std::exchange(SceneObject, nullptr);
  std::exchange(continuedEffect, {}).Complete();
  if (view) AsseterEx::Destroy(view->object);
}

DESCRIBE(BulletController, platform::SharedObject) {
  READ_ONLY_LOCALS(SceneObject, BulletControllerService, RoleControllerService);
  HIDDEN(battleManager, battleBullet, continuedEffect, startHeight, overHeight, LockedTarget);
  CONSTRUCTORS((BattleManager&));
  METHODS(Initalize, OnUpdate, Release, GetParabolicHeight);
}

}  // namespace BattleNew::Views::SceneObjects

namespace BattleNew::Views::Services {

void BulletControllerService::BattleStart() { HookFixedUpdate({this, &BulletControllerService::OnUpdate}); }

void BulletControllerService::Release() {
  SceneService::Release();
  Reset();
}

void BulletControllerService::Reset() {
  hooks.Clear();
  for (const auto& [uuid, controller] : std::exchange(bulletControllerMap, {})) controller->Release();
}

void BulletControllerService::CreateBulletObj(Bullet& bullet) {
  HOTFIX(this, bullet);
  if (!IsBattlePrepared) return platform::LogError("战斗未准备完成!");
  if (bulletControllerMap.contains(bullet.UUID))
    throw std::invalid_argument("this bullet is shown already: " + std::to_string(bullet.UUID));
  const Ref<SceneObjects::BulletObject> view = SceneManager->UnitService->CreateBulletObject();
  if (!view) return;
  const auto controller = platform::Make<SceneObjects::BulletController>(*BattleManager);
  bulletControllerMap.emplace(bullet.UUID, controller);
  controller->Initalize(*view, bullet);
}

void BulletControllerService::RemoveBullet(std::uint64_t uuid) {
  HOTFIX(this, uuid);
  if (const auto entry = bulletControllerMap.extract(uuid)) entry.mapped()->Release();
}

void BulletControllerService::OnUpdate() {
  HOTFIX(this);
  if (!BattleManager->IsStart) return;
  for (auto next = bulletControllerMap.begin(); next != bulletControllerMap.end();) {
    const auto [uuid, controller] = *next;  // copied, since OnUpdate can run scripts that change the map
    controller->OnUpdate();
    next = bulletControllerMap.upper_bound(uuid);
  }
}

DESCRIBE(BulletControllerService, SceneService) {
  HIDDEN(bulletControllerMap);
  CONSTRUCTORS(());
  METHODS(CreateBulletObj, RemoveBullet, OnUpdate);
}

}  // namespace BattleNew::Views::Services
