// The middle of the SDK. It chooses the channel, and every outcome, whether from the channel, the SDK's
// server or one of its screens, comes to OnResult as a code and a text. From there it goes to the game's
// listeners or leads to the next step, as result_codes.h says. Main thread only.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/client/account.h"
#include "sdk/client/channel.h"
#include "sdk/client/lasting.h"
#include "sdk/client/net/data_sdk.h"
#include "sdk/client/result_codes.h"
#include "sdk/client/role_and_payment.h"
#include "sdk/client/schedulers.h"
#include "sdk/client/ticket.h"

namespace VandSpace {

class VandSDKListener {
 public:
  virtual ~VandSDKListener() = default;
  virtual void OnResult(int code, std::string_view data) = 0;  // a message in the SDK's language, or JSON
  // Called instead when no request waits for the result: the channel reports it unasked, or the caller has
  // gone.
  virtual void OnNews(int code, std::string_view data) { OnResult(code, data); }
};

class VandSDKImpl {
 public:
  static VandSDKImpl& GetInstance() { return Lasting<VandSDKImpl>(); }

  // Adds a listener; refused while listeners are called.
  void SetListener(std::shared_ptr<VandSDKListener> listener);
  void SetVandSDK(std::shared_ptr<IChannel> channel) { vandSDK = std::move(channel); }

  // The game hears Init_Suc once the channel is up and the server's addresses are known, or Init_Fail; it may
  // then try again. Without `initUrl` the addresses come from the channel.
  void Init(bool isDebug, std::string_view initUrl);
  // Every result comes here; `data` may be a key of ui/text_codes.h. A result without a ticket answers the
  // oldest request of its kind that was left to the channel. One for a closed ticket is dropped.
  void OnResult(const Ticket& ticket, int code, std::string_view data);
  void OnResult(int code, std::string_view data);
  void CallbackToGame(int code, std::string_view data, bool awaited);  // what a listener throws is logged

  // Calls an operation of net/data_sdk.h with a new ticket for the result `success`. Before Init the request
  // fails. `name` is for the log.
  template <class... Parameters, class... Arguments>
  void AskServer(std::string_view name, int success, void (IData::*operation)(const Ticket&, Parameters...),
                 Arguments&&... arguments) {
    Ask(name, Ticket(success),
        [&](IData& server, const Ticket& ticket) { (server.*operation)(ticket, arguments...); });
  }
  // As AskServer, but calls of one name reach the server at least 3 seconds apart.
  template <class... Parameters, class... Arguments>
  void AskServerInTurn(const char* name, int success, void (IData::*operation)(const Ticket&, Parameters...),
                       Arguments... arguments) {
    AskInTurn(name, success,
              [=](IData& server, const Ticket& ticket) { (server.*operation)(ticket, arguments...); });
  }

  // These calls are spaced out, as in AskServerInTurn.
  void LoginServer(std::string serverId);
  // A code that constants.h lacks is logged, and sent all the same.
  void GetGameNotices(platform::Text langCode);
  void GetProductList(platform::Text langCode, platform::Text currencyCode);

  // The updaters of patch/. Their requests for information are spaced out, too.
  void GetHotUpdateInfo();
  void GetHotUpdateInfo2();
  void GetGameResUpdataInfo(std::string version);
  void StartHotUpdate() {
    CallServer("StartHotUpdate", [](IData& server) { server.StartHotUpdate(); });
  }
  void StartHotUpdate2() {
    CallServer("StartHotUpdate2", [](IData& server) { server.StartHotUpdate2(); });
  }
  void StartDownloadGameRes() {
    CallServer("StartDownloadGameRes", [](IData& server) { server.StartDownloadGameRes(); });
  }
  static std::string GetHotCacheDir();  // one folder for all three updaters
  static void ClearCache();
  static void ClearCache2() { ClearCache(); }

  // Login, in login.cpp: at the channel, then at the SDK's server, which may demand a real name or refuse the
  // player. The game hears Login_Suc with the server's data but not its token, or Login_Fail.
  void LoginChannel();  // in the next frame; of the calls until then all but the last fail
  // Goes on at the SDK's server with the channel's login data. A former login still under way stops, and who
  // asked for it hears how this one ends. The same data reported twice changes nothing.
  void GetVandSDKUidAndToken(const Ticket& ticket, std::string_view data);
  std::weak_ptr<const Account> CurrentAccount() const;  // expired when nobody is logged in
  // Whether the cache's account is the one that the game plays, from the last Login_Suc that it heard. While
  // another logs in, the server already takes all requests for that one's.
  bool IsAccountTold() const;
  // The id of the account that the game plays. A request that waits its turn keeps it from the call.
  const std::string& ToldAccount() const { return toldUid; }

  // Payment, in payment.cpp: looks up the product, gets an order from the server, lets the channel take the
  // money. Orders are made one at a time. Until the channel has the payment, it fails when the account logs
  // out. It fails at once unless IsAccountTold.
  void Pay(VandPayInfo payInfo);  // in the next frame; of the calls until then all but the last are cancelled
  void Pay(std::string_view jsonData);
  void OrderNext();  // once a frame
  // To the channel. Some kinds also go to the server, if IsAccountTold.
  void ReportRoleInfo(const VandRoleInfo& roleInfo);
  void ReportRoleInfo(std::string_view jsonData);
  static VandRoleInfo EncodeRoleInfo(std::string_view jsonData, bool isReport);  // throws for a bad number

  void ShowExitDialog();  // for channels without one
  void InitOperation();  // reads the channel's mark for analytics

  void Logout();  // ends in Logout_Suc also where the channel has no logout
  // Both return false if the channel doesn't support them.
  bool SwitchLogin() { return IsLeftToChannel("SwitchLogin", &IChannel::SwitchLogin); }
  bool Exit() { return IsLeftToChannel("Exit", &IChannel::Exit); }

  // These return null without a channel.
  platform::Text GetChannelId() const { return vandSDK ? vandSDK->GetChannelId() : platform::Text(); }
  platform::Text GetSubChannelId() const { return vandSDK ? vandSDK->GetSubChannelId() : platform::Text(); }
  platform::Text GetVandSDKParam(std::string_view key) const;
  platform::Text ExtendFuc(std::string_view funcName, const Dictionary& dictionary);
  platform::Text ExtendFuc(std::string_view extendData);  // {"funcName": "share", "data": "{...}"}
  // Calls the channel's function, or Exit for "exit", as a request that ends in Extend_Fuc_Suc or
  // Extend_Fuc_Fail.
  void RequestExtendFuc(std::string_view funcName, const Dictionary& dictionary);

  static bool IsTestChannel();  // numbered below 100; throws when its id is no number

 private:
  struct InnerVandSDKListener {
    void OnResult(const Ticket& ticket, int code, std::string_view data);
  };

  void ChooseChannel();
  void LearnAddresses(std::string_view initUrl);
  void FindAddresses(const Ticket& ticket);
  static void Tell(const Ticket& ticket, int code, std::string_view data);  // gives a result to the game

  // Runs `call` on the channel, which is to answer `ticket`. If that throws, returns false and reports
  // `failure`, unless 0.
  using ChannelCall = platform::Delegate<void(IChannel&)>;
  bool AskChannel(const Ticket& ticket, int failure, std::string_view text, const ChannelCall& call);
  bool IsLeftToChannel(std::string_view name, bool (IChannel::*operation)());
  platform::Text CallExtension(std::string_view funcName, const Dictionary& dictionary);

  using ServerCall = platform::Delegate<void(IData&)>;
  void CallServer(std::string_view name, const ServerCall& call);
  void CallServerInTurn(const char* name, ServerCall call);
  using Query = platform::Delegate<void(IData&, const Ticket&)>;  // what it throws is logged
  void Ask(std::string_view name, const Ticket& ticket, const Query& query);
  void AskInTurn(const char* name, int success, Query query);
  SerialExecute& QueueOf(const char* name);

  void AskServerWhoItIs(const std::shared_ptr<Login>& asked);
  void OnChannelLoginSuc(const std::shared_ptr<Login>& asked, std::string_view result);
  // Returns false if it had to open the real-name form, whose success repeats the login at the server.
  bool CheckRealName(const std::shared_ptr<Login>& asked, const Dictionary& data);
  void DealFCM(const std::shared_ptr<Login>& asked, const Dictionary& data);
  void ForgetUser();  // at a log-out
  static void Stop(Login& stopped);  // the game hears nothing
  // The game hears the result: each of the login's requests, or else the scripts' notify handle.
  void EndLogin(const std::shared_ptr<Login>& ended, int code, std::string_view text);
  void FailLogin(const std::shared_ptr<Login>& failed, const std::exception& error);

  struct Payment;
  bool FindProductOf(Payment& payment);  // false if the payment ends here
  void Advance(const std::shared_ptr<Payment>& payment);  // to the server for an order, then to the channel
  void CreateVandOrder(const std::shared_ptr<Payment>& payment);
  void OnCreateOrderSuc(std::string_view result, const std::shared_ptr<Payment>& payment);

  std::vector<std::shared_ptr<VandSDKListener>> callbackList;
  InnerVandSDKListener innerListener;
  // Hold these two across a call that may report: a listener may replace them.
  std::shared_ptr<IChannel> vandSDK;
  std::shared_ptr<IData> dataSDK;
  std::map<std::string_view, SerialExecute> queues;  // of calls to the server, by their names
  Debounce loginDebounce{false}, payDebounce{false};
  std::weak_ptr<Login> login;  // the newest, while it is under way
  std::shared_ptr<const Account> account;  // null during a login, which then holds it
  std::string toldUid;  // the `vand_uid` in the last Login_Suc; empty after a log-out
  std::deque<std::shared_ptr<Payment>> payments;  // that wait for their order, or for a login's end
  std::weak_ptr<const Payment> ordering;  // the payment whose order the server is making
  bool calling = false;
};

inline void ReportResult(int code, std::string_view data) { VandSDKImpl::GetInstance().OnResult(code, data); }
inline void ReportResult(const Ticket& ticket, int code, std::string_view data) {
  VandSDKImpl::GetInstance().OnResult(ticket, code, data);
}

}  // namespace VandSpace
