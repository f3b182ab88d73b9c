#include "platform/device/delete_folder.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <string_view>

#include "base/log.h"
#include "base/trim.h"
#include "platform/device/disk.h"

namespace platform {

namespace fs = std::filesystem;

static constexpr std::string_view kOld = ".old";

static bool IsThere(const fs::path& path) { return fs::exists(fs::symlink_status(path)); }

// Whether `name` is "FOLDER.old", as earlier versions left it, or "FOLDER.old1" and so on.
static bool IsOld(std::string_view name, std::string_view folder) {
  if (!name.starts_with(folder) || !name.substr(folder.size()).starts_with(kOld)) return false;
  const std::string_view number = name.substr(folder.size() + kOld.size());
  return number.find_first_not_of("0123456789") == number.npos;
}

static void DeleteWhatCanBe(const fs::path& path) {
  std::error_code refused;
  if (fs::symlink_status(path, refused).type() == fs::file_type::directory)
    for (const fs::directory_entry& entry : fs::directory_iterator(path, refused)) DeleteWhatCanBe(entry);
  fs::remove(path, refused);
}

void DeleteFolder(const std::string& path) {
  const std::string folder(TrimEnd(path, '/'));
  if (IsThere(folder)) SetAside(folder, kOld);
  const fs::path place = fs::path(folder).parent_path();
  const std::string name = fs::path(folder).filename().string();
  std::error_code absent;
  for (const fs::directory_entry& entry : fs::directory_iterator(place, absent)) {
    if (!IsOld(entry.path().filename().string(), name)) continue;
    Guarded([&] { DeleteWhatCanBe(entry); });
    if (IsThere(entry)) LogWarning("it can't be deleted whole: " + entry.path().string());
  }
}

static bool HoldsReadOnlyFolder(const std::string& folder) {
  std::error_code absent;
  if (!fs::is_directory(folder, absent)) return false;
  // Any other error is no refusal: phones, for one, don't know AT_EACCESS.
  if (::faccessat(AT_FDCWD, folder.c_str(), W_OK | X_OK, AT_EACCESS) != 0 && errno == EACCES) return true;
  return std::ranges::any_of(fs::directory_iterator(folder, absent), [](const fs::directory_entry& entry) {
    return !entry.is_symlink() && entry.is_directory() && HoldsReadOnlyFolder(entry.path());
  });
}

void DeleteIfReadOnly(const std::string& folder) try {
  if (HoldsReadOnlyFolder(folder)) DeleteFolder(folder);
} catch (const std::exception& error) {
  LogError(error.what());
}

}  // namespace platform
