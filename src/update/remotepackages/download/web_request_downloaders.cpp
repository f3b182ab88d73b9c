#include "update/remotepackages/download/web_request_downloaders.h"

#include <cmath>
#include <condition_variable>
#include <deque>
#include <limits>
#include <stdexcept>
#include <system_error>
#include <utility>

#include "platform/assets/object_archive.h"
#include "platform/device/http.h"

using platform::HttpAnswer;

static constexpr std::int64_t kMostUnlisted = 64 << 20;  // bytes of a body of unknown length

WebRequestDownloader::WebRequestDownloader(std::string url, std::shared_ptr<DownloadFileSaver> saver)
    : DownloadHandler(std::move(url), std::move(saver)) {}
WebRequestDownloader::~WebRequestDownloader() = default;

void WebRequestDownloader::Send(platform::HttpRequest request, std::function<void(const HttpAnswer*)> ended) {
  request.url = Url;
  request.patience = std::trunc(AsyncDownloadTimeout);
  // `this` stays alive: `ended` holds the attempt's completion, and that holds the download.
  ambrelWebRequest = platform::SendHttp(
      std::move(request), [this, mine = ++version, ended = std::move(ended)](platform::HttpCall& call) {
        ended(version == mine ? &call.Answer() : nullptr);
      });
}

void WebRequestDownloader::OnCancelDownloading() {
  ++version;
  if (ambrelWebRequest) std::exchange(ambrelWebRequest, nullptr)->Abort();
}

DownloadHandler::Outcome WebRequestDownloader::Taking(const std::function<void()>& take) {
  try {
    take();
    return {};
  } catch (const std::system_error& error) {
    return WriteFailure(error.what());
  } catch (const std::exception& error) {
    platform::LogException();
    return Failure(DownloadErrorCode::DownloadingError, error.what());
  }
}

// ---- the whole body at the end ----

float WholeBodyDownloader::Progress() const { return ambrelWebRequest ? ambrelWebRequest->Progress() : 0; }

void WholeBodyDownloader::CountReceived() {
  const std::int64_t received = ambrelWebRequest ? ambrelWebRequest->Received() : 0;
  if (received > lastReceiveLength) ReceiveData(received - std::exchange(lastReceiveLength, received));
}

void WholeBodyDownloader::OnDownloading(std::int64_t, DownloadResult onCompleted) {
  lastReceiveLength = 0;
  const std::int64_t most = ExpectTotalLength.value_or(kMostUnlisted);
  const auto body = std::make_shared<std::string>();
  const auto take = [body, most](std::string_view piece) {
    *body += piece;
    return std::ssize(*body) <= most;
  };
  Send({.take = take}, [=, this, onCompleted = std::move(onCompleted)](const HttpAnswer* answer) {
    if (!answer) return onCompleted({DownloadResultState::Canceled});
    CountReceived();
    if (std::ssize(*body) > most) return onCompleted(OtherLength(std::ssize(*body)));
    const std::string error = answer->Error();
    onCompleted(error.empty() ? TakeBody(*body) : Failure(DownloadErrorCode::NetError, error));
  });
  NotifyProgressChanged();
}

DownloadHandler::Outcome AmbrlWebRequestDownloader::TakeBody(const std::string& body) {
  return Taking([&] { WriteReceiveData(body); });
}

AmbrlWebRequestABDownloader::AmbrlWebRequestABDownloader(std::string url,
                                                         std::shared_ptr<DownloadFileSaver> saver)
    : WholeBodyDownloader(std::move(url), std::move(saver)) {}
AmbrlWebRequestABDownloader::~AmbrlWebRequestABDownloader() = default;

platform::Shared<platform::ObjectArchive> AmbrlWebRequestABDownloader::DownloadedDatas() const {
  return bundle_;
}

void AmbrlWebRequestABDownloader::OnBeforeDownloading() { bundle_ = nullptr; }

DownloadHandler::Outcome AmbrlWebRequestABDownloader::TakeBody(const std::string& body) {
  try {
    bundle_ = platform::ObjectArchive::FromBytes(body);
    return {};
  } catch (const std::exception& error) {
    return Failure(DownloadErrorCode::NetError, error.what());
  }
}

// ---- block by block ----

namespace {

// Runs steps in order on one background thread, which sleeps while there are none.
class Writer {
 public:
  static Writer& Get() {
    static Writer& writer = *new Writer;  // outlives every thread
    return writer;
  }

  void Add(std::function<void()> step) {
    std::lock_guard lock(locker_);
    operateList.push_back(std::move(step));
    wake_.notify_one();
  }

  RemotePackage::SimpleObjectPool<std::string> memoryStreamPool{2};

 private:
  Writer() {
    platform::AddWaitingWork([this] {
      while (const std::function<void()> step = Next()) step();
    });
  }

  std::function<void()> Next() {  // empty when the program ends
    std::unique_lock lock(locker_);
    if (!wake_.wait(lock, platform::BackgroundEnds(), [this] { return !operateList.empty(); })) return {};
    std::function<void()> step = std::move(operateList.front());
    operateList.pop_front();
    return step;
  }

  std::mutex locker_;
  std::condition_variable_any wake_;
  std::deque<std::function<void()>> operateList;
};

}  // namespace

void AmbrelWebDownloader::OnDownloading(std::int64_t startRange, DownloadResult onCompleted) {
  const auto receiver = receiver_ = std::make_shared<AssetDownloadHandler>(*this);
  const auto take = [receiver, left = ExpectTotalLength.value_or(std::numeric_limits<std::int64_t>::max()) -
                                      startRange](std::string_view block) mutable {
    left -= std::ssize(block);
    return left >= 0 && receiver->WantWriteReceiveData(block);
  };
  const auto ignoresRange = [startRange](const HttpAnswer& answer) {
    return startRange > 0 && (answer.status == 200 || answer.status == 416);
  };
  if (startRange > 0) SetDownloadedLength(startRange);
  Send({.from = startRange, .take = take, .begin = std::not_fn(ignoresRange)},
       [=, onCompleted = std::move(onCompleted)](const HttpAnswer* answer) {
         Outcome outcome;
         if (!answer)
           outcome = {DownloadResultState::Canceled};
         else if (ignoresRange(*answer))
           outcome = RangeRefused(startRange);
         else if (!answer->Error().empty())
           outcome = Failure(DownloadErrorCode::NetError, answer->Error());
         receiver->End(std::move(outcome), onCompleted);
       });
  if (State() == DownloadState::CancelDownloading) OnCancelDownloading();  // cancelled by a receiver
}

void AmbrelWebDownloader::Tick(float deltaTime) {
  DownloadHandler::Tick(deltaTime);
  if (ambrelWebRequest && receiver_->HasFailed()) ambrelWebRequest->Abort();
}

std::string AmbrelWebDownloader::AssetDownloadHandler::GetData() const {
  throw std::logic_error(
      "请勿直接获取 AmbrelWebDownloader "
      "下载的data，若需要使用下载的AssetBundle，请参考PackageManager.LoadAssetBundle接口");
}

bool AmbrelWebDownloader::AssetDownloadHandler::WantWriteReceiveData(std::string_view block) {
  if (failed_) return false;
  Writer& writer = Writer::Get();
  const std::shared_ptr<std::string> copy = writer.memoryStreamPool.Spwan();
  copy->assign(block);
  ++queued_;
  writer.Add([self = shared_from_this(), copy, &writer] {
    self->Write(*copy);
    writer.memoryStreamPool.Recycle(copy);
    --self->queued_;
  });
  return true;
}

void AmbrelWebDownloader::AssetDownloadHandler::Write(std::string_view block) {
  if (failed_) return;
  written_ = Taking([&] {
    download_.WriteReceiveData(block);
    download_.ReceiveData(std::ssize(block));
  });
  failed_ = written_.resultState == DownloadResultState::Failed;
}

void AmbrelWebDownloader::AssetDownloadHandler::End(Outcome outcome, DownloadResult onLoadCompleted) {
  auto report = [self = shared_from_this(), outcome = std::move(outcome), done = std::move(onLoadCompleted)] {
    done(self->failed_ ? self->written_ : outcome);
  };
  queued_ == 0 ? report() : Writer::Get().Add(std::move(report));
}
