// Streams the body of one answer into its file. The transfer's thread writes; the main thread makes it, and
// closes it when the transfer is over or unwanted. From then on nothing touches the file, however late the
// transfer notices.
#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "core/md5_utils.h"
#include "platform/device/disk.h"

namespace Engine::Bundle {

class AssetDownload {
 public:
  enum class Mode {
    Summed,  // empties the file, and works out the MD5 of what comes
    Resumed  // appends
  };
  // Makes the file and its folder; throws std::system_error.
  explicit AssetDownload(std::string localFilePath, Mode mode = Mode::Summed);

  const std::string finalPath;
  std::int64_t Length() const { return length_; }  // of the file

  // For the transfer. False ends it: the receiver is closed, or the disk has refused.
  bool ReceiveData(std::string_view data);
  bool StartAnew();

  void Close();
  void CompleteContent();  // closes, and throws what the disk has refused
  std::string Md5();  // of a summed file; once

 private:
  template <class F>
  bool WithFile(F change);

  std::mutex mutex_;
  std::optional<platform::OutFile> file;  // none once closed
  std::optional<TolvekCore::Misc::Md5Sum> sum_;
  std::exception_ptr refusal_;
  std::atomic<std::int64_t> length_;
};

}  // namespace Engine::Bundle
