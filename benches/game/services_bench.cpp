// What the scripts' screens cause all day: a red dot changes, an effect is taken from its pool and parked.
#include <fmt/core.h>

#include "application/application.h"
#include "benches/bench.h"
#include "platform/canvas/label.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "presentation/views/effects.h"
#include "presentation/views/resources_manager.h"
#include "ui/components/red_point_view.h"

using namespace platform;

// For each level: a leaf among 1,000, three levels down, gets another count. Every node shows its number.
FIGURE("scripts.red_dot", "ns") {
  App app;
  RedPointManager& tree = RedPointManager::Instance();
  std::vector<std::string> leaves;
  for (int i = 0; i < 1000; ++i) {
    // Ten menus with ten tabs of ten rows: leaf 437 becomes Menu4_Tab3_Row7.
    leaves.push_back(fmt::format("Menu{}_Tab{}_Row{}", i / 100, i / 10 % 10, i % 10));
    tree.AddRedPointNode(leaves.back());
  }
  // The dictionary is walked rather than `leaves`, so that the nodes above the leaves get a button
  // and a dot too.
  for (const auto& [key, node] : RedPointManager::basNode_Dic) {
    const Ref<SceneObject> button = SceneObject::Create(key), dot = SceneObject::Create("Dot", button);
    dot->Add<RedPointPrefabData>()->_text = dot->Add<Label>();
    const Ref<RedPointPref> view = button->Add<RedPointPref>();
    view->isNumber = true;
    node->SetValue(true, 1);
    view->UpdatePrefab(dot);
    view->DynamicBind(key, Make<RedType>());
  }
  unsigned next = 0;
  const double time = Nanoseconds(
      [&] {
        // 7 shares no factor with 1000, so all leaves have their turn before one comes again. The
        // count also differs at each return: leaf 7 gets 2 when `next` is 7, and 3 when it is
        // 7007.
        next += 7;
        tree.GetNode(leaves[next % 1000])->SetValue(true, int(1 + next % 3));
      },
      3);
  // The tree is reached through Instance() and is not owned here, so it is taken down while the
  // app still exists.
  tree.DestroySelf();
  return time;
}

FIGURE("scripts.pool_cycle", "ns") {
  using TolvekAmbrel::Resource::ResourcesManager;
  App app;
  ResourcesManager::Instance()->Init(nullptr);
  TolvekAmbrel::App::QNApplication::Instance()->AddManager(*ResourcesManager::Instance());
  // This loader calls back before it returns, so no round has to wait for a frame.
  ResourcesManager::LoadObj = [](std::string_view path, ResourcesManager::Loaded callback) {
    callback(SceneObject::Create(path)->Add<TolvekAmbrel::View::EffectDescript>()->object);
  };
  const auto pools = ResourcesManager::RegisteredPools();
  // Fills the pool with 20 effects before the clock starts; hit7, which the rounds take, is one of
  // them.
  for (int i = 0; i < 20; ++i)
    pools->CacheObjToPool(fmt::format("Effects/hit{}", i), nullptr, false, "defaultPool");
  Ref<SceneObject> taken;
  const Delegate<void(Ref<SceneObject>)> take = [&](Ref<SceneObject> effect) { taken = effect; };
  const double time = Nanoseconds([&] {
    pools->LoadObjectFromPool("Effects/hit7", take, "defaultPool");
    // Relies on `take` having run inside the call above, since `taken` is used at once.
    taken->SetActive(true);
    // Parking the effect again leaves the pool as the next round expects it.
    pools->PutInPool(taken, "defaultPool");
  });
  // The loader is static and would otherwise stay in place for the figures that follow.
  ResourcesManager::LoadObj = nullptr;
  return time;
}
