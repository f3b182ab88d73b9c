#include "sdk/bridge/result_listener.h"

#include <fmt/core.h>

#include "base/log.h"
#include "base/secrets.h"
#include "core/log.h"
#include "sdk/bridge/run_time.h"
#include "sdk/client/result_codes.h"

using platform::Text;

QNSDKLinstener::QNSDKLinstener() {
  for (const VandSpace::ResultCode& result : VandSpace::kResultCodes) {
    if (codeToNameMap.emplace(result.code, result.name).second) continue;
    platform::LogError(fmt::format("ToolSDK|VandSDKCode 存在相同的枚举值 {} = {}", result.name, result.code));
  }
}

void QNSDKLinstener::Deliver(int code, std::string_view data, bool awaited) const {
  using TolvekCore::Log;
  const auto name = codeToNameMap.find(code);
  const std::string shown = Log::IsOn(Log::LEVEL_MASK_DEBUG) ? Secrets::Mask(data) : "";
  if (name == codeToNameMap.end()) {
    Log::Debug("code:", code, " data:", shown);
    return platform::LogError(fmt::format("ToolSDK|VandSDKCode 不存在 code = {}", code));
  }
  awaited ? SdkRunTime::RequestCallBack(name->second, data)
          : SdkRunTime::CallPushMethod(name->second, Text(data));
  Log::Debug("code:", code, " cmd = ", name->second, " data:", shown);
}
