#include "battleview/scene/bullets/dummy_bullet_service.h"

#include "assets/asseter_ex.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/rotation.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/effect_rows.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "config/game_rows.h"
#include "platform/scene/time.h"

using namespace platform;

namespace BattleNew::Views::Services {

void DummyBulletService::BattleStart() { HookUpdate({this, &DummyBulletService::OnUpdate}); }

void DummyBulletService::Release() {
  SceneService::Release();
  Reset();
}

void DummyBulletService::Reset() {
  while (!bulletInfos.empty()) {
    const DummyBulletInfo last = bulletInfos.back();
    bulletInfos.pop_back();
    DummyBulletRelease(last);
  }
}

void DummyBulletService::CreateBullet(float speed, Vec3 bulletPos, Vec3 targetPos,
                                      const BattleEffectViewConfig* bulletEffect,
                                      Ref<SceneObjects::UnitObject> target) {
  HOTFIX(this, speed, bulletPos, targetPos, bulletEffect, target);
  if (!(speed > 0)) return LogError("不要创建速度小于等于0的子弹！");
  const Ref<SceneObjects::BulletObject> view = SceneManager->UnitService->CreateBulletObject();
  if (!view) return;
  view->SetPosition(bulletPos);
  const Actions::ClipHandle effect = PlayEffectRow(*BattleManager, bulletEffect, view->EffectParent());
  bulletInfos.push_back({speed, view, target, targetPos, effect});
}

// Moving a view or ending a clip can run scripts that add bullets or end the battle. So the loop goes by
// index, and uses no entry after either.
void DummyBulletService::OnUpdate() {
  HOTFIX(this);
  const float deltaTime = Time::Delta();
  for (std::size_t i = 0; i < bulletInfos.size();) {
    const DummyBulletInfo bullet = bulletInfos[i];
    if (bullet.isEnd || !bullet.BulletObject) {
      bulletInfos.erase(bulletInfos.begin() + std::ptrdiff_t(i));
      DummyBulletRelease(bullet);
    } else {
      DummyBulletUpdate(bulletInfos[i++], deltaTime);
    }
  }
}

void DummyBulletService::DummyBulletUpdate(DummyBulletInfo& bullet, float deltaTime) {
  if (bullet.Target) bullet.TargetPos = bullet.Target->AimPoint();
  const Vec3 place = bullet.BulletObject->Position(), way = bullet.TargetPos - place;
  const float step = bullet.Speed * deltaTime;
  bullet.isEnd = !(Length(way) > step);
  bullet.BulletObject->SetPosition(bullet.isEnd ? bullet.TargetPos : place + Normalized(way) * step);
}

void DummyBulletService::DummyBulletRelease(DummyBulletInfo bullet) {
  bullet.ContinuedEffect.Complete();
  if (bullet.BulletObject) AsseterEx::Destroy(bullet.BulletObject->object);
}

DESCRIBE(DummyBulletService, SceneService) {
  HIDDEN(bulletInfos);
  CONSTRUCTORS(());
  METHODS(CreateBullet, OnUpdate);
}

}  // namespace BattleNew::Views::Services
