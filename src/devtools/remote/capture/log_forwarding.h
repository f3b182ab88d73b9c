// Forwards the log to viewers outside the program: RemoteDebug over a local port, DebugPlus to a callback.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "devtools/remote/capture/developer_records.h"
#include "devtools/remote/link/framed_link.h"
#include "platform/scene/component.h"

// Sends every line of the log, and what scripts pass to GameUtility::DebugPlusLog, to one viewer at a time,
// as frames ConsoleLog without secrets. Lines leave on the thread that logs them, and are dropped while no
// viewer is connected. Listens on loopback only: forward a phone's port. If the port is taken, it logs a
// warning and does nothing.
class RemoteDebug : public platform::Component {
 public:
  static inline int Port = 50000;  // used by the next Start; 0: any free port

  static void Start();  // does nothing while one exists; it outlives soft restarts

  int ListeningPort() const { return server_ ? server_->Port() : 0; }
  bool HasViewer() const { return transfer && transfer->Connected(); }
  void CaptureLogThread(std::string_view info, std::string_view stacktrace, LogType type);  // any thread

  void OnCreate() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  void AwaitViewer();
  void OnEditorLine(platform::LogKind kind, std::string_view tag, std::string_view message,
                    std::string_view json);

  std::unique_ptr<platform::TcpListener> server_;
  RemoteNetDebug::FrameQueue unheard_;  // what the viewer sends; dropped
  RemoteNetDebug::ReceiveProgress progress_;
  std::mutex mutex_;  // held while `transfer` is replaced, or used by another thread
  std::unique_ptr<RemoteNetDebug::FramedLink> transfer;
  std::optional<platform::LogListener> listener_;
};

namespace DebugPlus {

struct DebugData {
  std::string jsonStr;
  mutable std::string title = "Null";  // written as "Null" when empty
  RemoteNetDebug::Ticks timeData = RemoteNetDebug::LocalNow();
  LogType logType = LogType::Log;
  int CollapseCounter = 0;  // not sent
  std::string stackTrace, traceback;
};

struct DebugCore {
  static inline platform::Delegate<void(const DebugData&)> ReceveHandle;  // without it no record is made

  static void Log(std::string_view title, std::string_view json, std::string_view stackTrace,
                  std::string_view traceback);
  static void LogWarning(std::string_view title, std::string_view json, std::string_view stackTrace,
                         std::string_view traceback);
  static void LogError(std::string_view title, std::string_view json, std::string_view stackTrace,
                       std::string_view traceback);
};

}  // namespace DebugPlus

struct DebugSetting {
  int isSDK = 0, isSKD = 0, isShowSplash = 0, isDebug = 0, isHotUpdate = 0;
  std::string eSdkServerType, assetServerToken;
  int isGuide = 0;
};
