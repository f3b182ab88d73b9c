// Registers many tables from one list of names.
#pragma once

#include <map>

#include "config/registry.h"

namespace TolvekCore {

struct SheetList {
  std::string_view folder;  // of the assets, below "ByteConfig": "Effects/"
  // Full name of the class that links to these rows declare; empty: each row's own class.
  std::string_view group;
  std::string_view space;  // namespace of the row classes: "BattleSystem::"
  std::span<const std::string_view> rows;  // names of row classes; one outside `space` is written in full
};

// Each table is named like its row class and lies at "ByteConfig{0}/", folder, name, "{0}", where {0} is the
// country suffix. Gives the groups' full names, with dots, and their keys.
std::map<std::string, std::int32_t> RegisterSheets(ConfigManagerImpl& registry,
                                                   std::span<const SheetList> lists,
                                                   std::string_view country);

}  // namespace TolvekCore
