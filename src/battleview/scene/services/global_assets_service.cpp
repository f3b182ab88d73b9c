/*
 * Reads the preload table once for pooled rows and once for plain ones. Pooled rows become
 * name-to-path entries and orders in the battle manager's preload plan; plain rows are loaded
 * asynchronously, and a countdown tells when the last has answered. Callers that ask during a load
 * are queued and called back together at its end. Each load has a number, so that answers to an
 * earlier load, or after Destroy, are dropped. The lookups by name read the maps that these two
 * paths fill.
 */
#include "battleview/scene/services/global_assets_service.h"

#include <fmt/core.h>

#include <algorithm>

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "battle/altconfig/enums.h"
#include "battleview/preload/preload_plan.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/services/pool_service.h"
#include "config/game_rows.h"

using namespace platform;
using BattleSystemConfig::ESkillSource, BattleSystemConfig::ESkillType;
using TolvekCore::ConfigManager2;

namespace BattleNew::Views::Services {
namespace {

constexpr std::string_view kTable = "BattlePreloadConfig";

// The rows that have a name and a path. They outlive the table.
std::vector<const BattlePreloadConfig*> TakeRows(bool pooled) {
  const auto* all = ConfigManager2::GetTableRows(kTable);
  if (!all) throw NullReference("null reference: the table " + std::string(kTable));
  std::vector<const BattlePreloadConfig*> rows;
  for (const TolvekCore::Config* one : *all) {
    const auto* row = dynamic_cast<const BattlePreloadConfig*>(one);
    if (row && row->UsePool == pooled && !row->Name.empty() && !row->AssetPath.empty()) rows.push_back(row);
  }
  ConfigManager2::UnloadTable(kTable);
  return rows;
}

// A taken name throws and the first value stays, so two rows with one name show up at once instead
// of one hiding the other.
template <class Map>
void AddNew(Map& map, std::string_view name, typename Map::mapped_type value) {
  if (!map.emplace(name, value).second)
    throw std::invalid_argument("An item with the same key has already been added: " + std::string(name));
}

template <class Map>
typename Map::mapped_type FindIn(const Map& map, std::string_view name) {
  const auto found = map.find(name);
  return found == map.end() ? typename Map::mapped_type() : found->second;
}

}  // namespace

// assetMap is emptied first because AddAsset throws on a taken name, so a second collection would
// otherwise fail on its first preloaded row. preloadDic is overwritten instead. A row with
// PreloadCount 0 ends up in preloadDic alone: GetPath finds it, GetAsset doesn't.
void GlobalAssetsService::CollectingPreloadInfos() {
  HOTFIX(this);
  assetMap.clear();
  for (const BattlePreloadConfig* row : TakeRows(true)) {
    preloadDic[std::string(row->Name.View())] = row->AssetPath;
    if (row->PreloadCount < 1) continue;
    BattleManager->PreloadPlan->AddPreloadSettingInfo(row->AssetPath, row->PreloadCount,
                                                      int(DespawnMode::Deactivate), PoolService::poolName);
    AddAsset(row->Name, row->AssetPath);
  }
}

// ---- the plain assets ----

void GlobalAssetsService::LoadGlobalAsset() {
  HOTFIX(this);
  IsReady ? BecomeReady() : UObjAssetReady({this, &GlobalAssetsService::BecomeReady});
}

void GlobalAssetsService::BecomeReady() {
  if (SceneManager->OnAssetsLoaded) SceneManager->OnAssetsLoaded();
  IsReady = true;
}

// A callback that already waits is not queued twice. The rows are read before loading_ is set, so
// a missing table or a doubled name throws without leaving a load that seems to run forever.
void GlobalAssetsService::UObjAssetReady(Action callback) {
  HOTFIX(this, callback);
  if (loading_) {
    if (!std::ranges::count(waiting_, callback)) waiting_.push_back(callback);
    return;
  }
  assetUObjMap.clear();
  ByName<Text> paths;
  for (const BattlePreloadConfig* row : TakeRows(false)) AddNew(paths, row->Name, row->AssetPath);

  waiting_ = {callback};
  // With 3 paths the count starts at 4. Even if all three answer inside the loop, 1 is left until
  // the last line, so no callback runs before every asset has been asked for.
  loading_ = int(paths.size()) + 1;  // 1 for this call, so that a load without assets ends, too
  const auto arrived = [self = Ref<GlobalAssetsService>(this), load = ++load_](const std::string& name,
                                                                               Asset asset) {
    if (self && self->load_ == load) self->OnLoaded(name, asset);
  };
  for (const auto& entry : paths) {
    const auto loaded = [arrived, name = entry.first](Asset asset, auto) { arrived(name, asset); };
    const auto load = [&] {
      Engine::Ambrel::Asseter::LoadAssetAsync(entry.second, this, Engine::Ambrel::AssetCallback(loaded));
    };
    // A request that fails at once is counted here as an answer without an asset; otherwise the
    // count would never reach 0 and the waiting callers would never be called.
    if (!Guarded(load)) arrived({}, nullptr);
  }
  arrived({}, nullptr);
}

// A null asset counts as an answer but is not stored. emplace keeps an asset that AddUObjAsset has
// put under the same name in the meantime.
void GlobalAssetsService::OnLoaded(const std::string& name, Asset asset) {
  if (asset) assetUObjMap.emplace(name, asset);
  if (--loading_ > 0) return;
  // The list is taken out before the calls: loading_ is 0 by now, so a callback may start a new
  // load, which fills waiting_ afresh.
  for (const Action& callback : std::exchange(waiting_, {}))
    if (callback) callback();
}

// ---- by name ----

Text GlobalAssetsService::GetAsset(std::string_view name) const {
  HOTFIX(this, name);
  return FindIn(assetMap, name);
}

Text GlobalAssetsService::GetPath(std::string_view key) const {
  HOTFIX(this, key);
  return FindIn(preloadDic, key);
}

GlobalAssetsService::Asset GlobalAssetsService::GetUObjAsset(std::string_view name) const {
  HOTFIX(this, name);
  return FindIn(assetUObjMap, name);
}

void GlobalAssetsService::AddAsset(Text name, Text assetPath) {
  HOTFIX(this, name, assetPath);
  if (!name.empty() && !assetPath.empty()) AddNew(assetMap, name, assetPath);
}

void GlobalAssetsService::AddUObjAsset(Text name, Asset obj) {
  HOTFIX(this, name, obj);
  if (!name.empty() && obj) AddNew(assetUObjMap, name, obj);
}

// The range check relies on the order of ESkillType: every value from SuperSkill to PassiveSkill
// passes. Camp 0 with source Role gives "AttackerRole", then NameOf's text for the type, then
// "Effect". The spelling "Theasure" is part of the name that callers get.
Text GlobalAssetsService::GetSkillPaintPoolName(int camp, ESkillSource skillSource,
                                                ESkillType skillType) const {
  HOTFIX(this, camp, skillSource, skillType);
  const bool painted = skillType >= ESkillType::SuperSkill && skillType <= ESkillType::PassiveSkill;
  if (!painted || (skillSource != ESkillSource::Role && skillSource != ESkillSource::Treasure)) return {};
  return fmt::format("{}{}{}Effect", camp == 0 ? "Attacker" : "Defender",
                     skillSource == ESkillSource::Role ? "Role" : "Theasure", NameOf(skillType));
}

// ---- stages ----

void GlobalAssetsService::BattlePrepare() {
  if (IsPrepared) return;
  Prepare();
  Prepared();
}

// Callbacks that still wait are dropped uncalled. The new load number turns away late answers,
// which would otherwise refill the emptied map, and loading_ at 0 lets the next request start a
// load of its own.
void GlobalAssetsService::Destroy() {
  assetMap.clear();
  assetUObjMap.clear();
  waiting_.clear();
  loading_ = 0;
  ++load_;
}

DESCRIBE(GlobalAssetsService, SceneService) {
  LOCALS(IsReady);
  HIDDEN(assetMap, preloadDic, assetUObjMap, waiting_, loading_, load_);
  CONSTRUCTORS(());
  METHODS(CollectingPreloadInfos, LoadGlobalAsset, UObjAssetReady, GetAsset, GetPath, AddAsset, AddUObjAsset,
          GetSkillPaintPoolName);
  using Asset = GlobalAssetsService::Asset;
  // The cast picks the plain overload; the template of the same name can't be bound.
  METHOD("GetUObjAsset", static_cast<Asset (GlobalAssetsService::*)(std::string_view) const>(
                             &GlobalAssetsService::GetUObjAsset));
  METHOD("PreLoadByPoolName", [](GlobalAssetsService&, Text, int) {});  // the preload plan does it
}

}  // namespace BattleNew::Views::Services
