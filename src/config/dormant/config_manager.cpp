#include "config/dormant/config_manager.h"

#include <algorithm>

#include "base/bytes.h"
#include "base/script_words.h"
#include "config/cells.h"
#include "config/dormant/config_tools.h"
#include "core/log.h"
#include "core/reflection.h"

namespace TolvekCore {

using platform::Type;

namespace {

std::unique_ptr<ConfigManager> instance;

using Engine::Ambrel::ReflectHelper::GetClassName;

template <class... Parts>
void LogFault(const Parts&... parts) {
  if (ConfigManager::IsDebug) Log::LogFatal(parts...);
}

struct Document {
  std::vector<std::vector<std::string>> lines;
  ConfigManager::Header header;

  explicit Document(std::string_view text) : lines(TableLines(text)) {
    if (lines.size() < 3) throw std::invalid_argument("a table needs three header lines");
    std::copy_n(lines.begin(), 3, header.begin());
  }
};

// Own fields first, then those of the nearest base, and so on.
template <class F>
void EachReadOnlyField(const Type& type, F&& use) {
  for (const Type* part = &type; part; part = part->base) {
    const std::span<const Column> columns = ColumnsOf(*part);
    for (std::size_t i = 0; i < columns.size(); ++i)
      if (columns[i].readOnly) use(part->fields[i]);
  }
}

// The row class that a column links to, also in lists; another type when it has no links.
const Type& ReferredClass(const Type& column) {
  const Type* type = &column;
  for (int depth = 0; depth < 2 && type->kind == platform::Kind::Array; ++depth) type = type->element;
  if (type->kind == platform::Kind::List) type = type->element;
  return type->kind == platform::Kind::Pointer ? *type->element : *type;
}

void CopyFields(const Config& from, Config& to, const Type& type) {
  for (const Type* part = &type; part; part = part->base)
    for (const platform::Field& field : part->fields) field.type->copy(field.In(&to), field.In(&from));
}

}  // namespace

ConfigManager& ConfigManager::Instance() {
  if (!instance) instance = std::make_unique<ConfigManager>();
  return *instance;
}

void ConfigManager::Reset() { instance.reset(); }

bool ConfigManager::IsConfigClass(const Type& type) { return type.Is(platform::TypeOf<Config>()); }

ConfigManager::Table* ConfigManager::Find(const Type& type) const {
  const auto found = std::ranges::find(tables_, &type, &Table::type);
  return found == tables_.end() ? nullptr : found->get();
}

ConfigManager::Table& ConfigManager::TableOf(const Type& type) {
  if (Table* table = Find(type)) return *table;
  tables_.push_back(std::make_unique<Table>(Table{&type, {}, {}, {}}));
  return *tables_.back();
}

void ConfigManager::LogImportError(const Type& type) {
  Log::LogFatal("导入配置表出错:类型:", GetClassName(type));
}

// ---- filling ----

void ConfigManager::ImportStrInfo(const Type& type, std::string_view strInfo, const Type* derivedType,
                                  const ConfigDataCallBack& callBack) {
  if (!IsConfigClass(type)) return LogFault("导入的配置类型不符合要求，type name = ", type.Name());
  Table& table = TableOf(type);
  if (table.lines && !derivedType) return;

  Document document(strInfo);
  const Type& headerType = derivedType ? *derivedType : type;
  if (!CheckConfig(headerType, document.header[2], document.header[0])) return;
  const Header& header = headers_.emplace(headerType.Name(), document.header).first->second;

  const bool joins = table.lines.has_value();
  std::map<std::int64_t, FileLineInfo> lines = table.lines.value_or(std::map<std::int64_t, FileLineInfo>());
  for (std::size_t i = 3; i < document.lines.size(); ++i) {
    std::vector<std::string>& cells = document.lines[i];
    if (std::ranges::all_of(cells, &std::string::empty)) continue;
    std::string idText = cells[0];
    if (!joins) {  // a whole table may hold comments, and mark ids with "@"
      if (idText.ends_with('@')) idText.pop_back();
      if (idText.starts_with('#')) continue;
    }
    const std::string place = "导入配置数据id错误（第" + std::to_string(i + 1) + "行 , 第1列）";
    const std::optional<std::int64_t> id = ParseNumber<std::int64_t>(idText);
    if (!id) {
      if (IsDebug || (idText.empty() && !joins)) {
        Log::LogFatal("配置表", type.Name(), place, " ： 数据id号（", idText,
                      "）的格式不符合要求，导入此配置数据失败!");
      }
      continue;
    }
    if (callBack)
      for (std::size_t cell = 0; cell < cells.size(); ++cell)
        callBack(std::int64_t(i), header[2].at(cell), cells[cell]);
    const auto [line, added] = lines.try_emplace(*id, FileLineInfo{std::move(cells), derivedType});
    if (added) continue;
    if (!joins) {
      LogFault("配置表", type.Name(), place, " ： 数据id（", idText, "）已导入，导入此配置数据失败!");
    } else {
      const Type* from = line->second.DerivedType;
      LogFault("配置表", headerType.Name(), place, "：数据id（", idText,
               "）已导入，导入此配置数据失败！重复来源：", from ? from->Name() : "");
    }
  }
  table.lines = std::move(lines);
}

// `readBytes`, all numbers big-endian: the count of records, then each record after a header: the header's
// own position (int32), the record's size (int32) and the row id (int64).
void ConfigManager::ImportBinaryInfo(const Type& type, std::string_view readBytes) {
  Table& table = TableOf(type);
  try {
    if (table.records) throw std::invalid_argument("imported twice");
    ByteBuffer blob{std::string(readBytes)};
    std::map<std::int64_t, std::string> records;
    for (int count = blob.readInt(); count > 0; --count) {
      const std::int32_t position = blob.readInt(), size = blob.readInt();
      const std::int64_t id = blob.readLong();
      const std::int64_t begin = std::int64_t(position) + 16;
      if (position < 0 || size < 0 || begin + size > std::int64_t(readBytes.size()))
        throw platform::EndOfData();
      if (!records.try_emplace(id, readBytes.substr(std::size_t(begin), std::size_t(size))).second)
        throw std::invalid_argument("id twice: " + std::to_string(id));
      if (count > 1) blob.setOffset(blob.offset() + size);
    }
    table.records = std::move(records);
  } catch (const std::exception& error) {
    Log::LogFatal("导入字节配置表出错", "类型", type.Name(), error.what());
  }
}

void ConfigManager::addConfigToDic(std::unique_ptr<Config> c) {
  const Type& type = platform::TypeOf(*c);
  Objects& objects = TableOf(type).objects;
  if (objects.contains(c->id)) return LogFault("类名为", type.Name(), "的配置表中已存在对应的实例！");
  const std::int64_t id = c->id;
  objects[id] = rows_->Adopt(std::move(c));
}

void ConfigManager::Refresh(const Type& type, const Type* derived, std::string_view text) {
  const Type& rowType = derived ? *derived : type;
  const Document document(text);
  if (!CheckConfig(rowType, document.header[2], document.header[0])) return;

  Table& table = TableOf(type);
  std::vector<std::int64_t> refreshed;
  if (derived && table.lines) {
    std::erase_if(*table.lines, [&](const auto& line) {
      if (line.second.DerivedType != derived) return false;
      refreshed.push_back(line.first);
      return true;
    });
  } else {
    table.lines.reset();
  }
  headers_.erase(std::string(rowType.Name()));
  ImportStrInfo(type, text, derived);

  for (auto& [id, row] : table.objects) {
    if (derived && std::ranges::find(refreshed, id) == refreshed.end()) continue;
    const auto line = table.lines->find(id);
    if (line == table.lines->end()) throw std::runtime_error("row " + std::to_string(id) + " is gone");
    if (!platform::TypeOf(*row).Is(rowType))
      throw std::runtime_error("row " + std::to_string(id) + " is no " + std::string(rowType.Name()));
    const std::unique_ptr<Config> fresh =
        ParseRow(headers_.at(std::string(rowType.Name())), line->second.LineData, rowType);
    if (!fresh) throw std::runtime_error("row " + std::to_string(id) + " can't be read");
    CopyFields(*fresh, *row, rowType);
  }
}

// ---- looking up ----

Config* ConfigManager::GetConfigFromDic(const Type& type, std::int64_t id, bool tryGet) {
  try {
    Table* table = Find(type);
    if (!table) return nullptr;
    const auto known = table->objects.find(id);
    return known == table->objects.end() ? Make(*table, id) : known->second;
  } catch (const std::exception& error) {
    if (!tryGet) Log::LogFatal(type.Name(), " id: ", id, " parse Error! Because ", error.what());
    return nullptr;
  }
}

Config* ConfigManager::Make(Table& table, std::int64_t id) {
  Config* row = table.records ? MakeFromRecord(table, id) : table.lines ? MakeFromLine(table, id) : nullptr;
  if (row) table.objects.emplace(id, row);
  return row;
}

Config* ConfigManager::MakeFromRecord(const Table& table, std::int64_t id) {
  const Type& type = *table.type;
  if (!type.construct) {
    LogFault("解析byte配置类型: ", type.Name(), " ID: ", id, " 发生错误.");
    return nullptr;
  }
  ByteBuffer record(table.records->at(id));
  Config* row = rows_->Make(type);
  EachReadOnlyField(type, [&](const platform::Field& field) {
    ConfigTools::ReadSimpleBuffer(*field.type, field.In(row), record);
  });
  return row;
}

Config* ConfigManager::MakeFromLine(const Table& table, std::int64_t id) {
  const auto line = table.lines->find(id);
  if (line == table.lines->end()) {
    Log::Warning("配置表 ", GetClassName(*table.type), " 中未能找到: ", id);
    return nullptr;
  }
  const Type& type = line->second.DerivedType ? *line->second.DerivedType : *table.type;
  if (!making_.emplace(&type, id).second) throw std::runtime_error("it needs itself");
  const struct Made {
    ConfigManager& manager;
    std::pair<const Type*, std::int64_t> row;
    ~Made() { manager.making_.erase(row); }
  } made{*this, {&type, id}};
  std::unique_ptr<Config> row = ParseRow(headers_.at(std::string(type.Name())), line->second.LineData, type);
  if (row) return rows_->Adopt(std::move(row));
  LogFault("解析配置类型: ", type.Name(), " ID: ", id, " 发生错误.");
  return nullptr;
}

const std::vector<Config*>& ConfigManager::GetConfigDic(const Type& type) {
  const auto [parsed, first] = parsed_.try_emplace(&type);
  if (first)
    for (const std::int64_t id : GetAllId(type)) parsed->second.push_back(GetConfigFromDic(type, id));
  return parsed->second;
}

const ConfigManager::Objects* ConfigManager::GetConfigs(const Type& type) {
  Table* table = Find(type);
  if (table && int(table->objects.size()) < GetCount(type)) GetConfigDic(type);
  return table ? &table->objects : nullptr;
}

std::optional<ConfigManager::Objects> ConfigManager::GetDic(const Type& type) {
  if (!IsExistDic(type)) return std::nullopt;
  Objects rows;
  for (const std::int64_t id : GetAllId(type)) rows[id] = GetConfigFromDic(type, id);
  return rows;
}

std::optional<ConfigManager::Objects> ConfigManager::GetDic(std::string_view typeName) {
  const Type* type = platform::TypeNamed(typeName);
  return type ? GetDic(*type) : std::nullopt;
}

std::optional<std::map<std::string, Config*>> ConfigManager::GetConfigDictForStr(const Type& type) {
  const std::optional<Objects> rows = GetDic(type);
  if (!rows) return std::nullopt;
  std::map<std::string, Config*> byText;
  for (const auto& [id, row] : *rows) byText[std::to_string(id)] = row;
  return byText;
}

std::vector<std::int64_t> ConfigManager::GetAllId(const Type& type) const {
  const Table* table = Find(type);
  std::vector<std::int64_t> ids;
  if (table && table->records)
    for (const auto& [id, record] : *table->records) ids.push_back(id);
  else if (table && table->lines)
    for (const auto& [id, line] : *table->lines) ids.push_back(id);
  return ids;
}

bool ConfigManager::Contains(const Type& type) const {
  const Table* table = Find(type);
  return table && (table->records || table->lines);
}

bool ConfigManager::Contains(const Type& type, std::int64_t id) const {
  const Table* table = Find(type);
  if (!table) return false;
  return table->records ? table->records->contains(id) : table->lines && table->lines->contains(id);
}

bool ConfigManager::IsExistDic(const Type& type) const { return Find(type); }

bool ConfigManager::IsExistConfigFromDic(const Type& type, std::int64_t id) const {
  const Table* table = Find(type);
  return table && table->objects.contains(id);
}

bool ConfigManager::removeConfigFromDic(const Type& type, std::int64_t id) {
  Table* table = Find(type);
  return table && table->objects.erase(id);
}

bool ConfigManager::ClearConfigDic(const Type& type) {
  if (Table* table = Find(type)) table->objects.clear();
  return false;
}

// ---- what tables need of each other, and reports ----

std::optional<std::vector<const Type*>> ConfigManager::GetConfigTypePriorityArray(const Type& t) {
  if (!IsConfigClass(t)) return std::nullopt;
  struct Step {
    const Type* type;
    int from;  // step whose class refers to this one
  };
  std::vector<Step> steps{{&t, -1}};
  for (int i = 0; i < int(steps.size()); ++i) {
    bool circle = false;
    for (int from = steps[std::size_t(i)].from; from >= 0; from = steps[std::size_t(from)].from)
      circle = circle || steps[std::size_t(from)].type == steps[std::size_t(i)].type;
    if (circle) continue;
    for (const Type* part = steps[std::size_t(i)].type; part; part = part->base) {
      for (const platform::Field& field : part->fields) {
        const Type& referred = ReferredClass(*field.type);
        if (IsConfigClass(referred)) steps.push_back({&referred, i});
      }
    }
  }
  std::vector<const Type*> types;
  for (std::size_t i = steps.size(); i-- > 1;) types.push_back(steps[i].type);
  return types;
}

std::string ConfigManager::GetStatusReport() const {
  const std::string line = std::string(70, '=') + "\n";
  std::string report = "ConfigManager Status Report:\n\n";
  std::size_t total = 0;
  for (const auto& table : tables_) {
    const std::size_t count = table->objects.size();
    report +=
        line + "Type: " + GetClassName(*table->type) + "\nCount: " + std::to_string(count) + "\n" + line;
    total += count;
  }
  return report + "Total Configs: " + std::to_string(total) + "\n\n\n";
}

std::string ConfigManager::GetUniformCheckReport() {
  const std::string line = std::string(70, '=') + "\n";
  return "ConfigManager UniformCheck Report:\n\n" + line + line;
}

}  // namespace TolvekCore
