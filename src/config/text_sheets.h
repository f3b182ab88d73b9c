// Tables as people write them: one JSON file for each, named like the table. It lists rows, which name only
// what differs from the default of their class.
//   [{"id": 7, "Duration": 5, "EffectStatus": ["Stun"], "AddEffects": [8], "ThornValue": "@level:3"}]
// A link is the row's id, an enumeration its member's name, a level-scaled number the id of its
// ConfigLevelVar.
#pragma once

#include <map>

#include "config/registry.h"

namespace TolvekCore {

// Packs the tables that lie in `folder` for a registry whose sheets are registered. Gives the assets by path,
// the sheet map among them; a table without a file becomes an empty sheet, and so does every table when there
// is no such folder. Any fault throws with file, line and column.
std::map<std::string, std::string> PackTextSheets(const ConfigManagerImpl& registry,
                                                  const std::string& folder, const std::string& mapAssetPath);

// The row as a table's file would hold it.
std::string RowText(const Config& row);

}  // namespace TolvekCore
