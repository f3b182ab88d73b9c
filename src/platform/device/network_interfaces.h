// The device's network interfaces, with their addresses as text. For any thread.
#pragma once

#include <string>
#include <vector>

namespace platform {

struct NetworkInterface {
  std::string name;
  std::string hardwareAddress;  // "02:42:AC:11:00:02"; empty when it has none, like the loopback
  std::vector<std::string> ipv4, ipv6;
};

std::vector<NetworkInterface> NetworkInterfaces();  // in the system's order; throws when it won't tell
std::string InterfaceToInternet();  // the name of the interface that leads there now; empty when none does
bool SupportsIpv6();
bool IsIpAddress(const std::string& text);  // IPv4 or IPv6

}  // namespace platform
