// What the tools that write and export these row classes know about them. About single columns, the marks in
// the columns' lists tell them.
#pragma once

#include <optional>

#include "config/export_line.h"

namespace BattleSystemConfig {

// Adds the export line of a row: its id and the exported columns of its own class. False when it has none.
bool WriteLuaLine(std::string& result, const TolvekCore::Config& row);

// The same with the columns that all effects, or all skills, have in common; for other tables, with their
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
