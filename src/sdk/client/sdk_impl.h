// The middle of the SDK. It chooses the channel, and every outcome, whether from the channel, the SDK's
// server or one of its screens, comes to OnResult as a code and a text. From there it goes to the game's
// listeners or leads to the next step, as result_codes.cpp says. Main thread only.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "sdk/client/channel.h"
#include "sdk/client/lasting.h"
#include "sdk/client/net/data_sdk.h"
#include "sdk/client/result_codes.h"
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

  void SetListener(
      std::shared_ptr<VandSDKListener> listener);  // one more; refused while listeners are called
  void SetVandSDK(std::shared_ptr<IChannel> channel) { vandSDK = std::move(channel); }

  // The game hears Init_Suc once the channel is up and the server's addresses are known, or Init_Fail; it may
  // then try again. Without `initUrl` the addresses follow from the channel's domains.
  void Init(bool isDebug, std::string_view initUrl);
  void OnResult(int code, std::string_view data);  // `data` may be the key of a text
  void CallbackToGame(int code, std::string_view data);  // what a listener throws is logged

  // Before Init these do nothing.
  void GetInitExtraData();
  void GetAppInfo();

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

  bool ChooseChannel();
  void LearnAddresses(std::string_view initUrl);
  void FindAddresses();
  bool AskChannel(std::string_view name, bool (IChannel::*operation)());

  std::vector<std::shared_ptr<VandSDKListener>> callbackList;
  InnerVandSDKListener innerListener;
  std::shared_ptr<IChannel> vandSDK;  // hold it across a call that may report: a listener may replace it
  std::unique_ptr<IData> dataSDK;
  SerialExecute getInitExtraDataEx{kInterval};
  bool calling = false;
};

inline void ReportResult(int code, std::string_view data) { VandSDKImpl::GetInstance().OnResult(code, data); }

}  // namespace VandSpace
