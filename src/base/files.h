// The program's folders, and the only ways in which it replaces a file or uses a file name from outside.
#pragma once

#include <optional>
#include <stop_token>
#include <string>
#include <string_view>

namespace platform {

// Where the program finds and leaves its files; a test points them elsewhere.
struct Folders {
  std::string packaged;  // what the game came with; read only
  std::string persistent;  // survives updates
  std::string data;  // beside the program
  std::string temporary;  // may be emptied at any time
};
Folders& GetFolders();

std::optional<std::string> ReadFile(const std::string& path);  // nullopt when it can't be read

// A crash leaves the old file or the new one, never half of one. Makes missing folders; throws when it can't
// write.
void ReplaceFile(const std::string& path, std::string_view bytes);

// Deletes, anywhere below the folder, what ReplaceFile had begun to write in processes that were killed.
void SweepDrafts(const std::string& folder, const std::stop_token& stopped);

// The path of `name` below `root`, for names from servers, archives and players. Nullopt when the name is
// absolute, leads out of `root` or holds a zero byte. Either slash separates.
std::optional<std::string> ConfinedPath(std::string_view root, std::string_view name);

}  // namespace platform
