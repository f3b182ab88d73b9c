/*
 * Writes received pieces to a file under a lock, with a running MD5 if asked. An exception while
 * writing is kept, makes this and every later write report false, and is thrown again by
 * CompleteContent.
 */
#include "update/hotupdate/asset_download.h"

#include <utility>

namespace Engine::Bundle {

using platform::OutFile;

AssetDownload::AssetDownload(std::string localFilePath, Mode mode) : finalPath(std::move(localFilePath)) {
  file.emplace(finalPath, mode == Mode::Summed ? OutFile::Mode::Anew : OutFile::Mode::Append);
  if (mode == Mode::Summed) sum_.emplace();
  length_ = file->Length();
}

template <class F>
bool AssetDownload::WithFile(F change) {
  const std::lock_guard lock(mutex_);
  if (!file) return false;
  try {
    change();
  } catch (...) {
    refusal_ = std::current_exception();
  }
  length_ = file->Length();
  return !refusal_;
}

bool AssetDownload::ReceiveData(std::string_view data) {
  return WithFile([&] {
    file->Write(data);
    if (sum_) sum_->Add(data);
  });
}

bool AssetDownload::StartAnew() {
  return WithFile([&] {
    if (file->Length() > 0) file->Empty();
    // The old sum would still count the bytes just dropped.
    if (sum_) sum_.emplace();
  });
}

void AssetDownload::Close() {
  const std::lock_guard lock(mutex_);
  file.reset();
}

void AssetDownload::CompleteContent() {
  Close();
  // Read without the lock: after Close, WithFile returns before it could set it.
  if (refusal_) std::rethrow_exception(refusal_);
}

std::string AssetDownload::Md5() {
  Close();
  return sum_.value().Finish();
}

}  // namespace Engine::Bundle
