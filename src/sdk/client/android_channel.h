// The channel of a phone: each operation is a method of the current activity, which hosts the SDK's native
// half. That half sends its results as messages to the object of VandSDKBridge.
#pragma once

#include "platform/scene/component.h"
#include "sdk/client/activity.h"
#include "sdk/client/channel.h"

namespace VandSpace {

// A failed Java call throws if a result should follow it; others are logged and return null or false.
class VandSDKAndroid : public IChannel {
 public:
  using Text = platform::Text;

  bool CheckChannelNative() override;
  Text GetInitUrl() override { return jo.Ask<Text>("getInitUrl"); }
  Text GetVandCenterDomain() override { return jo.Ask<Text>("getVandCenterDomain"); }
  Text GetVandRoleDomain() override { return jo.Ask<Text>("getVandRoleDomain"); }
  void InitSDK() override {}  // the native half starts by itself, and reports it unasked

  void Login() override { jo.Call("login"); }
  void SetLoginExtension(std::string_view data) override { jo.SDKCall("setLoginExtension", data); }
  Dictionary GetSDKExtension() override;
  void Pay(const VandPayInfo& payInfo, const Dictionary& productDic) override;
  void ReportRoleInfoToChannel(const VandRoleInfo& roleInfo) override;

  bool Logout() override { return IfSupported("isSupportLogout", "logout"); }
  bool SwitchLogin() override { return IfSupported("isSupportSwitchLogin", "switchLogin"); }
  bool Exit() override { return IfSupported("isSupportExit", "exit"); }

  Text GetChannelId() override { return jo.Ask<Text>("getChannelId"); }
  Text GetSubChannelId() override { return jo.Ask<Text>("getSubChannelId"); }
  Text ExtendFunc(std::string_view funcName, const Dictionary& dictionary) override;
  void NotifyNative(int code, std::string_view data) override { jo.SDKCall("notifyNative", code, data); }
  void DealProductList(std::string_view data) override { jo.Call("dealProductList", data); }
  Text GetVandSDKParam(std::string_view key) override { return jo.Ask<Text>("getVandSDKParam", key); }

 private:
  bool IfSupported(std::string_view question, std::string_view method) const;
  Activity jo;
};

// On the object "(vandsdk_callback)", to which the native half sends results.
class VandSDKBridge : public platform::Component {
 public:
  static platform::Ref<VandSDKBridge> GetInstance();

  void OnAndroidResult(std::string_view jsonData);  // {"code": 101, "msg": "..."}; throws for anything else
  void OnIOSResult(std::string_view jsonData) { OnAndroidResult(jsonData); }
  void OnPCResult(int code, std::string_view result);

  void OnFrame() override;  // goes on with payments, and answers the requests that were dropped

  // Messages that are only logged.
  void OnInitSuc(std::string_view msg) { Note("OnInitSuc,", msg); }
  void OnLoginSuc(std::string_view jsonData) { Note("OnLoginSuc,", jsonData); }
  void OnSwitchLogin(std::string_view jsonData) { Note("OnSwitchLogin,", jsonData); }
  void OnLogout() { Note("OnLogout", ""); }
  void OnPaySuc(std::string_view msg) { Note("OnPaySuc", msg); }
  void OnRealName(std::string_view jsonData) { Note("OnRealName,", jsonData); }

 private:
  static void Note(std::string_view what, std::string_view text);
  static inline platform::Ref<VandSDKBridge> _instance;
};

namespace VandUtils {

inline bool HasNative() { return VandSDKAndroid().CheckChannelNative(); }

}  // namespace VandUtils
}  // namespace VandSpace
