#include "update/remotepackages/download_queue.h"

#include <fmt/core.h>

#include <utility>

#include "base/log.h"
#include "update/remotepackages/download/debug_info_collector.h"
#include "update/remotepackages/download/speed_limiter.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/package_download.h"
#include "update/remotepackages/package_manager.h"

namespace RemotePackage {

using platform::Ref, platform::Shared;
using QueueState = DownloadQueue::QueueState;

namespace {

template <class T>
void WriteIndented(const T& item, DebugInfoCollector& collector) {
  collector.IncIndentLevel();
  item.WriteDebugInfo(collector);
  collector.DecIndentLevel();
}

void LeaveQueue(PackageDownloadHandler& handler) {
  if (const Ref<DownloadQueue> queue = handler.currentDownloadQueue) queue->RemoveFromQueue(handler);
}

}  // namespace

// ---- one queue ----

DownloadQueue::DownloadQueue(DownloadQueueManager& owner)
    : queueManager(&owner), speedLimiter(std::make_shared<::SpeedLimiter>()) {
  speedLimiter->SetSpeedLimit(owner.SpeedLimiter);
}

void DownloadQueue::SetSpeedLimiter(std::shared_ptr<::SpeedLimiter> limiter) {
  speedLimiter = std::move(limiter);
  for (const auto& handler : downloadingHandlerMap) handler->SetSpeedLimit(speedLimiter);
}

int DownloadQueue::Speed() const { return speedLimiter->Speed(); }
void DownloadQueue::SetSpeed(int bytesPerSecond) { speedLimiter->SetSpeed(bytesPerSecond); }

void DownloadQueue::SetState(QueueState value) {
  if (std::exchange(state, value) == value) return;
  queueManager->OnQueueStateChanged(*this);
  for (const auto& listener : OnStateChanged.Entries()) platform::Guarded([&] { listener(state); });
}

// The policy and listeners may undo a change at once, so the state is looked at again for each download.
void DownloadQueue::Pause() {
  SetState(QueueState::Paused);
  for (const auto& handler : std::vector(downloadingHandlerMap))
    if (state == QueueState::Paused && handler->currentDownloadQueue == this) handler->Pause();
}

void DownloadQueue::Resume() {
  if (state != QueueState::Downloading) SetState(QueueState::Idle);
  for (const auto& handler : std::vector(downloadingHandlerMap))
    if (state != QueueState::Paused && handler->currentDownloadQueue == this) handler->Resume();
  DispatchDownloadTask();
}

void DownloadQueue::StopAll() {
  for (const auto& handler : std::exchange(downloadHandlerMap, {})) handler->currentDownloadQueue = nullptr;
  for (const auto& handler : std::exchange(downloadingHandlerMap, {})) {
    handler->currentDownloadQueue = nullptr;
    handler->Stop();
  }
}

void DownloadQueue::StartRequest(Handler& handler) {
  AddToQueue(handler);
  DispatchDownloadTask();
}

void DownloadQueue::StopRequest(Handler& handler) {
  LeaveQueue(handler);
  handler.Stop();
  DispatchDownloadTask();
}

void DownloadQueue::PauseRequest(Handler& handler) {
  if (handler.ExpectState() != DownloadState::Paused) return ResumeRequest(handler);
  LeaveQueue(handler);
  handler.Pause();
}

void DownloadQueue::ResumeRequest(Handler& handler) {
  if (handler.ExpectState() == DownloadState::Downloading) StartRequest(handler);
}

void DownloadQueue::ChangeResquest(Handler& handler) {
  if (handler.ExpectState() != DownloadState::Stoped) return PauseRequest(handler);
  queueManager->OnDownloadCompleted(handler);
  StopRequest(handler);
}

void DownloadQueue::AddToQueue(Handler& handler) {
  if (handler.currentDownloadQueue == this) return;
  const bool moves = bool(handler.currentDownloadQueue);
  LeaveQueue(handler);
  downloadHandlerMap.push_back(handler.shared_from_this());
  handler.currentDownloadQueue = this;
  if (moves) handler.Pause();
}

void DownloadQueue::RemoveFromQueue(Handler& handler) {
  const auto leaving = handler.shared_from_this();
  std::erase(downloadHandlerMap, leaving);
  std::erase(downloadingHandlerMap, leaving);
  handler.currentDownloadQueue = nullptr;
}

void DownloadQueue::DispatchDownloadTask() {
  bool started = false;
  while (state != QueueState::Paused && !downloadHandlerMap.empty() &&
         downloadingHandlerMap.size() < ParallelCount) {
    const auto handler = std::move(downloadHandlerMap.front());
    downloadHandlerMap.pop_front();
    downloadingHandlerMap.push_back(handler);
    handler->SetSpeedLimit(speedLimiter);
    handler->Start();
    started = true;
  }
  if (state == QueueState::Paused) return;
  if (downloadingHandlerMap.empty() && downloadHandlerMap.empty()) return SetState(QueueState::Idle);
  if (started) SetState(QueueState::Downloading);
}

void DownloadQueue::OnDownloadCompleted(Handler& handler) {
  queueManager->packageManager->MainThreadGuard();
  RemoveFromQueue(handler);
  queueManager->OnDownloadCompleted(handler);
  downloadingHandlerMap.empty() ? SetState(QueueState::Idle) : DispatchDownloadTask();
}

void DownloadQueue::WriteDebugInfo(DebugInfoCollector& collector) const {
  constexpr const char* kStates[] = {"Idle", "Paused", "Downloading"};
  collector.Write(fmt::format("DownloadQueue:state:{0},parallel:{1},speed:{2},total:{3},downloading:{4}",
                              kStates[int(state)], ParallelCount, Speed(), downloadHandlerMap.size(),
                              downloadingHandlerMap.size()));
  collector.IncIndentLevel();
  for (const auto& handler : downloadingHandlerMap) {
    collector.WriteLine(handler->Package()->Path);
    WriteIndented(*handler, collector);
  }
  collector.DecIndentLevel();
}

// ---- policies ----

int DownloadPolicy::Speed() const { return queueManager->Speed(); }
void DownloadPolicy::SetSpeed(int bytesPerSecond) { queueManager->SetSpeed(bytesPerSecond); }

void DownloadPolicy::SetParallelCounts(std::uint32_t count) {
  LoadQueue->ParallelCount = NormalQueue->ParallelCount = SilentQueue->ParallelCount = count;
}

Ref<DownloadQueue> DownloadPolicy::GetCurrentDownloadQueue(const PackageDownloadHandler& handler) const {
  if (handler.ProxyCount() == 0) return nullptr;
  const DownloadState wish = handler.ExpectState();
  Ref<DownloadQueue> queue = SilentQueue;
  for (const auto& proxy : handler.Proxys()) {
    if (proxy->State() != wish) continue;
    if (proxy->ExpectQueue() == LoadQueue) return LoadQueue;
    if (proxy->ExpectQueue() == NormalQueue) queue = NormalQueue;
  }
  return queue;
}

void DefaultDownloadPolicy::OnQueueStateChanged(DownloadQueue&) {
  const auto busy = [](Ref<DownloadQueue> queue) { return queue->State() == QueueState::Downloading; };
  busy(LoadQueue) ? NormalQueue->Pause() : NormalQueue->Resume();
  busy(LoadQueue) || busy(NormalQueue) ? SilentQueue->Pause() : SilentQueue->Resume();
}

// ---- the queue manager ----

DownloadQueueManager::DownloadQueueManager(PackageManager& owner)
    : packageManager(&owner),
      SpeedLimiter(std::make_shared<::SpeedLimiter>()),
      packageDownloadHandlerPool(5, [&owner] { return std::make_shared<Handler>(owner); }) {}

DownloadQueueManager::~DownloadQueueManager() = default;

void DownloadQueueManager::Initialize() {
  if (!Policy) Policy = platform::Make<DefaultDownloadPolicy>();
  Policy->queueManager = this;
  Policy->packageManager = packageManager;
  Policy->LoadQueue = CreateDownloadQueue();
  Policy->NormalQueue = CreateDownloadQueue();
  Policy->SilentQueue = CreateDownloadQueue();
  Policy->Initialize();
}

void DownloadQueueManager::Release() { Policy->Release(); }

void DownloadQueueManager::Tick(float deltaTime) {
  Policy->Tick(deltaTime);
  SpeedLimiter->Tick(deltaTime);
  for (auto next = downloadQueues.begin(); next != downloadQueues.end();) {
    const Shared<DownloadQueue> queue = next->second;
    queue->DispatchDownloadTask();
    next = downloadQueues.upper_bound(queue->ID);  // a listener may have deleted queues
  }
  for (; !recycleOnTick.empty(); recycleOnTick.pop_back())
    packageDownloadHandlerPool.Recycle(recycleOnTick.back());
}

void DownloadQueueManager::StopAll() {
  for (const auto& [id, queue] : downloadQueues) queue->StopAll();
  for (const auto& [package, handler] : std::exchange(packageDownloadHandlers, {})) handler->OnRecycled();
}

int DownloadQueueManager::Speed() const { return SpeedLimiter->Speed(); }
void DownloadQueueManager::SetSpeed(int bytesPerSecond) { SpeedLimiter->SetSpeed(bytesPerSecond); }

Ref<DownloadQueue> DownloadQueueManager::CreateDownloadQueue() {
  const auto queue = platform::Make<DownloadQueue>(*this);
  downloadQueues[queue->ID] = queue;
  return queue.Get();
}

Ref<DownloadQueue> DownloadQueueManager::GetDownloadQueue(std::uint32_t id) const {
  const auto found = downloadQueues.find(id);
  return found == downloadQueues.end() ? nullptr : found->second.Get();
}

std::shared_ptr<PackageDownloadHandler> DownloadQueueManager::Admit(Proxy& proxy, bool createNew) {
  packageManager->MainThreadGuard();
  if (!proxy.expectQueue) proxy.expectQueue = Policy->NormalQueue;
  return GeOrCreateDownloadHandler(proxy.Package, createNew);
}

void DownloadQueueManager::Forward(Proxy& proxy, void (DownloadQueue::*request)(Handler&)) {
  const auto handler = Admit(proxy, false);
  if (handler && handler->ProxyCount() > 0) (*GetCurrentDownloadQueue(*handler).*request)(*handler);
}

void DownloadQueueManager::StartRequest(Proxy& proxy) {
  const auto handler = Admit(proxy, true);
  handler->AddProxy(proxy);
  GetCurrentDownloadQueue(*handler)->StartRequest(*handler);
}

void DownloadQueueManager::PauseRequest(Proxy& proxy) { Forward(proxy, &DownloadQueue::PauseRequest); }
void DownloadQueueManager::ResumeRequest(Proxy& proxy) { Forward(proxy, &DownloadQueue::ResumeRequest); }

void DownloadQueueManager::StopRequest(Proxy& proxy) {
  const auto handler = GeOrCreateDownloadHandler(proxy.Package, false);
  if (!handler) return;
  handler->RemoveProxy(proxy);
  ChangeDownloadHandler(*handler);
}

void DownloadQueueManager::ChangeResquest(Proxy& proxy) {
  if (const auto handler = Admit(proxy, false)) ChangeDownloadHandler(*handler);
}

std::shared_ptr<PackageDownloadHandler> DownloadQueueManager::GeOrCreateDownloadHandler(
    const PackageInfo* package, bool createNew) {
  if (const auto found = packageDownloadHandlers.find(package); found != packageDownloadHandlers.end())
    return found->second;
  if (!createNew) return nullptr;
  if (!package) throw std::runtime_error("通过不存在的 PackageInfo 获取下载信息");
  const std::shared_ptr<Handler> handler = packageDownloadHandlerPool.Spwan();
  handler->SetPackage(package);
  return packageDownloadHandlers[package] = handler;
}

Ref<DownloadQueue> DownloadQueueManager::GetCurrentDownloadQueue(const Handler& handler) const {
  return Policy->GetCurrentDownloadQueue(handler);
}

void DownloadQueueManager::ChangeDownloadHandler(Handler& handler) {
  if (handler.ProxyCount() > 0) return GetCurrentDownloadQueue(handler)->ChangeResquest(handler);
  if (const Ref<DownloadQueue> queue = handler.currentDownloadQueue) return queue->StopRequest(handler);
  if (!handler.IsStopping()) OnDownloadCompleted(handler);  // a stopping one still has its file checked
}

void DownloadQueueManager::OnQueueStateChanged(DownloadQueue& queue) { Policy->OnQueueStateChanged(queue); }

void DownloadQueueManager::OnDownloadCompleted(Handler& handler) {
  if (GeOrCreateDownloadHandler(handler.Package(), false).get() != &handler) return;
  recycleOnTick.push_back(handler.shared_from_this());
  packageDownloadHandlers.erase(handler.Package());
  handler.EndDownload();  // the package's next handler writes the same file
}

void DownloadQueueManager::WriteDebugInfo(DebugInfoCollector& collector) const {
  collector.Write(fmt::format("QueueManager:speed:{0},QueueCount:{1}", Speed(), downloadQueues.size()));
  collector.IncIndentLevel();
  if (const DownloadPolicy* policy = Policy.Get()) {
    const std::string name = platform::ReadableName(typeid(*policy));
    collector.Write(name.substr(name.rfind(':') + 1));
    WriteIndented(*policy, collector);
  }
  for (const auto& [id, queue] : downloadQueues) {
    collector.WriteLine(std::to_string(id));
    WriteIndented(*queue, collector);
  }
  collector.DecIndentLevel();
}

}  // namespace RemotePackage
