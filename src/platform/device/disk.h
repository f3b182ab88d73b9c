// Files that are written piece by piece, as downloads and unpacking write them. For any thread. What the
// system refuses is thrown as std::system_error.
#pragma once

#include <cstdint>
#include <exception>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

std::optional<std::int64_t> FileLength(const std::string& path);  // none when there is no such file
inline bool IsFile(const std::string& path) { return FileLength(path).has_value(); }

// As ConfinedPath in base/files.h, but also none for a name that has a ".." step or means the root itself.
std::optional<std::string> StrictPath(std::string_view root, std::string_view name);

// In one step: a crash leaves the old target or the new one. Makes the target's folders. Within one volume.
void MoveReplacing(const std::string& from, const std::string& to);

// Renames a file or folder by adding `ending` and the first free number from 1 on. Returns the new path.
std::string SetAside(const std::string& path, std::string_view ending);

// Waits until the file's bytes, or the folder's list of names, would survive a loss of power.
void FlushToDisk(const std::string& path);

// FlushToDisk for `root` and the folders in it that hold `files`, each once.
void FlushFoldersOf(const std::vector<std::string>& files, const std::string& root);

// Whether `error` says that the volume, or the user's share of it, is used up.
bool IsDiskFull(const std::exception& error);

// Writes at the file's end, without a buffer: what Write has taken survives the program's death.
class OutFile {
 public:
  enum class Mode { Append, Anew };
  OutFile(std::string path, Mode mode);  // makes the file and its folders when they are missing
  ~OutFile();
  OutFile(const OutFile&) = delete;
  OutFile& operator=(const OutFile&) = delete;

  std::int64_t Length() const { return length_; }
  void Write(std::string_view bytes);
  void Empty();
  void BeginFlush();  // doesn't wait, and leaves less to do for Flush
  void Flush();  // waits until all bytes would survive a loss of power, too

 private:
  [[noreturn]] void Fail() const;

  std::string path_;
  int file_ = -1;
  std::int64_t length_ = 0;
};

}  // namespace platform
