#include "platform/device/zip.h"

#include <zip.h>

#include <filesystem>

#include "platform/device/disk.h"

namespace platform {
namespace {

zip_t* Open(const std::string& path, int flags) {
  int code = 0;
  if (zip_t* archive = zip_open(path.c_str(), flags, &code)) return archive;
  zip_error_t error;
  zip_error_init_with_code(&error, code);
  const std::string why = zip_error_strerror(&error);
  zip_error_fini(&error);
  throw ZipError(path + ": " + why);
}

[[noreturn]] void Fail(const std::string& path, zip_t* archive) {
  throw ZipError(path + ": " + zip_strerror(archive));
}

}  // namespace

void ZipReader::Close::operator()(zip* archive) const { zip_discard(archive); }
void ZipReader::Close::operator()(zip_file* entry) const { zip_fclose(entry); }

ZipReader::ZipReader(const std::string& path) : path_(path), archive_(Open(path, ZIP_RDONLY)) {
  for (zip_int64_t i = 0; i < zip_get_num_entries(archive_.get(), 0); ++i) {
    zip_stat_t facts;
    if (zip_stat_index(archive_.get(), zip_uint64_t(i), 0, &facts) != 0) Fail(path_, archive_.get());
    entries_.push_back({facts.name, facts.valid & ZIP_STAT_SIZE ? std::int64_t(facts.size) : -1});
  }
}

void ZipReader::Begin(std::size_t entry) {
  entry_.reset(zip_fopen_index(archive_.get(), entry, 0));
  if (!entry_) Fail(path_, archive_.get());
  begun_ = entry;
}

std::string_view ZipReader::Read(std::span<char> buffer) {
  if (!entry_) throw ZipError(path_ + ": no entry is being read");
  const zip_int64_t size = zip_fread(entry_.get(), buffer.data(), buffer.size());
  if (size < 0) throw ZipError(path_ + ": " + zip_file_strerror(entry_.get()));
  return {buffer.data(), std::size_t(size)};
}

std::int64_t ZipReader::Copy(std::span<char> buffer, OutFile& file) {
  const std::string_view piece = Read(buffer);
  const auto& [name, size] = entries_[begun_];
  const std::int64_t length = file.Length() + std::ssize(piece);
  if (piece.empty() ? length != size : length > size)
    throw ZipError("an entry has not the size it declares: " + name);
  file.Write(piece);
  return std::ssize(piece);
}

void WriteZip(const std::string& path,
              const std::vector<std::pair<std::string, std::string>>& namesAndBytes) {
  if (const auto folder = std::filesystem::path(path).parent_path(); !folder.empty())
    std::filesystem::create_directories(folder);
  std::unique_ptr<zip_t, decltype(&zip_discard)> archive(Open(path, ZIP_CREATE | ZIP_TRUNCATE), &zip_discard);
  for (const auto& [name, bytes] : namesAndBytes) {
    zip_source_t* source = zip_source_buffer(archive.get(), bytes.data(), bytes.size(), 0);
    if (source && zip_file_add(archive.get(), name.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0) continue;
    zip_source_free(source);
    Fail(path, archive.get());
  }
  if (zip_close(archive.get()) != 0) Fail(path, archive.get());
  (void)archive.release();  // closing has freed it
}

}  // namespace platform
