#include "config/row.h"

#include <unordered_map>

namespace TolvekCore {
namespace {

// A local static, since static initialisers of other files fill it.
std::unordered_map<const platform::Type*, std::span<const Column>>& AllColumns() {
  static std::unordered_map<const platform::Type*, std::span<const Column>> all;
  return all;
}

}  // namespace

std::span<const Column> ColumnsOf(const platform::Type& type) {
  const auto found = AllColumns().find(&type);
  return found == AllColumns().end() ? std::span<const Column>() : found->second;
}

void SetColumns(const platform::Type& type, std::span<const Column> columns) {
  AllColumns()[&type] = columns;
}

std::vector<const platform::Type*> PartsOf(const platform::Type& type) {
  std::vector<const platform::Type*> parts;
  for (const platform::Type* part = &type; part; part = part->base) parts.insert(parts.begin(), part);
  return parts;
}

void Config::Serialize(std::string& writer) const { WriteFields(writer, platform::TypeOf(*this), this); }
void Config::Deserialize(platform::Reader& reader) { ReadFields(reader, platform::TypeOf(*this), this); }

Config* ConfigRows::Make(const platform::Type& type) {
  return Adopt(std::unique_ptr<Config>(static_cast<Config*>(type.Make())));
}

Config* ConfigRows::Adopt(std::unique_ptr<Config> row) {
  row->keeper_ = this;
  return rows_.emplace_back(std::move(row)).get();
}

DESCRIBE(Config, platform::Object) {
  COLUMNS((id, "row id"));
  HIDDEN(keeper_);
}
DESCRIBE(IConfigRef) {}

}  // namespace TolvekCore
