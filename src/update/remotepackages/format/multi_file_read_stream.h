// Reads several files as one stream, with one of them open at a time. Lengths are taken at the start: a file
// that shrinks or disappears later throws, like every other error here.
#pragma once

#include <cstdint>
#include <fstream>
#include <span>
#include <string>
#include <vector>

namespace RemotePackage {

class MultiFileReadStream {
 public:
  // Without `autoReadNextFile` a read stops at the end of a file.
  explicit MultiFileReadStream(const std::vector<std::string>& files, bool autoReadNextFile = true);

  static constexpr bool CanRead = true, CanSeek = false, CanWrite = false;

  bool AutoReadNextFile() const { return autoReadNextFile; }
  std::int64_t Length() const { return totalLength; }
  std::int64_t Position() const { return position; }
  void SetPosition(std::int64_t value);  // from 0 to the length

  int Read(std::span<char> buffer, int offset, int count);  // fills from `offset` on; 0 at the end
  void Close();

  // These always throw.
  [[noreturn]] void Seek(std::int64_t offset, std::ios::seekdir origin);
  [[noreturn]] void SetLength(std::int64_t value);
  [[noreturn]] void Write(std::span<const char> buffer, int offset, int count);
  [[noreturn]] void Flush();

 private:
  struct File {
    std::string path;
    std::int64_t start, end;  // in the joined stream
  };
  const File& GetRealPostion(std::int64_t pos) const;
  std::ifstream& GetFileStream(const std::string& fileName, std::int64_t filePos);

  std::vector<File> filePosList;
  const bool autoReadNextFile;
  std::ifstream nowFileStream;
  std::string streamFileName;
  std::int64_t totalLength = 0, position = 0;
};

}  // namespace RemotePackage
