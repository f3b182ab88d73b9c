// Where scripts and the start-up send numbered commands to the SDK, and get its answers. An answer is a name
// such as "Login_Suc" and a text. It goes to the oldest callback that waits for its number, else to the push
// handler of that number, else to the scripts' notify handle, else nowhere. Main thread only.
// That the oldest is the one who asked, client/ticket.h sees to.
//   SdkRunTime::Request(9904, "{}", [](int cmd, const Any& content, std::string_view name) { ... });
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "base/any.h"

// `cmd` is -1 for a name that belongs to no command; `content` is the text, or none; `state` is the name.
using SdkSendFun = platform::Delegate<void(int cmd, const platform::Any& content, std::string_view state)>;
using SdkCsharpPushFun = platform::Delegate<void(int cmd, const platform::Any& content)>;

class ISdkBase : public platform::SharedObject {
 public:
  // The callback may be empty, and may run before this returns. Throws what reading or serving the command
  // throws; the callback then waits no longer.
  virtual void Request(int cmd, const platform::Text& jsonStr, SdkSendFun requestFun) = 0;
  // Delivers one answer. Throws what its receiver throws.
  virtual void RequestCallBack(std::string_view code, const platform::Text& jsonStr) = 0;
  virtual void BindPushMethod(int cmd, SdkCsharpPushFun bind) = 0;  // the first one stays
  virtual void RemovePushMethod(int cmd) = 0;
  virtual void CallPushMethod(std::string_view code, const platform::Any& content) = 0;  // past the callbacks
  // Forgets callbacks and push handlers, and what the SDK's server was asked. What the channel still answers
  // goes to the scripts' notify handle; a login's result to whoever has asked for one again.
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

  static void Initialize(platform::Shared<ISdkBase> sdk);  // once
  static void Release();  // at a restart: forgets whoever listens, and keeps the SDK object

  static void Request(int cmd, const platform::Text& jsonStr, SdkSendFun requestFun = {});
  static void RequestCallBack(std::string_view code, const platform::Text& jsonStr);
  static void BindPushMethod(int cmd, SdkCsharpPushFun bind);
  static void RemovePushMethod(int cmd);
  static void CallPushMethod(std::string_view code, const platform::Any& content);
};
