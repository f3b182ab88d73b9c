// The writer of the log files appends queued records to the day's three files, from a thread of the lowest
// priority that wakes once in an interval. Queuing is for any thread and never waits for the disk; the rest
// is for the owner's thread. Secrets are left out on the writer's thread, so that whoever logs doesn't pay
// for the search. Each failure is logged once; HasTold helps the owner to keep that line out of the queue.
#pragma once

#include <atomic>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "devtools/remote/capture/log_lines.h"

namespace RemoteNetDebug {

class RemoteRuntimeExecute {
 public:
  static constexpr int DICRECTORCOUNTMAX = 3;  // folders of days that Refresh keeps before it makes today's

  // SetFileName and SetLogPath take effect at the next Refresh.
  void SetFileName(std::string fileName) { saveFileName = std::move(fileName); }
  void SetLogPath(std::string path) { PhoneLogsPath = std::move(path); }
  void SetFileSizeLimit(int limitSize) { fileSizeLimit = limitSize; }  // bytes; a full file is emptied
  void SetSaveDelayTime(int time) { saveDelayTime = time; }  // milliseconds
  void Refresh();  // deletes the oldest days, makes today's folder, and sends all later batches there

  void Start();  // starts the thread, which writes at once
  void Release();  // ends the thread; what is queued stays unwritten
  void Flush();  // writes what is queued before it returns; does nothing unless started
  bool HasTold(std::string_view message) const;  // whether that is a failure logged by this writer

  // The caller must keep no copy of the record's texts: another thread gets them, and they aren't
  // thread-safe.
  void WriteConsoleInFile(SmallLogInfoRecord record) { logRecordList.Add(std::move(record)); }
  void WriteNetInFile(SmallNetmessageRecord record) { netRecordList.Add(std::move(record)); }
  void WriteSDKInFile(SmallSDKRecord record) { sdkRecordList.Add(std::move(record)); }

 private:
  template <class Small>
  struct Queue {
    std::mutex mutex;  // nobody logs while holding it: the log's listeners take it
    std::vector<Small> records;
    std::string path;

    void Add(Small&& record) {
      const std::lock_guard lock(mutex);
      records.push_back(std::move(record));
    }
  };

  void OnDicrectorChange();
  void OnNameChanged();
  template <class F>
  void Attempt(F step);
  void WriteAll();
  template <class Small>
  void Write(Queue<Small>& queue);

  std::string PhoneLogsPath, saveFileName = "DefaultName", toDayDicrectorName;
  std::atomic<int> saveDelayTime = 2000, fileSizeLimit = 0;
  Queue<SmallLogInfoRecord> logRecordList;
  Queue<SmallNetmessageRecord> netRecordList;
  Queue<SmallSDKRecord> sdkRecordList;
  std::mutex passMutex_;  // guards the files and the builder
  std::string stringBuilder;
  mutable std::mutex toldMutex_;
  std::set<std::string, std::less<>> told_;  // failures that were logged
  std::jthread workThread;  // last, so that it ends first
};

}  // namespace RemoteNetDebug
