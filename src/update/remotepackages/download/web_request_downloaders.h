// Three back ends whose request ends on the main thread, in PumpHttp, for builds where a download can't have
// its own thread. They join the speed limiter, but it doesn't slow them down.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/object.h"
#include "update/remotepackages/download/download_handler.h"

namespace platform {
class HttpCall;
class ObjectArchive;
struct HttpAnswer;
struct HttpRequest;
}  // namespace platform

class WebRequestDownloader : public DownloadHandler {
 public:
  explicit WebRequestDownloader(std::string url, std::shared_ptr<DownloadFileSaver> saver = {});
  ~WebRequestDownloader() override;

 protected:
  // Sends a GET for `Url`. `ended` gets null for a request that was cancelled or replaced.
  void Send(platform::HttpRequest request, std::function<void(const platform::HttpAnswer*)> ended);
  void OnCancelDownloading() override;
  static Outcome Taking(const std::function<void()>& take);  // success, or what `take` threw

  platform::Shared<platform::HttpCall> ambrelWebRequest;

 private:
  int version = 0;
};

// The base of two back ends that use the whole body at the end, and never resume.
class WholeBodyDownloader : public WebRequestDownloader {
 public:
  using WebRequestDownloader::WebRequestDownloader;

  bool SupportInterruptRecovery() const override { return false; }
  float Progress() const override;  // main thread

 private:
  virtual Outcome TakeBody(const std::string& body) = 0;
  void OnDownloading(std::int64_t startRange, DownloadResult onCompleted) override;
  void CountReceived() override;

  std::int64_t lastReceiveLength = 0;
};

// Writes the body to its saver.
class AmbrlWebRequestDownloader : public WholeBodyDownloader {
 public:
  using WholeBodyDownloader::WholeBodyDownloader;

 private:
  Outcome TakeBody(const std::string& body) override;
};

// Opens the body as a bundle, and writes nothing.
class AmbrlWebRequestABDownloader : public WholeBodyDownloader {
 public:
  explicit AmbrlWebRequestABDownloader(std::string url, std::shared_ptr<DownloadFileSaver> saver = {});
  ~AmbrlWebRequestABDownloader() override;

  platform::Shared<platform::ObjectArchive> DownloadedDatas() const;  // null until the body has come

 private:
  void OnBeforeDownloading() override;
  Outcome TakeBody(const std::string& body) override;

  platform::Shared<platform::ObjectArchive> bundle_;
};

// Resumes, and has each block written as it comes, by one thread that all downloads of this class share. An
// attempt ends only when that thread is done with it.
class AmbrelWebDownloader : public WebRequestDownloader {
 public:
  // Takes the blocks of one attempt.
  class AssetDownloadHandler;

  using WebRequestDownloader::WebRequestDownloader;

  bool SupportInterruptRecovery() const override { return true; }
  void Tick(float deltaTime) override;

 private:
  void OnDownloading(std::int64_t startRange, DownloadResult onCompleted) override;

  std::shared_ptr<AssetDownloadHandler> receiver_;
};

class AmbrelWebDownloader::AssetDownloadHandler : public std::enable_shared_from_this<AssetDownloadHandler> {
 public:
  explicit AssetDownloadHandler(AmbrelWebDownloader& download) : download_(download) {}

  [[noreturn]] std::string GetData() const;  // throws: the blocks are in the saver

  bool WantWriteReceiveData(std::string_view block);  // any thread; false once a write has failed
  void End(Outcome outcome, DownloadResult onLoadCompleted);  // reports after the last block
  bool HasFailed() const { return failed_; }

 private:
  void Write(std::string_view block);

  AmbrelWebDownloader& download_;  // kept alive by the attempt's completion
  std::atomic<bool> failed_ = false;
  std::atomic<int> queued_ = 0;  // blocks that the writer still has
  Outcome written_;  // result of the last write
};
