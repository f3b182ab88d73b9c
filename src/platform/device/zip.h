// ZIP archives, as servers send them. Names of entries come from outside: check them with StrictPath in
// disk.h. One thread at a time for each archive; whatever is missing or damaged throws ZipError.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct zip;
struct zip_file;

namespace platform {

class OutFile;

struct ZipError : std::runtime_error {
  using runtime_error::runtime_error;
};

class ZipReader {
 public:
  struct Entry {
    std::string name;  // of a folder it ends in "/"
    std::int64_t size;  // unpacked, as the archive declares it; -1 when it doesn't
  };

  explicit ZipReader(const std::string& path);

  const std::vector<Entry>& Entries() const { return entries_; }  // in the archive's order
  void Begin(std::size_t entry);
  std::string_view Read(std::span<char> buffer);  // next bytes; empty at the end, once checked
  // Writes the entry's next bytes to `file`, which holds nothing else, and returns how many. Throws when the
  // entry is longer or shorter than declared.
  std::int64_t Copy(std::span<char> buffer, OutFile& file);

 private:
  struct Close {
    void operator()(zip* archive) const;
    void operator()(zip_file* entry) const;
  };
  std::string path_;
  std::unique_ptr<zip, Close> archive_;
  std::unique_ptr<zip_file, Close> entry_;
  std::vector<Entry> entries_;
  std::size_t begun_ = 0;
};

// Replaces the file once the archive is whole.
void WriteZip(const std::string& path, const std::vector<std::pair<std::string, std::string>>& namesAndBytes);

}  // namespace platform
