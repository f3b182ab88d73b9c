// The interface of the older account SDK, whose accounts are phone numbers. The stand-alone channel logs
// players in through it. Every outcome goes to a callback given to QNSDKInterface::init. Main thread only.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/delegate.h"
#include "platform/scene/scene.h"
#include "sdk/client/lasting.h"

namespace QNSDKSpace {

struct QNChargeInfo;

struct QNSDKCallback {  // any may be empty
  using WithText = platform::Delegate<void(std::string_view)>;

  platform::Delegate<void()> onInitSuc, onInitFail;
  platform::Delegate<void(std::string_view phone, std::string_view uid, std::string_view token)> onLoginSuc;
  WithText onLoginFail;
  WithText onGetBalanceSuc, onGetBalanceFail;  // get the balance; a message
  WithText onChargeSuc, onChargeFail;  // get the order's id; a message
};

class QNSDK {
 public:
  bool isInited = false;
  QNSDKCallback sdkCallback;
  std::map<std::string, platform::Ref<platform::SceneObject>> panels;  // filled by callers; so is `root`
  platform::Ref<platform::SceneObject> root;

  static QNSDK& GetInstance() { return VandSpace::Lasting<QNSDK>(); }
  template <class Callback, class... A>
  static void Notify(Callback QNSDKCallback::* which, const A&... arguments) {
    if (const Callback callback = GetInstance().sdkCallback.*which) callback(arguments...);
  }

  void init();  // a second call only logs
  void login();
  void getBalance();
  void charge(const QNChargeInfo& payInfo);

  void hideAllPanel();
  void hideSDK();
  void showSDK();

 private:
  bool NeedInit() const;
};

class QNSDKInterface {
 public:
  static QNSDKInterface& Instance() { return VandSpace::Lasting<QNSDKInterface>(); }

  void init(std::string_view pid, std::string_view mark, QNSDKCallback sdkCallback);  // `mark` is not read
  void login() { QNSDK::GetInstance().login(); }
  void getBalance() { QNSDK::GetInstance().getBalance(); }
  void charge(const QNChargeInfo& payInfo) { QNSDK::GetInstance().charge(payInfo); }

  const std::string& getPid() const { return pid; }
  std::string getMark() const;  // QNOperation's

 private:
  std::string pid;
};

}  // namespace QNSDKSpace
