// Savers store the bytes of a download. Each attempt calls Initialize, any number of Write, DownloadCompleted
// unless the bytes are to stay for the next attempt, and Release: one at a time, on any thread. Disk errors
// throw std::system_error.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/device/disk.h"

class DownloadFileSaver {
 public:
  virtual ~DownloadFileSaver() = default;

  // With `readCache`, keeps the earlier bytes and returns their length; without, starts empty.
  virtual std::int64_t Initialize(bool readCache) = 0;
  virtual void Release() = 0;
  virtual void DownloadCompleted(bool isSuccess) = 0;  // false discards the bytes
  virtual void SetCacheLength(std::int64_t /*length*/) {}
  virtual void Write(std::string_view bytes) = 0;
};

// Writes a temporary file, which replaces the final one in one step when all is there.
class DiskFileSaver : public DownloadFileSaver {
 public:
  explicit DiskFileSaver(std::string finalFilePath);  // throws when it is empty

  const std::string FinalFilePath;
  const std::string TempFilePath;  // FinalFilePath + ".cache"; the file survives the program

  std::int64_t Initialize(bool readCache) override;
  void Release() override { fileStream.reset(); }
  void DownloadCompleted(bool isSuccess) override;
  void Write(std::string_view bytes) override;

 private:
  std::optional<platform::OutFile> fileStream;
};

// Keeps its bytes after Release. Read them while no attempt runs.
class MemorySaver : public DownloadFileSaver {
 public:
  std::string Bytes() const { return memoryStream; }
  std::string Text() const;

  std::int64_t Initialize(bool readCache) override;
  void Release() override {}
  void DownloadCompleted(bool isSuccess) override;
  void Write(std::string_view bytes) override { memoryStream += bytes; }

 private:
  std::string memoryStream;
};

class EmptySaver : public DownloadFileSaver {
 public:
  std::int64_t Initialize(bool) override { return 0; }
  void Release() override {}
  void DownloadCompleted(bool) override {}
  void Write(std::string_view) override {}
};
