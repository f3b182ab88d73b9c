// Files that are written piece by piece, as downloads and unpacking write them. For any thread. What the
// system refuses is thrown as std::system_error.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

std::optional<std::int64_t> FileLength(const std::string& path);  // none when there is no such file

// As ConfinedPath, but also none for a name with any ".." step, and for one that names the root itself.
std::optional<std::string> StrictPath(std::string_view root, std::string_view name);

// Writes at its end, without a buffer: what Write has taken survives the program's death.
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

 private:
  [[noreturn]] void Fail() const;

  std::string path_;
  int file_ = -1;
  std::int64_t length_ = 0;
};

}  // namespace platform
