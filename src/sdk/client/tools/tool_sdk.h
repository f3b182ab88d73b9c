// The phone's services and analytics as the game's adapters call them: tools.h and analytics.h say what each
// does. The back end is chosen at the first use. Main thread only.
#pragma once

#include <memory>

#include "sdk/client/result_codes.h"
#include "sdk/client/tools/analytics.h"
#include "sdk/client/tools/tools.h"

namespace VandSpace {

enum class VoiceQuality : int { Low, Middle, Hight };

class ToolSDK : public ToolCode {
  using S = const std::string&;
  using Text = platform::Text;

 public:
  ToolSDK() { Init(); }
  static ToolSDK& GetInstance() { return Lasting<ToolSDK>(); }

  void AddNotify(S content, int delay, S jobId) { toolSDK->AddNotify(content, delay, jobId); }
  void CleanAllNotify() { toolSDK->CleanAllNotify(); }
  void RemoveNotify(S jobId) { toolSDK->RemoveNotify(jobId); }
  void UDPPush(S serverHost, S serverPort, S userId) { toolSDK->UDPPush(serverHost, serverPort, userId); }
  void GetPushToken() { toolSDK->GetPushToken(); }

  void StartRecord(S serverHost, VoiceQuality quality, int duration);  // seconds
  void StopRecord() { toolSDK->StopRecord(); }
  void CancelRecord() { toolSDK->CancelRecord(); }
  void PlayVideo(S voiceUrl) { toolSDK->PlayVideo(voiceUrl); }
  void StopPlayingVideo() { toolSDK->StopPlayingVideo(); }

  void SetCenterUrl(S centerUrl) { toolSDK->SetCenterUrl(centerUrl); }
  bool GetNotchScreen() { return toolSDK->GetNotchScreen(); }
  bool OpenNotchScreen() { return toolSDK->OpenNotchScreen(); }
  void GetDeviceInfo() { toolSDK->GetDeviceInfo(); }

  Text GetCarrierType() { return toolSDK->GetCarrierType(); }
  Text GetNetworkType() { return toolSDK->GetNetworkType(); }
  Text GetOSVersion() { return toolSDK->GetOSVersion(); }
  Text GetMemory() { return toolSDK->GetMemory(); }
  Text GetUSS() { return toolSDK->GetUSS(); }
  bool GetBatteryInfo() { return toolSDK->GetBatteryInfo(); }
  int GetVersionCode() { return toolSDK->GetVersionCode(); }
  void DownloadAndInstallApk(S version, S url) { toolSDK->DownloadAndInstallApk(version, url); }
  bool CheckPermission(S permission) { return toolSDK->CheckPermission(permission); }
  void RequestPermissions(const PermissionRequest& request) { toolSDK->RequestPermissions(request); }
  WebViewManager ShowWebview(const WebViewManager::Config& config) { return toolSDK->ShowWebview(config); }
  void LaunchSettings() { toolSDK->LaunchSettings(); }

  void Vortle_SetDeviceId(S deviceId) { toolSDK->Vortle_SetDeviceId(deviceId); }
  void Vortle_SetDeviceModel(S deviceModel) { toolSDK->Vortle_SetDeviceModel(deviceModel); }
  void Vortle_SetUserSceneTag(S userSceneTag) { toolSDK->Vortle_SetUserSceneTag(userSceneTag); }
  void Vortle_SetUserData(S userData) { toolSDK->Vortle_SetUserData(userData); }
  void Vortle_SetUid(S uid) { toolSDK->Vortle_SetUid(uid); }
  void Vortle_ReportException(S type, S data) { toolSDK->Vortle_ReportException(type, data); }
  void Vortle_ReportLog(S tag, S logLevel, S data) { toolSDK->Vortle_ReportLog(tag, logLevel, data); }
  void Crashlytics_SetUId(S uid) { toolSDK->Crashlytics_SetUId(uid); }
  void Crashlytics_ReportLog(S data) { toolSDK->Crashlytics_ReportLog(data); }
  void Crashlytics_ReportException(S type, S data) { toolSDK->Crashlytics_ReportException(type, data); }

  void SetDordorConfig(S appId, S serverUrl, bool enableLog, bool autoLog) {
    Analytics().SetDordorConfig(appId, serverUrl, enableLog, autoLog);
  }
  void DordorDataSetID(S id) { Analytics().SetAccountID(id); }
  std::string DordorDataGetDistinctId() { return Analytics().GetAccountID(); }
  void DordorData_track(S eventName, Dictionary& properties) { Analytics().Track(eventName, properties); }
  void DordorData_user(Dictionary& properties) { Analytics().UserSet(properties); }
  void DordorData_SuperProperties(const Dictionary& properties) {
    Analytics().DordorData_SuperProperties(properties);
  }
  void DordorDataFlush() { Analytics().Flush(); }
  void GameStepInfo(std::string_view step, const Dictionary& dict) { Analytics().StepTrack(step, dict); }

 private:
  void Init();
  static DorDorSDK& Analytics() { return DorDorSDK::GetInstance(); }

  std::unique_ptr<ITools> toolSDK;
};

}  // namespace VandSpace
