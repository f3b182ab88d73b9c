// One batch of files and how far it is. Workers change the state under the task's lock; only the main thread
// touches the callbacks.
#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"

namespace VandSpace {

struct DownloadBean {
  std::string url, localPath;
  std::string md5;  // upper or lower case
  std::string name;  // as in the server's list
  std::int64_t size = 0;  // below 1: not known
  int retryCount = 3;  // retries left after failures other than the network's

  std::string ToString() const;
};
using DownloadBeans = std::vector<DownloadBean>;
std::int64_t TotalSizeOf(const DownloadBeans& beans);

class DownloadTask {
  using Lock = std::lock_guard<std::recursive_mutex>;

 public:
  struct Callbacks {
    platform::Delegate<void(std::string_view filePath)> onDownloadSuc;
    platform::Delegate<void(std::int64_t downloadedSize, std::int64_t totalSize, std::int64_t speed)>
        onDownloadIng;
    platform::Delegate<void(std::string_view msg)> onDownloadError;
    platform::Delegate<void(const DownloadBean& bean)> onDownloadFileSuc;
  };
  DownloadTask(std::string taskId, DownloadBeans downloadBeanList, Callbacks callbacks);

  const std::string taskId;
  const DownloadBeans downloadBeanList;
  Callbacks callbacks;  // moved out before the last one is called: a worker may keep the task longer
  mutable std::recursive_mutex obj;  // lock it round calls that belong together

  void SetSuc(bool state) {
    Lock lock(obj);
    isSuc = state;
  }
  void SetStop(bool state) {
    Lock lock(obj);
    isStop = state;
  }
  void SetError(bool state) {
    Lock lock(obj);
    isError = state;
  }
  void SetMsg(std::string text) {
    Lock lock(obj);
    msg = std::move(text);
  }
  void SetCallbacked() {
    Lock lock(obj);
    callbacked = true;
  }
  bool IsSuc() const { return Read(isSuc); }
  bool IsStop() const { return Read(isStop); }
  bool IsError() const { return Read(isError); }
  bool IsCallbacked() const { return Read(callbacked); }
  std::string GetMsg() const { return Read(msg); }

  void AddFileCount(int count, const DownloadBean* bean);  // the last file makes the batch a success
  void AddDownloadSize(std::int64_t size);
  void ReduceDownloadSize(std::int64_t size);
  std::int64_t GetDownloadedSize() const;  // from 0 to the total
  std::int64_t GetTotalSize() const { return totalSize; }
  void AddWebExceptionCount(int count);
  bool IsWebException() const { return Read(webExceptionCount) > 30; }

  bool isHaveFinishFileOperation() const;
  void operationFinishFile();  // calls onDownloadFileSuc for the oldest finished file

 private:
  template <class T>
  T Read(const T& field) const {
    Lock lock(obj);
    return field;
  }

  const std::int64_t totalSize;
  const int totalCount;
  std::deque<DownloadBean> downSuccessList;
  bool isStop = false, isSuc = false, isError = false, callbacked = false;
  std::string msg;
  std::int64_t downloadedSize = 0;
  int downloadedCount = 0, webExceptionCount = 0;
};

}  // namespace VandSpace
