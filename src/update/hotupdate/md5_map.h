// The bundles of one "database.bundle" by the MD5 of their files, for comparing two versions.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "assets/bundle/database.h"

namespace Engine::Bundle::Update {

class Md5Map {
 public:
  // Without an update table the map is empty. Closes the archive.
  explicit Md5Map(const platform::Shared<platform::ObjectArchive>& dbBundle);

  // For a database that a server offers: throws unless the table is there and fits the list of bundles, no
  // MD5 stands twice, every MD5 and name is safe as a file name, and the game's loader would accept it.
  void Check() const;

  int Count() const { return count_; }
  const BundleInfo& Bundle(int index) const { return table_->database->bundleInfos[std::size_t(index)]; }
  const std::string& Md5(int index) const { return table_->MD5[std::size_t(index)]; }
  std::uint32_t Size(int index) const { return table_->Size.at(std::size_t(index)); }

  // Null unless one bundle has both: installed files are found by name.
  const BundleInfo* Find(std::string_view md5, std::string_view name) const;

 private:
  platform::Shared<BundleUpdateDatabase> table_;
  int count_ = 0;
  std::unordered_map<std::string_view, int> indexes_;
};

// "bundles/NAME.bundle"; throws for a name that leads out of that folder.
std::string InstalledFile(std::string_view bundleName);

}  // namespace Engine::Bundle::Update
