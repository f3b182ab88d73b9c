#include "game/game_sheets.h"

#include <filesystem>

#include "base/files.h"
#include "battle/altconfig/register.h"
#include "battle/config/register.h"
#include "config/game_rows.h"
#include "config/text_sheets.h"

using platform::Shared, platform::Text;
using TolvekCore::ConfigManagerImpl;

constexpr const char* kMap = "ByteConfig/map";

std::span<const TableSet> GameSheets::TableSets() {
  static const TableSet sets[] = {
      {"",
       [](ConfigManagerImpl& registry) {
         GameConfigRegister().Initialize(registry, "");
         BattleSystem::ConfigBattleConfigRegister().Initialize(registry, "");
       }},
      {"alternate/",
       [](ConfigManagerImpl& registry) {
         BattleSystemConfig::ConfigBattleConfigRegister().Initialize(registry, "");
       }},
  };
  return sets;
}

std::map<std::string, Text, std::less<>> GameSheets::Pack(const std::string& folder) {
  if (!std::filesystem::is_directory(folder)) throw std::runtime_error(folder + ": there is no such folder");
  std::map<std::string, Text, std::less<>> assets;
  for (const TableSet& tables : TableSets()) {
    const auto registry = platform::Make<ConfigManagerImpl>();
    tables.registerSheets(*registry);
    for (const auto& [path, bytes] : PackTextSheets(*registry, folder + "/" + tables.folder, kMap))
      assets.emplace(tables.folder + path, bytes);
  }
  return assets;
}

GameSheets::GameSheets() : packed_(Pack(platform::GetFolders().packaged + "/sheets")) {}

Text GameSheets::Load(std::string_view path) const {
  const auto packed = packed_.find(path);
  return packed == packed_.end() ? Text() : packed->second;
}

Shared<ConfigManagerImpl> GameSheets::Open(const TableSet& tables) const {
  return tables.Open([this](std::string_view path) { return Load(path); });
}

Shared<ConfigManagerImpl> TableSet::Open(ConfigManagerImpl::LoadTableImpl load) const {
  const auto registry = platform::Make<ConfigManagerImpl>();
  registry->Initialize(
      [load, folder = folder](std::string_view path) { return load(folder + std::string(path)); }, kMap,
      false);
  registerSheets(*registry);
  return registry;
}
