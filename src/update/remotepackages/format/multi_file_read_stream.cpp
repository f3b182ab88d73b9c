#include "update/remotepackages/format/multi_file_read_stream.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "platform/device/disk.h"

namespace RemotePackage {

MultiFileReadStream::MultiFileReadStream(const std::vector<std::string>& files, bool readsOn)
    : autoReadNextFile(readsOn) {
  std::set<std::string_view> seen;
  for (const std::string& path : files) {
    if (!seen.insert(path).second) throw std::invalid_argument("文件列表中有重复文件");
    const std::optional<std::int64_t> length = platform::FileLength(path);
    if (!length) throw std::runtime_error("文件不存在 " + path);
    filePosList.push_back({path, totalLength, totalLength + *length});
    totalLength += *length;
  }
}

void MultiFileReadStream::SetPosition(std::int64_t value) {
  if (value < 0) throw std::out_of_range("读取位置不应小于0");
  if (value > totalLength) throw std::out_of_range("读取位置超过所有文件的大小");
  position = value;
}

int MultiFileReadStream::Read(std::span<char> buffer, int offset, int count) {
  if (count < 0) throw std::out_of_range("读取数量不应小于0");
  if (offset < 0 || std::int64_t(offset) + count > std::ssize(buffer))
    throw std::out_of_range("the read does not fit its buffer");
  int read = 0;
  do {
    const File& file = GetRealPostion(position);
    const std::int64_t wanted = std::min<std::int64_t>(count - read, file.end - position);
    if (!GetFileStream(file.path, position - file.start).read(buffer.data() + offset + read, wanted))
      throw std::runtime_error("a file has shrunk: " + file.path);
    position += wanted;
    read += int(wanted);
  } while (read < count && autoReadNextFile && position < totalLength);
  return read;
}

void MultiFileReadStream::Seek(std::int64_t, std::ios::seekdir) {
  throw std::logic_error("该流禁止定位,需指定位置请直接设置Position");
}

[[noreturn]] static void RefuseWriting() { throw std::logic_error("当前多文件流禁止写入"); }
void MultiFileReadStream::SetLength(std::int64_t) { RefuseWriting(); }
void MultiFileReadStream::Write(std::span<const char>, int, int) { RefuseWriting(); }
void MultiFileReadStream::Flush() { RefuseWriting(); }

void MultiFileReadStream::Close() {
  nowFileStream.close();
  streamFileName.clear();
  filePosList.clear();
  totalLength = position = 0;
}

// Empty files are passed over; the very end belongs to the last file.
const MultiFileReadStream::File& MultiFileReadStream::GetRealPostion(std::int64_t pos) const {
  if (filePosList.empty()) throw std::runtime_error("因未知原因无法正常获取position在文件中的具体位置");
  return *std::prev(std::ranges::upper_bound(filePosList, pos, {}, &File::start));
}

std::ifstream& MultiFileReadStream::GetFileStream(const std::string& fileName, std::int64_t filePos) {
  if (fileName != streamFileName) {
    streamFileName.clear();
    nowFileStream = std::ifstream(fileName, std::ios::binary);
    if (!nowFileStream) throw std::runtime_error("文件不存在" + fileName);
    streamFileName = fileName;
  }
  nowFileStream.clear();
  nowFileStream.seekg(filePos);
  return nowFileStream;
}

}  // namespace RemotePackage
