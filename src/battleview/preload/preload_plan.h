// PreloadPlan lists what to load before a battle is shown: which templates, and how many instances of each.
// The battle manager owns it, and scripts ask for it there:
//   manager:SetHeroSoldierNum(heads)
//   manager:CollectingPreloadAsset(battleId, scenePath, behaviors, effects, nil)
//   for _, entry in pairs(manager:GetPreloadSettingInfo()) do Preload(entry.resPath, entry.preloadAmount) end
#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "base/record.h"
#include "battleview/runtime/forward.h"

enum class PreloadEffectType : std::int32_t;

namespace BattleNew {

// Unit counts, by which some effects are preloaded.
struct FormationHeroSoldierNum : platform::PlainRecord {
  std::int32_t ownnerHeroNum = 0, enemyHeroNum = 0;
  platform::Array<std::int32_t> ownnerSoldierNum, enemySoldierNum;  // by kind; either may be null

  // Sums of both sides.
  int GetAllSniperSoldierNum() const;
  int GetAllFlamSoldierNum() const;
  int GetAllSoldierNum() const;
  int GetAllHeroSoldierNum() const;
};

struct BattlePreloadSettingCfg : platform::PlainRecord {
  std::int32_t mode = 0;  // a DespawnMode
  platform::Text resPath, poolType = "Battle";
  std::int32_t preloadAmount = 1;
};

class PreloadPlan {
 public:
  using RowUses = std::map<std::int64_t, int>;  // how often the battle may use a row
  // In the order of adding; a path may stand there repeatedly.
  using Entries = std::vector<platform::Shared<BattlePreloadSettingCfg>>;

  platform::Shared<FormationHeroSoldierNum> HeroSoldierNum;  // null: no copies of effects counted by units

  explicit PreloadPlan(BattleManager& manager) : manager_(manager) {}

  // Begins a new plan: the scenery, the global assets, and every view effect that these rows of behaviours,
  // effects and cooperation skills can lead to, with those of all statuses.
  void Collect(const platform::Text& scenePath, const RowUses& behaviors, const RowUses& effects,
               const RowUses& cooperations);

  void AddPreloadInfo(int EffectKey, int EffectNum, int skillNum);  // as many as the effect's row asks for
  // These two do nothing before the first collection.
  void AddPreloadSettingInfo(const platform::Text& assetPath, int preloadAmount, int mode,
                             const platform::Text& poolType);
  void AddDiscardPreloadSettingInfo(const platform::Text& assetPath);

  Entries GetPreloadSettingInfo() const { return lists_ ? lists_->entries : Entries(); }
  std::vector<platform::Text> GetDiscardPreloadSettingInfo() const {
    return lists_ ? lists_->discarded : std::vector<platform::Text>();
  }

  static void DescribeAsMethodsOf(platform::Describer<BattleManager> manager);

 private:
  struct Lists {
    Entries entries;
    std::vector<platform::Text> discarded;
    std::set<PreloadEffectType> sized;  // the once-only types that were added
  };
  void AddStatusEffects();

  BattleManager& manager_;
  std::optional<Lists> lists_;  // from the first collection on
};

}  // namespace BattleNew
