// The text tables of ConfigManager: checks headers, reads cells, and writes rows as text again.
#include "base/json.h"
#include "config/cells.h"
#include "config/dormant/config_manager.h"
#include "config/dormant/config_tools.h"
#include "config/varying_number.h"
#include "core/log.h"
#include "core/reflection.h"

namespace TolvekCore {
namespace {

using platform::Field;
using platform::Kind;
using platform::Type;

struct FoundColumn {
  const Field* field = nullptr;
  const Column* column = nullptr;  // null when the class lists its fields without columns
};
FoundColumn FindColumn(const Type& type, std::string_view name) {
  for (const Type* part = &type; part; part = part->base) {
    const std::span<const Column> columns = ColumnsOf(*part);
    for (std::size_t i = 0; i < part->fields.size(); ++i)
      if (name == part->fields[i].name) return {&part->fields[i], columns.empty() ? nullptr : &columns[i]};
  }
  return {};
}

constexpr std::string_view kListSeparator = "[]@";  // before the character between items: "int[]@;"

std::string NameOfSingle(const Type& t) {
  static constexpr std::string_view kNames[] = {"bool", "sbyte", "byte",  "short", "ushort", "int",
                                                "uint", "long",  "ulong", "float", "double"};
  if (!t.constants.empty()) return "enum";
  if (t.kind >= Kind::Bool && t.kind <= Kind::F64) return std::string(kNames[int(t.kind) - int(Kind::Bool)]);
  if (t.kind == Kind::String || t.kind == Kind::Text) return "string";
  if (t.kind == Kind::Pointer && ConfigManager::IsConfigClass(*t.element))
    return std::string(t.element->Name());
  return "";
}

}  // namespace

// Reads cells that link to rows of ConfigManager::Instance(): an id or, for numbers, "@level:7" and the
// negated "@-level:7".
struct RowCells {
  static bool ReadNumber(std::string_view text, IVaryingNumber& number);
  static bool ReadLink(std::string_view text, const Type& type, void* value);
  static bool Read(std::string_view text, const Type& type, void* value);
};

bool RowCells::ReadNumber(std::string_view text, IVaryingNumber& number) {
  if (!text.starts_with('@')) {
    double constant = 0;
    if (!CellForm().Read(text, platform::TypeOf<double>(), &constant)) return false;
    number = ConstantVarNumber(constant);
    return true;
  }
  const bool inverted = text.starts_with("@-level:");
  if (!inverted && !text.starts_with("@level:")) return false;
  const std::optional<std::int64_t> id = ParseNumber<std::int64_t>(text.substr(text.find(':') + 1));
  ConfigManager& manager = ConfigManager::Instance();
  const auto* row = id ? manager.GetConfigFromDic<ConfigLevelVar>(*id) : nullptr;
  if (row && inverted) {
    auto copy = std::make_unique<ConfigLevelVar>(true, *row);
    row = copy.get();
    manager.rows_->Adopt(std::move(copy));
  }
  number = row;
  return row;
}

bool RowCells::ReadLink(std::string_view text, const Type& type, void* value) {
  const std::optional<std::int64_t> id = ParseNumber<std::int64_t>(text);
  if (!id && ConfigManager::IsDebug)
    Log::LogFatal("引用的自定义类型", type.element->Name(), "的数据（", text, "）格式有误，返回空值");
  Config* row = id ? ConfigManager::Instance().GetConfigFromDic(*type.element, *id) : nullptr;
  if (row) SetObject(type, value, row);
  return row;
}

bool RowCells::Read(std::string_view text, const Type& type, void* value) {
  if (&type == &platform::TypeOf<IVaryingNumber>())
    return ReadNumber(text, *static_cast<IVaryingNumber*>(value));
  return type.kind == Kind::Pointer && ConfigManager::IsConfigClass(*type.element) &&
         ReadLink(text, type, value);
}

namespace {

bool ReadListCell(std::string_view cell, const std::string& typeName, const Type& type, void* value) {
  const auto chosen = typeName.find(kListSeparator);
  const char between = chosen == typeName.npos ? '+' : typeName.c_str()[typeName.find('@') + 1];
  const char separators[] = {between, '|', '`'};
  return CellForm{.separators = {separators, 3}, .keepsGoodLists = true, .readOther = RowCells::Read}.Read(
      cell, type, value);
}

std::string Line(const std::vector<std::string>& cells) {
  std::string line;
  for (const std::string& cell : cells) line.append(&cell == &cells[0] ? "" : "\t").append(cell);
  return line + "\r\n";
}

// Lists have "+" between items, "|" between these lists, "`" between lists of lists. Absent ones are left
// out.
std::string ListText(const Type& type, const void* value) {
  const std::size_t depth = std::size_t(ConfigTools::GetArrayDimension(type));
  const platform::Items items = type.items(const_cast<void*>(value));
  std::string text;
  bool first = true;
  for (int i = 0; i < items.size; ++i) {
    void* item = static_cast<char*>(items.data) + std::size_t(i) * type.element->size;
    if (depth > 1 && !type.element->items(item).data) continue;
    if (!std::exchange(first, false)) text += std::string_view("+|`").at(depth - 1);
    text += ConfigManager::ConfigFieldValueChangeToStr(*type.element, item);
  }
  return text;
}

}  // namespace

std::string ConfigManager::ConfigFieldValueChangeToStr(const Type& type, const void* value) {
  if (type.kind == Kind::Array) return ListText(type, value);
  if (type.kind == Kind::Bool) return *static_cast<const bool*>(value) ? "1" : "0";
  if (type.kind == Kind::String) return *static_cast<const std::string*>(value);
  if (type.kind == Kind::Text) return std::string(*static_cast<const platform::Text*>(value));
  if (&type == &platform::TypeOf<IVaryingNumber>()) {
    const ConfigLevelVar* row = static_cast<const IVaryingNumber*>(value)->Row();
    if (row) return (row->IsInverted() ? "@-level:" : "@level:") + std::to_string(row->id);
  }
  std::string text;
  platform::WriteJson(text, type, value);
  if (text == "null") return "";
  if (type.kind == Kind::F32 || type.kind == Kind::F64) return Replace(text, "E+", "E");
  std::erase(text, '"');  // JSON quotes members of enumerations
  return text;
}

std::string ConfigManager::RuntimeTypeChangeToTypeName(const Type& t) {
  if (t.kind == Kind::Array || t.kind == Kind::List) {
    const std::string element = RuntimeTypeChangeToTypeName(*t.element);
    return element.empty() ? "" : element + "[]";
  }
  return &t == &platform::TypeOf<IVaryingNumber>() ? "IVaryingNumber" : NameOfSingle(t);
}

std::string ConfigManager::GetConfigClassName(const Type& t) {
  if (t.kind == Kind::Array) return GetConfigClassName(*t.element) + "[]";
  return t.kind == Kind::List ? GetConfigClassName(*t.element) + "List" : NameOfSingle(t);
}

bool ConfigManager::CheckConfig(const Type& t, const std::vector<std::string>& arrFieldName,
                                const std::vector<std::string>& arrFieldType) {
  bool good = true;
  const auto fault = [&](const auto&... parts) {
    good = false;
    if (IsDebug) Log::LogFatal("配置表", t.Name(), parts...);
  };
  for (std::size_t i = 0; i < arrFieldName.size(); ++i) {
    if (FindColumn(t, arrFieldName[i]).field) continue;
    fault("导入字段名(FieldName)错误（第3行，第", i + 1, "列） ： 字段名\"", arrFieldName[i], "\"在类\"",
          t.Name(), "\"中不存在，导入失败！");
  }
  if (!good) return false;
  for (std::size_t i = 0; i < arrFieldType.size(); ++i) {
    const std::string& name = arrFieldName.at(i);
    const auto [field, column] = FindColumn(t, name);
    if (!column || !(*column->comment || column->readOnly)) {
      fault("写入权限错误（第1行，第", i + 1, "列） ： 字段名\"", name,
            "\"该字段缺少ConfigCommentAttribute，导入失败！");
    }
    const std::string& cell = arrFieldType[i];
    const bool chosen = cell.find(kListSeparator) != cell.npos;
    const std::string wanted = RuntimeTypeChangeToTypeName(*field->type);
    if (wanted.empty() || (chosen ? cell.substr(0, cell.find('@')) : cell) != wanted)
      fault("导入字段", name, " ： 类型\"", cell, "\"与类型\"", wanted, "\"不匹配，导入失败！");
  }
  return good;
}

bool ConfigManager::ParseConfigField(std::string_view data, const Type& fieldType, void* value) {
  try {
    return CellForm{.readOther = RowCells::Read}.Read(data, fieldType, value);
  } catch (const std::runtime_error&) {  // no such member
    return false;
  }
}

// Returns null when a cell can't be read. An empty cell leaves the column's default, but never an absent
// list.
std::unique_ptr<Config> ConfigManager::ParseRow(const Header& header, const std::vector<std::string>& cells,
                                                const Type& type) {
  if (!type.construct) return nullptr;
  std::unique_ptr<Config> row(static_cast<Config*>(type.Make()));
  const auto& [typeNames, comments, names] = header;
  for (std::size_t i = 0; i < cells.size(); ++i) {
    const Field* known = FindColumn(type, names.at(i)).field;  // the header may be a namesake's
    if (!known) throw std::runtime_error(std::string(type.FullName()) + " has no column " + names[i]);
    const Field& field = *known;
    void* value = field.In(row.get());
    std::string_view cell = cells[i];
    if (i == 0 && cell.ends_with('@')) cell.remove_suffix(1);  // a mark on the id
    if (Trim(cell).empty()) {
      if (field.kind == Kind::Array && !field.type->items(value).data) field.type->resize(value, 0, nullptr);
      continue;
    }
    const bool good = field.kind == Kind::Array ? ReadListCell(cell, typeNames.at(i), *field.type, value)
                                                : ParseConfigField(cell, *field.type, value);
    if (!good) {
      Log::LogFatal("Config Type ", Engine::Ambrel::ReflectHelper::GetClassName(type),
                    " ParseError: field: '", field.name, "' value: ", cell);
      return nullptr;
    }
  }
  return row;
}

std::optional<std::string> ConfigManager::ExportStrInfo(const Type& type) const {
  const Table* table = Find(type);
  if (!IsConfigClass(type) || !table) {
    const char* why =
        IsConfigClass(type) ? "不存在！该类型未在数据字典中" : "错误！该类型未继承Config或不是Config";
    if (IsDebug) Log::LogFatal("导出类型", type.Name(), why);
    return std::nullopt;
  }
  std::vector<const Field*> fields;
  std::vector<std::string> types, comments, names;
  for (const Type* part : PartsOf(type)) {
    const std::span<const Column> columns = ColumnsOf(*part);
    for (std::size_t i = 0; i < columns.size(); ++i) {
      if (!columns[i].readOnly) continue;
      const Field& field = *fields.emplace_back(&part->fields[i]);
      const std::string_view comment = columns[i].comment;
      types.push_back(RuntimeTypeChangeToTypeName(*field.type));
      comments.push_back(comment.empty() ? "注释" + std::to_string(fields.size()) : std::string(comment));
      names.emplace_back(field.name);
    }
  }
  if (fields.empty()) return "";
  std::string text = Line(types) + Line(comments) + Line(names);
  for (const auto& [id, row] : table->objects) {
    std::vector<std::string> cells;
    for (const Field* field : fields)
      cells.push_back(ConfigFieldValueChangeToStr(*field->type, field->In(row)));
    text += Line(cells);
  }
  return text;
}

std::string ConfigManager::InfoToStr(std::span<const platform::Any> objs) {
  std::string text = "[";
  for (const platform::Any& object : objs) text.append(text.size() > 1 ? "," : "") += object.ToString();
  return text + "]";
}

}  // namespace TolvekCore
