// The game's tables, packed from sheets/TABLE.json; config/text_sheets.h tells how these are written. The
// game reads them from its bundles: this is for the packer, tools and tests.
//   const GameSheets sheets;
//   const auto registry = sheets.Open(GameSheets::TableSets()[0]);
#pragma once

#include <map>

#include "config/registry.h"

// Tables that share their names with others have a folder and a registry of their own.
struct TableSet {
  std::string folder;  // prefix of all its paths
  void (*registerSheets)(TolvekCore::ConfigManagerImpl& registry);

  // A registry of these tables, whose assets come from `load`.
  platform::Shared<TolvekCore::ConfigManagerImpl> Open(
      TolvekCore::ConfigManagerImpl::LoadTableImpl load) const;
};

class GameSheets {
 public:
  static std::span<const TableSet> TableSets();  // the game plays by the first

  // All assets of the tables that lie in `folder`, by path: "ByteConfig/Effects/DamageEffectConfig". The
  // folders below it may be missing. A fault in a table throws with file, line and column.
  static std::map<std::string, platform::Text, std::less<>> Pack(const std::string& folder);

  GameSheets();  // packs the packaged folder's sheets/
  platform::Text Load(std::string_view path) const;  // absent when there is no such asset
  // A registry that reads from this object, which must outlive it.
  platform::Shared<TolvekCore::ConfigManagerImpl> Open(const TableSet& tables) const;

 private:
  std::map<std::string, platform::Text, std::less<>> packed_;
};
