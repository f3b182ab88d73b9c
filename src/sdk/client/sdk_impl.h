// The middle of the SDK. It chooses the channel, and every outcome, whether from the channel, the SDK's
// server or one of its screens, comes to OnResult as a code and a text. From there it goes to the game's
// listeners or leads to the next step, as result_codes.cpp says. Main thread only.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/client/channel.h"
#include "sdk/client/lasting.h"
#include "sdk/client/net/data_sdk.h"
#include "sdk/client/result_codes.h"
#include "sdk/client/role_and_payment.h"
#include "sdk/client/schedulers.h"

namespace VandSpace {

class VandSDKListener {
 public:
  virtual ~VandSDKListener() = default;
  virtual void OnResult(int code, std::string_view data) = 0;  // a message in the SDK's language, or JSON
};

class VandSDKImpl {
 public:
  static VandSDKImpl& GetInstance() { return Lasting<VandSDKImpl>(); }

  // One more; refused while listeners are called.
  void SetListener(std::shared_ptr<VandSDKListener> listener);
  void SetVandSDK(std::shared_ptr<IChannel> channel) { vandSDK = std::move(channel); }

  // The game hears Init_Suc once the channel is up and the server's addresses are known, or Init_Fail; it may
  // then try again. Without `initUrl` the addresses follow from the channel's domains.
  void Init(bool isDebug, std::string_view initUrl);
  void OnResult(int code, std::string_view data);  // `data` may be the key of a text
  void CallbackToGame(int code, std::string_view data);  // what a listener throws is logged

  // The server's operations, which net/data_sdk.h explains. Before Init they do nothing. Those of the first
  // group wait their turn behind others of their kind.
  void GetInitExtraData();
  void GetRecentServerAndRole();
  void GetServerList(bool getRoleInfo);
  void GetServer(std::string serverId, std::vector<std::string> otherIds);
  void LoginServer(std::string serverId);
  void UnbindCharacter(std::string serverId, std::string roleId, std::string serverPath);
  // An undefined code is warned of, and sent all the same.
  void GetGameNotices(platform::Text langCode);
  void GetProductList(platform::Text langCode, platform::Text currencyCode);

  void GetServerCharNum(std::vector<std::string>& serverIds);
  void GetAppInfo();
  void DeleteAccount();

  // The updaters of patch/. Asking for information waits its turn, too.
  void GetHotUpdateInfo();
  void GetHotUpdateInfo2();
  void GetGameResUpdataInfo(std::string version);
  void StartHotUpdate() {
    AskServer("StartHotUpdate", [](IData& server) { server.StartHotUpdate(); });
  }
  void StartHotUpdate2() {
    AskServer("StartHotUpdate2", [](IData& server) { server.StartHotUpdate2(); });
  }
  void StartDownloadGameRes() {
    AskServer("StartDownloadGameRes", [](IData& server) { server.StartDownloadGameRes(); });
  }
  static std::string GetHotCacheDir();  // all three share one folder
  static void ClearCache();
  static void ClearCache2() { ClearCache(); }

  // login.cpp. At the channel, then at the SDK's server, which may demand a real name or send the player
  // away. The game hears Login_Suc with the server's data but not its token, or Login_Fail.
  void LoginChannel();  // in the next frame; one for all calls until then
  void GetVandSDKUidAndToken(std::string_view data);  // the second step, with the channel's login data

  // payment.cpp. The product is looked up, the server makes an order, the channel takes the money.
  void Pay(VandPayInfo payInfo);  // in the next frame; the last of the calls until then
  void Pay(std::string_view jsonData);
  void ReportRoleInfo(const VandRoleInfo& roleInfo);  // to the channel; some kinds also to the server
  void ReportRoleInfo(std::string_view jsonData);
  static VandRoleInfo EncodeRoleInfo(std::string_view jsonData, bool isReport);  // throws for a bad number

  void ShowExitDialog();  // for channels without one
  void InitOperation();  // reads the operator's mark for analytics

  // Whether the channel sees to it itself.
  bool Logout() { return AskChannel("Logout", &IChannel::Logout); }
  bool SwitchLogin() { return AskChannel("SwitchLogin", &IChannel::SwitchLogin); }
  bool Exit() { return AskChannel("Exit", &IChannel::Exit); }

  // Absent without a channel.
  platform::Text GetChannelId() const { return vandSDK ? vandSDK->GetChannelId() : platform::Text(); }
  platform::Text GetSubChannelId() const { return vandSDK ? vandSDK->GetSubChannelId() : platform::Text(); }
  platform::Text GetVandSDKParam(std::string_view key) const;
  platform::Text ExtendFuc(std::string_view funcName, const Dictionary& dictionary);
  platform::Text ExtendFuc(std::string_view extendData);  // {"funcName": "share", "data": "{...}"}

  static bool IsTestChannel();  // numbered below 100; throws when its id is no number

 private:
  class InnerVandSDKListener : public VandSDKListener {
   public:
    void OnResult(int code, std::string_view data) override;
  };
  static constexpr float kInterval = 3;  // seconds between two requests of one kind to the server

  void ChooseChannel();
  void LearnAddresses(std::string_view initUrl);
  void FindAddresses();
  bool AskChannel(std::string_view name, bool (IChannel::*operation)());
  using ServerCall = platform::Delegate<void(IData&)>;
  void AskServer(std::string_view name, const ServerCall& call);
  void AskServerInTurn(SerialExecute& queue, const char* name, ServerCall call);

  void OnChannelLoginSuc(std::string_view result);
  void OnChannelLoginFail(std::string_view msg);
  bool CheckRealName(const Dictionary& data);  // false while the form is open
  void OnRealNameSuc(int flag, std::string_view crc);
  void OnRealNameFail(std::string_view msg);
  void DealFCM(const Dictionary& data);

  // A payment and its product travel with their request, since the next may begin before the answer.
  void CreateVandOrder(const VandPayInfo& payInfo, const Dictionary& productDic);
  void OnCreateOrderSuc(std::string_view result, VandPayInfo payInfo, const Dictionary& productDic);

  std::vector<std::shared_ptr<VandSDKListener>> callbackList;
  InnerVandSDKListener innerListener;
  // Hold these two across a call that may report: a listener may replace them.
  std::shared_ptr<IChannel> vandSDK;
  std::shared_ptr<IData> dataSDK;
  SerialExecute getInitExtraDataEx{kInterval}, getRecentServerAndRoleEx{kInterval},
      getServerListEx{kInterval}, getServerEx{kInterval}, loginServerEx{kInterval},
      getGameNoticesEx{kInterval}, unbindCharacterEx{kInterval}, getProductListEx{kInterval},
      getHotUpdateInfoEx{kInterval}, getHotUpdateInfo2Ex{kInterval}, getGameResUpdataInfoEx{kInterval};
  Debounce loginDebounce{false}, payDebounce{false};
  std::string cacheLoginData;  // the channel's, for the second try after the real-name form
  bool calling = false;
};

inline void ReportResult(int code, std::string_view data) { VandSDKImpl::GetInstance().OnResult(code, data); }

}  // namespace VandSpace
