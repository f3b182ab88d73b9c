#include "platform/device/delete_folder.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <string_view>

#include "base/log.h"
#include "base/trim.h"
#include "platform/device/background.h"
#include "platform/device/disk.h"
#include "platform/device/ordered_work.h"

namespace platform {

namespace fs = std::filesystem;

// No person types this ending: each start deletes whatever has it.
static constexpr std::string_view kDeleted = ".deleted-by-game";

static OrderedWork& deletions = *new OrderedWork;  // the program's end drops what hasn't begun

static bool IsThere(const fs::path& path) { return fs::exists(fs::symlink_status(path)); }

// The "FOLDER" of "FOLDER.deleted-by-game1" and so on; else empty.
static std::string_view NameBefore(std::string_view name) {
  const std::size_t end = name.rfind(kDeleted);
  if (end == name.npos || name.find_first_not_of("0123456789", end + kDeleted.size()) != name.npos) return "";
  return name.substr(0, end);
}

static void DeleteWhatCanBe(const fs::path& path) {
  if (BackgroundEnds().stop_requested()) return;
  std::error_code refused;
  if (fs::symlink_status(path, refused).type() == fs::file_type::directory)
    for (const fs::directory_entry& entry : fs::directory_iterator(path, refused)) DeleteWhatCanBe(entry);
  fs::remove(path, refused);
}

// Deletes what was set aside in `place`: what was called `name` before, or everything if `name` is empty.
static void DeleteOld(const fs::path& place, const std::string& name) try {
  std::error_code absent;
  for (const fs::directory_entry& entry : fs::directory_iterator(place, absent)) {
    const std::string old = entry.path().filename();
    const std::string_view before = NameBefore(old);
    if (name.empty() ? before.empty() : before != name) continue;
    DeleteWhatCanBe(entry);
    if (IsThere(entry) && !BackgroundEnds().stop_requested())
      LogWarning("it can't be deleted whole: " + entry.path().string());
  }
} catch (const std::exception& error) {
  LogError(error.what());
}

void DeleteFolder(const std::string& path) {
  const fs::path folder(TrimEnd(path, '/'));
  if (IsThere(folder)) SetAside(folder, kDeleted);
  deletions.Add([folder] { DeleteOld(folder.parent_path(), folder.filename()); });
}

void DeleteLeftovers(const std::string& place) {
  deletions.Add([place] { DeleteOld(place, ""); });
  AwaitDeletions();
}

void AwaitDeletions() { deletions.Finish(); }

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
