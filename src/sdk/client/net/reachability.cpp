#include "sdk/client/net/reachability.h"

#include <fmt/core.h>

#include "platform/device/device.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/timer_manager.h"

namespace VandSpace::VandUtils {

static int lastNetType = 2;

int GetNetType() { return int(platform::Device().reachability); }

void StartNetMonitor() {
  lastNetType = GetNetType();
  const auto look = [] {
    if (std::exchange(lastNetType, GetNetType()) == GetNetType()) return;
    ReportResult(VandSDKCode::Net_Type_Change, fmt::format(R"({{"netType":{}}})", lastNetType));
  };
  VandTimmer::Instance()->AddTimmer(std::make_shared<VandTimmer::TimmerEntity>(look, true, -1, 0, 3, false));
}

}  // namespace VandSpace::VandUtils
