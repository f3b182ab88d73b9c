// The desktop tool's end of the remote debugger: keeps the records that the device sends, saves its log
// files, and then calls what the tool has bound to the command. Main thread only.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "devtools/remote/link/commands.h"

namespace RemoteNetDebug {

class RunTimeNetServerData : public IDataCenter {
 public:
  // All records received, in order, over all connections.
  std::vector<LogInfo> logInfoList;
  std::vector<RuntimeNet::NetMessageRecord> netMessageRecords;
  std::vector<SDKNetMonitorData> sdkDataList;
  void ClearAllList();

  // The latest answers.
  std::optional<UserInfoData> userInfoData;
  std::optional<LocalDirector> localDirectorData;
  std::optional<AmbrelSceneList> RuntimeSceneData, LastRuntimeScene;  // and the one before it
  std::optional<AmbrelComponents> UComponents;
  void ClearAllData();

  void BindUpdateHandle(CMD cmd, platform::Delegate<void()> update);  // replaces an earlier one
  void RemoveUpdateHandle(CMD cmd) { updateHandle.erase(cmd); }
  void Invoke(CMD cmd);

  void OnGetData(CMD cmd, std::string_view bytes) override;
  void AddItem(ToolRecord obj);
  void AddList(std::vector<LogInfo> list);
  void AddList(std::vector<RuntimeNet::NetMessageRecord> list);
  void AddList(std::vector<SDKNetMonitorData> list);

  // NetRemoteConnect calls this for each download that the tool requests: files move to no other folder,
  // whatever the device says.
  void ExpectDownload(const DownLoadMultiFileName& request);

 private:
  struct Keeper;
  void KeepFile(const RuntimeLocalSaveLog& file);
  void KeepDownload(const RuntimeLocalFile& file);

  std::map<CMD, platform::Delegate<void()>> updateHandle;
  std::vector<std::string> tmpFileList;  // saved so far in this download
  std::vector<std::string> requestedFolders_;
};

}  // namespace RemoteNetDebug
