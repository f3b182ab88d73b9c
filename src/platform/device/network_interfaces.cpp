#include "platform/device/network_interfaces.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <ifaddrs.h>
#include <netpacket/packet.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <memory>
#include <span>
#include <system_error>

namespace platform {
namespace {

std::string Shown(int family, const void* address) {
  char text[INET6_ADDRSTRLEN] = "";
  inet_ntop(family, address, text, sizeof text);
  return text;
}

void Note(NetworkInterface& into, const sockaddr& address) {
  if (address.sa_family == AF_INET) {
    into.ipv4.push_back(Shown(AF_INET, &reinterpret_cast<const sockaddr_in&>(address).sin_addr));
  } else if (address.sa_family == AF_INET6) {
    into.ipv6.push_back(Shown(AF_INET6, &reinterpret_cast<const sockaddr_in6&>(address).sin6_addr));
  } else if (address.sa_family == AF_PACKET) {
    const auto& link = reinterpret_cast<const sockaddr_ll&>(address);
    const std::span bytes(link.sll_addr, std::min<std::size_t>(link.sll_halen, sizeof link.sll_addr));
    if (std::ranges::any_of(bytes, [](unsigned char byte) { return byte != 0; }))
      into.hardwareAddress = fmt::format("{:02X}", fmt::join(bytes, ":"));
  }
}

}  // namespace

std::vector<NetworkInterface> NetworkInterfaces() {
  ifaddrs* first = nullptr;
  if (getifaddrs(&first) != 0) throw std::system_error(errno, std::generic_category(), "network interfaces");
  const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> list(first, &freeifaddrs);
  std::vector<NetworkInterface> interfaces;
  for (const ifaddrs* entry = first; entry; entry = entry->ifa_next) {  // one for each address
    const auto known = std::ranges::find(interfaces, entry->ifa_name, &NetworkInterface::name);
    NetworkInterface& owner = known != interfaces.end() ? *known : interfaces.emplace_back();
    owner.name = entry->ifa_name;
    if (entry->ifa_addr) Note(owner, *entry->ifa_addr);
  }
  return interfaces;
}

std::string HostName() {
  char name[256] = "";
  return gethostname(name, sizeof name - 1) == 0 ? name : "";
}

bool IsIpAddress(const std::string& text) {
  in6_addr address;
  return inet_pton(AF_INET, text.c_str(), &address) == 1 || inet_pton(AF_INET6, text.c_str(), &address) == 1;
}

bool SupportsIpv6() {
  const int probe = socket(AF_INET6, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (probe >= 0) close(probe);
  return probe >= 0;
}

}  // namespace platform
