#include "sdk/client/download/patch_folder.h"

#include <filesystem>
#include <stdexcept>

#include "base/files.h"
#include "core/text.h"
#include "platform/device/delete_folder.h"
#include "platform/device/disk.h"
#include "platform/device/preferences.h"

using namespace platform;

namespace VandSpace::PatchFolder {
namespace {

std::string Folder() { return GetFolders().persistent + "/" + std::string(CACHE_DIR) + "/"; }

}  // namespace

std::string Path(std::string_view name) {
  if (!std::filesystem::exists(Folder())) {
    DeleteFolder(Folder());  // what a kill has left of an earlier one
    std::filesystem::create_directories(Folder());
  }
  return Folder() + std::string(name);
}

void Delete() {
  Preferences::SetString(DECOMPRESSED_FILES_TAG, "");  // first: it must never name files that are gone
  if (!Preferences::Save()) throw std::runtime_error("the patches stay: the preferences can't be saved");
  DeleteFolder(Folder());
}

void DeleteFile(const std::string& path) {
  if (FileLength(path)) std::filesystem::remove(path);
}

std::optional<DownloadBean> BeanOfLine(std::string_view line, std::size_t md5Column) {
  const std::vector<std::string_view> columns = TolvekCore::Split(line, "|");
  if (columns.size() < md5Column + 3) return std::nullopt;
  const std::string_view name = columns[md5Column + 1];
  const std::optional<std::string> path = StrictPath(Folder(), name);
  const auto size = TolvekCore::ParseNumber<std::int64_t>(columns[md5Column + 2]);
  if (!path || !size) throw std::invalid_argument("not a valid line: " + std::string(line));
  return DownloadBean{
      .localPath = *path, .md5 = std::string(columns[md5Column]), .name = std::string(name), .size = *size};
}

std::vector<std::string_view> LinesOf(std::string_view text) {
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  std::vector<std::string_view> lines;
  for (std::string_view line : TolvekCore::Split(text, "\n")) {
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (!line.empty()) lines.push_back(line);
  }
  return lines;
}

}  // namespace VandSpace::PatchFolder
