#include "battle/config/config_utils.h"

#include <algorithm>
#include <new>

#include "base/methods.h"
#include "config/cells.h"
#include "config/registry.h"
#include "core/log.h"
#include "core/reflection.h"

using platform::Any;
using platform::Kind;
using platform::Type;
using TolvekCore::Config;
using TolvekCore::Log;

namespace BattleSystem {
namespace {

std::string ClassOf(const Config& row) {
  return Engine::Ambrel::ReflectHelper::GetClassName(platform::TypeOf(row));
}

Config* FindRow(std::string_view text, const Type& rowClass) {
  const std::optional<std::int64_t> id = TolvekCore::ParseNumber<std::int64_t>(text);
  const Config* row = id ? TolvekCore::ConfigManager2::GetTableRow(rowClass, *id) : nullptr;
  if (!row) {
    Log::Error("引用的Config类型", rowClass.Name(), "的id（", text,
               id ? "）不存在，返回空值" : "）格式有误，返回空值");
  }
  return const_cast<Config*>(row);
}

struct NewValue {
  explicit NewValue(const Type& t) : type(t), address(::operator new(t.size)) { t.construct(address); }
  NewValue(const NewValue&) = delete;
  NewValue& operator=(const NewValue&) = delete;
  ~NewValue() {
    if (type.destroy) type.destroy(address);
    ::operator delete(address);
  }
  const Type& type;
  void* const address;
};

bool ReadLink(std::string_view text, const Type& type, void* value) {
  if (type.kind != Kind::Pointer || !ConfigUtils::IsConfigClass(*type.element)) return text.empty();
  Config* row = FindRow(text, *type.element);
  SetObject(type, value, row);
  return row;
}

bool ReadCell(std::string_view text, const Type& type, void* value) {
  static const TolvekCore::CellForm form{.separators = "+|&", .readOther = ReadLink};
  if (!type.resize) return form.Read(text, type, value);
  if (text.empty()) return type.resize(value, 0, nullptr), true;
  if (type.kind == Kind::Array) return form.Read(text, type, value);

  const std::vector<std::string_view> items = TolvekCore::Split(text, "+");
  auto* item = static_cast<char*>(type.resize(value, int(items.size()), nullptr));
  return std::ranges::all_of(items, [&](std::string_view part) {
    return form.Read(part, *type.element, std::exchange(item, item + type.element->size));
  });
}

}  // namespace

void ConfigUtils::SetConfigValue(Config& config, std::string_view name, const Any& value) {
  if (QirRefExtends::SetPublicField(config, name, value)) return;
  Log::Error(ClassOf(config), "类中不存在", name, "字段，修改失败！");
}

Any ConfigUtils::GetConfigValue(Config& config, std::string_view name) {
  if (!platform::TypeOf(config).FindField(name)) {
    Log::Error(ClassOf(config), "类中不存在", name, "字段，获取失败！");
    return {};
  }
  return QirRefExtends::GetPublicField(config, name);
}

bool ConfigUtils::IsConfigClass(const Type& type) {
  return type.kind == Kind::Struct && type.Is(platform::TypeOf<Config>());
}

Any ConfigUtils::ParseConfigField(std::string_view data, const Type& type) {
  if (IsConfigClass(type)) return FindRow(data, type);
  if (!type.construct || !type.copy) return {};
  const NewValue value(type);
  if (!ReadCell(data, type, value.address)) return {};
  if (type.kind == Kind::Pointer) return platform::GetObject(type, value.address);
  return type.kind == Kind::Text ? Any(data) : Any(type, value.address);
}

Any ConfigUtils::_objOperator(const Any& a, const Any& b, OperatorCode code, const Operation& add,
                              const Operation& sub, const Operation& mul, const Operation& div,
                              const Operation& mod) {
  const Operation* const operations[] = {&add, &sub, &mul, &div, &mod};
  if (code < OperatorCode::Add || code > OperatorCode::Mod) return a;
  const Operation& operation = *operations[int(code) - int(OperatorCode::Add)];
  return operation ? operation(a, b) : a;
}

DESCRIBE_ENUM(ConfigUtils::OperatorCode, Set, Add, Sub, Mul, Div, Mod)
DESCRIBE(ConfigUtils) {
  METHODS(SetConfigValue, GetConfigValue, _objOperator);
  // Scripts have no Type to pass: they name a column of that type.
  METHOD("ParseConfigField", [](std::string_view data, const Config& config, std::string_view column) {
    const platform::Field* field = platform::TypeOf(config).FindField(column);
    return field ? ConfigUtils::ParseConfigField(data, *field->type) : Any();
  });
}

}  // namespace BattleSystem
