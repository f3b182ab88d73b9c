#include "platform/device/packaged_files.h"

#include <algorithm>
#include <filesystem>

#include "base/files.h"
#include "platform/device/archive.h"

namespace platform {

PackagedFiles::PackagedFiles(std::string_view folder)
    : name_(folder), folder_(GetFolders().packaged + "/" + name_) {
  const std::string archive = folder_ + ".bundle";
  if (std::filesystem::exists(archive)) archive_ = Archive::Open(archive);
}

std::optional<std::string> PackagedFiles::Load(std::string_view name) const {
  if (archive_) return archive_->Load(name);
  const auto path = ConfinedPath(folder_, name);
  return path ? ReadFile(*path) : std::nullopt;
}

std::string PackagedFiles::Need(std::string_view name) const {
  std::optional<std::string> file = Load(name);
  if (!file) throw std::runtime_error("the game has no such file");
  return *std::move(file);
}

std::vector<std::string> PackagedFiles::Names() const {
  std::vector<std::string> names;
  if (archive_) {
    for (const std::string_view name : archive_->Names()) names.emplace_back(name);
    return names;
  }
  std::error_code none;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder_, none))
    if (entry.is_regular_file()) names.push_back(entry.path().lexically_relative(folder_).generic_string());
  std::ranges::sort(names);
  return names;
}

}  // namespace platform
