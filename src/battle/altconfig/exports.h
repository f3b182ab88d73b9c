// For export tools: writes rows as text lines, and tells how each class is exported. COLUMNS marks single
// columns.
#pragma once

#include <optional>

#include "config/export_line.h"

namespace BattleSystemConfig {

// Adds a row's export line: its id and the exported columns of its own class. Returns false when that has no
// line.
bool WriteLuaLine(std::string& result, const TolvekCore::Config& row);

// As WriteLuaLine, but with the columns that all effects, or all skills, share; for other tables, with their
// own.
bool WriteBaseLuaLine(std::string& result, const TolvekCore::Config& row);

struct LuaStringWriter {
  template <class T>
  static void Write(std::string& result, const T& value) {  // one cell
    TolvekCore::WriteLuaCell(result, platform::TypeOf<T>(), &value);
  }
};

// The folders of the classes' sources.
struct AnalysisPath {
  static constexpr std::string_view EffectConfigRootPath = "../BattleSystemConfig/Config/Effects",
                                    ConfigRootPath = "../BattleSystemConfig/Config",
                                    SkillConfigRootPath = "../BattleSystemConfig/Config/Skills",
                                    BulletConfigRootPath = "../BattleSystemConfig/Config/Bullets";
};

// A class that can be exported.
struct ToLuaConfigClassAttribute {
  std::string FilePath;
  const platform::Type* BaseType;  // the class whose line comes first; null: none
  bool Export;

  ToLuaConfigClassAttribute(std::string filePath, const platform::Type* baseType, bool exported)
      : FilePath(std::move(filePath) + ".CS"), BaseType(baseType), Export(exported) {}
};

// A class that is only searched for links.
struct AutoAnalysisClassAttribute {
  std::string FilePath;

  AutoAnalysisClassAttribute(const std::string& rootPath, const std::string& textPath)
      : FilePath(rootPath + "/" + textPath + ".cs") {}
};

std::optional<ToLuaConfigClassAttribute> FindToLuaConfigClass(const platform::Type& rowClass);
std::optional<AutoAnalysisClassAttribute> FindAutoAnalysisClass(const platform::Type& rowClass);

}  // namespace BattleSystemConfig
