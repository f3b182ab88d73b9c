// Packs a game for players: each folder in FOLDER becomes an archive in TARGET, scripts/ -> scripts.bundle.
// Files go in as they are, but the tables in sheets/ become binary.
//   build/pack demo build/game && ./run --game build/game
#include <filesystem>
#include <iostream>

#include "app/game_sheets.h"
#include "base/files.h"
#include "platform/device/archive.h"

namespace fs = std::filesystem;

using Files = std::vector<std::pair<std::string, std::string>>;

static Files FilesIn(const fs::path& folder) {
  Files files;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    files.emplace_back(entry.path().lexically_relative(folder).generic_string(),
                       *platform::ReadFile(entry.path()));
  }
  return files;
}

static Files SheetsOf(const fs::path& folder) {
  Files files;
  for (const auto& [path, bytes] : GameSheets::Pack(folder)) files.emplace_back(path, bytes);
  return files;
}

static void Pack(const fs::path& folder, const fs::path& archive) {
  Files files = folder.filename() == "sheets" ? SheetsOf(folder) : FilesIn(folder);
  const std::size_t count = files.size();
  const std::string bytes = platform::PackArchive(std::move(files));
  platform::ReplaceFile(archive, bytes);
  std::cout << archive.string() << ": " << count << " files, " << bytes.size() << " bytes\n";
}

int main(int count, char** arguments) {
  if (count != 3) {
    std::cerr << "usage: pack FOLDER TARGET\n";
    return 2;
  }
  try {
    for (const fs::directory_entry& entry : fs::directory_iterator(arguments[1])) {
      const fs::path archive = fs::path(arguments[2]) / entry.path().filename().concat(".bundle");
      if (entry.is_directory()) Pack(entry.path(), archive);
    }
    return 0;
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
