#include "sdk/client/patch/download_manager.h"

#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <condition_variable>
#include <filesystem>
#include <map>
#include <numeric>
#include <optional>
#include <set>
#include <utility>

#include "base/clock.h"
#include "base/log.h"
#include "core/md5_utils.h"
#include "core/string_utils.h"
#include "platform/device/disk.h"
#include "platform/device/http.h"
#include "sdk/client/lasting.h"
#include "sdk/client/log.h"
#include "sdk/client/patch/patch_folder.h"

using namespace platform;
using TolvekCore::Misc::Md5Sum;

namespace VandSpace {
namespace {

// A file is one worker's at a time: those of a stopped batch may still be on their way out.
class Claim {
 public:
  explicit Claim(std::string path) : path_(std::move(path)) {
    std::unique_lock lock(All().mutex);
    All().freed.wait(lock, [&] { return All().paths.insert(path_).second; });
  }
  ~Claim() {
    const std::lock_guard lock(All().mutex);
    All().paths.erase(path_);
    All().freed.notify_all();
  }

 private:
  struct Claims {
    std::mutex mutex;
    std::condition_variable freed;
    std::set<std::string> paths;
  };
  static Claims& All() {
    static Claims& claims = *new Claims;  // outlives every thread
    return claims;
  }
  std::string path_;
};

bool Matches(Md5Sum& sum, const DownloadBean& bean) {
  return TolvekCore::StringUtils::IEquals(sum.Finish(), bean.md5);
}

// Leaves only a file that is whole or can be resumed.
bool IsWholeAlready(const DownloadBean& bean) {
  const std::optional<std::int64_t> length = FileLength(bean.localPath);
  if (!length || *length < bean.size) return false;
  if (*length == bean.size && Matches(Md5Sum().AddFile(bean.localPath), bean)) return true;
  std::filesystem::remove(bean.localPath);
  return false;
}

// A file on its way. The updaters believe one that has its listed length, so the piece that would give it
// that length waits for the MD5: neither a stop nor a kill leaves a wrong file that looks whole.
class Arrival {
 public:
  explicit Arrival(const DownloadBean& bean) : bean_(bean), file_(bean.localPath, OutFile::Mode::Append) {
    if (file_.Length() > 0) sum_.AddFile(bean.localPath);
  }
  std::int64_t Length() const { return file_.Length() + std::ssize(held_); }

  void Take(std::string_view piece) {
    sum_.Add(piece);
    if (Length() + std::ssize(piece) == bean_.size) return void(held_ += piece);
    file_.Write(std::exchange(held_, {}));
    file_.Write(piece);
  }
  void BeginAnew() {
    file_.Empty();
    sum_.Finish();
  }
  bool Complete() {  // false when it is not the listed file
    if (!Matches(sum_, bean_)) return false;
    file_.Write(std::exchange(held_, {}));
    return true;
  }

 private:
  const DownloadBean& bean_;
  OutFile file_;
  Md5Sum sum_;
  std::string held_;
};

}  // namespace

class DownloadManager::Batch {
 public:
  explicit Batch(std::shared_ptr<DownloadTask> task) : task_(std::move(task)) {
    for (const DownloadBean& bean : task_->downloadBeanList) {
      const auto [entry, first] = repeats_.try_emplace(bean.localPath);
      if (first) {
        downloadQueue.push_back(bean);
      } else {
        Log::e(bean.localPath + " 文件已存在列表中");
        entry->second.push_back(&bean);
      }
    }
  }

  void DownloadJob(int worker) {
    while (std::optional<DownloadBean> bean = Take()) {
      try {
        Fetch(*bean, worker);
      } catch (const std::exception& error) {  // the file cannot be prepared
        Fail(error.what());
      }
    }
    Log::i(fmt::format("Thread-{}DownloadJob end", worker));
  }

  void Add(DownloadBean bean) {
    const std::lock_guard lock(task_->obj);
    if (!isStop) downloadQueue.push_back(std::move(bean));
  }
  void Stop() {
    const std::lock_guard lock(task_->obj);
    isStop = true;
    downloadQueue.clear();
    for (HttpTransfer& transfer : transfers_) transfer.stop.request_stop();
  }
  bool IsStopped() const {
    const std::lock_guard lock(task_->obj);
    return isStop || BackgroundEnds().stop_requested();
  }

 private:
  enum class Outcome { Whole, Wrong, NetworkError, OtherError };

  std::optional<DownloadBean> Take() {
    const std::lock_guard lock(task_->obj);
    if (IsStopped() || downloadQueue.empty()) return std::nullopt;
    DownloadBean bean = std::move(downloadQueue.front());
    downloadQueue.pop_front();
    return bean;
  }

  void Fetch(const DownloadBean& bean, int worker) {
    const Claim claim(bean.localPath);
    if (IsStopped()) return;
    if (IsWholeAlready(bean)) return Count(bean);
    Arrival file(bean);
    task_->AddDownloadSize(file.Length());

    const Outcome outcome = Transfer(bean, file, transfers_[std::size_t(worker)]);
    if (IsStopped()) {
      Log::i(fmt::format("线程Thread-{}已被停止。", worker));
      return task_->SetStop(true);
    }
    if (outcome == Outcome::Whole) return Count(bean);

    task_->ReduceDownloadSize(file.Length());
    if (outcome == Outcome::NetworkError) return AfterNetworkError(bean);
    if (outcome == Outcome::OtherError) return Retry(bean, bean.localPath + " 文件下载异常1");
    const std::string failure = fmt::format("{} MD5不正确", bean.localPath);
    Log::e(failure);
    std::filesystem::remove(bean.localPath);
    Retry(bean, failure);
  }

  Outcome Transfer(const DownloadBean& bean, Arrival& file, HttpTransfer& transfer) {
    bool anew = false, unwritable = false;
    HttpRequest request{.url = bean.url, .patience = 5, .firstPatience = 15, .webOnly = true};
    if (bean.size >= 1) request.from = file.Length(), request.to = bean.size;
    request.begin = [&](const HttpAnswer& answer) {
      anew = answer.status != 206 && file.Length() > 0;  // the server sends the whole file after all
      return true;
    };
    const auto writes = [&](auto step) {
      try {
        step();
      } catch (const std::exception& error) {
        Log::e(error);
        unwritable = true;
      }
      return !unwritable;
    };
    request.take = [&](std::string_view piece) {
      const std::int64_t before = file.Length();
      const bool written = writes([&] {
        if (std::exchange(anew, false)) file.BeginAnew();
        file.Take(piece);
      });
      task_->AddDownloadSize(file.Length() - before);
      return written;
    };
    const bool arrived = FetchHttp(request, transfer).Error().empty();
    if (!arrived) return unwritable ? Outcome::OtherError : Outcome::NetworkError;
    bool right = false;
    if (!writes([&] { right = file.Complete(); })) return Outcome::OtherError;
    return right ? Outcome::Whole : Outcome::Wrong;
  }

  void Count(const DownloadBean& bean) {
    const std::lock_guard lock(task_->obj);
    task_->AddFileCount(1, &bean);
    for (const DownloadBean* repeat : repeats_[bean.localPath]) task_->AddFileCount(1, repeat);
  }

  void AfterNetworkError(const DownloadBean& bean) {
    const std::lock_guard lock(task_->obj);  // the watch sees the 31st error only together with its message
    task_->AddWebExceptionCount(1);
    task_->IsWebException() ? Fail(bean.localPath + "网络异常") : Add(bean);
  }

  void Retry(DownloadBean bean, std::string failure) {
    bean.retryCount-- < 1 ? Fail(std::move(failure)) : Add(std::move(bean));
  }

  void Fail(std::string failure) {
    const std::lock_guard lock(task_->obj);
    if (isStop) return;
    task_->SetError(true);
    task_->SetMsg(std::move(failure));
    task_->SetStop(true);
    Stop();
  }

  const std::shared_ptr<DownloadTask> task_;
  std::map<std::string, std::vector<const DownloadBean*>> repeats_;  // fetched with the first of their path
  std::deque<DownloadBean> downloadQueue;
  std::array<HttpTransfer, maxCount> transfers_;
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
  for (int worker = 0; worker < maxCount; ++worker)
    AddBackgroundWork([batch = batch_, worker] { batch->DownloadJob(worker); });
}

void DownloadManager::StopDownload() {
  if (batch_) batch_->Stop();
}

bool DownloadManager::isStoped() const { return batch_ && batch_->IsStopped(); }

void DownloadManager::DeleteFile(const std::string& filePath) {
  const Claim claim(filePath);
  std::filesystem::remove(filePath);
}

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

// Before the last callback, so that this may start the next task.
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
