// An archive: many named files in one, each compressed on its own. It doesn't change once open, so any thread
// may load from it; to open or load without holding up the frame, use RunInBackground.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

using FilesByName = std::map<std::string, std::string, std::less<>>;  // each file's bytes

struct ArchiveError : std::runtime_error {
  using runtime_error::runtime_error;
};

class Archive {
 public:
  // Throws ArchiveError when there is no file, it isn't an archive, or its CRC-32 isn't `crc` (0: not
  // checked). The archive begins `offset` bytes into the file.
  static std::shared_ptr<const Archive> Open(const std::string& path, std::uint32_t crc = 0,
                                             std::uint64_t offset = 0);
  static std::shared_ptr<const Archive> FromBytes(std::string bytes, std::uint32_t crc = 0);
  ~Archive();

  std::vector<std::string_view> Names() const;  // in alphabetical order
  bool Contains(std::string_view name) const { return Find(name); }
  std::optional<std::string> Load(std::string_view name) const;  // none when absent; throws when damaged

 private:
  struct Source;  // a file or bytes in memory
  struct Entry;
  Archive(std::unique_ptr<const Source> source, std::uint32_t crc);
  void CheckSum(std::uint32_t crc) const;
  void ReadIndex();
  const Entry* Find(std::string_view name) const;

  std::unique_ptr<const Source> source_;
  std::vector<Entry> entries_;  // sorted by name
};

std::string PackArchive(std::vector<std::pair<std::string, std::string>> namesAndBytes);
std::uint32_t ArchiveCrc(std::string_view archive);  // the `crc` for Open

}  // namespace platform
