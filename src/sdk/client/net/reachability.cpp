#include "sdk/client/net/reachability.h"

#include <fmt/core.h>

#include "base/log.h"
#include "platform/device/device.h"
#include "platform/device/network_interfaces.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/timer_manager.h"

namespace VandSpace::VandUtils {

static int lastNetType = 2;

int GetNetType() { return int(platform::NetworkReach()); }

void StartNetMonitor() {
  lastNetType = GetNetType();
  const auto look = [] {
    const int now = GetNetType();
    if (std::exchange(lastNetType, now) == now) return;
    ReportResult(VandSDKCode::Net_Type_Change, fmt::format(R"({{"netType":{}}})", lastNetType));
  };
  VandTimmer::Instance()->AddTimmer(std::make_shared<VandTimmer::TimmerEntity>(look, true, -1, 0, 3, false));
}

platform::Text GetIP(ADDRESSFAM Addfam) {
  if (Addfam == ADDRESSFAM::IPv6 && !platform::SupportsIpv6()) return {};
  std::string address;
  for (const platform::NetworkInterface& one : platform::NetworkInterfaces()) {
    const std::vector<std::string>& addresses = Addfam == ADDRESSFAM::IPv4 ? one.ipv4 : one.ipv6;
    if (!addresses.empty()) address = addresses.front();
  }
  return address;
}

std::string GetMacAddress() {
  std::string address;
  platform::Guarded([&] {
    for (const platform::NetworkInterface& one : platform::NetworkInterfaces())
      if (address.empty()) address = one.hardwareAddress;
  });
  return address;
}

}  // namespace VandSpace::VandUtils
