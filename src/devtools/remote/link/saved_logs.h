// The desktop tool's folder of logs, Logs/AmbrelLogs in the project's: the device's text files as they came,
// and what the tool has saved, the console as text and the other two kinds as binary records.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "devtools/remote/capture/developer_records.h"

namespace RemoteNetDebug {

class RemoteEditorDataTool {
 public:
  using ConsoleLog = std::vector<LogInfo>;
  using NetLog = std::vector<RuntimeNet::NetMessageRecord>;
  using SDKLog = std::vector<SDKNetMonitorData>;

  static std::string EditorLogsPath();  // made when it is missing
  static void CheckEditorLogDirector() { EditorLogsPath(); }
  static std::string CreateEditorFullName(std::string_view fullName);
  static std::string CreateEditorFullName(std::string_view fileNameStart, std::string_view saveFileName,
                                          std::string_view fileExtendName);

  // Appends to the file of that name and gives its path. Gives "" without content, and after a failure, which
  // is logged: a name that is no plain file name is one.
  static std::string SaveLogFromNet(std::string_view nameAndExtend, std::string_view content);
  // Replaces nothing. A failure is logged, and the files behind it stay.
  static void MoveFilesInDirector(const std::string& directorPath, std::span<const std::string> files);

  // ---- text: a line that is no record, date or blank is logged and passed over ----

  static void SaveConsoleLog(const ConsoleLog& logInfos);  // named after the time; a failure is logged

  // By path; they throw when there is no such file.
  static ConsoleLog ReadConsoleLog(const std::string& filePath);
  static NetLog ReadPlaintextNetLogByContent(const std::string& filePath);
  static SDKLog ReadPlaintextSDKLogByContent(const std::string& filePath);
  // By a name in the folder; empty when there is no such file.
  static ConsoleLog ReadConsoleLogByPath(std::string_view fullName);
  static NetLog ReadPlaintextNetLogByFileName(std::string_view fileName);
  static SDKLog ReadPlaintextSDKLogByFileName(std::string_view fileName);
  // By path; none unless the file is named like a text of that kind.
  static std::optional<ConsoleLog> ReadConsoleLogByFullPath(const std::string& fullPath);
  static std::optional<NetLog> ReadConsoleNetLogByFullPath(const std::string& fullPath);
  static std::optional<SDKLog> ReadConsoleSDKLogByFullPath(const std::string& fullPath);

  // ---- binary, in new files named after the time; failures throw ----

  static void SaveNetLog(const NetLog& records);
  static void SaveSDKLog(const SDKLog& records, std::string_view fileName = {});  // the name is not used
  static NetLog ReadNetLog(std::string_view fileName);  // both: empty when there is no such file
  static SDKLog ReadSDKLog(std::string_view fileName);
};

}  // namespace RemoteNetDebug
