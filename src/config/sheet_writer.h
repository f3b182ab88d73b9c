// Writes what the registry reads: sheets, and the map that tells the sheet of every row.
#pragma once

#include <map>

#include "config/row.h"

namespace TolvekCore {

// The rows in the order of their ids.
std::string WriteSheet(std::vector<const Config*> rows);

// The key of each row's sheet, by group key and row id.
using SheetMap = std::map<std::int32_t, std::map<std::int64_t, std::int32_t>>;
std::string WriteSheetMap(const SheetMap& map);

}  // namespace TolvekCore
