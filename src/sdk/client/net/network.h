// The SDK's HTTP client. Requests run side by side, and each ends in one of its callbacks, any of which may
// be empty. Only http and https: a server chooses most of the addresses.
#pragma once

#include <cstdint>
#include <string>

#include "sdk/client/dictionary.h"
#include "sdk/client/download/download_manager.h"
#include "sdk/client/net/exchange.h"
#include "sdk/client/ui/panels.h"

namespace VandSpace {

class VandNetwork : public VandSingleUI<VandNetwork> {
 public:
  static constexpr VandResPathAttr kResPath{"vand_network"};
  static constexpr VandResTypeAttr kResType{VandResType::NewObject};
  static constexpr int timeout = 30;  // seconds, for a GET or a POST; a download may pause as long
  static constexpr std::int64_t loadedBytes = 1 << 20;  // a chunk of a resumable download
  using OnSuc = TextCallback;
  using OnError = TextCallback;
  using OnProgress = platform::Delegate<void(std::int64_t curSize, std::int64_t totalSize)>;  // 0: unknown

  struct Breakpoint;
  using OnContinue = platform::Delegate<void(const Breakpoint&)>;
  struct Breakpoint {  // a resumable download
    std::string loadPath, savePath;
    OnProgress onProgress;
    OnSuc onSuc;  // gets `savePath`
    OnError onError;
    OnContinue onContinue;  // called after each chunk; pass its argument to DownloadBreakpoint for the next
  };

  // With the account's headers; `onSuc` gets the body.
  void DoGet(std::string url, OnSuc onSuc, OnError onError, bool showLoading, bool addCommon);
  void DoPost(std::string url, Dictionary paramsDic, OnSuc onSuc, OnError onError, bool showLoading,
              bool addCommon);  // as a form

  // The account and the versions, as far as they are known. What the caller has set stays.
  static std::string AddCommonParam(std::string url);  // doesn't escape them
  static void AddCommonParam(Dictionary& paramsDic);
  // Escapes them. A redirect to another host drops the account's headers, and fails a POST.
  static void AddCommonHeaders(platform::HttpRequest& request);

  // Files, without the account and without a limit on the whole time: transfers.cpp.
  // The file is replaced once all is there; `onSuc` gets `path`.
  void DoDownload(std::string url, std::string path, OnProgress onProgress, OnSuc onSuc, OnError onError);
  // Adds one chunk to what the file has. From a server that knows no ranges it takes the whole file anew.
  void DownloadBreakpoint(Breakpoint download);
  void UploadFile(std::string url, const std::string& filepath, OnSuc onSuc, OnError onError);
  void DoGetLocalFileContent(std::string filePath, OnSuc onSuc);  // its text, escaped as for a form

  // Downloads many files. Returns false while another such task runs.
  bool MultiDownload(std::shared_ptr<DownloadTask> downloadTask) {
    return watch_.Start(std::move(downloadTask));
  }
  void CancelDownload() { watch_.Cancel(); }
  void OnFrame() override { watch_.Step(); }

 private:
  void Send(platform::HttpRequest request, OnSuc onSuc, OnError onError, bool showLoading);

  DownloadWatch watch_;
};

}  // namespace VandSpace
