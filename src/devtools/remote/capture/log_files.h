// Log files on the device, written whatever the debug switches say: the log's errors, the server's messages
// as scripts hand them over, and the SDK's traffic. Each has its own file in a folder for the day.
//   AmbrelLogs/2024-03-07/Log_DefaultName.txt
// The launcher starts the writing; the program's orderly end writes what is still queued.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "devtools/remote/capture/log_writer.h"
#include "devtools/remote/link/records.h"
#include "platform/scene/singleton.h"

namespace RemoteNetDebug {

class RuntimeSaveToLocal : public OvoSingleton<RuntimeSaveToLocal> {
 public:
  static constexpr std::string_view NET_RRMOVE_STR = "return ";
  static constexpr int SAVE_DELAY_TIME = 2000, FILE_SIZE_LIMITE = 3 << 20;
  static constexpr bool CAN_WRITE_LOCAL_LOG = true;

  bool CanWriteLocalLog = CAN_WRITE_LOCAL_LOG;

  static std::string LogRoot();  // without a slash at its end
  LocalDirector GetLocalSaveFileNames() const;  // all below LogRoot, which is created if missing

  // For any thread. These do nothing if writing was off at the start. A string_view with null data is written
  // as null.
  void WriteConsoleInFile(std::string_view content, LogType logType, std::string_view stackTrack);
  void WriteNetInFile(std::string_view cmd, std::string_view content, std::string_view stackTrace);
  void WriteSDKInFile(int cmd, std::string_view content, bool isUpMsg, std::string_view stackTrace);
  void AddSDKIgnoreCMD(int cmd);

  void SetFileName(std::string_view fileName);  // also for queued lines; throws for a name with a slash
  void OnCrossDay();  // starts today's folder, which otherwise only SetFileName does

  // These four take effect at the program's next start.
  void SetWriteLocalFileOpen();
  void SetWriteLocalFileOff();
  void SetWriteLocalFileDelayTime(int newTime);
  void SetWriteLocalFileSizeLimit(int newSize);

  void Flush();  // writes what is queued before it returns
  void OnDestory();  // for scripts: nothing is written any more, not even what is queued

  void Init() override;
  void OnQuit() override { Flush(); }
  void OnDestroy() override;

 private:
  void OnLogCallbackHandler(const platform::LogEntry& entry);
  void OnSdkTraffic(int cmd, std::string_view text, bool sent) { WriteSDKInFile(cmd, text, sent, ""); }
  void OnSdkText(std::string_view text) { WriteConsoleInFile(text, LogType::Log, ""); }

  std::string phoneLogsPath;
  std::unique_ptr<RemoteRuntimeExecute> execute;  // null if writing was off at the start
  std::mutex ignoredMutex_;
  std::set<int> sdkIgnorCmdDic;
  std::optional<platform::LogListener> listener_;
};

}  // namespace RemoteNetDebug
