// Tells a registry which sheets hold the rows of this schema. The registry must be another one than the
// battle's: many tables of the two share a name.
#pragma once

#include <map>

#include "config/registry.h"

namespace BattleSystemConfig {

class ConfigBattleConfigRegister {
 public:
  std::map<std::string, std::int32_t> Groups;  // key of every group by its full name; filled by Initialize
  void Initialize(TolvekCore::ConfigManagerImpl& registry, std::string_view country);
};

}  // namespace BattleSystemConfig
