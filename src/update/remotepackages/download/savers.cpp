#include "update/remotepackages/download/savers.h"

#include <filesystem>
#include <stdexcept>
#include <utility>

#include "core/text_encoding.h"

DiskFileSaver::DiskFileSaver(std::string finalFilePath)
    : FinalFilePath(std::move(finalFilePath)), TempFilePath(FinalFilePath + ".cache") {
  if (FinalFilePath.empty()) throw std::invalid_argument("finalFilePath");
}

std::int64_t DiskFileSaver::Initialize(bool readCache) {
  if (!readCache) DownloadCompleted(false);
  if (!fileStream) fileStream.emplace(TempFilePath, platform::OutFile::Mode::Append);
  return fileStream->Length();
}

void DiskFileSaver::DownloadCompleted(bool isSuccess) {
  fileStream.reset();
  if (isSuccess)
    platform::MoveReplacing(TempFilePath, FinalFilePath);
  else if (platform::FileLength(TempFilePath))
    std::filesystem::remove(TempFilePath);
}

void DiskFileSaver::Write(std::string_view bytes) {
  if (fileStream) fileStream->Write(bytes);
}

std::string MemorySaver::Text() const {
  return TolvekCore::Decode(memoryStream, TolvekCore::TextEncoding::Utf8);
}

std::int64_t MemorySaver::Initialize(bool readCache) {
  if (!readCache) memoryStream.clear();
  return std::ssize(memoryStream);
}

void MemorySaver::DownloadCompleted(bool isSuccess) {
  if (!isSuccess) memoryStream.clear();
}
