// Downloads a batch over at most five connections: resumes partial files, skips whole ones, checks each by
// MD5. A file is tried four times; the 31st network error of a batch fails it. Its threads call nobody back:
// DownloadWatch does.
#pragma once

#include <deque>
#include <memory>
#include <string>

#include "sdk/client/download/download_task.h"

namespace VandSpace {

class DownloadManager {  // its operations are the main thread's
 public:
  static constexpr int maxCount = 5;
  static DownloadManager& Instance();
  ~DownloadManager() { StopDownload(); }

  void Download(std::shared_ptr<DownloadTask> task);  // ends the batch before it
  void StopDownload();  // on return the batch's files are never touched again
  bool isStoped() const;
  const std::shared_ptr<DownloadTask>& GetTask() const { return currTask; }
  void CountBytes();  // brings the task's downloaded size up to date
  void DeleteFile(const std::string& filePath);
  void AddToQueue(const DownloadBean& bean);  // of the present batch; nothing once that has ended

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
  // Ends the task, if there is one: its files are free at once, and the next Step tells it that it has
  // failed.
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
