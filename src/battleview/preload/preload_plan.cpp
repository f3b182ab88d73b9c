#include "battleview/preload/preload_plan.h"

#include <numeric>

#include "base/hotfix.h"
#include "battle/config/bullets.h"
#include "battle/config/effects.h"
#include "battle/config/skills.h"
#include "battle/config/units.h"
#include "battleview/preload/effect_view_collector.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/services/global_assets_service.h"
#include "battleview/scene/services/scene_asset_service.h"
#include "config/game_rows.h"
#include "platform/script/script_table.h"

using namespace platform;
using BattleSystem::BattleBehaviorConfig, BattleSystem::BattleEffectConfig, BattleSystem::BattleSkillConfig;
using BattleSystem::BulletConfig, BattleSystem::CooperationSkillConfig;
using TolvekCore::ConfigManager2;

namespace BattleNew {
namespace {

using Heads = Array<std::int32_t>;

// Counts come from scripts: sums wrap.
unsigned At(const Heads& counts, int kind) { return kind < counts.size() ? unsigned(counts[kind]) : 0; }
unsigned Sum(const Heads& counts) { return std::accumulate(counts.begin(), counts.end(), 0u); }

// Only one effect of such a type is added, for all units.
bool IsOnceOnly(PreloadEffectType type) {
  return type >= PreloadEffectType::EffectType_1 && type <= PreloadEffectType::EffectType_3;
}

int CopiesOf(PreloadEffectType type, int uses, const FormationHeroSoldierNum* units) {
  switch (type) {
    using enum PreloadEffectType;
    case CommonType:
      return uses;
    case EffectType_1:
      return units ? units->GetAllSniperSoldierNum() : 0;
    case EffectType_2:
      return units ? units->GetAllFlamSoldierNum() : 0;
    case EffectType_3:
      return units ? units->GetAllHeroSoldierNum() / 2 : 0;
    case EffectType_4:
      return 3;
    case EffectType_5:
      return units ? units->GetAllSoldierNum() / 2 : 0;
  }
  return 1;
}

template <class Row>
const Row* RowOf(std::int64_t id) {
  return ConfigManager2::GetConfigFromDic<Row>(id);
}

}  // namespace

int FormationHeroSoldierNum::GetAllSniperSoldierNum() const {
  return int(At(ownnerSoldierNum, 2) + At(enemySoldierNum, 2));
}

int FormationHeroSoldierNum::GetAllFlamSoldierNum() const {
  return int(At(ownnerSoldierNum, 3) + At(enemySoldierNum, 3));
}

int FormationHeroSoldierNum::GetAllSoldierNum() const {
  return int(Sum(ownnerSoldierNum) + Sum(enemySoldierNum));
}

int FormationHeroSoldierNum::GetAllHeroSoldierNum() const {
  return int(unsigned(ownnerHeroNum) + unsigned(enemyHeroNum) + unsigned(GetAllSoldierNum()));
}

void PreloadPlan::Collect(const Text& scenePath, const RowUses& behaviors, const RowUses& effects,
                          const RowUses& cooperations) {
  lists_.emplace();
  const Ref<Views::BattleSceneManager> scene = manager_.SceneManager.Get();
  if (!std::string_view(scenePath).empty()) scene->SceneAssetService->SetSceneAssetPath(scenePath);
  scene->GlobalAssetsService->CollectingPreloadInfos();

  using Counts = EffectViewCollector::Counts;
  const auto add = [&](const RowUses& rows, auto collect) {
    for (const auto [id, uses] : rows) {
      Counts others;
      for (const auto [effect, count] : collect(id, &others)) AddPreloadInfo(effect, count, uses);
      for (const auto [effect, count] : others) AddPreloadInfo(effect, count, uses);
    }
  };
  add(behaviors, [](std::int64_t id, Counts* others) {
    return EffectViewCollector::CollectionByBattleBehaviorConfig(RowOf<BattleBehaviorConfig>(id), others);
  });
  add(effects, [](std::int64_t id, Counts* others) {
    return EffectViewCollector::CollectionByBattleEffectConfig(RowOf<BattleEffectConfig>(id), others);
  });
  add(cooperations, [](std::int64_t id, Counts* others) {
    return EffectViewCollector::CollectionByCooperationSkill(ConfigManager2::Impl.Get(),
                                                             RowOf<CooperationSkillConfig>(id), others);
  });
  AddStatusEffects();
}

// Units may get any status. One instance each: it is the template that takes time.
void PreloadPlan::AddStatusEffects() {
  const auto* rows = ConfigManager2::GetTableRows("BattleStatusEffectConfig");
  if (!rows) return;
  for (const TolvekCore::Config* any : *rows) {
    const auto* row = dynamic_cast<const BattleStatusEffectConfig*>(any);
    if (row && row->EffectID >= 1) AddPreloadInfo(int(row->EffectID), 1, 1);
  }
}

void PreloadPlan::AddPreloadInfo(int EffectKey, int EffectNum, int skillNum) {
  HOTFIX_OF(BattleManager, manager_, EffectKey, EffectNum, skillNum);
  const auto* row = ConfigManager2::GetTableRow<BattleEffectViewConfig>(EffectKey, true);
  if (!row) return;
  const PreloadEffectType type = row->PreloadEffectType;
  if (lists_ && IsOnceOnly(type) && !lists_->sized.insert(type).second) return;
  const int uses = int(std::int64_t(EffectNum) * skillNum);
  AddPreloadSettingInfo(row->EffectPath, CopiesOf(type, uses, HeroSoldierNum.Get()), 0, "Battle");
}

void PreloadPlan::AddPreloadSettingInfo(const Text& assetPath, int preloadAmount, int mode,
                                        const Text& poolType) {
  HOTFIX_OF(BattleManager, manager_, assetPath, preloadAmount, mode, poolType);
  if (!lists_) return;
  BattlePreloadSettingCfg& entry = *lists_->entries.emplace_back(Make<BattlePreloadSettingCfg>());
  entry.mode = mode;
  entry.resPath = assetPath;
  entry.poolType = poolType;
  entry.preloadAmount = preloadAmount;
}

void PreloadPlan::AddDiscardPreloadSettingInfo(const Text& assetPath) {
  HOTFIX_OF(BattleManager, manager_, assetPath);
  if (lists_) lists_->discarded.push_back(assetPath);
}

// ---- for scripts ----

namespace {

PreloadPlan::RowUses UsesIn(const ScriptTable& table) {
  PreloadPlan::RowUses uses;
  if (!table) return uses;
  for (const auto& [id, count] : table.Integers()) uses[id] = int(count);
  return uses;
}

// Append the ids of the view effects that a row leads to. Lists cross to scripts as copies, so they go to the
// script's own table.
template <class Row>
void ListFromRow(BattleManager&, const Row* row, ScriptTable readyArr) {
  int length = readyArr.Length();
  std::vector<int> ids;
  ListViewEffects(row, ids);
  for (const int id : ids) readyArr.Set(++length, id);
}
template <class Row>
void ListFromId(BattleManager& manager, std::int64_t id, ScriptTable readyArr) {
  ListFromRow(manager, RowOf<Row>(id), readyArr);
}

}  // namespace

DESCRIBE(FormationHeroSoldierNum, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(ownnerHeroNum, enemyHeroNum, ownnerSoldierNum, enemySoldierNum);
  METHODS(GetAllSniperSoldierNum, GetAllFlamSoldierNum, GetAllSoldierNum, GetAllHeroSoldierNum);
}
DESCRIBE(BattlePreloadSettingCfg, PlainRecord) {
  CONSTRUCTORS(());
  FIELDS(mode, resPath, poolType, preloadAmount);
}

void PreloadPlan::DescribeAsMethodsOf(Describer<BattleManager> d) {
  METHOD("SetHeroSoldierNum", [](BattleManager& self, Shared<FormationHeroSoldierNum> heroSoldierNum) {
    self.PreloadPlan->HeroSoldierNum = heroSoldierNum;
  });
  METHOD("CollectingPreloadAsset", [](BattleManager& self, int /*battleID*/, const Text& scenePath,
                                      ScriptTable behaviors, ScriptTable effects, ScriptTable coops) {
    self.PreloadPlan->Collect(scenePath, UsesIn(behaviors), UsesIn(effects), UsesIn(coops));
  });
  METHOD("AddPreloadInfo", [](BattleManager& self, int EffectKey, int EffectNum, int skillNum) {
    self.PreloadPlan->AddPreloadInfo(EffectKey, EffectNum, skillNum);
  });
  METHOD("AddPreloadSettingInfo",
         [](BattleManager& self, const Text& assetPath, int preloadAmount, int mode, const Text& poolType) {
           self.PreloadPlan->AddPreloadSettingInfo(assetPath, preloadAmount, mode, poolType);
         });
  METHOD("AddDiscardPreloadSettingInfo", [](BattleManager& self, const Text& assetPath) {
    self.PreloadPlan->AddDiscardPreloadSettingInfo(assetPath);
  });
  METHOD("GetPreloadSettingInfo",
         [](BattleManager& self) { return self.PreloadPlan->GetPreloadSettingInfo(); });
  METHOD("GetDiscardPreloadSettingInfo",
         [](BattleManager& self) { return self.PreloadPlan->GetDiscardPreloadSettingInfo(); });

  METHOD("CollectedEffectIDByBehaviorID", &ListFromId<BattleBehaviorConfig>);
  METHOD("CollectedEffectIDBySkillID", &ListFromId<BattleSkillConfig>);
  METHOD("CollectedEffectIDByBulletID", &ListFromId<BulletConfig>);
  METHOD("CollectedEffectIDByEffectID", &ListFromId<BattleEffectConfig>);
  METHOD("CollectedEffectIDBySkillCfg", &ListFromRow<BattleSkillConfig>);
  METHOD("CollectedEffectIDByBulletCfg", &ListFromRow<BulletConfig>);
  METHOD("CollectedEffectIDByEffectCfg", &ListFromRow<BattleEffectConfig>);
}

}  // namespace BattleNew
