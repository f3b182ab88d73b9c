#include "devtools/remote/link/server_data.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "devtools/remote/link/saved_logs.h"

namespace RemoteNetDebug {

using RuntimeNet::NetMessageRecord;
using Names = RemoteNetHelper;
using Saved = RemoteEditorDataTool;

template <class Record>
static void Append(std::vector<Record>& all, std::vector<Record>& more) {
  std::ranges::move(more, std::back_inserter(all));
}

struct RunTimeNetServerData::Keeper {
  RunTimeNetServerData& data;

  void operator()(std::monostate) {}
  void operator()(LogInfo& line) { data.logInfoList.push_back(std::move(line)); }
  void operator()(NetMessageRecord& message) { data.netMessageRecords.push_back(std::move(message)); }
  void operator()(SDKNetMonitorData& call) { data.sdkDataList.push_back(std::move(call)); }
  void operator()(UserInfoData& user) { data.userInfoData = std::move(user); }
  void operator()(LocalDirector& tree) { data.localDirectorData = std::move(tree); }
  void operator()(AmbrelComponents& components) { data.UComponents = std::move(components); }
  void operator()(AmbrelSceneList& scenes) {
    data.LastRuntimeScene = std::exchange(data.RuntimeSceneData, std::move(scenes));
  }
  void operator()(CacheUnionData& cache) {
    data.AddList(std::move(cache.LogInfos));
    data.AddList(std::move(cache.NetDatas));
    data.AddList(std::move(cache.SdkDatas));
    for (const CMD cmd : {CMD::ConsoleLog, CMD::NetLog, CMD::SDKLog}) data.Invoke(cmd);
  }
  void operator()(ErrorMsg& error) { platform::LogError(error.Content); }
  void operator()(RuntimeLocalSaveLog& file) { data.KeepFile(file); }
  void operator()(RuntimeLocalFile& file) { data.KeepDownload(file); }
};

void RunTimeNetServerData::OnGetData(CMD cmd, std::string_view bytes) {
  AddItem(ReadOnTool(cmd, bytes));
  Invoke(cmd);
}

void RunTimeNetServerData::AddItem(ToolRecord obj) { std::visit(Keeper{*this}, obj); }
void RunTimeNetServerData::AddList(std::vector<LogInfo> list) { Append(logInfoList, list); }
void RunTimeNetServerData::AddList(std::vector<NetMessageRecord> list) { Append(netMessageRecords, list); }
void RunTimeNetServerData::AddList(std::vector<SDKNetMonitorData> list) { Append(sdkDataList, list); }

void RunTimeNetServerData::ClearAllList() {
  logInfoList.clear();
  netMessageRecords.clear();
  sdkDataList.clear();
}

void RunTimeNetServerData::ClearAllData() {
  userInfoData.reset();
  localDirectorData.reset();
  RuntimeSceneData = LastRuntimeScene = std::nullopt;
  UComponents.reset();
}

void RunTimeNetServerData::BindUpdateHandle(CMD cmd, platform::Delegate<void()> update) {
  updateHandle[cmd] = std::move(update);
}

void RunTimeNetServerData::Invoke(CMD cmd) {
  const auto bound = updateHandle.find(cmd);
  if (bound != updateHandle.end() && bound->second) bound->second();
}

// ---- files ----

void RunTimeNetServerData::KeepFile(const RuntimeLocalSaveLog& file) {
  const auto keep = [&](std::string_view prefix, auto read, CMD cmd) {
    if (!file.FileName.starts_with(prefix)) return;
    const std::string path = Saved::SaveLogFromNet(file.FileName + file.FileExtendName, file.LogContent);
    if (!path.empty()) AddList(read(path));
    Invoke(cmd);
  };
  keep(Names::LogStartNameWith, Saved::ReadConsoleLog, CMD::ConsoleLog);
  keep(Names::NetLogStartNameWith, Saved::ReadPlaintextNetLogByContent, CMD::NetLog);
  keep(Names::SDKLogStartNameWith, Saved::ReadPlaintextSDKLogByContent, CMD::SDKLog);
}

void RunTimeNetServerData::ExpectDownload(const DownLoadMultiFileName& request) {
  if (!request.DownLoadFileName.empty()) requestedFolders_.push_back(request.SaveFilePath);
}

void RunTimeNetServerData::KeepDownload(const RuntimeLocalFile& file) {
  for (const auto prefix : {Names::LogStartNameWith, Names::NetLogStartNameWith, Names::SDKLogStartNameWith})
    if (file.FileName.starts_with(prefix))
      tmpFileList.push_back(Saved::SaveLogFromNet(file.FileName + file.FileExtendName, file.LogContent));
  if (!file.IsLastFile) return;
  const std::vector<std::string> files = std::exchange(tmpFileList, {});
  if (requestedFolders_.empty()) return platform::LogError("a download that was not asked for");
  auto request = std::ranges::find(requestedFolders_, file.SaveDirectorPath);
  if (request == requestedFolders_.end()) request = requestedFolders_.begin();
  const std::string folder = *request;
  requestedFolders_.erase(requestedFolders_.begin(), request + 1);  // earlier requests got no answer
  Saved::MoveFilesInDirector(folder, files);
}

}  // namespace RemoteNetDebug
