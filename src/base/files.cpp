#include "base/files.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <system_error>

namespace platform {
namespace {

// The file that ReplaceFile is writing: closed and, unless it was renamed, deleted with this object.
struct Draft {
  std::string path;
  int file;
  ~Draft() {
    if (file >= 0) ::close(file);
    if (!path.empty()) ::unlink(path.c_str());
  }
  [[noreturn]] void Fail(const std::string& target) const {
    throw std::system_error(errno, std::generic_category(), "cannot write " + target);
  }
};

std::string DraftOf(const std::string& path, unsigned number) {
  return path + "." + std::to_string(::getpid()) + "-" + std::to_string(number) + ".new";
}

// The process that writes the draft `name`; nullopt when that is no draft.
std::optional<pid_t> WriterOf(std::string_view name) {
  constexpr std::string_view kEnding = ".new";
  if (!name.ends_with(kEnding)) return std::nullopt;
  name.remove_suffix(kEnding.size());
  const std::size_t dot = name.rfind('.');
  if (dot == name.npos) return std::nullopt;
  name.remove_prefix(dot + 1);
  const char* const end = name.data() + name.size();
  pid_t process = 0;
  unsigned number = 0;
  const auto [dash, noProcess] = std::from_chars(name.data(), end, process);
  if (noProcess != std::errc() || process <= 0 || dash == end || *dash != '-') return std::nullopt;
  const auto [rest, noNumber] = std::from_chars(dash + 1, end, number);
  return noNumber == std::errc() && rest == end ? std::optional(process) : std::nullopt;
}

bool HasGone(pid_t process) { return ::kill(process, 0) != 0 && errno == ESRCH; }

std::string Home() {
  const char* data = std::getenv("XDG_DATA_HOME");
  if (data && *data) return data;
  const char* home = std::getenv("HOME");
  return std::string(home && *home ? home : ".") + "/.local/share";
}

}  // namespace

Folders& GetFolders() {
  static Folders folders{"demo", Home() + "/game-client", ".",
                         std::filesystem::temp_directory_path().string() + "/game-client"};
  return folders;
}

std::optional<std::string> ReadFile(const std::string& path) {
  std::ifstream in(path, std::ios::binary | std::ios::ate);
  std::error_code error;
  if (!in || std::filesystem::is_directory(path, error)) return std::nullopt;
  std::string bytes(std::size_t(in.tellg()), '\0');
  in.seekg(0);
  if (!in.read(bytes.data(), std::streamsize(bytes.size()))) return std::nullopt;
  return bytes;
}

void ReplaceFile(const std::string& path, std::string_view bytes) {
  static std::atomic<unsigned> drafts = 0;
  const std::filesystem::path folder = std::filesystem::path(path).parent_path();
  if (!folder.empty()) std::filesystem::create_directories(folder);

  Draft draft{DraftOf(path, ++drafts), -1};
  draft.file = ::open(draft.path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
  if (draft.file < 0) draft.Fail(path);
  while (!bytes.empty()) {
    const ssize_t written = ::write(draft.file, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) draft.Fail(path);
    bytes.remove_prefix(std::size_t(written));
  }
  if (::fsync(draft.file) != 0) draft.Fail(path);
  if (::rename(draft.path.c_str(), path.c_str()) != 0) draft.Fail(path);
  draft.path.clear();
}

void SweepDrafts(const std::string& folder, const std::stop_token& stopped) {
  namespace fs = std::filesystem;
  std::error_code error, ignored;
  fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
  for (; !error && entry != fs::end(entry) && !stopped.stop_requested(); entry.increment(error)) {
    const std::optional<pid_t> writer = WriterOf(entry->path().filename().string());
    if (writer && HasGone(*writer) && entry->is_regular_file(ignored)) fs::remove(entry->path(), ignored);
  }
}

std::optional<std::string> ConfinedPath(std::string_view root, std::string_view name) {
  if (name.find('\0') != name.npos || name.starts_with('/') || name.starts_with('\\')) return std::nullopt;
  if (name.size() > 1 && name[1] == ':') return std::nullopt;  // a drive
  std::string path(root);
  int depth = 0;
  for (std::size_t at = 0; at < name.size();) {
    const std::size_t end = std::min(name.find_first_of("/\\", at), name.size());
    const std::string_view part = name.substr(at, end - at);
    at = end + 1;
    if (part.empty() || part == ".") continue;
    if (part == "..") {
      if (--depth < 0) return std::nullopt;
      path.erase(path.rfind('/'));
      continue;
    }
    ++depth;
    path += '/';
    path += part;
  }
  return path;
}

}  // namespace platform
