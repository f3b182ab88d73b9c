#include "sdk/client/tools/tools_default.h"

#include "base/files.h"
#include "base/json_tree.h"
#include "platform/device/browser.h"
#include "platform/device/device.h"
#include "platform/device/java.h"
#include "sdk/client/config.h"
#include "sdk/client/log.h"
#include "sdk/client/net/network.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/timer_manager.h"
#include "sdk/client/tools/audio_player.h"
#include "sdk/client/utils.h"

using namespace platform;

namespace VandSpace {
namespace {

using S = const std::string&;

void After(int seconds, VandTimmer::TimerCallback callback) {
  VandTimmer::Instance()->AddTimmer(
      std::make_shared<VandTimmer::TimmerEntity>(std::move(callback), false, 1, seconds, 0, false));
}

class ToolsDefault : public ITools {
 public:
  void StartRecord(S serverHost, S quality, int duration) override;
  void StopRecord() override;
  void CancelRecord() override;
  void PlayVideo(S voiceUrl) override;
  void StopPlayingVideo() override;

  Text GetPushToken() override { return ""; }
  void AddNotify(S, int, S) override {}
  void CleanAllNotify() override {}
  void RemoveNotify(S) override {}
  void UDPPush(S, S, S) override {}

  void SetCenterUrl(S centerUrl) override { Notch().Call("setCenterURl", centerUrl); }
  bool GetNotchScreen() override { return AskNotch("getNotchScreen"); }
  bool OpenNotchScreen() override { return AskNotch("openNotchScreen"); }
  void GetDeviceInfo() override { Notch().Call("getDeviceInfo"); }

  Text GetCarrierType() override { return "宽带"; }
  Text GetNetworkType() override { return "LAN"; }
  Text GetMemory() override {
    const std::int64_t bytes = std::int64_t(Device().memoryMegabytes) << 20;
    return JsonOf({{"freeMemory", bytes}, {"maxMemory", bytes}});
  }
  Text GetUSS() override { return "0"; }
  Text GetOSVersion() override { return Device().operatingSystem; }
  bool GetBatteryInfo() override {
    ReportResult(ToolCode::BATTERY_INFO_SUC, R"({"level":100,"scale":100,"isCharging":1})");
    return true;
  }
  void DownloadAndInstallApk(S, S) override {}
  void LaunchSettings() override {}
  bool CheckPermission(S) override { return true; }
  void RequestPermissions(const PermissionRequest& request) override;
  WebViewManager ShowWebview(const WebViewManager::Config& config) override;

  void Vortle_SetDeviceId(S) override {}
  void Vortle_SetDeviceModel(S) override {}
  void Vortle_SetUserSceneTag(S) override {}
  void Vortle_SetUserData(S) override {}
  void Vortle_SetUid(S) override {}
  void Vortle_ReportException(S, S) override {}
  void Vortle_ReportLog(S, S, S) override {}
  void Crashlytics_SetUId(S) override {}
  void Crashlytics_ReportLog(S) override {}
  void Crashlytics_ReportException(S, S) override {}

  int GetVersionCode() override { return 0; }

 private:
  const JavaObject& Notch();
  bool AskNotch(std::string_view method) {
    Notch().Call(method);
    return true;
  }
  void Upload() const;

  JavaObject notchObject;
  std::string _ServerHost;
  int _interval = 0;  // seconds of the last recording
  bool _IsCancelAutoUpload = false, _StopPlayAudio = false;
};

const JavaObject& ToolsDefault::Notch() {
  if (notchObject) return notchObject;
  const JavaObject jo = CurrentActivity();
  const auto notch = JavaClass("com.vand.defaultnotch.Notch").Call<JavaObject>("getInstance");
  notch.Get<JavaObject>("activity");
  notch.Set("activity", jo);
  notch.Call("hasNotch");
  notch.Call("setCenterURl", VandConfig::Get().domain + "/phone/phone_model/get_by_code");
  return notchObject = notch;  // a preparation that fails is tried again
}

void ToolsDefault::RequestPermissions(const PermissionRequest& request) {
  std::vector<std::string> granted = request.other.value_or(std::vector<std::string>());
  granted.insert(granted.end(), request.must.begin(), request.must.end());
  ReportResult(ToolCode::REQUEST_PERMISSION_RESULT_SUC,
               JsonOf({{"allGranted", true}, {"grantedList", granted}, {"deniedList", Dictionary::array()}}));
}

WebViewManager ToolsDefault::ShowWebview(const WebViewManager::Config& config) {
  const auto url = std::make_shared<std::string>();
  const auto keepUrl = [url](std::string_view json) {
    *url = TextOf(VandUtils::SafetyGetDictValue(ParseJson(json), "url"));
  };
  return WebViewManager(keepUrl, [url] { OpenInBrowser(*url); }).SetConfig(config);
}

void ToolsDefault::StartRecord(S serverHost, S, int duration) {
  _ServerHost = serverHost;
  _interval = duration;
  _IsCancelAutoUpload = false;
  After(duration, [this] {
    if (!_IsCancelAutoUpload) Upload();
  });
  ReportResult(ToolCode::AUDIO_RECORD_START, "Recording....");
}

void ToolsDefault::StopRecord() {
  _IsCancelAutoUpload = true;
  Upload();
}

void ToolsDefault::CancelRecord() {
  _IsCancelAutoUpload = true;
  ReportResult(ToolCode::AUDIO_RECORD_CANCEL, "cancel record audio");
}

void ToolsDefault::Upload() const {  // always the same file, since nothing was recorded
  const std::string audioFile =
      VandUtils::PathJoin({GetFolders().data, "VandSDK", "Resources", "VandSDK", "test_Audio.wav"});
  Log::i(audioFile);
  const auto onError = [](std::string_view error) { ReportResult(ToolCode::AUDIO_RECORD_FAIL, error); };
  const auto onSuc = [onError, time = _interval](std::string_view answer) {  // "success~<address>;"
    if (answer.find("success") == answer.npos) return onError(answer);
    answer.remove_suffix(1);
    ReportResult(ToolCode::AUDIO_RECORD_SUC,
                 JsonOf({{"url", answer.substr(answer.find('~') + 1)}, {"time", time}}));
  };
  VandNetwork::Instance()->UploadFile(_ServerHost, audioFile, onSuc, onError);
}

void ToolsDefault::PlayVideo(S voiceUrl) {
  Log::i("默认渠道，播放默认测试音频: " + voiceUrl);
  _StopPlayAudio = false;
  VandAudioPlayer::Instance()->StartAudio(voiceUrl, [this] {
    constexpr int kLength = 5;
    ReportResult(ToolCode::AUDIO_PLAY_START, "Start Play");
    After(kLength, [this] {
      if (!_StopPlayAudio) ReportResult(ToolCode::AUDIO_PLAY_COMPLETE, "Complete!");
    });
  });
}

void ToolsDefault::StopPlayingVideo() {
  _StopPlayAudio = true;
  VandAudioPlayer::Instance()->StopAudio([] { ReportResult(ToolCode::AUDIO_PLAY_STOP, "Stop Play"); });
}

}  // namespace

std::unique_ptr<ITools> CreateToolsDefault() { return std::make_unique<ToolsDefault>(); }

}  // namespace VandSpace
