// Package downloads wait their turn in queues, one for each urgency. A queue starts them in the order filed,
// a few at a time; the policy says where a download belongs and which queues give way. Main thread only.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "base/delegate.h"
#include "update/remotepackages/download/simple_object_pool.h"

class SpeedLimiter;

namespace RemotePackage {

class DebugInfoCollector;
class DownloadQueueManager;
class PackageDownloadHandler;
class PackageDownloadHandlerProxy;
struct PackageInfo;
class PackageManager;

class DownloadQueue : public platform::SharedObject {
 public:
  enum class QueueState : int { Idle, Paused, Downloading };
  using Handler = PackageDownloadHandler;

  explicit DownloadQueue(DownloadQueueManager& queueManager);

  const std::uint32_t ID = staticID++;
  std::uint32_t ParallelCount = 0;
  platform::Delegate<void(QueueState)> OnStateChanged;  // called after the policy's OnQueueStateChanged

  QueueState State() const { return state; }
  const std::shared_ptr<::SpeedLimiter>& SpeedLimiter() const { return speedLimiter; }
  void SetSpeedLimiter(std::shared_ptr<::SpeedLimiter> limiter);
  int Speed() const;
  void SetSpeed(int bytesPerSecond);  // below 1: no limit

  void Pause();  // its downloads keep their places
  void Resume();
  void StopAll();

  // The last three follow the greatest DownloadState among the handler's proxies.
  void StartRequest(Handler& handler);
  void StopRequest(Handler& handler);
  void PauseRequest(Handler& handler);
  void ResumeRequest(Handler& handler);
  void ChangeResquest(Handler& handler);

  void AddToQueue(Handler& handler);  // pauses a download from another queue until its turn
  void RemoveFromQueue(Handler& handler);
  void DispatchDownloadTask();
  void OnDownloadCompleted(Handler& handler);

  void WriteDebugInfo(DebugInfoCollector& debugInfoCollector) const;

 private:
  void SetState(QueueState value);

  static inline std::uint32_t staticID = 0;
  std::deque<std::shared_ptr<Handler>> downloadHandlerMap;  // waiting
  std::vector<std::shared_ptr<Handler>> downloadingHandlerMap;  // running, or paused with the queue
  platform::Ref<DownloadQueueManager> queueManager;
  std::shared_ptr<::SpeedLimiter> speedLimiter;
  QueueState state = QueueState::Idle;
};

class DownloadPolicy : public platform::SharedObject {
 public:
  platform::Ref<DownloadQueueManager> queueManager;
  platform::Ref<PackageManager> packageManager;
  platform::Ref<DownloadQueue> LoadQueue, NormalQueue, SilentQueue;

  int Speed() const;  // of all queues together
  void SetSpeed(int bytesPerSecond);

  virtual void Initialize() { SetParallelCounts(5); }
  virtual void Release() {}
  // The most urgent queue among the proxies with the greatest DownloadState; null without proxies.
  virtual platform::Ref<DownloadQueue> GetCurrentDownloadQueue(const PackageDownloadHandler& handler) const;
  virtual void OnQueueStateChanged(DownloadQueue& downloadQueue) = 0;
  virtual void WriteDebugInfo(DebugInfoCollector&) const {}
  virtual void Tick(float /*deltaTime*/) {}

 protected:
  void SetParallelCounts(std::uint32_t count);
};

// While LoadQueue downloads, the others pause; while NormalQueue does, SilentQueue pauses.
class DefaultDownloadPolicy : public DownloadPolicy {
 public:
  void Initialize() override { SetParallelCounts(3); }
  void OnQueueStateChanged(DownloadQueue& downloadQueue) override;
};

// Owns the queues, the one handler of each package, and the speed limit that they all share.
class DownloadQueueManager : public platform::SharedObject {
 public:
  using Handler = PackageDownloadHandler;
  using Proxy = PackageDownloadHandlerProxy;

  explicit DownloadQueueManager(PackageManager& packageManager);
  ~DownloadQueueManager() override;

  const platform::Ref<PackageManager> packageManager;
  platform::Shared<DownloadPolicy> Policy;  // null: Initialize makes a DefaultDownloadPolicy
  const std::shared_ptr<::SpeedLimiter> SpeedLimiter;

  void Initialize();
  void Release();
  void Tick(float deltaTime);
  void StopAll();  // for good: proxies get no more events

  int Speed() const;
  void SetSpeed(int bytesPerSecond);  // below 1: no limit

  platform::Ref<DownloadQueue> CreateDownloadQueue();
  bool DeleteDownloadQueue(std::uint32_t id) { return downloadQueues.erase(id); }
  platform::Ref<DownloadQueue> GetDownloadQueue(std::uint32_t id) const;

  void StartRequest(Proxy& proxy);
  void PauseRequest(Proxy& proxy);
  void ResumeRequest(Proxy& proxy);
  void StopRequest(Proxy& proxy);
  void ChangeResquest(Proxy& proxy);

  std::shared_ptr<Handler> GeOrCreateDownloadHandler(const PackageInfo* package, bool createNew);
  platform::Ref<DownloadQueue> GetCurrentDownloadQueue(const Handler& handler) const;
  void ChangeDownloadHandler(Handler& handler);
  void OnQueueStateChanged(DownloadQueue& downloadQueue);
  void OnDownloadCompleted(Handler& handler);  // returns it to the pool in the next Tick

  void WriteDebugInfo(DebugInfoCollector& debugInfoCollector) const;

 private:
  std::shared_ptr<Handler> Admit(Proxy& proxy, bool createNew);
  void Forward(Proxy& proxy, void (DownloadQueue::*request)(Handler&));

  SimpleObjectPool<Handler> packageDownloadHandlerPool;
  std::unordered_map<const PackageInfo*, std::shared_ptr<Handler>> packageDownloadHandlers;
  std::vector<std::shared_ptr<Handler>> recycleOnTick;
  std::map<std::uint32_t, platform::Shared<DownloadQueue>> downloadQueues;
};

}  // namespace RemotePackage
