#include "platform/device/disk.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <set>
#include <system_error>
#include <utility>

#include "base/files.h"
#include "base/trim.h"
#include "platform/device/delete_folder.h"

namespace platform {

std::optional<std::int64_t> FileLength(const std::string& path) {
  struct stat facts;
  if (::stat(path.c_str(), &facts) != 0 || !S_ISREG(facts.st_mode)) return std::nullopt;
  return facts.st_size;
}

std::optional<std::string> StrictPath(std::string_view root, std::string_view name) {
  std::string steps = "/" + std::string(name) + "/";
  std::ranges::replace(steps, '\\', '/');
  if (steps.find("/../") != steps.npos) return std::nullopt;
  if (root.ends_with('/')) root.remove_suffix(1);
  std::optional<std::string> path = ConfinedPath(root, name);
  return path == root ? std::nullopt : path;
}

void MoveReplacing(const std::string& from, const std::string& to) {
  std::error_code error;
  std::filesystem::rename(from, to, error);
  if (error == std::errc::no_such_file_or_directory && FileLength(from)) {
    std::filesystem::create_directories(std::filesystem::path(to).parent_path());
    std::filesystem::rename(from, to, error);
  }
  if (error) throw std::system_error(error, "cannot move " + from + " to " + to);
}

std::string SetAside(const std::string& path, std::string_view ending) {
  for (int number = 1;; ++number) {
    std::string aside = path + std::string(ending) + std::to_string(number);
    if (std::filesystem::exists(std::filesystem::symlink_status(aside))) continue;
    std::filesystem::rename(path, aside);
    return aside;
  }
}

void FlushToDisk(const std::string& path) {
  const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  const int error = file < 0 || ::fsync(file) != 0 ? errno : 0;
  if (file >= 0) ::close(file);
  // Some volumes have no way to flush a folder.
  if (error && error != EINVAL)
    throw std::system_error(error, std::generic_category(), "cannot write " + path);
}

void FlushFoldersOf(const std::vector<std::string>& files, const std::string& root) {
  namespace fs = std::filesystem;
  std::set<fs::path> folders{TrimEnd(root, '/')};
  for (const std::string& file : files)
    for (fs::path above = fs::path(file).parent_path(); folders.insert(above).second;)
      above = above.parent_path();
  for (const fs::path& folder : folders)
    if (fs::is_directory(folder)) FlushToDisk(folder);
}

bool IsDiskFull(const std::exception& error) {
  const auto* refusal = dynamic_cast<const std::system_error*>(&error);
  return refusal && (refusal->code() == std::errc::no_space_on_device ||
                     refusal->code() == std::error_condition(EDQUOT, std::generic_category()));
}

OutFile::OutFile(std::string path, Mode mode) : path_(std::move(path)) {
  const int flags = O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC | (mode == Mode::Anew ? O_TRUNC : 0);
  file_ = ::open(path_.c_str(), flags, 0644);
  if (file_ < 0 && errno == ENOENT) {
    std::filesystem::create_directories(std::filesystem::path(path_).parent_path());
    file_ = ::open(path_.c_str(), flags, 0644);
  }
  if (file_ < 0) Fail();
  length_ = std::max<std::int64_t>(::lseek(file_, 0, SEEK_END), 0);
}

OutFile::~OutFile() { ::close(file_); }

void OutFile::Write(std::string_view bytes) {
  bool hasWaited = false;
  while (!bytes.empty()) {
    const ssize_t written = ::write(file_, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    if (written < 0 && (errno == ENOSPC || errno == EDQUOT) && !std::exchange(hasWaited, true)) {
      AwaitDeletions();  // they may be about to make room
      continue;
    }
    if (written <= 0) Fail();
    length_ += written;
    bytes.remove_prefix(std::size_t(written));
  }
}

void OutFile::Empty() {
  if (::ftruncate(file_, 0) != 0) Fail();
  length_ = 0;
}

void OutFile::BeginFlush() { ::sync_file_range(file_, 0, 0, SYNC_FILE_RANGE_WRITE); }

void OutFile::Flush() {
  if (::fsync(file_) != 0 && errno != EINVAL) Fail();
}

void OutFile::Fail() const {
  throw std::system_error(errno, std::generic_category(), "cannot write " + path_);
}

}  // namespace platform
