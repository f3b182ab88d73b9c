// Writes what the registry reads: sheets, and the map that tells the sheet of every row.
#pragma once

#include <map>

#include "config/row.h"

namespace TolvekCore {

// The rows in the order of their ids.
std::string WriteSheet(std::vector<const Config*> rows);

// By group key and row id the key of the sheet.
using SheetMap = std::map<std::int32_t, std::map<std::int64_t, std::int32_t>>;
std::string WriteSheetMap(const SheetMap& map);

}  // namespace TolvekCore
