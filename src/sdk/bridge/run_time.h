// Sends numbered commands to the SDK for scripts and the start-up, and delivers its answers. An answer is a
// name such as "Login_Suc" and a text. It goes to the oldest callback that waits for the name's command, else
// to that command's push handler, else to the scripts' notify handle, else nowhere. client/ticket.h ensures
// that the oldest callback is the right one. Main thread only.
//   SdkRunTime::Request(9904, "{}", [](int cmd, const Any& content, std::string_view name) { ... });
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "base/any.h"

// `state` is the answer's name, `content` its text or null. `cmd` is -1 if no command has such an answer.
using SdkSendFun = platform::Delegate<void(int cmd, const platform::Any& content, std::string_view state)>;
using SdkCsharpPushFun = platform::Delegate<void(int cmd, const platform::Any& content)>;

class ISdkBase : public platform::SharedObject {
 public:
  // The callback may be empty, and may run before this returns. Throws what reading or serving the command
  // throws; the callback then waits no longer.
  virtual void Request(int cmd, const platform::Text& jsonStr, SdkSendFun requestFun) = 0;
  // Delivers one answer. Throws what its receiver throws.
  virtual void RequestCallBack(std::string_view code, const platform::Text& jsonStr) = 0;
  virtual void BindPushMethod(int cmd, SdkCsharpPushFun bind) = 0;  // does nothing if `cmd` has a handler
  virtual void RemovePushMethod(int cmd) = 0;
  virtual void CallPushMethod(std::string_view code, const platform::Any& content) = 0;  // bypasses callbacks
  // Forgets callbacks, push handlers and queries to the SDK's server. Later answers of the channel go to the
  // scripts' notify handle. But they carry no id: that of an old login, log-out, extension function or
  // payment answers a new one that waits for the channel.
  virtual void ClearRequests() = 0;
};

class TolvekSdk : public ISdkBase {
 public:
  enum class eSDKReceiveType : std::uint8_t { Fail, Success };

  void Request(int cmd, const platform::Text& jsonStr, SdkSendFun requestFun) override;
  void RequestCallBack(std::string_view code, const platform::Text& jsonStr) override;
  void BindPushMethod(int cmd, SdkCsharpPushFun bind) override;
  void RemovePushMethod(int cmd) override { pushMetods.erase(cmd); }
  void CallPushMethod(std::string_view code, const platform::Any& content) override;
  void ClearRequests() override;
  void Log(std::string_view context, std::string_view description) const;

 private:
  friend void Describe(platform::Describer<TolvekSdk>);
  struct Waiting {
    int cmd;
    SdkSendFun callback;
  };
  std::vector<std::shared_ptr<const Waiting>> extendRequests;  // oldest first; there are never many
  std::map<int, SdkCsharpPushFun> pushMetods;
};

// All but Initialize throw until that was called.
class SdkRunTime {
 public:
  static const platform::Shared<ISdkBase>& Sdk;
  static inline SdkSendFun luaNotifyHandle;

  static void Initialize(platform::Shared<ISdkBase> sdk);  // throws at a second call
  static void Release();  // at a restart: forgets whoever listens, and keeps the SDK object

  static void Request(int cmd, const platform::Text& jsonStr, SdkSendFun requestFun = {});
  static void RequestCallBack(std::string_view code, const platform::Text& jsonStr);
  static void BindPushMethod(int cmd, SdkCsharpPushFun bind);
  static void RemovePushMethod(int cmd);
  static void CallPushMethod(std::string_view code, const platform::Any& content);
};
