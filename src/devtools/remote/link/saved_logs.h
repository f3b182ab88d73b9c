// The desktop tool's folder of logs, Logs/AmbrelLogs in the project. It holds the device's text files as they
// came, and what the tool saves: the console as text, messages and SDK traffic as binary records.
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

  static std::string EditorLogsPath();  // creates the folder if missing
  static void CheckEditorLogDirector() { EditorLogsPath(); }
  static std::string CreateEditorFullName(std::string_view fullName);
  static std::string CreateEditorFullName(std::string_view fileNameStart, std::string_view saveFileName,
                                          std::string_view fileExtendName);

  // Appends to the file of that name and returns its path. Returns "" without content, or after a failure,
  // which is logged; a name with a slash is one.
  static std::string SaveLogFromNet(std::string_view nameAndExtend, std::string_view content);
  // Never replaces a file. The first failure is logged, and the files after it aren't moved.
  static void MoveFilesInDirector(const std::string& directorPath, std::span<const std::string> files);

  // ---- text: a line that is no record, date or blank is logged and passed over ----

  static void SaveConsoleLog(const ConsoleLog& logInfos);  // named after the time; a failure is logged

  // These take a path, and throw when there is no such file.
  static ConsoleLog ReadConsoleLog(const std::string& filePath);
  static NetLog ReadPlaintextNetLogByContent(const std::string& filePath);
  static SDKLog ReadPlaintextSDKLogByContent(const std::string& filePath);
  // These take a name in the folder; empty when there is no such file.
  static ConsoleLog ReadConsoleLogByPath(std::string_view fullName);
  static NetLog ReadPlaintextNetLogByFileName(std::string_view fileName);
  static SDKLog ReadPlaintextSDKLogByFileName(std::string_view fileName);
  // These take a path; nothing unless the file is named like a text log of that kind.
  static std::optional<ConsoleLog> ReadConsoleLogByFullPath(const std::string& fullPath);
  static std::optional<NetLog> ReadConsoleNetLogByFullPath(const std::string& fullPath);
  static std::optional<SDKLog> ReadConsoleSDKLogByFullPath(const std::string& fullPath);

  // ---- binary, in new files named after the time; failures throw ----

  static void SaveNetLog(const NetLog& records);
  static void SaveSDKLog(const SDKLog& records, std::string_view fileName = {});  // `fileName` is not used
  static NetLog ReadNetLog(std::string_view fileName);  // both: empty when there is no such file
  static SDKLog ReadSDKLog(std::string_view fileName);
};

}  // namespace RemoteNetDebug
