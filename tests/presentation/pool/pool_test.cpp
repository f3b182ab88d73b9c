#include <gtest/gtest.h>

#include "assets/asseter_ex.h"
#include "base/error_of.h"
#include "platform/gpu/particles.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "platform/script/scripts.h"
#include "presentation/pool/pool_item.h"
#include "presentation/pool/pool_manager.h"
#include "support/caught_log.h"
#include "support/slow_loader.h"

using namespace platform;
using Engine::Ambrel::Asseter;

namespace {

struct Listening : ResetObjectBase, IPrefabPoolElement {
  static inline std::function<void(const std::string&)> hear;
  void OnSpawn(DespawnMode) override { hear("+"); }
  void OnDeSpawn(DespawnMode) override { hear("-"); }
  void ResetObject() override { hear("reset " + object->name); }
};
DESCRIBE(Listening, ResetObjectBase) {}

class Pools : public testing::Test {
 protected:
  using Transform = Ref<SceneObject>;
  Pools() {
    Asseter::Initialize(loader);
    loader->files["hit"] = hit;
    hit->Add<Listening>();
    Listening::hear = [this](const std::string& what) { story += what; };
  }
  ~Pools() override {
    PoolManager::Instance().DestroySelf();
    Asseter::Release();
  }
  Shared<PrefabPool> Load(const std::function<void(PrefabPool&)>& configure = [](PrefabPool&) {}) {
    const auto made = Make<PrefabPool>("hit");
    configure(*made);
    pool->LoadPrefabPool(made, nullptr);
    loader->Answer();
    return made;
  }
  SpawnCallback Tell(std::string name) {
    return [this, name](Transform instance) { story += name + "@" + instance->Parent()->name + " "; };
  }
  Transform Take() { return pool->SpawnImmediate("hit", nullptr); }

  App app;
  CaughtLog log;
  std::string story;
  const Shared<SlowLoader> loader = Make<SlowLoader>();
  const Transform hit = SceneObject::Create("hit", TemplateRoot());
  const Ref<SpawnPool> pool = PoolManager::Instance().Create("Test");
};

TEST_F(Pools, CallersWaitForOneLoadAndOneFailureCostsOnlyItsOwn) {
  pool->Spawn("hit", SceneObject::Create("A"), Tell("first"));
  pool->Spawn("hit", nullptr, [](Transform) { throw std::runtime_error("clumsy"); });
  pool->Spawn("hit", nullptr, nullptr);
  pool->Spawn("hit", SceneObject::Create("B"), Tell("last"));
  EXPECT_FALSE(Take());
  pool->ClearUnUsePoolItem();  // must not drop the waiting callers
  loader->Answer();
  EXPECT_EQ(story, "-+first@A ++last@B ");
  EXPECT_EQ(loader->requests, 1);
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
}

TEST_F(Pools, AMissingTemplateWorksOnceItIsBack) {
  pool->Spawn("late", nullptr, Tell("early"));
  loader->Answer();
  EXPECT_EQ(log.Text(), "资源: late 不能用于GameObject 缓冲池\n");
  loader->files["late"] = SceneObject::Create("late", TemplateRoot());
  pool->Spawn("late", nullptr, Tell("again"));
  loader->Answer();
  EXPECT_EQ(story, "again@TestPool ");
}

TEST_F(Pools, LoadingTwiceKeepsTheTemplateUsable) {
  pool->LoadPrefabPool(Load(), nullptr);
  EXPECT_EQ(log.Text(), "is already in  SpawnPool 'hit'\n");
  EXPECT_TRUE(Take());
}

TEST_F(Pools, EachModeHidesAndShowsInItsWay) {
  for (const DespawnMode mode : {DespawnMode::Deactivate, DespawnMode::Move, DespawnMode::Scale}) {
    const auto made = Load([&](PrefabPool& p) { p.mode = mode; });
    const Transform instance = pool->SpawnImmediate("hit", SceneObject::Create("A"));
    pool->Despawn(instance);
    pool->Despawn(instance);
    pool->ForcDespawn(instance);
    EXPECT_EQ(made->_despawned.size(), 1u);
    EXPECT_EQ(instance->Path(), "PoolManager/TestPool/hit(Clone)");
    EXPECT_EQ(instance->IsActive(), mode != DespawnMode::Deactivate);
    EXPECT_EQ(instance->LocalScale().x, mode == DespawnMode::Scale ? 0 : 1);
    EXPECT_EQ(Take(), instance);
    EXPECT_TRUE(instance->IsActive() && instance->LocalScale().x == 1);
    EXPECT_EQ(instance->Position().x, mode == DespawnMode::Move ? -10000 : 0);
    pool->ClearPoolItem("hit");
    app.Run(1);
    EXPECT_FALSE(instance);
  }
  EXPECT_TRUE(hit);
}

TEST_F(Pools, ASpawnFailsAtTheLimitAndOnAnInstanceDestroyedInTheQueue) {
  const auto made = Load([](PrefabPool& p) { p.limitInstances = true, p.limitAmount = p.preloadAmount = 2; });
  DestroyNow(made->_despawned[0]);
  EXPECT_EQ(ErrorOf([&] { Take(); }), "Not Find Res Path ：hit");
  const Transform last = Take();
  EXPECT_EQ(ErrorOf([&] { Take(); }), "Not Find Res Path ：hit");
  EXPECT_EQ(log.Text(),
            "SpawnPool Test (hit): LIMIT REACHED! Not creating new instances! (Returning null)\n");
  DestroyNow(last);
  pool->DespawnAll();  // forgets the destroyed instance, which makes room
  EXPECT_TRUE(Take());
}

TEST_F(Pools, HooksAndCallersMaySpawnAndClear) {
  Load();
  const Transform instance = Take(), elsewhere = SceneObject::Create("Elsewhere");
  Listening::hear = [&](const std::string& what) {
    if (what == "-") pool->SpawnImmediate("hit", elsewhere);
  };
  pool->Despawn(instance);
  EXPECT_TRUE(pool->CanSpawn(instance) && instance->Parent() == elsewhere);

  Listening::hear = [](const std::string&) {};
  pool->ClearPoolAll();
  pool->Spawn("hit", nullptr, [](Transform) { PoolManager::Instance().DestroyAll(); });
  pool->Spawn("hit", nullptr, Tell("too late"));
  loader->Answer();
  EXPECT_FALSE(pool);
  EXPECT_EQ(story.find("too late"), story.npos);
  EXPECT_EQ(log.Text(), "");
}

TEST_F(Pools, PreloadsOneAFrameAndEndsAnIdleTemplateBitByBit) {
  const auto made = Load([](PrefabPool& p) { p.preloadTime = true, p.preloadAmount = 3; });
  for (const int count : {1, 2, 3, 3}) {
    app.Step(1);
    EXPECT_EQ(made->totalCount(), count);
  }
  pool->notUseingDelayDestroyPrefab = 1;
  pool->Despawn(Take());
  app.Run(6, .25);
  const Transform busy = Take();
  app.Run(20, .25);
  EXPECT_EQ(made->totalCount(), 2);
  pool->Despawn(busy);
  app.Run(20, .25);
  EXPECT_FALSE(busy || pool->GetPrefabPool("hit"));
}

TEST_F(Pools, InstancesComeBackByThemselves) {
  Load();
  const Transform timed = Take(), switchedOff = Take(), endless = Take();
  pool->DespawnSeconds(timed, 2);
  pool->DespawnSeconds(switchedOff, 2);
  pool->maxParticleDespawnTime = 3;
  pool->StartRoutine(pool->ListenForEmitDespawn(endless->Add<ParticleSystem>()));
  app.Run(4, .25);
  switchedOff->SetActive(false);
  EXPECT_TRUE(pool->CanSpawn(timed));
  app.Run(5, .25);
  EXPECT_TRUE(!pool->CanSpawn(timed) && pool->CanSpawn(switchedOff) && pool->CanSpawn(endless));
  app.Run(8, .25);
  EXPECT_FALSE(pool->CanSpawn(endless));
  EXPECT_EQ(log.Text(),
            "SpawnPool Test: Timed out while listening for all particles to die. Waited for 3sec.\n");
}

TEST_F(Pools, ANameWithPoolInItMeansOnePoolAndATwinTakesNobodyAlong) {
  PoolManager& manager = PoolManager::Instance();
  const Ref<SpawnPool> named = manager.FindOrCreate("UIPoolA");
  EXPECT_EQ(named->poolName, "UIA");
  EXPECT_EQ(manager.FindOrCreate("UIPoolA"), named);
  DestroyNow(manager.Create("UIPoolA")->object);
  app.Run(1);
  EXPECT_TRUE(named && manager.Destroy("UIPoolA"));
  app.Run(1);
  EXPECT_EQ(manager.Count(), 1);
  EXPECT_EQ(log.Text(), "");
}

TEST_F(Pools, DestroyingAScreenSendsItsItemsHomeLastFirst) {
  Load();
  const Transform screen = SceneObject::Create("Screen");
  const Transform row = pool->SpawnImmediate("hit", screen), icon = pool->SpawnImmediate("hit", row);
  row->name = "row", icon->name = "icon";
  DisposablePoolItem::AddDisposablePoolItem(SceneObject::Create("stray", screen), "Nowhere");
  story.clear();
  AsseterEx::DespawnPooledItems = DisposablePoolItem::DespawnPooledItems;
  AsseterEx::DestroyImmediate(screen);
  EXPECT_EQ(story, "reset icon-reset row-");
  EXPECT_TRUE(!screen && row && icon);
  EXPECT_EQ(log.Text(), "stray 无法从PoolManager找到SpawnPool ->Nowhere\n");
}

TEST_F(Pools, FromScripts) {
  OpenScripts();
  RunScript(R"(manager = CS.PoolManager.Instance
               manager:PreLoad("hit", 3, CS.DespawnMode.Scale, "Lua", function() loaded = true end)
               CS.SpawnPool.SpawnPrefab = function(path, instance) got = {path, instance} end)");
  loader->Answer();
  RunScript(R"(local found, pool = manager:TryGetValue("Lua")
               pool:Spawn("hit", nil)
               local hits = pool:GetPrefabPool("hit")
               assert(loaded and found and got[1] == "hit" and hits.totalCount == 3 and hits.spawnedCount == 1)
               manager:Despawn(got[2], "Lua")
               assert(hits.spawnedCount == 0 and CS.PrefabPool("other").name == "other"))");
  CloseScripts();
}

}  // namespace
