// Writes records to a text file, a line each, without making their producer wait for the disk. The producer
// collects them by PushData and hands them over by DataPrepareWrite; a writing thread calls Write. Every
// batch ends in an empty line. The producer must close the writer, or records not yet written are lost.
#pragma once

#include <atomic>
#include <cerrno>
#include <fstream>
#include <iterator>
#include <memory>
#include <mutex>
#include <system_error>
#include <vector>

#include "base/log.h"
#include "core/text.h"

namespace TolvekCore {

// For code that manages writers of several record types.
class IAsyncStreamWriter {
 public:
  virtual ~IAsyncStreamWriter() = default;
  virtual void Write(std::int64_t limitSize) = 0;  // a file that has grown to so many bytes starts afresh
  virtual void DataPrepareWrite() = 0;
  virtual void Close() = 0;
};

template <class T>
class AsyncStreamWriter final : public IAsyncStreamWriter {
 public:
  static auto Create(std::string path) {
    return std::make_unique<AsyncStreamWriter>(std::move(path), std::ios::trunc);
  }
  static auto Append(std::string path) {
    return std::make_unique<AsyncStreamWriter>(std::move(path), std::ios::app);
  }
  AsyncStreamWriter(std::string path, std::ios::openmode mode) : _filePath(std::move(path)) { Open(mode); }

  void PushData(T data) { _waitBackWriteData.push_back(std::move(data)); }
  void DataPrepareWrite() override;  // does nothing until the writing thread has taken the last batch
  void ImmediateBackToMain();

  void Write();
  void Write(std::int64_t limitSize) override;
  void CheckFileSizeLimit(std::int64_t limitSize);
  std::string PopWriteData();

  void Close() override { Close(true); }
  void Close(bool waitWriteAll);  // or drops what is not written yet

 private:
  void Open(std::ios::openmode mode);
  void WriteBatch();

  const std::string _filePath;
  std::vector<T> _waitBackWriteData;  // the producer's alone

  std::mutex _fileLock;  // taken before _getWriteLock
  std::ofstream _fileStream;
  std::int64_t _fileStreamSize = 0;
  std::atomic<bool> open_ = false;

  std::mutex _getWriteLock;
  std::vector<T> _waitWriteData;  // handed to the writing thread
  std::atomic<bool> waiting_ = false;  // whether _waitWriteData has any; read without the lock
};

template <class T>
void AsyncStreamWriter<T>::DataPrepareWrite() {
  if (open_ && !waiting_) ImmediateBackToMain();
}

template <class T>
void AsyncStreamWriter<T>::ImmediateBackToMain() {
  if (_waitBackWriteData.empty()) return;
  const std::lock_guard lock(_getWriteLock);
  std::ranges::move(_waitBackWriteData, std::back_inserter(_waitWriteData));
  _waitBackWriteData.clear();
  waiting_ = true;
}

template <class T>
std::string AsyncStreamWriter<T>::PopWriteData() {
  std::string text;
  const std::lock_guard lock(_getWriteLock);
  for (const T& record : _waitWriteData) {
    AppendText(text, record);
    text += '\n';
  }
  _waitWriteData.clear();
  waiting_ = false;
  return text;
}

template <class T>
void AsyncStreamWriter<T>::Write() {
  if (!waiting_) return;
  const std::lock_guard lock(_fileLock);
  if (open_) WriteBatch();
}

template <class T>
void AsyncStreamWriter<T>::WriteBatch() {
  const std::string text = PopWriteData();
  if (text.empty()) return;
  _fileStream << text << '\n' << std::flush;
  if (!_fileStream) throw std::system_error(errno, std::generic_category(), "cannot write " + _filePath);
  _fileStreamSize = _fileStream.tellp();
}

template <class T>
void AsyncStreamWriter<T>::Write(std::int64_t limitSize) {
  Write();
  CheckFileSizeLimit(limitSize);
}

template <class T>
void AsyncStreamWriter<T>::CheckFileSizeLimit(std::int64_t limitSize) {
  const std::lock_guard lock(_fileLock);
  if (!open_ || _fileStreamSize < limitSize) return;
  _fileStream.close();
  Open(std::ios::trunc);
}

template <class T>
void AsyncStreamWriter<T>::Open(std::ios::openmode mode) {
  _fileStream = std::ofstream(_filePath, std::ios::binary | std::ios::ate | mode);
  open_ = _fileStream.is_open();
  if (!open_) throw std::system_error(errno, std::generic_category(), "cannot open " + _filePath);
  _fileStreamSize = _fileStream.tellp();
}

template <class T>
void AsyncStreamWriter<T>::Close(bool waitWriteAll) {
  const std::lock_guard lock(_fileLock);
  if (!open_) return;
  if (waitWriteAll) {
    ImmediateBackToMain();
    WriteBatch();
  } else {
    _waitBackWriteData.clear();
    PopWriteData();
  }
  open_ = false;
  _fileStream.close();
  if (!_fileStream) platform::LogError("cannot close " + _filePath);
}

}  // namespace TolvekCore
