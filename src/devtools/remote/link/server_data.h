// The desktop tool's data centre: keeps what the device sends, saves the log files that it is given, and then
// calls what the tool has bound to the command. Main thread only.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "devtools/remote/link/commands.h"

namespace RemoteNetDebug {

class RunTimeNetServerData : public IDataCenter {
 public:
  // All that have come, in order, over all connections.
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

  void BindUpdateHandle(CMD cmd, platform::Delegate<void()> update);  // in place of an earlier one
  void RemoveUpdateHandle(CMD cmd) { updateHandle.erase(cmd); }
  void Invoke(CMD cmd);

  void OnGetData(CMD cmd, std::string_view bytes) override;
  void AddItem(ToolRecord obj);
  void AddList(std::vector<LogInfo> list);
  void AddList(std::vector<RuntimeNet::NetMessageRecord> list);
  void AddList(std::vector<SDKNetMonitorData> list);

  // Told by the facade of each download that the tool asks for: files move to no other folder, whatever the
  // device says.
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
