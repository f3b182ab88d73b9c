// For tools and scripts: a battle's constants, and names for numbers in rows.
#pragma once

#include <string>
#include <vector>

#include "base/array.h"
#include "battle/altconfig/enums.h"

namespace BattleSystemConfig {

struct BattleDefine {
  static constexpr double FRAME_DELTA = 1.0 / 30;  // seconds
  static constexpr std::int32_t MY_CAMP = 0, ENEMY_CAMP = 1, DOGFALL_CAMP = 2;  // DOGFALL: a draw

  static inline bool ShowBattleLog = false;
  static inline EBattleLogType BattleLogType = EBattleLogType::None;
};

// For menus. A number without a name of its own, also one of several bits, comes back as its digits.
struct BattleMenuDefine {
  static std::string GetRoleStatusName(std::int32_t num);
  static std::string GetEffectTypeName(std::int32_t num);
  // One name, from the game's registry; empty for an unknown id.
  static std::vector<platform::Text> GetDamageTypesName(std::int64_t num);
};

// A value that varies with `ex`, such as a level.
template <class T1, class T2>
struct IParsableLevelVaryingConfig {
  virtual ~IParsableLevelVaryingConfig() = default;
  virtual T1 GetObject(T2 ex) = 0;
};

}  // namespace BattleSystemConfig
