// The phone's services other than login and payment, as a back end implements them. What the native side
// answers later comes as a result with a ToolCode. A returned Text is null if there is no answer.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/array.h"
#include "sdk/client/tools/web_view.h"

namespace VandSpace {

struct IAudio {
  virtual ~IAudio() = default;
  virtual void StartRecord(const std::string& serverHost, const std::string& quality, int duration) = 0;
  virtual void StopRecord() = 0;
  virtual void CancelRecord() = 0;
  virtual void PlayVideo(const std::string& voiceUrl) = 0;
  virtual void StopPlayingVideo() = 0;
};

struct IPush {
  virtual ~IPush() = default;
  virtual platform::Text GetPushToken() = 0;  // returns ""; the token comes unasked, as PUSH_TOKEN
  virtual void AddNotify(const std::string& content, int delay, const std::string& jobId) = 0;
  virtual void CleanAllNotify() = 0;
  virtual void RemoveNotify(const std::string& jobId) = 0;
  virtual void UDPPush(const std::string& serverHost, const std::string& serverPort,
                       const std::string& userId) = 0;
};

struct IScreen {
  virtual ~IScreen() = default;
  virtual void SetCenterUrl(const std::string& centerUrl) = 0;
  // These two say whether Java has been asked; it answers later.
  virtual bool GetNotchScreen() = 0;
  virtual bool OpenNotchScreen() = 0;  // lets the game draw beside the notch
  virtual void GetDeviceInfo() = 0;
};

struct PermissionRequest {
  std::optional<std::vector<std::string>> other;  // optional VandPermissionCodes
  std::vector<std::string> must;
  platform::Text reasonMsg, positiveMsg, negativeMsg, settingsMsg;  // null: the default text
};

struct IUtil {
  virtual ~IUtil() = default;
  virtual platform::Text GetCarrierType() = 0;
  virtual platform::Text GetNetworkType() = 0;
  virtual platform::Text GetMemory() = 0;
  virtual platform::Text GetUSS() = 0;
  virtual bool GetBatteryInfo() = 0;  // whether it will be answered
  virtual void DownloadAndInstallApk(const std::string& version, const std::string& url) = 0;
  virtual platform::Text GetOSVersion() = 0;
  virtual bool CheckPermission(const std::string& permission) = 0;
  virtual void RequestPermissions(const PermissionRequest& request) = 0;
  virtual WebViewManager ShowWebview(const WebViewManager::Config& config) = 0;  // shown by its Create()
  virtual void LaunchSettings() = 0;
};

struct ICrash {  // two services for crash reports
  virtual ~ICrash() = default;
  virtual void Vortle_SetDeviceId(const std::string& deviceId) = 0;
  virtual void Vortle_SetDeviceModel(const std::string& deviceModel) = 0;
  virtual void Vortle_SetUserSceneTag(const std::string& userSceneTag) = 0;
  virtual void Vortle_SetUserData(const std::string& userData) = 0;
  virtual void Vortle_SetUid(const std::string& uid) = 0;  // also sets the device's id and model
  virtual void Vortle_ReportException(const std::string& exceptionType, const std::string& data) = 0;
  virtual void Vortle_ReportLog(const std::string& tag, const std::string& logLevel,
                                const std::string& data) = 0;
  virtual void Crashlytics_SetUId(const std::string& uid) = 0;
  virtual void Crashlytics_ReportLog(const std::string& data) = 0;
  virtual void Crashlytics_ReportException(const std::string& exceptionType, const std::string& data) = 0;
};

struct INativeFunction {
  virtual ~INativeFunction() = default;
  virtual int GetVersionCode() = 0;
};

struct ITools : IAudio, IPush, IScreen, IUtil, ICrash, INativeFunction {};

}  // namespace VandSpace
