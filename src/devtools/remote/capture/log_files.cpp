/*
 * Hands errors of the log, server messages and SDK traffic to a RemoteRuntimeExecute, which queues
 * them and writes the files. Init creates it only if the stored setting allows, and the write
 * methods test that pointer, not the flag, so they do nothing while it is null. Log entries come
 * through a listener, SDK traffic through two static hooks, and server messages from scripts. The
 * last four setters store preferences that Init reads at the next start.
 */
#include "devtools/remote/capture/log_files.h"

#include <filesystem>
#include <stdexcept>

#include "base/files.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "core/io_helper.h"
#include "platform/device/preferences.h"
#include "platform/scene/scripted_singleton.h"
#include "sdk/bridge/net_monitor.h"
#include "sdk/bridge/sdk_manager.h"

namespace fs = std::filesystem;
namespace IOHelper = Engine::Ambrel::IOHelper;
using platform::Preferences, platform::Text;

namespace RemoteNetDebug {
namespace {

void Fill(LocalDirector& folder, const std::string& path) {
  for (const fs::directory_entry& entry : fs::directory_iterator(path)) {
    const std::string fullName = entry.path();
    if (!entry.is_directory()) {
      folder.ChildFileList.push_back(
          {IOHelper::GetFileNameWithoutExt(fullName), IOHelper::GetExtension(fullName), fullName});
    } else if (!entry.is_symlink()) {  // a link could lead out of the root, or round in a circle
      // The reference stays valid during the recursion, which adds to the child's own lists and
      // not to this one.
      LocalDirector& child = folder.ChildDirectorList.emplace_back();
      child.DirectorName = entry.path().filename();
      child.DirectorFullName = fullName;
      Fill(child, fullName);
    }
  }
}

}  // namespace

std::string RuntimeSaveToLocal::LogRoot() {
  return IOHelper::Combine({platform::GetFolders().persistent, RemoteNetHelper::PhoneSaveDirectorName});
}

LocalDirector RuntimeSaveToLocal::GetLocalSaveFileNames() const {
  HOTFIX(this);
  // The iterator in Fill throws if the folder is missing, so it is created first; a new folder
  // gives a root without children.
  fs::create_directories(phoneLogsPath);
  LocalDirector root;
  root.DirectorName = "Root";
  root.DirectorFullName = "...";
  Fill(root, phoneLogsPath);
  return root;
}

// ---- start and end ----

void RuntimeSaveToLocal::Init() {
  HOTFIX(this);
  // OnDestory releases execute but leaves the pointer set, so a later Init returns here and
  // doesn't start the writing again.
  if (execute) return;
  // Set before the return for switched-off writing, as GetLocalSaveFileNames needs the path in
  // that case too.
  phoneLogsPath = LogRoot();
  // Only the value 1 turns writing on. With nothing stored, the default true converts to 1.
  CanWriteLocalLog = Preferences::GetInt(RemoteNetHelper::kWriteKey, CAN_WRITE_LOCAL_LOG) == 1;
  platform::LogInfo(std::string("canWriteLocalLog     ") + (CanWriteLocalLog ? "True" : "False"));
  if (!CanWriteLocalLog) return;

  execute = std::make_unique<RemoteRuntimeExecute>();
  execute->SetLogPath(phoneLogsPath);
  execute->Refresh();
  execute->SetFileSizeLimit(Preferences::GetInt(RemoteNetHelper::kSizeLimitKey, FILE_SIZE_LIMITE));
  execute->SetSaveDelayTime(Preferences::GetInt(RemoteNetHelper::kSaveDelayKey, SAVE_DELAY_TIME));
  execute->Start();
  // OnLogCallbackHandler uses execute without a null test, so the listener may only begin once
  // execute exists and is set up.
  listener_.emplace([this](const platform::LogEntry& entry) { OnLogCallbackHandler(entry); });
  SDKNetMonitor::WriteSDKInFile = {this, &RuntimeSaveToLocal::OnSdkTraffic};
  // SDK text arrives as LogType::Log but goes straight to WriteConsoleInFile, so the filter in
  // OnLogCallbackHandler, which drops plain log lines, doesn't hold it back.
  SDKManager::WriteConsoleInFile = {this, &RuntimeSaveToLocal::OnSdkText};
}

void RuntimeSaveToLocal::Flush() {
  if (execute) execute->Flush();
}

void RuntimeSaveToLocal::OnDestory() {
  HOTFIX(this);
  if (execute) execute->Release();
  listener_.reset();
  platform::LogInfo("RuntimeSaveToLocal OnDestory");
}

void RuntimeSaveToLocal::OnDestroy() {
  // The order counts: first no new lines from the log, then the queued ones are written, and only
  // then is the writer released.
  listener_.reset();
  Flush();
  if (execute) execute->Release();
}

// ---- lines ----

void RuntimeSaveToLocal::OnLogCallbackHandler(const platform::LogEntry& entry) {
  if (entry.kind == platform::LogKind::Warning || entry.kind == platform::LogKind::Log) return;
  if (execute->HasTold(entry.message)) return;
  WriteConsoleInFile(entry.message, ToLogType(entry.kind), entry.stack);
}

void RuntimeSaveToLocal::WriteConsoleInFile(std::string_view content, LogType logType,
                                            std::string_view stackTrack) {
  HOTFIX(this, content, logType, stackTrack);
  // The time is taken at the call, as the line may wait in the queue before it is written.
  if (execute) execute->WriteConsoleInFile({LocalNow(), logType, content, stackTrack});
}

void RuntimeSaveToLocal::WriteNetInFile(std::string_view cmd, std::string_view content,
                                        std::string_view stackTrace) {
  HOTFIX(this, cmd, content, stackTrace);
  if (execute) execute->WriteNetInFile({cmd, LocalNow(), WithoutReturn(content), stackTrace});
}

void RuntimeSaveToLocal::WriteSDKInFile(int cmd, std::string_view content, bool isUpMsg,
                                        std::string_view stackTrace) {
  HOTFIX(this, cmd, content, isUpMsg, stackTrace);
  if (!execute) return;
  // The lock lasts only for this statement, so it isn't held while the line is handed over below.
  if (const std::lock_guard lock(ignoredMutex_); sdkIgnorCmdDic.contains(cmd)) return;
  execute->WriteSDKInFile({{}, content, isUpMsg, cmd, LocalNow(), stackTrace});
}

void RuntimeSaveToLocal::AddSDKIgnoreCMD(int cmd) {
  HOTFIX(this, cmd);
  const std::lock_guard lock(ignoredMutex_);
  // Affects later calls only: a line already handed to execute is still written. Adding a number
  // twice changes nothing.
  sdkIgnorCmdDic.insert(cmd);
}

// ---- settings ----

void RuntimeSaveToLocal::SetFileName(std::string_view fileName) {
  HOTFIX(this, fileName);
  // With writing off, any name is ignored, even one that would throw below. With writing on, "a/b"
  // throws and "Player7" is accepted.
  if (!execute) return;
  // Scripts name the files after the player, whose name comes from outside.
  if (fileName.find_first_of(std::string_view("/\\\0", 3)) != fileName.npos)
    throw std::invalid_argument("no plain name for log files: " + std::string(fileName));
  execute->SetFileName(std::string(fileName));
  execute->Refresh();
}

void RuntimeSaveToLocal::OnCrossDay() {
  HOTFIX(this);
  if (execute) execute->Refresh();
}

void RuntimeSaveToLocal::SetWriteLocalFileOpen() {
  HOTFIX(this);
  Preferences::SetInt(RemoteNetHelper::kWriteKey, 1);
  // Scripts see the new value at once, but execute stays as Init left it: the flag can be true
  // while nothing is written, and false while writing goes on.
  CanWriteLocalLog = true;
}

void RuntimeSaveToLocal::SetWriteLocalFileOff() {
  HOTFIX(this);
  Preferences::SetInt(RemoteNetHelper::kWriteKey, 0);
  CanWriteLocalLog = false;
}

void RuntimeSaveToLocal::SetWriteLocalFileDelayTime(int newTime) {
  HOTFIX(this, newTime);
  Preferences::SetInt(RemoteNetHelper::kSaveDelayKey, newTime);
}

void RuntimeSaveToLocal::SetWriteLocalFileSizeLimit(int newSize) {
  HOTFIX(this, newSize);
  Preferences::SetInt(RemoteNetHelper::kSizeLimitKey, newSize);
}

DESCRIBE(RuntimeSaveToLocal, platform::Component) {
  DescribeSingleton(d);
  LOCALS(CanWriteLocalLog);
  STATICS(NET_RRMOVE_STR, SAVE_DELAY_TIME, FILE_SIZE_LIMITE, CAN_WRITE_LOCAL_LOG);
  METHODS(GetLocalSaveFileNames, AddSDKIgnoreCMD, SetFileName, OnCrossDay, SetWriteLocalFileOpen,
          SetWriteLocalFileOff, SetWriteLocalFileDelayTime, SetWriteLocalFileSizeLimit, OnDestory);
  // The three write methods are bound through lambdas because scripts pass Text, while the C++
  // side takes string_views.
  METHOD("WriteConsoleInFile", [](RuntimeSaveToLocal& self, const Text& content, LogType type,
                                  const Text& stack) { self.WriteConsoleInFile(content, type, stack); });
  METHOD("WriteNetInFile", [](RuntimeSaveToLocal& self, const Text& cmd, const Text& content,
                              const Text& stack) { self.WriteNetInFile(cmd, content, stack); });
  METHOD("WriteSDKInFile", [](RuntimeSaveToLocal& self, int cmd, const Text& content, bool isUpMsg,
                              const Text& stack) { self.WriteSDKInFile(cmd, content, isUpMsg, stack); });
}

}  // namespace RemoteNetDebug
