// Finds the view effects that a row of the battle can lead to, through all the rows it refers to. Null rows
// give nothing, and a row is not entered again from below itself.
#pragma once

#include <vector>

#include "battle/config/rows.h"

namespace BattleSystem {
struct CooperationSkillConfig;
}
namespace TolvekCore {
class ConfigManagerImpl;
}

// Counts each id once for every path to it. It goes by the rows' descriptions: whatever column links to a
// behaviour, skill, effect or bullet is followed, a class's own before those of its base.
struct EffectViewCollector {
  struct Count {
    int id, count;
    friend bool operator==(const Count&, const Count&) = default;
  };
  using Counts = std::vector<Count>;  // in the order of first meeting

  // `others` gets the ids that the result leaves out: effects of areas, those that replace others, and all
  // that a CasterEffectConfig leads to.
  static Counts CollectionByBattleBehaviorConfig(const BattleSystem::BattleBehaviorConfig* config,
                                                 Counts* others = nullptr);
  static Counts CollectionByBattleEffectConfig(const BattleSystem::BattleEffectConfig* effectConfig,
                                               Counts* others = nullptr);
  static Counts CollectionByCooperationSkill(TolvekCore::ConfigManagerImpl* configManagerImpl,
                                             const BattleSystem::CooperationSkillConfig* config,
                                             Counts* others = nullptr);
};

// A simpler walk, which appends every id it meets, zeros too. It follows skills to their effects and bullets,
// and bullets and effects to the skills that they cast.
void ListViewEffects(const BattleSystem::BattleBehaviorConfig* row, std::vector<int>& ids);
void ListViewEffects(const BattleSystem::BattleSkillConfig* row, std::vector<int>& ids);
void ListViewEffects(const BattleSystem::BattleEffectConfig* row, std::vector<int>& ids);
void ListViewEffects(const BattleSystem::BulletConfig* row, std::vector<int>& ids);
