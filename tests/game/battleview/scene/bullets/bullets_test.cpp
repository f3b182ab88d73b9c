// The bullets of the simulation, and the arrows that soldiers only seem to shoot.
#include <gtest/gtest.h>

#include "battle/sim/skills/bullet_kinds.h"
#include "battleview/scene/bullets/bullet_controller.h"
#include "battleview/scene/bullets/dummy_bullet_service.h"
#include "battleview/scene/effect_rows.h"
#include "battleview/scene/services/role_controller_service.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "config/game_rows.h"
#include "game/battleview/shown_battle.h"
#include "platform/scene/facing.h"
#include "support/near.h"

namespace {

using namespace BattleNew::Views;
using BattleSystem::EBulletLifeEvent;
using platform::Ref, platform::Vec3;

constexpr int kDust = 1, kArrow = 4;  // rows of effects; the second lasts 999 seconds

struct Bullets : testing::Test, ShownBattle {
  // The battle's units stand still, so that only the test's bullets fly.
  void Begin() {
    Open();
    Start();
    Freeze();
  }
  void Freeze() {
    for (BattleSystem::BattleRole* role : manager->Battle->Scene->AllChiefs) role->SetEnable(false);
    caster = manager->Battle->Attackers[0], target = manager->Battle->Attackers[1];
    ChiefOf(caster)->ShootingPoint->SetPosition({0, 2, 0});
    ChiefOf(target)->HitPoint->SetPosition({10, 3, 5});
  }
  Ref<SceneObjects::UnitObject> ChiefOf(const BattleSystem::BattleRole* role) const {
    return scene->RoleControllerService->GetDrellUnitCtrl(role->UUID)->Chief;
  }
  // A bullet from the origin along x. No scene updates it, so it stays where the test puts it.
  template <class Kind>
  Kind& Aim(double distance) {
    struct Aimed : Kind {
      Aimed(BattleSystem::ZRBattle& battle, double x) : Kind(battle) { this->_targetPos = {x, 0}; }
    };
    Kind& bullet = *manager->Battle->New<Aimed>(*manager->Battle, distance);
    bullet.Caster = caster;
    return bullet;
  }
  Ref<platform::SceneObject> Show(BattleSystem::Bullet& bullet) {
    scene->BulletControllerService->CreateBulletObj(bullet);
    return Flying().back()->object;
  }
  void MoveTo(BattleSystem::Bullet& bullet, double x) {
    bullet.Position.x = x;
    Step(1, .02001);
  }
  std::vector<Ref<SceneObjects::BulletObject>> Flying() const {
    return scene->UnitService->BulletRoot()->GetInChildren<SceneObjects::BulletObject>();
  }
  int EffectsOut() {
    RunUntil([&] { return !IsLoading(); });
    int count = 0;
    for (const auto& one : pool->PrefabPoolsList())
      if (std::string_view(one->resPath).starts_with("Battle/Effects/")) count += one->spawnedCount();
    return count;
  }

  BattleSystem::BattleRole *caster = nullptr, *target = nullptr;
};

TEST_F(Bullets, ArcsLeaveTheShootingPointAtTheirAngleAndComeDown) {
  Begin();
  auto& bullet = Aim<BattleSystem::PointBullet>(10);
  bullet.ParabolicEnable = true, bullet.Angle = 45;
  const auto view = Show(bullet);
  for (const auto& [x, height, slope] : {std::tuple{0.f, 2.f, 1.f}, {5, 4, -.2f}, {10, 0, -1.4f}}) {
    MoveTo(bullet, x);
    EXPECT_TRUE(Near(view->Position(), {x, height, 0}));
    EXPECT_TRUE(Near(Forward(*view), Normalized(Vec3{1, slope, 0})));
  }
  EXPECT_THROW(Show(bullet), std::invalid_argument);

  auto& inPlace = Aim<BattleSystem::TrackBullet>(0);
  inPlace.ParabolicEnable = true, inPlace.Angle = 45;
  const auto standing = Show(inPlace);
  MoveTo(inPlace, 0);
  EXPECT_TRUE(Near(standing->Position(), {0, 1, 0})) << "without a target it ends at height 1";
}

TEST_F(Bullets, OthersFlyLevelOrHomeInOnTheHitPoint) {
  Begin();
  auto& level = Aim<BattleSystem::PunctureBullet>(10);
  auto& homing = Aim<BattleSystem::TrackBullet>(10);
  homing.LockedTarget = target;
  const auto levelView = Show(level), homingView = Show(homing);
  level.Position.x = 5;
  MoveTo(homing, 5);
  MoveTo(homing, 5);
  EXPECT_TRUE(Near(levelView->Position(), {5, 2, 0}));
  EXPECT_TRUE(Near(Forward(*levelView), {1, 0, 0}));
  EXPECT_TRUE(Near(homingView->Position(), {5, 2.5f, 0}));
  EXPECT_TRUE(Near(Forward(*homingView), Normalized(Vec3{5, .5f, 5})));
}

TEST_F(Bullets, EffectsGoWithTheBulletAlsoAfterARestart) {
  Begin();
  for (int run = 0; run < 2; ++run) {
    auto& bullet = Aim<BattleSystem::PunctureBullet>(10);
    bullet.StartEffect = bullet.ContinueEffect = kArrow, bullet.EndEffect = kDust;
    const auto view = Show(bullet);
    EXPECT_EQ(EffectsOut(), 1) << "a row of 999 seconds is no start effect";
    MoveTo(bullet, 4);
    EXPECT_EQ(view->Position().x, 4);
    bullet.DispatchEvent(EBulletLifeEvent::BulletEnd);
    EXPECT_EQ(EffectsOut(), 2);
    bullet.DispatchEvent(EBulletLifeEvent::BulletDispose);
    Step(15, .1);
    EXPECT_FALSE(view);
    EXPECT_EQ(EffectsOut(), 0);

    Show(bullet);
    manager->ReStart(NewSource());
    RaiseArmies();
    Freeze();
    EXPECT_EQ(EffectsOut(), 0);
  }
  manager->SceneManager->BulletControllerService->Release();
  scene->BulletControllerService->CreateBulletObj(Aim<BattleSystem::PunctureBullet>(1));
  EXPECT_TRUE(Logged("战斗未准备完成!"));
}

TEST_F(Bullets, ArrowsOfSoldiersLandExactlyAndKeepTheirSpeedOverRestarts) {
  Begin();
  for (int run = 0; run < 2; ++run) {
    Lua("local Vec3 = CS.platform.Vec3 local arrows = manager.SceneManager.DummyBulletService "
        "arrows:CreateBullet(0, Vec3(), Vec3(), nil, nil) arrows:CreateBullet(10, Vec3(), Vec3(0, 0, 2.5), "
        "nil, nil)");
    scene->DummyBulletService->CreateBullet(10, {10, 3, 0}, {}, FindEffectRow(kArrow), ChiefOf(target));
    const auto arrows = Flying();
    ASSERT_EQ(arrows.size(), 2u);
    Step(2, .1);
    EXPECT_TRUE(Near(arrows[0]->Position(), {0, 0, 2}));
    EXPECT_TRUE(Near(arrows[1]->Position(), {10, 3, 2}));
    Step(1, .1);
    EXPECT_EQ(arrows[0]->Position(), (Vec3{0, 0, 2.5f}));
    Step(1, .1);
    EXPECT_FALSE(arrows[0]);

    manager->ReStart(NewSource());
    RaiseArmies();
    Freeze();
    EXPECT_EQ(EffectsOut(), 0);
  }
  EXPECT_TRUE(Logged("不要创建速度小于等于0的子弹！"));
}

}  // namespace
