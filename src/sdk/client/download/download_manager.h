// Downloads batches of files over at most five connections: resumes partial files, skips whole ones, checks
// each by MD5. A batch fails at its 31st network error, or when one file has failed four times otherwise. The
// threads call no callbacks: DownloadWatch does.
#pragma once

#include <deque>
#include <memory>
#include <string>

#include "sdk/client/download/download_task.h"

namespace VandSpace {

class DownloadManager {  // for the main thread only
 public:
  static constexpr int maxCount = 5;
  static DownloadManager& Instance();
  ~DownloadManager() { StopDownload(); }

  void Download(std::shared_ptr<DownloadTask> task);  // stops the previous batch
  void StopDownload();  // on return the batch's files are never touched again
  bool isStoped() const;
  const std::shared_ptr<DownloadTask>& GetTask() const { return currTask; }
  void CountBytes();  // brings the task's downloaded size up to date
  void DeleteFile(const std::string& filePath);
  void AddToQueue(const DownloadBean& bean);  // to the current batch; ignored once that has stopped

 private:
  class Batch;  // what its threads share, and keep alive
  std::shared_ptr<Batch> batch_;
  std::shared_ptr<DownloadTask> currTask;
};

// Runs one task at a time, and makes its callbacks from the frame.
class DownloadWatch {
 public:
  ~DownloadWatch();
  bool Start(std::shared_ptr<DownloadTask> task);  // false, and logged, while another one runs
  void Step();  // once a frame
  // Ends the running task, if there is one: its files are free at once, and the next Step calls its
  // onDownloadError.
  void Cancel();

 private:
  DownloadTask::Callbacks Finish();
  void ReportProgress();

  std::shared_ptr<DownloadTask> downloadTask;
  DownloadManager downloadManager;
  std::int64_t lastCallbackTimeStamp = 0, lastCallbackSize = 0;
  std::deque<std::int64_t> speeds;  // bytes a second, newest first
};

}  // namespace VandSpace
