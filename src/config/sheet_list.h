// Registers many tables from one list of names.
#pragma once

#include <map>

#include "config/registry.h"

namespace TolvekCore {

struct SheetList {
  std::string_view folder;  // below "ByteConfig{0}/"
  // Full name of the class under which links find the rows; empty: each row class itself.
  std::string_view group;
  std::string_view space;  // namespace of the row classes, with its colons
  std::span<const std::string_view> rows;  // row classes; one with a namespace of its own says so
};

// Each table is named like its row class and lies at "ByteConfig{0}/", folder, name, "{0}", where {0} is the
// country suffix. Gives the groups' full names, with dots, and their keys.
std::map<std::string, std::int32_t> RegisterSheets(ConfigManagerImpl& registry,
                                                   std::span<const SheetList> lists,
                                                   std::string_view country);

}  // namespace TolvekCore
