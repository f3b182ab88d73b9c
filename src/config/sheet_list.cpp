#include "config/sheet_list.h"

#include "core/text.h"

namespace TolvekCore {

std::map<std::string, std::int32_t> RegisterSheets(ConfigManagerImpl& registry,
                                                   std::span<const SheetList> lists,
                                                   std::string_view country) {
  std::map<std::string, std::int32_t> groups;
  for (const SheetList& list : lists) {
    for (const std::string_view row : list.rows) {
      const bool placed = row.find(':') != row.npos;
      const std::string fullName = placed ? std::string(row) : std::string(list.space).append(row);
      const platform::Type* type = platform::Type::Find(fullName);
      if (!type) throw std::logic_error("no row class: " + fullName);

      const std::string_view name = type->Name(), group = list.group.empty() ? fullName : list.group;
      std::string path = "ByteConfig";
      path.append(country).append("/").append(list.folder).append(name).append(country);
      registry.RegisterSheet(platform::NameIn(group), *type, name, false, std::move(path));
      groups[Replace(group, "::", ".")] = platform::Hash31(platform::NameIn(group));
    }
  }
  return groups;
}

}  // namespace TolvekCore
