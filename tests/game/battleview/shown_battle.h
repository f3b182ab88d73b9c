// The booted demo with a battle manager, taken through its steps by hand and without the demo's scripts.
//   ShownBattle shown;
//   shown.Open();  // loaded, formed up, prepared
//   shown.Start();  // with armies and their controllers
//   shown.RunToEnd();
// Scripts find the manager as the global `manager`. Add optional services before Open.
#pragma once

#include "assets/asseter_ex.h"
#include "battle/sim/battle_api.h"
#include "battle/sim/headless.h"
#include "battle/sim/units/chiefs.h"
#include "battleview/preload/preload_plan.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/battle_simulator.h"
#include "battleview/runtime/clips/clip_action_pool.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/timer.h"
#include "battleview/scene/services/global_assets_service.h"
#include "battleview/scene/services/scene_asset_service.h"
#include "platform/script/script_table.h"
#include "presentation/pool/pool_manager.h"
#include "support/played_game.h"

// Builds the manager and the screen in its constructor but loads no battle; Open does that, so
// that a derived fixture can add services in between. A test then calls BattleStart, and
// RaiseArmies if it needs models.
class ShownBattle : public PlayedGame {
 public:
  static constexpr const char* kField = "Battle/Field/field";

  // A missing file makes value() throw before anything is booted, because the record is read ahead
  // of the constructor's body.
  explicit ShownBattle(const std::string& file = "shown.json")
      : record(BattleSystem::ReadBattleRecord(platform::ReadFile("demo/battles/" + file).value())) {
    Boot();
    pool = PoolManager::Instance().Create("Battle");
    manager = platform::Make<BattleNew::BattleManager>();
    scene = manager->SceneManager;
    manager->ShowAttacker = manager->IsEffectPlay = manager->IsShowNormalDamageFloating = true;
    manager->IsCameraShake = manager->IsShowHpTip = true;
    const auto screen = AsseterEx::LoadAssetAndInst(
        "Battle/screen", platform::SceneObject::Find("QirUIArea/UICanvas/UIRoot/SceneLayer"));
    uiRoot = screen->Child("@_trans_Field");
    screen->Child("@_trans_Loading")->SetActive(false);
    // RaiseArmies relies on both globals; `record` is the fight data, not the whole record.
    platform::ScriptTable::Globals().Set("manager", manager);
    platform::ScriptTable::Globals().Set("record", record->fight_data);
  }
  ~ShownBattle() {
    if (pool) manager->Destroy();
  }

  // A new battle of the record, with its inputs.
  platform::Shared<BattleNew::IBattleSimulator> NewSource() const {
    // Nothing is shared with an earlier battle except the record itself, so each source starts
    // from the same state and a restart can be compared with the first run.
    const auto data = platform::Make<BattleSystem::BattleData>();
    data->InitData(*record->fight_data);
    const auto source =
        platform::Make<BattleNew::LocalBattleSimulator>(platform::Make<BattleNew::BattleEnv>());
    source->SetBattle(BattleSystem::BattleAPI::Create(*TolvekCore::ConfigManager2::Impl,
                                                      *platform::Make<BattleSystem::BattleScene>(), *data)
                          .Get());
    // The recorded orders go to the battle that the source holds, so SetBattle has to come first.
    source->Battle->GetExternalAction(record->orders);
    return source;
  }

  // Takes the manager up to a prepared scene without a battle. The order counts: collect the plan,
  // let the pools finish loading, load the global assets, then preload and prepare the field.
  void FormUp() {
    manager->PreloadPlan->Collect(kField, {}, {}, {});
    scene->PreLoadAsset("Battle/base", nullptr, 1, DespawnMode::Deactivate);  // the camera needs it at once
    RunUntil([&] { return !IsLoading(); });
    Await(scene->OnAssetsLoaded, [&] { scene->GlobalAssetsService->LoadGlobalAsset(); });
    manager->PreLoad();
    Await(scene->OnPrepared, [&] { manager->FormationSceneReady(BattleId(), 1, uiRoot, kField); });
    // The signal alone is not enough; the base of the scene may arrive after it.
    RunUntil([&] { return bool(scene->SceneAssetService->SceneBaseRoot); });
  }
  // Without an argument the battle comes from the record; pass a source to play another one.
  void Open(platform::Shared<BattleNew::IBattleSimulator> source = {}) {
    FormUp();
    Await(scene->OnBattlePrepared,
          [&] { manager->BattleSceneReady(BattleId(), source ? source : NewSource(), uiRoot, kField); });
  }

  // To be called again after each restart. Returns when all models are loaded; the battle is paused until
  // then.
  void RaiseArmies() {
    Lua(R"(local Roster, requests = require "Demo.Battle.Roster", {}
           for i, army in ipairs(Roster.Of(record)) do requests[i] = Roster.ModelsOf(army) end
           manager.SceneManager.RoleControllerService:CreateRoleControllerByArr(requests))");
    // A caller that had paused the battle itself finds it still paused afterwards.
    const bool wasPaused = manager->IsPaused;
    manager->Pause();
    RunUntil([&] { return !IsLoading(); });
    if (!wasPaused) manager->Resume();
  }
  void Start() {
    manager->BattleStart();
    RaiseArmies();
  }
  // Has no limit of its own: the battle must come to an end by itself.
  void RunToEnd(double secondsOfFrame = 0.1) {
    while (!manager->Battle->IsEnd) Step(1, secondsOfFrame);
  }

  // Sees only loads of the "Battle" pool. A request has to be made before waiting on this, or the
  // wait ends at once.
  bool IsLoading() const {
    return std::ranges::any_of(pool->PrefabPoolsList(), [](auto& one) { return one->isLoading; });
  }
  // Sums the instances taken and not yet returned. Tests compare it before and after an action to
  // find objects that were kept or returned twice.
  int InstancesOut() const {
    int count = 0;
    for (const auto& one : pool->PrefabPoolsList()) count += one->spawnedCount();
    return count;
  }
  int BattleId() const { return record->fight_data->battleId; }

  platform::Shared<FightWeb> record;
  platform::Ref<SpawnPool> pool;
  platform::Shared<BattleNew::BattleManager> manager;
  platform::Ref<BattleNew::Views::BattleSceneManager> scene;
  platform::Ref<platform::SceneObject> uiRoot;

 private:
  // Subscribes before it begins, so a signal raised inside begin() is not missed. The handler
  // stays in the list after the return, which is why the flag is shared and not a reference to a
  // local variable.
  void Await(BattleNew::Action& list, const std::function<void()>& begin) {
    const auto isDone = std::make_shared<bool>(false);
    list += [isDone] { *isDone = true; };
    begin();
    RunUntil([&] { return *isDone; });
  }
};
