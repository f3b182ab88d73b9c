#include "sdk/client/tools/tools_android.h"

#include "base/json_tree.h"
#include "platform/device/device.h"
#include "sdk/client/activity.h"
#include "sdk/client/dictionary.h"

using namespace platform;

namespace VandSpace {
namespace {

using S = const std::string&;

constexpr std::string_view kNotch = "com.vand.mixsdk.plugin.VandQNNotch";
constexpr std::string_view kAudio = "com.vand.mixsdk.plugin.VandQNAudio";
constexpr std::string_view kPush = "com.vand.mixsdk.plugin.VandQNPush";
constexpr std::string_view kTools = "com.vand.mixsdk.utils.VandTools";
constexpr std::string_view kVortle = "com.vand.mixsdk.vortle.VortleManager";
constexpr std::string_view kCrash = "com.vand.mixsdk.crashlytics.CrashlyticsManager";

class ToolsAndroid : public ITools {
 public:
  void StartRecord(S serverHost, S quality, int duration) override {
    Tell(kAudio, "startRecordVideo", {serverHost, quality, std::to_string(duration)});
  }
  void StopRecord() override { Tell(kAudio, "stopRecordVideo"); }
  void CancelRecord() override { Tell(kAudio, "cancelRecordVideo"); }
  void PlayVideo(S voiceUrl) override { Tell(kAudio, "startPlayVideo", {voiceUrl}); }
  void StopPlayingVideo() override { Tell(kAudio, "stopPlayVideo"); }

  Text GetPushToken() override { return ""; }
  void AddNotify(S content, int delay, S jobId) override {
    Tell(kPush, "addNotify", {content, std::to_string(delay), jobId});
  }
  void CleanAllNotify() override { Tell(kPush, "cleanAllNotify"); }
  void RemoveNotify(S jobId) override { Tell(kPush, "removeNotify", {jobId}); }
  void UDPPush(S host, S port, S userId) override { Tell(kPush, "UDPPush", {host, port, userId}); }

  void SetCenterUrl(S centerUrl) override { Tell(kNotch, "setCenterURl", {centerUrl}); }
  bool GetNotchScreen() override { return Tell(kNotch, "getNotchScreen"); }
  bool OpenNotchScreen() override { return Tell(kNotch, "openNotchScreen"); }
  void GetDeviceInfo() override { Tell(kNotch, "getDeviceInfo"); }

  Text GetCarrierType() override { return Ask(kTools, "getCarrierType"); }
  Text GetNetworkType() override { return Ask(kTools, "getNetworkType"); }
  Text GetMemory() override { return Ask(kTools, "getMemory"); }
  Text GetUSS() override { return Ask(kTools, "getUSS"); }
  Text GetOSVersion() override { return Ask(kTools, "getOSVersion"); }
  bool GetBatteryInfo() override { return Tell(kTools, "getBatteryInfo"); }
  void DownloadAndInstallApk(S version, S url) override {
    Tell(kTools, "downloadAndInstallApk", {version, url});
  }
  void LaunchSettings() override { Tell(kTools, "launchSettings"); }
  bool CheckPermission(S permission) override { return jo.Ask<bool>("checkPermission", permission); }
  void RequestPermissions(const PermissionRequest& request) override;
  WebViewManager ShowWebview(const WebViewManager::Config& config) override;

  void Vortle_SetDeviceId(S deviceId) override { Tell(kVortle, "vortleSetDeviceId", {deviceId}); }
  void Vortle_SetDeviceModel(S model) override { Tell(kVortle, "vortleSetDeviceModel", {model}); }
  void Vortle_SetUserSceneTag(S tag) override { Tell(kVortle, "vortleSetUserSceneTag", {tag}); }
  void Vortle_SetUserData(S userData) override { Tell(kVortle, "vortleSetUserData", {userData}); }
  void Vortle_SetUid(S uid) override;
  void Vortle_ReportException(S type, S data) override {
    Tell(kVortle, "vortleReportException", {type, data});
  }
  void Vortle_ReportLog(S tag, S level, S data) override {
    Tell(kVortle, "vortleReportLog", {tag, level, data});
  }
  void Crashlytics_SetUId(S uid) override { Tell(kCrash, "crashlyticsSetUid", {uid}); }
  void Crashlytics_ReportLog(S data) override { Tell(kCrash, "crashlyticsReportLog", {data}); }
  void Crashlytics_ReportException(S type, S data) override {
    Tell(kCrash, "crashlyticsReportException", {type, data});
  }

  int GetVersionCode() override;

 private:
  bool Tell(std::string_view plugin, std::string_view method, const std::vector<std::string>& texts = {}) {
    return jo.SDKCall("callPluginFunc", plugin, method, texts);
  }
  Text Ask(std::string_view plugin, std::string_view method) {
    return jo.Ask<Text>("callPluginFuncWithReturn", plugin, method, std::vector<std::string>());
  }

  Activity jo;
};

void ToolsAndroid::RequestPermissions(const PermissionRequest& request) {
  const auto words = [](const Text& given, std::string_view usual) { return given ? given.View() : usual; };
  jo.SDKCall("requestPermissions",
             JsonOf({{"mustPermissions", request.must},
                     {"otherPermissions", request.other ? Dictionary(*request.other) : Dictionary()},
                     {"reasonMsg", words(request.reasonMsg, "我们需要这些权限才能正常执行")},
                     {"positiveMsg", words(request.positiveMsg, "我已明白")},
                     {"negativeMsg", words(request.negativeMsg, "取消")},
                     {"settingsMsg", words(request.settingsMsg, "您需要去应用程序设置当中手动开启权限")}}));
}

WebViewManager ToolsAndroid::ShowWebview(const WebViewManager::Config& config) {
  WebViewManager view([jo = jo](std::string_view json) { jo.SDKCall("setWebViewConfig", json); },
                      [jo = jo] { jo.SDKCall("createWebView"); });
  return view.SetConfig(config);
}

void ToolsAndroid::Vortle_SetUid(S uid) {
  Vortle_SetDeviceId(Device().uniqueId);
  Vortle_SetDeviceModel(Device().model);
  Tell(kVortle, "vortleSetUid", {uid});
}

int ToolsAndroid::GetVersionCode() {
  int code = 0;
  jo.Try([&](const JavaObject& activity) {
    const auto packages = activity.Call<JavaObject>("getPackageManager");
    const auto name = activity.Call<Text>("getPackageName");
    code = packages.Call<JavaObject>("getPackageInfo", name, 0).Get<int>("versionCode");
  });
  return code;
}

}  // namespace

std::unique_ptr<ITools> CreateToolsAndroid() { return std::make_unique<ToolsAndroid>(); }

}  // namespace VandSpace
