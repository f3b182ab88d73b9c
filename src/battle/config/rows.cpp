#include "battle/config/rows.h"

namespace BattleSystem {

std::string_view ClassMadeOf(const Config& row) {
  std::string_view name = platform::TypeOf(row).FullName();
  name.remove_suffix(std::string_view("Config").size());
  return name;
}

}  // namespace BattleSystem
