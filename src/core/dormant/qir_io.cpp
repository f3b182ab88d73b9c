#include "core/dormant/qir_io.h"

#include <algorithm>
#include <filesystem>

#include "base/files.h"
#include "core/io_helper.h"
#include "core/text.h"

namespace fs = std::filesystem;

namespace QirIO {

std::string getUniPathFormat(std::string_view path) { return TolvekCore::Replace(path, "\\", "/"); }

void CopyDirectory(const std::string& srcdir, const std::string& desdir,
                   const std::vector<std::string>& excludeList, const CopyCondition& copyCondition) {
  if (srcdir.empty() || desdir.empty()) return;
  const fs::path root = getUniPathFormat(srcdir);
  // Listed before anything is made: the destination may lie inside the source.
  const std::vector<fs::directory_entry> entries(
      fs::recursive_directory_iterator(root, fs::directory_options::follow_directory_symlink), {});
  fs::create_directories(getUniPathFormat(desdir));
  for (const fs::directory_entry& entry : entries) {
    const std::string source = entry.path().string();
    const std::string destination =
        getUniPathFormat(desdir) + "/" + entry.path().lexically_relative(root).string();
    if (entry.is_directory()) {
      fs::create_directories(destination);
      continue;
    }
    const bool excluded = std::ranges::find(excludeList, source) != excludeList.end();
    if (excluded || (copyCondition && !copyCondition(source, destination))) continue;
    fs::copy_file(source, destination, fs::copy_options::overwrite_existing);
  }
}

void DirectoryCopyToFilePath(const std::string& srcdir, const std::string& desdir) {
  CopyDirectory(srcdir, desdir);
}

std::optional<std::string> ReadBytesFormFile(const std::string& path) { return platform::ReadFile(path); }

std::optional<std::string> ReadStringFormFile(const std::string& path) {
  if (!fs::exists(path)) return std::nullopt;
  return Engine::Ambrel::IOHelper::ReadAllText(path);
}

void SaveBytesToFile(const std::string& path, std::string_view data) {
  if (!data.empty()) platform::ReplaceFile(path, data);
}

void SaveStringToFile(const std::string& path, std::string_view fileStr) {
  if (!TolvekCore::Trim(path).empty()) platform::ReplaceFile(path, fileStr);
}

void CreateEmptyTxtFile(const std::string& path) { platform::ReplaceFile(path, "\r\n"); }

}  // namespace QirIO
