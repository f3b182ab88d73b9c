#include "sdk/bridge/sdk_manager.h"

#include <fmt/core.h>

#include "base/hotfix.h"
#include "base/json.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "platform/scene/singleton.h"
#include "sdk/bridge/proxy.h"
#include "sdk/bridge/run_time.h"

using namespace platform;
using SDK::SDKProxy;

namespace {

struct NativeMessage {
  std::string code;
  Text json;
};
DESCRIBE(NativeMessage) { FIELDS(code, json); }

}  // namespace

Ref<SDKManager> SDKManager::Inst() {
  if (!_inst) {
    _inst = SceneObject::Create("AndroidSDKManager")->Add<SDKManager>();
    KeepUnderBoot(_inst->object);
  }
  return _inst;
}

void SDKManager::Init() { SDKProxy::Init(this); }
void SDKManager::OnApplication() { SDKProxy::OnApplication(); }
void SDKManager::OnFrame() { SDKProxy::Update(); }
void SDKManager::OnPause(bool paused) { SDKProxy::OnApplicationPause(paused); }

bool SDKManager::OnGetMessage(std::string_view code, const Text& json) {
  HOTFIX(this, code, json);
  try {
    const std::string line = fmt::format("接收到SDK字符串 Code {}:{} ", code, Secrets::Mask(json));
    LogInfo(line);
    if (WriteConsoleInFile) WriteConsoleInFile(line);
    SdkRunTime::RequestCallBack(code, json);
    return true;
  } catch (const std::exception& error) {
    LogMasked(fmt::format("SDKReceiveError:{}", error.what()), LogKind::Error);
    return false;
  }
}

void SDKManager::OnNativeMessage(std::string_view message) {
  HOTFIX(this, message);
  const auto [code, json] = FromJson<NativeMessage>(message);
  OnGetMessage(code, json);
}

DESCRIBE(SDKManager, SDKEvent) {
  LOCALS(Handler, UseNimbra);
  PROPERTY(Inst, Inst);
  METHODS(OnGetMessage, OnNativeMessage);
  STATICS(luaReciveSDKMsg);
}
