// What the game came with: the files of one folder of the packaged game, or of the archive made of that
// folder where there is one.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class Archive;

class PackagedFiles {
 public:
  explicit PackagedFiles(std::string_view folder);  // "scripts"
  std::optional<std::string> Load(std::string_view name) const;  // none when absent, or outside the folder
  std::vector<std::string> Names() const;  // in alphabetical order

 private:
  std::string folder_;
  std::shared_ptr<const Archive> archive_;
};

}  // namespace platform
