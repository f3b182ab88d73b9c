// The services that hold pooled objects for others: buffs, cached effects and bullets.
#include "battleview/scene/services/effect_services.h"

#include <gtest/gtest.h>

#include "battle/altconfig/register.h"
#include "battleview/scene/bullets/bullet_service.h"
#include "battleview/scene/objects/object_map.h"
#include "battleview/scene/objects/unit_object.h"
#include "game/battleview/shown_battle.h"
#include "game/game_sheets.h"
#include "platform/canvas/label.h"
#include "platform/scene/facing.h"
#include "support/near.h"

namespace {

using namespace BattleNew::Views::Services;
using namespace platform;

struct HeldObjects : testing::Test, ShownBattle {
  HeldObjects() { Open(); }
  // The callback writes to a local variable, so the function must not return before the load has
  // finished.
  Ref<SceneObject> Take() {
    Ref<SceneObject> taken;
    scene->LoadAsset("Battle/hp_tip", uiRoot, [&](Ref<SceneObject> instance) { taken = instance; });
    RunUntil([&] { return bool(taken); });
    return taken;
  }
  Ref<BuffService> buffs = scene->AddService<BuffService>();
  Ref<CacheEffectService> cache = scene->AddService<CacheEffectService>();
  Ref<BulletService> bullets = scene->AddService<BulletService>();
};

TEST_F(HeldObjects, ABuffsIconCountsDownWithItsEnds) {
  const auto unit = SceneObject::Create("unit")->Add<BattleNew::Views::SceneObjects::UnitObject>();
  const Ref<SceneObject> item = Take();
  const auto count = item->Child("Content")->Get<Label>();
  item->Get<BattleNew::Views::Components::UObjectMap>()->Add("OverlayNum", count);
  // The icon stands for three buffs that are still running; the three objects below belong to the
  // single buffs.
  buffs->buffItemMaps[0][50] = {item, 3};
  for (const int id : {1, 2, 3}) buffs->bufferMaps[0][id] = {Take()};
  const int out = InstancesOut();
  // Ending buff 1 lowers the count from 3 to 2, and ending it again changes nothing. At 1 the icon
  // shows no number. The last end returns the icon along with the buff's own object, which makes
  // 4.
  for (const auto& [id, text, returned] : {std::tuple{1, "2", 1}, {1, "2", 1}, {2, "", 2}, {3, "0", 4}}) {
    buffs->EndBuff(unit, id, 50, 1);
    EXPECT_EQ(count->text, text);
    EXPECT_EQ(out - InstancesOut(), returned);
  }
}

TEST_F(HeldObjects, ARestartReturnsWhatIsHeldButNotWhatWasReturnedAndTakenAgain) {
  const int out = InstancesOut();
  // Five objects are put straight into the services' maps, as if the services had loaded them.
  cache->cacheDic = {{1, Take()}, {2, Take()}};
  bullets->bulletMap = {{1, Take()}, {2, Take()}};
  buffs->bufferMaps[1][1] = {Take()};
  Lua(R"(local scene, zero = manager.SceneManager, CS.platform.Vec2()
         scene.CacheEffectService:Despawn(1)
         scene.BulletService:Destroy(1, 0, zero, zero)
         assert(scene.CacheEffectService:GetCache(2) and not scene.CacheEffectService:GetCache(1))
         assert(scene.EffectService:GetIndex() == 0 and scene.EffectService:GetIndex() == 1)
         assert(scene.EffectService.EffectRoot:Parent() == manager.Root))");
  // The pool may hand out the two instances just returned. If the services still remembered them,
  // the restart would take them from their new owner; so exactly these two must stay out.
  Take(), Take();
  manager->ReStart(NewSource());
  EXPECT_EQ(InstancesOut(), out + 2);
}

TEST(BulletService, LeadsObjectsAlongTheArcOfTheirRow) {
  App app;
  CaughtLog log;
  const auto bullets = Make<BulletService>();
  TolvekCore::ConfigManagerImpl& registry = *TolvekCore::ConfigManager2::Impl;
  const auto read = [sheets = GameSheets::Pack("demo/sheets")](std::string_view path) {
    return sheets.at("alternate/" + std::string(path));
  };
  // The registry is shared by the whole process, so it is emptied before the test and again after
  // the rows have been read.
  registry.Reset();
  registry.Initialize(read, "ByteConfig/map", false);
  BattleSystemConfig::ConfigBattleConfigRegister().Initialize(registry, "");
  bullets->Create(5, 1, {}, {});  // from height 1.5, at 30 degrees
  // There is no row 99, so this logs a message instead of throwing. Using an id twice throws, and
  // leaves nothing in the log.
  bullets->Create(6, 99, {}, {});
  EXPECT_THROW(bullets->Create(5, 1, {}, {}), std::invalid_argument);
  EXPECT_EQ(log.Text(), "未找到子弹配置:99\n");
  registry.Reset();

  bullets->Update(5, {}, {}, 10, 0);  // ignored: it has no object yet
  const Ref<SceneObject> node = bullets->bulletMap[5] = SceneObject::Create("bullet");
  bullets->Update(5, {7, 8}, {0, 1}, 10, .5f);
  // Halfway, the throw adds 10 * tan 30° * 0.5 * 0.5 = 1.443 and the start height still counts 1.5
  // * (1 - 0.25) = 1.125, together 2.568. The slope there is -1.5 over a distance of 10, which is
  // the -.15 below.
  EXPECT_TRUE(Near(node->Position(), {7, 2.568f, 8}));
  EXPECT_TRUE(Near(Forward(*node), Normalized(Vec3{0, -.15f, 1})));
}

}  // namespace
