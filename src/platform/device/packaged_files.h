// Files that come with the game: those of one folder of the package, or of the archive "FOLDER.bundle" where
// there is one.
#pragma once

#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class Archive;

class PackagedFiles {
 public:
  explicit PackagedFiles(std::string_view folder);  // such as "shaders"
  std::optional<std::string> Load(std::string_view name) const;  // none when absent, or outside the folder
  // Returns what `decode` makes of a file that must be there. Errors name the file.
  template <class F>
  auto Read(std::string_view name, F decode) const {
    try {
      return decode(Need(name));
    } catch (const std::exception& error) {
      throw std::runtime_error(Path(name) + ": " + error.what());
    }
  }
  std::vector<std::string> Names() const;  // in alphabetical order

 private:
  std::string Need(std::string_view name) const;
  std::string Path(std::string_view name) const { return name_ + "/" + std::string(name); }

  std::string name_, folder_;  // `folder_` is the whole path
  std::shared_ptr<const Archive> archive_;
};

}  // namespace platform
