// Tells the registry which sheets hold the battle's rows.
#pragma once

#include <map>

#include "config/registry.h"

namespace BattleSystem {

class ConfigBattleConfigRegister {
 public:
  std::map<std::string, std::int32_t> Groups;  // key of every group; filled by Initialize
  void Initialize(TolvekCore::ConfigManagerImpl& registry, std::string_view country);
};

}  // namespace BattleSystem
