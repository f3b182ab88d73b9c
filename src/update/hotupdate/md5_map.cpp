/*
 * Indexes a bundle database by MD5 so that two versions can be compared, and checks one before it
 * is relied on. The constructor tolerates a missing or uneven table, while Check throws for it, so
 * an offered database should pass Check before its entries are used.
 */
#include "update/hotupdate/md5_map.h"

#include <algorithm>
#include <stdexcept>

#include "assets/bundle/paths.h"
#include "base/files.h"
#include "platform/assets/object_archive.h"

namespace Engine::Bundle::Update {

static bool IsLowerMd5(std::string_view text) {
  int digits = 0;
  // Characters below '0' or 'a' wrap to large unsigned values, so one comparison tests both ends
  // of a range.
  for (const char c : text) digits += (unsigned(c - '0') < 10) | (unsigned(c - 'a') < 6);
  return digits == 32 && text.size() == 32;
}

Md5Map::Md5Map(const platform::Shared<platform::ObjectArchive>& dbBundle)
    : table_(BundleUpdateDatabase::Load(*dbBundle)) {
  dbBundle->Unload(false);
  if (!table_) return;
  // Ten MD5s with eight bundles give a count of 8, which keeps Bundle and Md5 within both lists.
  count_ = int(std::min(table_->MD5.size(), table_->database->bundleInfos.size()));
  indexes_.reserve(std::size_t(count_));
  // The keys are views into the table's strings, which table_ keeps alive. A repeated MD5 keeps
  // its first index, and Check notices the smaller map.
  for (int i = 0; i < count_; ++i) indexes_.emplace(Md5(i), i);
}

void Md5Map::Check() const {
  const auto check = [](bool holds, std::string_view what) {
    if (!holds)
      throw std::runtime_error("the bundle database is of no use for an update: " + std::string(what));
  };
  check(bool(table_), "a record is missing");
  check(std::ssize(table_->MD5) == count_, "its update table is longer than its list of bundles");
  check(std::ssize(table_->Size) >= count_, "sizes are missing");
  check(std::ssize(indexes_) == count_, "two bundles have the same MD5");
  for (int i = 0; i < count_; ++i) {
    check(IsLowerMd5(Md5(i)), "an MD5 is not 32 lower-case hexadecimal digits");
    // Called only for its exception on a name that leaves the folder.
    InstalledFile(Bundle(i).Name());
  }
  table_->database->Initialize();
}

const BundleInfo* Md5Map::Find(std::string_view md5, std::string_view name) const {
  const auto found = indexes_.find(md5);
  if (found == indexes_.end()) return nullptr;
  const BundleInfo& bundle = Bundle(found->second);
  // The same content under another name counts as not found.
  return bundle.Name() == name ? &bundle : nullptr;
}

std::string InstalledFile(std::string_view bundleName) {
  const std::string file = std::string(bundleName).append(BundleDatabase::Ext);
  std::optional<std::string> path = platform::ConfinedPath(BundlePathUtils::kBundles, file);
  if (!path) throw std::invalid_argument("a bundle's name leads out of its folder: " + file);
  return std::move(*path);
}

}  // namespace Engine::Bundle::Update
