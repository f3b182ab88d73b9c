// Notes the main-thread events of downloads, as "start pause failed(10) stop ".
#pragma once

#include <string>
#include <utility>

#include "update/remotepackages/download/download_handler.h"

struct Heard : IDownloadHandlerReceiver {
  std::string events;
  std::uint64_t bytes = 0;
  std::string Take() { return std::exchange(events, {}); }

  void OnStart(DownloadHandler&) override { events += "start "; }
  void OnStop(DownloadHandler&) override { events += "stop "; }
  void OnPause(DownloadHandler&) override { events += "pause "; }
  void OnResume(DownloadHandler&) override { events += "resume "; }
  void OnSuccess(DownloadHandler&) override { events += "success "; }
  void OnFailed(DownloadHandler&, int code, const std::string&) override {
    events += "failed(" + std::to_string(code) + ") ";
  }
  void OnReceiveData(DownloadHandler&, std::uint64_t length) override { bytes += length; }
};
