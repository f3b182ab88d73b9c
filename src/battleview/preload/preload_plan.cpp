// The battle manager's plan of what to preload: which assets, and how many instances of each.
#include <algorithm>

#include "base/hotfix.h"
#include "battle/config/bullets.h"
#include "battle/config/effects.h"
#include "battle/config/skills.h"
#include "battle/config/units.h"
#include "battleview/preload/effect_view_collector.h"
#include "battleview/runtime/battle_env.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/services/global_assets_service.h"
#include "battleview/scene/services/scene_asset_service.h"
#include "config/game_rows.h"

using namespace platform;
using BattleSystem::BattleBehaviorConfig, BattleSystem::BattleEffectConfig, BattleSystem::BattleSkillConfig;
using BattleSystem::BulletConfig, BattleSystem::CooperationSkillConfig;
using TolvekCore::ConfigManager2;

namespace BattleNew {
namespace {

// Of these kinds all units share the instances of one entry.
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

void BattleManager::SetHeroSoldierNum(Shared<FormationHeroSoldierNum> heroSoldierNum) {
  HeroSoldierNum = std::move(heroSoldierNum);
}

void BattleManager::CollectingPreloadAsset(int /*battleID*/, const Text& scenePath,
                                           const RowUses& battleBehaviorIDs, const RowUses& effectIDs,
                                           const RowUses& coopIDs) {
  allPreloadSettingCfgs.emplace();
  allDiscardPreloadCfgs.emplace();
  specialType.clear();
  if (!std::string_view(scenePath).empty()) SceneManager->SceneAssetService->SetSceneAssetPath(scenePath);
  SceneManager->GlobalAssetsService->CollectingPreloadInfos();

  const auto add = [&](const EffectViewCollector::Counts& counts, int uses) {
    for (const auto [id, count] : counts) AddPreloadInfo(id, count, uses);
  };
  for (const auto [id, uses] : battleBehaviorIDs)
    add(EffectViewCollector::CollectionByBattleBehaviorConfig(RowOf<BattleBehaviorConfig>(id)), uses);
  for (const auto [id, uses] : effectIDs)
    add(EffectViewCollector::CollectionByBattleEffectConfig(RowOf<BattleEffectConfig>(id)), uses);
  for (const auto [id, uses] : coopIDs) {
    const auto* skill = RowOf<CooperationSkillConfig>(id);
    add(EffectViewCollector::CollectionByCooperationSkill(ConfigManager2::Impl.Get(), skill), uses);
  }
}

void BattleManager::AddPreloadInfo(int EffectKey, int EffectNum, int skillNum) {
  HOTFIX(this, EffectKey, EffectNum, skillNum);
  const auto* row = ConfigManager2::GetTableRow<BattleEffectViewConfig>(EffectKey, true);
  if (!row) return;
  const PreloadEffectType type = row->PreloadEffectType;
  if (IsOnceOnly(type)) {
    if (std::ranges::count(specialType, int(type))) return;
    specialType.push_back(int(type));
  }
  const int uses = int(std::int64_t(EffectNum) * skillNum);
  AddPreloadSettingInfo(row->EffectPath, CopiesOf(type, uses, HeroSoldierNum.Get()), 0, "Battle");
}

void BattleManager::AddPreloadSettingInfo(const Text& assetPath, int preloadAmount, int mode,
                                          const Text& poolType) {
  HOTFIX(this, assetPath, preloadAmount, mode, poolType);
  if (!allPreloadSettingCfgs) return;
  BattlePreloadSettingCfg& entry = *allPreloadSettingCfgs->emplace_back(Make<BattlePreloadSettingCfg>());
  entry.mode = mode;
  entry.resPath = assetPath;
  entry.poolType = poolType;
  entry.preloadAmount = preloadAmount;
}

void BattleManager::AddDiscardPreloadSettingInfo(const Text& assetPath) {
  HOTFIX(this, assetPath);
  if (allDiscardPreloadCfgs) allDiscardPreloadCfgs->push_back(assetPath);
}

BattleManager::PreloadList BattleManager::GetPreloadSettingInfo() {
  return allPreloadSettingCfgs.value_or(PreloadList());
}

std::vector<Text> BattleManager::GetDiscardPreloadSettingInfo() {
  return allDiscardPreloadCfgs.value_or(std::vector<Text>());
}

void BattleManager::CollectedEffectIDByBehaviorID(std::int64_t behaviorID, std::vector<int>& readyArr) {
  ListViewEffects(RowOf<BattleBehaviorConfig>(behaviorID), readyArr);
}
void BattleManager::CollectedEffectIDBySkillID(std::int64_t skillID, std::vector<int>& readyArr) {
  ListViewEffects(RowOf<BattleSkillConfig>(skillID), readyArr);
}
void BattleManager::CollectedEffectIDBySkillCfg(const BattleSkillConfig* skillCfg,
                                                std::vector<int>& readyArr) {
  ListViewEffects(skillCfg, readyArr);
}
void BattleManager::CollectedEffectIDByBulletID(std::int64_t bulletID, std::vector<int>& readyArr) {
  ListViewEffects(RowOf<BulletConfig>(bulletID), readyArr);
}
void BattleManager::CollectedEffectIDByBulletCfg(const BulletConfig* bulletCfg, std::vector<int>& readyArr) {
  ListViewEffects(bulletCfg, readyArr);
}
void BattleManager::CollectedEffectIDByEffectID(std::int64_t effectID, std::vector<int>& readyArr) {
  ListViewEffects(RowOf<BattleEffectConfig>(effectID), readyArr);
}
void BattleManager::CollectedEffectIDByEffectCfg(const BattleEffectConfig* effectCfg,
                                                 std::vector<int>& readyArr) {
  ListViewEffects(effectCfg, readyArr);
}

}  // namespace BattleNew
