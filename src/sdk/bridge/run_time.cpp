#include "sdk/bridge/run_time.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/hotfix.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "sdk/bridge/commands.h"
#include "sdk/bridge/net_monitor.h"
#include "sdk/client/lasting.h"
#include "sdk/client/ticket.h"

using namespace platform;

void TolvekSdk::Request(int cmd, const Text& jsonStr, SdkSendFun requestFun) {
  SDKNetMonitor::AddSendRecord(cmd, jsonStr);
  std::weak_ptr<const Waiting> waiting;
  if (requestFun) {  // queued first, since some adapters answer at once
    extendRequests.push_back(std::make_shared<const Waiting>(cmd, std::move(requestFun)));
    waiting = extendRequests.back();
  }
  const VandSpace::Ticket::Caller caller(waiting);
  try {
    SDKBrige::SendFuncMessage(cmd, jsonStr);
  } catch (...) {  // an abandoned callback would take the next request's answer
    std::erase(extendRequests, waiting.lock());
    throw;
  }
}

void TolvekSdk::RequestCallBack(std::string_view code, const Text& jsonStr) {
  const int cmd = SDKDataBaseMap::GetSCProtoNumByName(code);
  const auto oldest =
      std::ranges::find_if(extendRequests, [cmd](const auto& waiting) { return waiting->cmd == cmd; });
  if (oldest == extendRequests.end()) return CallPushMethod(code, jsonStr);
  const SdkSendFun callback = (*oldest)->callback;
  extendRequests.erase(oldest);
  if (!callback) return CallPushMethod(code, jsonStr);  // the callback's object has been destroyed
  SDKNetMonitor::AddRevRecord(cmd, jsonStr);
  callback(cmd, jsonStr, code);
}

void TolvekSdk::CallPushMethod(std::string_view code, const Any& content) {
  const int cmd = SDKDataBaseMap::GetSCProtoNumByName(code);
  SDKNetMonitor::AddRevRecord(cmd, content.ToString());
  if (const auto bound = pushMetods.find(cmd); bound != pushMetods.end() && bound->second)
    bound->second(cmd, content);
  else if (SdkRunTime::luaNotifyHandle)
    SdkRunTime::luaNotifyHandle(cmd, content, code);
}

void TolvekSdk::BindPushMethod(int cmd, SdkCsharpPushFun bind) {
  if (SdkCsharpPushFun& bound = pushMetods[cmd]; !bound) bound = std::move(bind);
}

void TolvekSdk::ClearRequests() {
  extendRequests.clear();
  pushMetods.clear();
  VandSpace::Ticket::ForgetAtRestart();
}

void TolvekSdk::Log(std::string_view context, std::string_view description) const {
  LogMasked(fmt::format("{}  = {}", description, context));
}

namespace {

Shared<ISdkBase> sdkObject;

}  // namespace

const Shared<ISdkBase>& SdkRunTime::Sdk = sdkObject;

void SdkRunTime::Initialize(Shared<ISdkBase> sdk) {
  HOTFIX(sdk);
  if (!sdk) throw std::invalid_argument("sdk");
  if (Sdk) throw std::logic_error("重复初始化");
  sdkObject = std::move(sdk);
  VandSpace::AtSdkEnd([] {
    luaNotifyHandle = nullptr;
    sdkObject = nullptr;
  });
}

void SdkRunTime::Release() {
  HOTFIX();
  luaNotifyHandle = nullptr;
  Sdk->ClearRequests();
}

void SdkRunTime::Request(int cmd, const Text& jsonStr, SdkSendFun requestFun) {
  HOTFIX(cmd, jsonStr, requestFun);
  Sdk->Request(cmd, jsonStr, std::move(requestFun));
}

void SdkRunTime::RequestCallBack(std::string_view code, const Text& jsonStr) {
  HOTFIX(code, jsonStr);
  Sdk->RequestCallBack(code, jsonStr);
}

void SdkRunTime::BindPushMethod(int cmd, SdkCsharpPushFun bind) {
  HOTFIX(cmd, bind);
  Sdk->BindPushMethod(cmd, std::move(bind));
}

void SdkRunTime::RemovePushMethod(int cmd) {
  HOTFIX(cmd);
  Sdk->RemovePushMethod(cmd);
}

void SdkRunTime::CallPushMethod(std::string_view code, const Any& content) {
  HOTFIX(code, content);
  Sdk->CallPushMethod(code, content);
}

DESCRIBE(ISdkBase, SharedObject) {
  METHODS(Request, RequestCallBack, BindPushMethod, RemovePushMethod, CallPushMethod, ClearRequests);
}
DESCRIBE(TolvekSdk, ISdkBase) {
  HIDDEN(extendRequests, pushMetods);
  METHODS(Log);
}
DESCRIBE(SdkRunTime) {
  METHODS(Initialize, Release, Request, RequestCallBack, BindPushMethod, RemovePushMethod, CallPushMethod);
  STATICS(Sdk, luaNotifyHandle);
}
