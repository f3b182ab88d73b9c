// For scripts and tools: gets and sets fields of any row by name, and parses cells of text tables. Faults
// give an empty Any; an unknown field or row is also logged.
#pragma once

#include "base/any.h"
#include "config/row.h"

namespace BattleSystem {

struct ConfigUtils {
  enum class OperatorCode : std::int32_t { Set, Add, Sub, Mul, Div, Mod };
  using Any = platform::Any;
  using Operation = platform::Delegate<Any(const Any& a, const Any& b)>;

  static void SetConfigValue(TolvekCore::Config& config, std::string_view name, const Any& value);
  static Any GetConfigValue(TolvekCore::Config& config, std::string_view name);

  // Lists have "+" between their items, lists of lists "|" and then "&": 1+2|3 are two lists. A minus sign
  // may be "_", a row is its id. An unknown member of an enumeration throws.
  static Any ParseConfigField(std::string_view data, const platform::Type& type);
  static Any ParseConfigField() { return {}; }
  static bool IsConfigClass(const platform::Type& type);

  // Applies the operation that `code` names to `a` and `b`. Returns `a` for Set or a null operation.
  static Any _objOperator(const Any& a, const Any& b, OperatorCode code, const Operation& add,
                          const Operation& sub, const Operation& mul, const Operation& div,
                          const Operation& mod);
};

}  // namespace BattleSystem
