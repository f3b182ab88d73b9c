// The text lines in which tables go to the export tools: cells separated by tabs, an empty one is a space.
#pragma once

#include "config/row.h"

namespace TolvekCore {

// Adds the row's id and the exported columns of `part`, the row's class or one of its bases.
void WriteLuaLine(std::string& line, const Config& row, const platform::Type& part);

// Adds one cell. A number 0 and what is absent are empty, a link is its id, a list has "+" between its items.
void WriteLuaCell(std::string& line, const platform::Type& type, const void* value);

}  // namespace TolvekCore
