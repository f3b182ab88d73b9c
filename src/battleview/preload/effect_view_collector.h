// Which view effects a row of the battle can lead to, through all the rows it refers to. Reads rows, keeps
// nothing. Absent rows give nothing, and a row is not entered again from below itself.
#pragma once

#include <vector>

#include "battle/config/rows.h"

namespace BattleSystem {
struct CooperationSkillConfig;
}
namespace TolvekCore {
class ConfigManagerImpl;
}

// Counts each id once for every path to it. It goes by exact class: below a class that it doesn't know it
// finds nothing.
struct EffectViewCollector {
  struct Count {
    int id, count;
    friend bool operator==(const Count&, const Count&) = default;
  };
  using Counts = std::vector<Count>;  // in the order of first meeting

  static Counts CollectionByBattleBehaviorConfig(const BattleSystem::BattleBehaviorConfig* config);
  static Counts CollectionByBattleEffectConfig(const BattleSystem::BattleEffectConfig* effectConfig);
  static Counts CollectionByCooperationSkill(TolvekCore::ConfigManagerImpl* configManagerImpl,
                                             const BattleSystem::CooperationSkillConfig* config);
};

// A plainer walk, which appends every id it meets, zeros too: of skills' effects and bullets, of the skills
// of bullets, and of those that an effect casts.
void ListViewEffects(const BattleSystem::BattleBehaviorConfig* row, std::vector<int>& ids);
void ListViewEffects(const BattleSystem::BattleSkillConfig* row, std::vector<int>& ids);
void ListViewEffects(const BattleSystem::BattleEffectConfig* row, std::vector<int>& ids);
void ListViewEffects(const BattleSystem::BulletConfig* row, std::vector<int>& ids);
