#include "sdk/client/download/download_manager.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <list>
#include <map>
#include <numeric>
#include <optional>
#include <utility>

#include "base/clock.h"
#include "base/log.h"
#include "base/md5.h"
#include "platform/device/background.h"
#include "platform/device/disk.h"
#include "platform/device/transfer.h"
#include "sdk/client/download/patch_folder.h"
#include "sdk/client/lasting.h"
#include "sdk/client/log.h"

using namespace platform;

namespace VandSpace {
namespace {

std::string DraftOf(const DownloadBean& bean) { return bean.localPath + ".part"; }

FileOrder OrderFor(const DownloadBean& bean) {
  constexpr std::int64_t kMostUnlisted = 1 << 30;
  FileOrder order{.request = {.url = bean.url, .patience = 5, .firstPatience = 15},
                  .path = bean.localPath,
                  .draft = DraftOf(bean),
                  .most = kMostUnlisted,
                  .md5 = bean.md5};
  if (bean.size >= 1) order.length = bean.size;
  return order;
}

}  // namespace

// Downloads one task. Each file has a thread until it is in its place, but frees its connection once its
// bytes are there. The task's lock guards all but the transfers.
class DownloadManager::Batch : public std::enable_shared_from_this<Batch> {
 public:
  explicit Batch(std::shared_ptr<DownloadTask> task) : task_(std::move(task)) {}

  void Begin() {
    const std::lock_guard lock(task_->obj);
    for (const DownloadBean& bean : task_->downloadBeanList) {
      const auto [entry, first] = repeats_.try_emplace(bean.localPath);
      if (first) {
        downloadQueue.push_back(bean);
      } else {
        Log::e(bean.localPath + " 文件已存在列表中");
        entry->second.push_back(&bean);
      }
    }
    BeginNext();
  }

  void Add(DownloadBean bean) {
    const std::lock_guard lock(task_->obj);
    if (isStop) return;
    downloadQueue.push_back(std::move(bean));
    BeginNext();
  }

  void Stop() {
    const std::lock_guard lock(task_->obj);
    isStop = true;
    downloadQueue.clear();
    for (const Arrival& file : arrivals_)
      if (file.transfer) file.transfer->Stop();
  }
  bool IsStopped() const {
    const std::lock_guard lock(task_->obj);
    return isStop || BackgroundEnds().stop_requested();
  }

  void CountBytes() {
    const std::lock_guard lock(task_->obj);
    for (Arrival& file : arrivals_) CountBytes(file);
  }

 private:
  struct Arrival {
    DownloadBean bean;
    int thread;  // its number, in the log
    bool connected = true;  // until all its bytes are there
    std::shared_ptr<FileTransfer> transfer;  // null while an older file at its path is checked
    std::int64_t counted = 0;  // bytes included in the task's downloaded size
  };

  void BeginNext() {
    while (!IsStopped() && std::ranges::count(arrivals_, true, &Arrival::connected) < maxCount &&
           std::ssize(arrivals_) < kMostThreads) {
      const auto next = std::ranges::find_if(downloadQueue, [this](const DownloadBean& bean) {
        return std::ranges::none_of(
            arrivals_, [&](const Arrival& file) { return file.bean.localPath == bean.localPath; });
      });
      if (next == downloadQueue.end()) return;
      int thread = 0;
      while (std::ranges::count(arrivals_, thread, &Arrival::thread) > 0) ++thread;
      arrivals_.push_back({std::move(*next), thread});
      downloadQueue.erase(next);
      AddWaitingWork([self = shared_from_this(), file = std::prev(arrivals_.end())] { self->Run(file); });
    }
  }

  void Run(std::list<Arrival>::iterator file) {
    try {
      Fetch(*file);
    } catch (const std::exception& error) {  // an older file at its path can't be read
      Fail(error.what());
    }
    const std::lock_guard lock(task_->obj);
    if (downloadQueue.empty()) Log::i(fmt::format("Thread-{}DownloadJob end", file->thread));
    arrivals_.erase(file);
    BeginNext();
  }

  void Fetch(Arrival& file) {
    using enum FileResult::End;
    if (!Prepare(file)) return;
    FileOrder order = OrderFor(file.bean);
    order.arrived = [&] {
      const std::lock_guard lock(task_->obj);
      file.connected = false;
      BeginNext();
    };
    const FileResult result = FetchFile(order, *file.transfer);

    const std::lock_guard lock(task_->obj);
    CountBytes(file);
    if (IsStopped()) {
      Log::i(fmt::format("线程Thread-{}已被停止。", file.thread));
      return task_->SetStop(true);
    }
    if (result.end == Whole) return Count(file.bean);
    task_->ReduceDownloadSize(file.counted);
    if (result.end == Network || result.end == Status) return AfterNetworkError(file.bean);
    Log::e(result.why);
    Retry(file.bean, file.bean.localPath + (result.end == Disk ? " 文件下载异常1" : " MD5不正确"));
  }

  // Returns false if nothing is to be fetched, else clears the file's path; a partial file becomes the draft.
  bool Prepare(Arrival& file) {
    const DownloadBean& bean = file.bean;
    const std::optional<std::int64_t> length = FileLength(bean.localPath);
    const bool whole = length == bean.size && HasMd5(bean.localPath, bean.md5, BackgroundEnds());
    const std::lock_guard lock(task_->obj);
    if (IsStopped()) return false;
    if (whole) return Count(bean), false;
    std::error_code seenByTheTransfer;
    if (length && length < bean.size && !IsFile(DraftOf(bean)))  // may be the file's beginning
      std::filesystem::rename(bean.localPath, DraftOf(bean), seenByTheTransfer);
    else if (length)
      std::filesystem::remove(bean.localPath, seenByTheTransfer);
    file.transfer = std::make_shared<FileTransfer>();
    return true;
  }

  void CountBytes(Arrival& file) {
    if (!file.transfer) return;
    const std::int64_t length = file.transfer->Length();
    task_->AddDownloadSize(length - std::exchange(file.counted, length));
  }

  void Count(const DownloadBean& bean) {
    task_->AddFileCount(1, &bean);
    for (const DownloadBean* repeat : repeats_[bean.localPath]) task_->AddFileCount(1, repeat);
  }

  void AfterNetworkError(const DownloadBean& bean) {
    task_->AddWebExceptionCount(1);
    task_->IsWebException() ? Fail(bean.localPath + "网络异常") : Add(bean);
  }

  void Retry(DownloadBean bean, std::string failure) {
    Log::e(failure);
    bean.retryCount-- < 1 ? Fail(std::move(failure)) : Add(std::move(bean));
  }

  void Fail(std::string failure) {
    const std::lock_guard lock(task_->obj);
    task_->SetError(true);
    task_->SetMsg(std::move(failure));
    task_->SetStop(true);
    Stop();
  }

  static constexpr int kMostThreads = 2 * maxCount;

  const std::shared_ptr<DownloadTask> task_;
  std::map<std::string, std::vector<const DownloadBean*>> repeats_;  // beans that repeat an earlier path
  std::deque<DownloadBean> downloadQueue;
  std::list<Arrival> arrivals_;
  bool isStop = false;
};

DownloadManager& DownloadManager::Instance() { return Lasting<DownloadManager>(); }

void DownloadManager::Download(std::shared_ptr<DownloadTask> task) {
  if (!task) return Log::e("任务为空！");
  if (task->downloadBeanList.empty()) {
    LogInfo("没有需要下载的文件。");
    return task->SetSuc(true);
  }
  StopDownload();
  task->SetStop(false);
  task->SetSuc(false);
  task->SetError(false);
  task->SetMsg({});
  currTask = std::move(task);
  batch_ = std::make_shared<Batch>(currTask);
  batch_->Begin();
}

void DownloadManager::StopDownload() {
  if (batch_) batch_->Stop();
}

bool DownloadManager::isStoped() const { return batch_ && batch_->IsStopped(); }

void DownloadManager::CountBytes() {
  if (batch_) batch_->CountBytes();
}

void DownloadManager::DeleteFile(const std::string& filePath) { std::filesystem::remove(filePath); }

void DownloadManager::AddToQueue(const DownloadBean& bean) {
  if (batch_) batch_->Add(bean);
}

DownloadWatch::~DownloadWatch() {
  if (!downloadTask) return;
  Finish();
  Log::e("all download threads are stopped");
}

bool DownloadWatch::Start(std::shared_ptr<DownloadTask> task) {
  if (downloadTask || !task) {
    Log::e(task ? "当前已有下载任务，本次下载无效!" : "任务为空！");
    return false;
  }
  downloadTask = task;
  speeds.clear();
  lastCallbackSize = 0;
  lastCallbackTimeStamp = UnixMilliseconds();
  Log::i(fmt::format("本次需下载大小：{}", task->GetTotalSize()));
  downloadManager.Download(task);
  if (const auto report = task->callbacks.onDownloadIng) Guarded([&] { report(0, task->GetTotalSize(), 0); });
  return true;
}

void DownloadWatch::Step() {
  const std::shared_ptr<DownloadTask> task = downloadTask;
  if (!task) return;
  downloadManager.CountBytes();
  task->operationFinishFile();
  if (task->IsSuc()) {
    Log::i("下载成功");
    if (const auto done = Finish().onDownloadSuc) done(PatchFolder::Path());
  } else if (task->IsError() || task->IsWebException()) {
    Log::i("下载出错");
    if (const auto failed = Finish().onDownloadError) failed(task->GetMsg());
  } else {
    ReportProgress();
  }
}

void DownloadWatch::Cancel() {
  if (!downloadTask) return;
  downloadManager.StopDownload();
  downloadTask->SetSuc(false);  // even if the last file has just arrived
  downloadTask->SetError(true);
  downloadTask->SetMsg("下载已取消");
}

// Called before the task's last callback, which may start the next task.
DownloadTask::Callbacks DownloadWatch::Finish() {
  downloadManager.StopDownload();
  downloadTask->SetCallbacked();
  return std::exchange(std::exchange(downloadTask, nullptr)->callbacks, {});
}

void DownloadWatch::ReportProgress() {
  const std::int64_t size = downloadTask->GetDownloadedSize(), total = downloadTask->GetTotalSize();
  const std::int64_t now = UnixMilliseconds(), elapsed = now - lastCallbackTimeStamp;
  const float gained = float(size) - float(lastCallbackSize);
  if (!(total > 0 && gained / float(total) > 0.0005f) && elapsed <= 1000) return;

  if (elapsed > 0)
    speeds.push_front(std::int64_t(std::clamp(gained / (float(elapsed) / 1000), -1e15f, 1e15f)));
  if (speeds.size() > 100) speeds.pop_back();
  const std::int64_t sum = std::accumulate(speeds.begin(), speeds.end(), std::int64_t(0));
  lastCallbackSize = size;
  lastCallbackTimeStamp = now;
  if (const auto report = downloadTask->callbacks.onDownloadIng)
    report(size, total, sum > 0 ? sum / std::ssize(speeds) : 0);
}

}  // namespace VandSpace
