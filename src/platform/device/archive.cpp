// Layout: "ARC1", the index's length (4 bytes), the index, then the files in the order of the index.
// The index holds for each file its name, its packed and its real length.
#include "platform/device/archive.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "base/bytes.h"
#include "base/deflate.h"
#include "base/large_blocks.h"

namespace platform {
namespace {

constexpr std::string_view kMagic = "ARC1";
constexpr std::size_t kHead = 8;

}  // namespace

struct Archive::Source {
  std::uint64_t size = 0;
  virtual ~Source() = default;
  virtual void Read(std::uint64_t at, char* to, std::size_t count) const = 0;
};

struct Archive::Entry {
  std::string name;
  std::uint64_t at;
  std::uint32_t packed, size;  // equal when the file isn't compressed
};

std::shared_ptr<const Archive> Archive::Open(const std::string& path, std::uint32_t crc,
                                             std::uint64_t offset) {
  struct File final : Source {
    const std::uint64_t offset;
    const int number;

    File(const std::string& path, std::uint64_t begin)
        : offset(begin), number(::open(path.c_str(), O_RDONLY | O_CLOEXEC)) {
      struct stat facts{};
      if (::fstat(number, &facts) == 0 && S_ISREG(facts.st_mode)) size = std::uint64_t(facts.st_size);
      size -= std::min(size, offset);
    }
    ~File() override {
      if (number >= 0) ::close(number);
    }
    void Read(std::uint64_t at, char* to, std::size_t count) const override {
      while (count > 0) {
        const ssize_t read = ::pread(number, to, count, off_t(offset + at));
        if (read < 0 && errno == EINTR) continue;
        if (read <= 0) throw ArchiveError("an archive can't be read to its end");
        at += std::uint64_t(read);
        to += read;
        count -= std::size_t(read);
      }
    }
  };
  auto file = std::make_unique<const File>(path, offset);
  if (file->number < 0) throw ArchiveError("no archive at " + path);
  return std::shared_ptr<const Archive>(new Archive(std::move(file), crc));
}

std::shared_ptr<const Archive> Archive::FromBytes(std::string bytes, std::uint32_t crc) {
  struct Memory final : Source {
    const std::string bytes;

    explicit Memory(std::string all) : bytes(std::move(all)) { size = bytes.size(); }
    void Read(std::uint64_t at, char* to, std::size_t count) const override { bytes.copy(to, count, at); }
  };
  return std::shared_ptr<const Archive>(new Archive(std::make_unique<const Memory>(std::move(bytes)), crc));
}

Archive::Archive(std::unique_ptr<const Source> source, std::uint32_t crc) : source_(std::move(source)) {
  if (crc) CheckSum(crc);
  ReadIndex();
}

Archive::~Archive() = default;

void Archive::CheckSum(std::uint32_t crc) const {
  std::uint32_t sum = 0;
  std::string piece;
  for (std::uint64_t at = 0; at < source_->size; at += piece.size()) {
    piece.resize(std::min<std::uint64_t>(1 << 18, source_->size - at));
    source_->Read(at, piece.data(), piece.size());
    sum = Crc32(piece, sum);
  }
  if (sum != crc) throw ArchiveError("an archive is damaged: its sum is wrong");
}

void Archive::ReadIndex() {
  const auto damaged = [] { return ArchiveError("an archive is damaged: its index is wrong"); };
  std::string head(kHead, '\0');
  if (source_->size >= kHead) source_->Read(0, head.data(), kHead);
  if (!head.starts_with(kMagic)) throw ArchiveError("not an archive");

  const std::uint64_t length = Reader(std::string_view(head).substr(kMagic.size())).Get<std::uint32_t>();
  if (length > source_->size - kHead) throw damaged();
  std::string index(length, '\0');
  source_->Read(kHead, index.data(), length);

  std::uint64_t at = kHead + length;
  try {
    for (Reader in(index); in.Left() > 0;) {
      Entry entry{std::string(in.String()), at, in.Get<std::uint32_t>(), in.Get<std::uint32_t>()};
      at += entry.packed;
      // Compression never reaches 1100 to 1: such a length is false, and must not take all memory.
      if (at > source_->size || entry.size / 1100 > entry.packed) throw damaged();
      entries_.push_back(std::move(entry));
    }
  } catch (const EndOfData&) {
    throw damaged();
  }
  std::ranges::sort(entries_, {}, &Entry::name);
}

const Archive::Entry* Archive::Find(std::string_view name) const {
  const auto found = std::ranges::lower_bound(entries_, name, {}, &Entry::name);
  return found != entries_.end() && found->name == name ? &*found : nullptr;
}

std::vector<std::string_view> Archive::Names() const {
  std::vector<std::string_view> names;
  for (const Entry& entry : entries_) names.push_back(entry.name);
  return names;
}

std::optional<std::string> Archive::Load(std::string_view name) const {
  const Entry* entry = Find(name);
  if (!entry) return std::nullopt;
  std::string packed(entry->packed, '\0');
  source_->Read(entry->at, packed.data(), packed.size());
  if (entry->packed == entry->size) return packed;

  try {
    std::string bytes;
    ReserveLarge(bytes, entry->size);
    bytes.resize(entry->size);
    if (Inflate(packed, bytes, entry->size) != entry->size) throw std::runtime_error("wrong length");
    return bytes;
  } catch (const std::runtime_error& error) {
    throw ArchiveError("an archive is damaged: " + entry->name + ": " + error.what());
  }
}

std::string PackArchive(std::vector<std::pair<std::string, std::string>> namesAndBytes) {
  std::ranges::sort(namesAndBytes);
  std::string index, files;
  for (const auto& [name, bytes] : namesAndBytes) {
    const std::string packed = Deflate(bytes, 9);
    const std::string& kept = packed.size() < bytes.size() ? packed : bytes;
    PutString(index, name);
    Put(index, std::uint32_t(kept.size()));
    Put(index, std::uint32_t(bytes.size()));
    files += kept;
  }
  std::string archive(kMagic);
  Put(archive, std::uint32_t(index.size()));
  return archive + index + files;
}

std::uint32_t ArchiveCrc(std::string_view archive) { return Crc32(archive); }

}  // namespace platform
