#include "config/sheet_writer.h"

#include <algorithm>

namespace TolvekCore {

using platform::PutVarint;
using platform::PutVarint64;

std::string WriteSheet(std::vector<const Config*> rows) {
  std::ranges::sort(rows, {}, &Config::id);
  std::string sheet(sizeof(std::uint64_t), '\0'), index;
  PutVarint(index, std::uint32_t(rows.size()));
  for (const Config* row : rows) {
    PutVarint64(index, std::uint64_t(row->id));
    PutVarint64(index, sheet.size());
    row->Serialize(sheet);
  }
  const std::uint64_t indexPosition = sheet.size();
  std::memcpy(sheet.data(), &indexPosition, sizeof indexPosition);
  return sheet + index;
}

std::string WriteSheetMap(const SheetMap& map) {
  std::string out;
  PutVarint(out, std::uint32_t(map.size()));
  for (const auto& [group, rows] : map) {
    PutVarint(out, std::uint32_t(group));
    PutVarint(out, std::uint32_t(rows.size()));
    for (const auto& [id, sheet] : rows) {
      PutVarint64(out, std::uint64_t(id));
      PutVarint(out, std::uint32_t(sheet));
    }
  }
  return out;
}

}  // namespace TolvekCore
