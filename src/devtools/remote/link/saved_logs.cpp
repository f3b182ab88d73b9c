#include "devtools/remote/link/saved_logs.h"

#include <fmt/format.h>

#include <filesystem>

#include "base/codec.h"
#include "base/files.h"
#include "core/io_helper.h"
#include "devtools/remote/capture/log_lines.h"

namespace RemoteNetDebug {
namespace {

namespace fs = std::filesystem;
namespace IOHelper = Engine::Ambrel::IOHelper;
using platform::LogError;
using Names = RemoteNetHelper;
using Tool = RemoteEditorDataTool;

std::string NamedAfterNow(std::string_view prefix, std::string_view extension) {
  return Tool::CreateEditorFullName(prefix, Names::FormatDateTime(LocalNow(), false), extension);
}

void AppendText(const std::string& path, std::string_view text) {  // on a new line
  const auto before = platform::ReadFile(path);
  platform::ReplaceFile(path, before ? fmt::format("{}\n{}", *before, text) : std::string(text));
}

void SaveNew(const std::string& path, std::string_view bytes) {
  if (fs::exists(path)) throw std::runtime_error("there is already a file " + path);
  platform::ReplaceFile(path, bytes);
}

void Move(const fs::path& file, const fs::path& folder) {
  const fs::path target = folder / file.filename();
  if (fs::exists(target)) throw std::runtime_error("there is already a file " + target.string());
  fs::copy_file(file, target);  // the folder may lie on another volume
  fs::remove(file);
}

// ---- whole records from lines ----

std::string Whole(const platform::Text& text) { return std::string(text.View()); }

LogInfo Whole(const SmallLogInfoRecord& line) {
  return {line.Time, line.Type, Whole(line.Message), Whole(line.StackTrack)};
}

RuntimeNet::NetMessageRecord Whole(const SmallNetmessageRecord& line) {
  return {.Time = line.Time,
          .Cmd = Whole(line.Cmd),
          .State = "r_ok",
          .ExtraData = Whole(line.ExtraData),
          .StackTrace = Whole(line.StackTrace)};
}

SDKNetMonitorData Whole(const SmallSDKRecord& line) {
  return {Whole(line.CMD), Whole(line.JsonData),  line.IsUpMessage, line.cmd,
          line.Time,       Whole(line.StackTrace)};
}

template <class Small>
auto ReadLines(const std::string& path) {
  std::vector<decltype(Whole(Small()))> records;
  for (const std::string& line : IOHelper::ReadAllLines(path)) {
    if (line.empty() || DateTexts::Parse(line)) continue;
    try {
      records.push_back(Whole(ReadLine<Small>(line)));
    } catch (const std::exception& error) {
      LogError(fmt::format("解析失败:{}  \r{}", line, error.what()));
    }
  }
  return records;
}

template <class List>
List ReadByName(std::string_view name, List (*read)(const std::string&)) {
  const std::string path = Tool::CreateEditorFullName(name);
  return fs::exists(path) ? read(path) : List();
}

template <class List>
std::optional<List> ReadIfNamed(const std::string& path, std::string_view prefix,
                                List (*read)(const std::string&)) {
  if (!path.ends_with(Names::ExtendTXT) || !IOHelper::GetFileName(path).starts_with(prefix)) return {};
  return read(path);
}

template <class List>
List ReadBinary(const std::string& path) {
  return platform::FromBytes<List>(IOHelper::ReadAllBytes(path));
}

}  // namespace

std::string Tool::EditorLogsPath() {
  std::string path = IOHelper::Combine({IOHelper::ProjectDir(), "Logs", Names::AmbrelEditorSaveDirectorName});
  fs::create_directories(path);
  return path;
}

std::string Tool::CreateEditorFullName(std::string_view fullName) {
  return fmt::format("{}/{}", EditorLogsPath(), fullName);
}

std::string Tool::CreateEditorFullName(std::string_view fileNameStart, std::string_view saveFileName,
                                       std::string_view fileExtendName) {
  return CreateEditorFullName(fmt::format("{}{}{}", fileNameStart, saveFileName, fileExtendName));
}

std::string Tool::SaveLogFromNet(std::string_view nameAndExtend, std::string_view content) {
  if (content.empty()) return "";
  try {
    if (nameAndExtend.find_first_of(std::string_view("/\\\0", 3)) != nameAndExtend.npos)
      throw std::runtime_error(fmt::format("no plain file name: {}", nameAndExtend));
    std::string path = CreateEditorFullName(nameAndExtend);
    AppendText(path, fmt::format("{}\n", content));
    platform::LogInfo("已保存文件:" + path);
    return path;
  } catch (const std::exception& error) {
    LogError(error.what());
    return "";
  }
}

void Tool::MoveFilesInDirector(const std::string& directorPath, std::span<const std::string> files) {
  try {
    fs::create_directories(directorPath);
    for (const std::string& file : files)
      if (fs::exists(file)) Move(file, directorPath);
  } catch (const std::exception& error) {
    LogError(error.what());
  }
}

// ---- text ----

void Tool::SaveConsoleLog(const ConsoleLog& logInfos) {
  try {
    std::string text;
    for (const LogInfo& info : logInfos) {
      text += DateTexts::Full(info.Time) + "\n";
      AppendLine(text, SmallLogInfoRecord{info.Time, info.Type, info.Message, info.StackTrack});
      text += "\n\n";
    }
    const std::string path = NamedAfterNow(Names::LogStartNameWith, Names::ExtendTXT);
    AppendText(path, text);
    platform::LogInfo("已下载文件:" + path);
  } catch (const std::exception& error) {
    LogError(error.what());
  }
}

Tool::ConsoleLog Tool::ReadConsoleLog(const std::string& filePath) {
  return ReadLines<SmallLogInfoRecord>(filePath);
}
Tool::NetLog Tool::ReadPlaintextNetLogByContent(const std::string& filePath) {
  return ReadLines<SmallNetmessageRecord>(filePath);
}
Tool::SDKLog Tool::ReadPlaintextSDKLogByContent(const std::string& filePath) {
  return ReadLines<SmallSDKRecord>(filePath);
}

Tool::ConsoleLog Tool::ReadConsoleLogByPath(std::string_view fullName) {
  return ReadByName(fullName, ReadConsoleLog);
}
Tool::NetLog Tool::ReadPlaintextNetLogByFileName(std::string_view fileName) {
  return ReadByName(fileName, ReadPlaintextNetLogByContent);
}
Tool::SDKLog Tool::ReadPlaintextSDKLogByFileName(std::string_view fileName) {
  return ReadByName(fileName, ReadPlaintextSDKLogByContent);
}

std::optional<Tool::ConsoleLog> Tool::ReadConsoleLogByFullPath(const std::string& fullPath) {
  return ReadIfNamed(fullPath, Names::LogStartNameWith, ReadConsoleLog);
}
std::optional<Tool::NetLog> Tool::ReadConsoleNetLogByFullPath(const std::string& fullPath) {
  return ReadIfNamed(fullPath, Names::NetLogStartNameWith, ReadPlaintextNetLogByContent);
}
std::optional<Tool::SDKLog> Tool::ReadConsoleSDKLogByFullPath(const std::string& fullPath) {
  return ReadIfNamed(fullPath, Names::SDKLogStartNameWith, ReadPlaintextSDKLogByContent);
}

// ---- binary ----

void Tool::SaveNetLog(const NetLog& records) {
  SaveNew(NamedAfterNow(Names::NetStartNameWith, Names::ExtendBYTES), platform::ToBytes(records));
}

void Tool::SaveSDKLog(const SDKLog& records, std::string_view) {
  SaveNew(NamedAfterNow(Names::SDKStartNameWith, Names::ExtendBYTES), platform::ToBytes(records));
}

Tool::NetLog Tool::ReadNetLog(std::string_view fileName) {
  if (!fs::exists(CreateEditorFullName(fileName))) LogError("False");
  return ReadByName(fileName, ReadBinary<NetLog>);
}

Tool::SDKLog Tool::ReadSDKLog(std::string_view fileName) { return ReadByName(fileName, ReadBinary<SDKLog>); }

}  // namespace RemoteNetDebug
