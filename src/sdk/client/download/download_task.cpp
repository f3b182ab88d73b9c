#include "sdk/client/download/download_task.h"

#include <fmt/core.h>

#include <algorithm>

namespace VandSpace {
namespace {

// Sizes come from a server's list: absurd ones wrap round instead of being undefined.
std::int64_t Sum(std::int64_t a, std::int64_t b) { return std::int64_t(std::uint64_t(a) + std::uint64_t(b)); }

}  // namespace

std::string DownloadBean::ToString() const {
  return fmt::format("DownloadBean{{url='{}', localPath='{}', md5='{}', name='{}', size={}}}", url, localPath,
                     md5, name, size);
}

std::int64_t TotalSizeOf(const DownloadBeans& beans) {
  std::int64_t total = 0;
  for (const DownloadBean& bean : beans) total = Sum(total, bean.size);
  return total;
}

DownloadTask::DownloadTask(std::string id, DownloadBeans beans, Callbacks given)
    : taskId(std::move(id)),
      downloadBeanList(std::move(beans)),
      callbacks(std::move(given)),
      totalSize(TotalSizeOf(downloadBeanList)),
      totalCount(int(downloadBeanList.size())) {}

void DownloadTask::AddFileCount(int count, const DownloadBean* bean) {
  Lock lock(obj);
  downloadedCount += count;
  if (downloadedCount >= totalCount) isSuc = true;
  if (bean) downSuccessList.push_back(*bean);
}

void DownloadTask::AddDownloadSize(std::int64_t size) {
  Lock lock(obj);
  downloadedSize = Sum(downloadedSize, size);
}

void DownloadTask::ReduceDownloadSize(std::int64_t size) {
  Lock lock(obj);
  downloadedSize = size >= downloadedSize ? 0 : downloadedSize - std::max<std::int64_t>(size, 0);
}

std::int64_t DownloadTask::GetDownloadedSize() const { return std::min(Read(downloadedSize), totalSize); }

void DownloadTask::AddWebExceptionCount(int count) {
  Lock lock(obj);
  webExceptionCount += count;
}

bool DownloadTask::isHaveFinishFileOperation() const {
  Lock lock(obj);
  return !downSuccessList.empty();
}

void DownloadTask::operationFinishFile() {
  std::unique_lock lock(obj);
  if (!callbacks.onDownloadFileSuc || downSuccessList.empty()) return;
  const DownloadBean bean = std::move(downSuccessList.front());
  downSuccessList.pop_front();
  lock.unlock();  // the callback saves preferences: no worker waits for that
  callbacks.onDownloadFileSuc(bean);
}

}  // namespace VandSpace
