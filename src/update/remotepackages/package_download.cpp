#include "update/remotepackages/package_download.h"

#include <fmt/core.h>

#include <algorithm>
#include <functional>
#include <utility>

#include "base/bytes.h"
#include "core/guard.h"
#include "platform/device/device.h"
#include "platform/device/disk.h"
#include "update/remotepackages/download/debug_info_collector.h"
#include "update/remotepackages/download/http_file_downloader.h"
#include "update/remotepackages/download/web_request_downloaders.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/package_manager.h"

namespace RemotePackage {

using platform::Ref;

// ---- the proxy ----

static platform::Shared<DownloadQueueManager> Queues() { return PackageManager::Instance()->QueueManager; }

PackageDownloadHandlerProxy::PackageDownloadHandlerProxy() = default;
PackageDownloadHandlerProxy::~PackageDownloadHandlerProxy() = default;

PackageDownloadHandlerProxy::PackageDownloadHandlerProxy(const PackageInfo* package) : Package(package) {
  Guard::NotNull(package, "package");
}

void PackageDownloadHandlerProxy::Start() {
  if (!std::exchange(downloadFailed, false) && state_ > DownloadState::Stoped) return;
  state_ = DownloadState::Downloading;
  Queues()->StartRequest(*this);
}

void PackageDownloadHandlerProxy::Stop() {
  if (std::exchange(state_, DownloadState::Stoped) != DownloadState::Stoped) Queues()->StopRequest(*this);
}

void PackageDownloadHandlerProxy::Pause() {
  if (state_ != DownloadState::Downloading) return;
  state_ = DownloadState::Paused;
  Queues()->PauseRequest(*this);
}

void PackageDownloadHandlerProxy::Resume() {
  if (state_ != DownloadState::Paused) return;
  state_ = DownloadState::Downloading;
  Queues()->ResumeRequest(*this);
}

void PackageDownloadHandlerProxy::SetExpectQueue(Ref<DownloadQueue> queue) {
  if (std::exchange(expectQueue, queue) == queue) return;
  if (state_ == DownloadState::Downloading) Queues()->ChangeResquest(*this);
}

std::int64_t PackageDownloadHandlerProxy::TotalDonwloadLength() const { return Package ? Package->Size : 0; }

void PackageDownloadHandlerProxy::OnFailed(PackageDownloadHandler& handler, int errorCode,
                                           const std::string& message) {
  downloadFailed = true;
  EventRelay::OnFailed(handler, errorCode, message);
}

void PackageDownloadHandlerProxy::OnSuccess(PackageDownloadHandler& handler) {
  progress_ = 1;
  EventRelay::OnSuccess(handler);
}

void PackageDownloadHandlerProxy::OnProgressChanged(PackageDownloadHandler& handler) {
  progress_ = handler.Progress();
  EventRelay::OnProgressChanged(handler);
}

void PackageDownloadHandlerProxy::OnRecycled() {
  ClearReceivers();
  Package = nullptr;
  state_ = DownloadState::None;
  progress_ = 0;
  downloadFailed = isLoadRequest = false;
}

// ---- the handler ----

PackageDownloadHandler::PackageDownloadHandler(PackageManager& abManager) : packageManager(&abManager) {}

void PackageDownloadHandler::SetPackage(const PackageInfo* value) {
  package = value;
  url_ = package ? packageManager->GetPackageRequestUrl(package->Path) : "";
}

int PackageDownloadHandler::Id() const { return package ? package->Id : 0; }

void PackageDownloadHandler::AddProxy(Proxy& proxy) {
  const auto added = proxy.shared_from_this();
  if (std::ranges::count(proxys, added) == 0) proxys.push_back(added);
}

void PackageDownloadHandler::RemoveProxy(Proxy& proxy) { std::erase(proxys, proxy.shared_from_this()); }

DownloadState PackageDownloadHandler::ExpectState() const {
  return proxys.empty() ? DownloadState::Stoped : std::ranges::max(proxys, {}, &Proxy::State)->State();
}

void PackageDownloadHandler::SetSpeedLimit(std::shared_ptr<SpeedLimiter> limiter) {
  speedLimt = std::move(limiter);
  if (downloadHandler) downloadHandler->SetSpeedLimit(speedLimt);
}

// Calls `tell` for all proxies that still have this package: receivers may recycle them, for use with others.
template <class F>
void PackageDownloadHandler::Tell(F tell) {
  const auto self = shared_from_this();
  for (const auto& proxy : std::vector(proxys))
    if (package && proxy->Package == package) platform::Guarded([&] { std::invoke(tell, *proxy, *this); });
}

void PackageDownloadHandler::OnRecycled() {
  EndDownload();
  proxys.clear();
  IsPuased = isStopping = false;
  progress_ = 0;
  downloadedLength_ = 0;
  SetPackage(nullptr);
  currentDownloadQueue = nullptr;
}

void PackageDownloadHandler::WriteDebugInfo(DebugInfoCollector& collector) const {
  if (!downloadHandler) return collector.Write("null");
  const auto word = [](bool yes) { return yes ? "True" : "False"; };
  collector.WriteLine(fmt::format("IsPuased:{0},isStopping:{1},proxys:{2},hasLoadRequest:{3}", word(IsPuased),
                                  word(isStopping), proxys.size(),
                                  word(std::ranges::any_of(proxys, &Proxy::isLoadRequest))));
  collector.WriteLine("");
  downloadHandler->WriteDebugInfo(collector);
}

// ---- commands ----

void PackageDownloadHandler::Start() {
  if (isStopping) return;
  if (packageManager->SaveToLocalDisk) {
    if (packageManager->IsDownloaded(package)) return CompleteWithoutDownload();
    if (!platform::StrictPath(packageManager->CacheDir, package->Path))
      return HandleEndInvoke(packageManager->HandleSeparatPackage(*package));  // fails: the path is refused
  }
  if (!downloadHandler) downloadHandler = CreateDownload();
  downloadHandler->TryAddReceiver(this);
  std::shared_ptr(downloadHandler)->Start();
}

std::shared_ptr<DownloadHandler> PackageDownloadHandler::CreateDownload() const {
  const PackageManager& manager = *packageManager;
  std::shared_ptr<DownloadFileSaver> saver = std::make_shared<EmptySaver>();
  if (manager.SaveToLocalDisk) saver = std::make_shared<DiskFileSaver>(manager.PathToDiskPath(package->Path));

  std::shared_ptr<Download> download;
  if (!platform::Device().webPlayer && !manager.UseWWWRequest)
    download = std::make_shared<HttpFileDownloader>(url_, saver);
  else if (manager.SaveToLocalDisk)
    download = std::make_shared<AmbrlWebRequestDownloader>(url_, saver);
  else
    download = std::make_shared<AmbrlWebRequestABDownloader>(url_, saver);
  download->UserData = package;
  download->SetInterruptRecovery(manager.InterruptRecovery);
  download->ExpectTotalLength = package->Size;
  if (manager.CRCValidate) download->ExpectCrc = platform::SwapBytes(package->Crc);
  download->RetryTimes = manager.RetryTimes;
  download->AsyncDownloadTimeout = manager.AsyncDownloadTimeout;
  download->SetSpeedLimit(speedLimt);
  return download;
}

void PackageDownloadHandler::CompleteWithoutDownload() {
  progress_ = 1;
  downloadedLength_ = package->Size;
  isStopping = true;
  Tell([](Proxy& proxy, PackageDownloadHandler& self) {
    if (proxy.State() == DownloadState::Paused) return proxy.OnResume(self);
    if (proxy.State() != DownloadState::Stoped) proxy.OnStart(self);
  });
  if (package) Conclude({});
}

void PackageDownloadHandler::Stop() {
  if (isStopping) return;
  if (const auto download = downloadHandler) {
    download->RemoveReceiver(this);
    download->Stop();
  } else if (currentDownloadQueue) {
    currentDownloadQueue->OnDownloadCompleted(*this);
  }
}

void PackageDownloadHandler::Pause() {
  if (isStopping) return;
  IsPuased = true;
  if (const auto download = downloadHandler) download->Pause();
}

void PackageDownloadHandler::Resume() {
  if (const auto download = downloadHandler; download && IsPuased && !isStopping) download->Resume();
}

void PackageDownloadHandler::EndDownload() {
  if (const auto download = std::exchange(downloadHandler, nullptr)) download->Abandon();
}

// ---- events of the download ----

void PackageDownloadHandler::CopyProgress() {
  progress_ = downloadHandler->Progress();
  downloadedLength_ = downloadHandler->DownloadedLength();
}

void PackageDownloadHandler::OnStart(Download&) {
  CopyProgress();
  Tell(&Proxy::OnStart);
}

void PackageDownloadHandler::OnPause(Download&) { Tell(&Proxy::OnPause); }

void PackageDownloadHandler::OnResume(Download&) {
  CopyProgress();
  Tell(&Proxy::OnResume);
}

// Progress on a worker is passed on by OnReceiveData, on the main thread once a frame.
void PackageDownloadHandler::OnProgressChanged(Download&) {
  if (!platform::OnMainThread()) return;
  CopyProgress();
  Tell(&Proxy::OnProgressChanged);
}

void PackageDownloadHandler::OnReceiveData(Download& download, std::uint64_t length) {
  const auto self = shared_from_this();
  packageManager->received_.Add(std::int64_t(length));
  OnProgressChanged(download);
  Tell([length](Proxy& proxy, PackageDownloadHandler& handler) { proxy.OnReceiveData(handler, length); });
}

void PackageDownloadHandler::OnSuccess(Download& download) {
  const auto* ofBundle = dynamic_cast<AmbrlWebRequestABDownloader*>(&download);
  if (!ofBundle || !platform::Device().webPlayer) return;
  for (const auto& proxy : proxys)
    if (proxy->isLoadRequest) proxy->assetBundle = ofBundle->DownloadedDatas();
}

void PackageDownloadHandler::OnStop(Download& download) {
  if (&download != downloadHandler.get() || isStopping) return;
  const bool isChecked = !packageManager->CRCValidate || download.FinishesFile();
  if (download.IsSuccessed && packageManager->SaveToLocalDisk && (package->Packed || !isChecked))
    return Check(!isChecked);
  if (download.IsSuccessed) return HandleEndInvoke({});
  const PackageError error{download.ErrorCode, download.ErrorMessage};
  if (error.errorCode != DownloadErrorCode::CRCFaield) return HandleEndInvoke(error);
  isStopping = true;  // the download has checked its file itself, which counts like Check
  packageManager->MainThreadDelayInvoke([self = shared_from_this(), error] { self->OnChecked(error); });
}

// ---- checks and the end ----

// The worker may use plain pointers: the manager waits for its checks before it, or its index, ends. The
// worker only passes `self` on.
void PackageDownloadHandler::Check(bool sum) {
  isStopping = true;
  PackageManager* manager = packageManager.Get();
  CacheFolder cache = *manager;
  cache.CRCValidate = sum;
  manager->RunCheck([manager, cache, checked = package, self = shared_from_this()]() mutable {
    const Result result = cache.HandleSeparatPackage(*checked);
    manager->MainThreadDelayInvoke([handler = std::move(self), result] { handler->OnChecked(result); });
  });
}

void PackageDownloadHandler::OnChecked(Result result) {
  if (!package) return;  // recycled by StopAll
  if (!result || --retryTimes <= 0 || proxys.empty()) return HandleEndInvoke(std::move(result));
  isStopping = false;
  Start();
}

// Whether a wrong length, check value or path in the index may be the cause.
bool PackageDownloadHandler::MayBeTheIndexs(const PackageError& error) const {
  return error.errorCode == DownloadErrorCode::CRCFaield ||
         error.errorCode == DownloadErrorCode::UnpackPackageFailed ||
         (downloadHandler && downloadHandler->IsOtherFile);
}

void PackageDownloadHandler::HandleEndInvoke(Result result) {
  isStopping = true;
  if (result && MayBeTheIndexs(*result)) packageManager->DoubtVersionFiles();
  packageManager->MainThreadDelayInvoke([self = shared_from_this(), result] {
    if (self->package) self->Conclude(result ? result : self->Flag());
  });
}

PackageDownloadHandler::Result PackageDownloadHandler::Flag() const {
  PackageManager& manager = *packageManager;
  if (manager.SaveToLocalDisk && !platform::FileLength(manager.PathToDiskPath(package->Path)))
    return manager.HandleSeparatPackage(*package);  // the cache was cleared meanwhile: returns that error
  manager.OnDownloadSuccess(*package);
  return {};
}

void PackageDownloadHandler::Conclude(const Result& result) {
  const PackageManager::Index index = packageManager->config;  // a receiver may initialise the manager anew
  if (const Ref<DownloadQueue> queue = currentDownloadQueue)
    queue->OnDownloadCompleted(*this);
  else
    packageManager->QueueManager->OnDownloadCompleted(*this);
  Tell([&](Proxy& proxy, PackageDownloadHandler& self) {
    result ? proxy.OnFailed(self, result->errorCode, result->message) : proxy.OnSuccess(self);
  });
  isStopping = false;
  Tell(&Proxy::OnStop);
}

}  // namespace RemotePackage
