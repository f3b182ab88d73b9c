#include "platform/device/network_interfaces.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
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

std::string ShownIp(const sockaddr& address) {  // empty for other kinds of address
  if (address.sa_family == AF_INET)
    return Shown(AF_INET, &reinterpret_cast<const sockaddr_in&>(address).sin_addr);
  if (address.sa_family == AF_INET6)
    return Shown(AF_INET6, &reinterpret_cast<const sockaddr_in6&>(address).sin6_addr);
  return {};
}

void Note(NetworkInterface& into, const sockaddr& address) {
  if (address.sa_family == AF_INET) {
    into.ipv4.push_back(ShownIp(address));
  } else if (address.sa_family == AF_INET6) {
    into.ipv6.push_back(ShownIp(address));
  } else if (address.sa_family == AF_PACKET) {
    const auto& link = reinterpret_cast<const sockaddr_ll&>(address);
    const std::span bytes(link.sll_addr, std::min<std::size_t>(link.sll_halen, sizeof link.sll_addr));
    if (std::ranges::any_of(bytes, [](unsigned char byte) { return byte != 0; }))
      into.hardwareAddress = fmt::format("{:02X}", fmt::join(bytes, ":"));
  }
}

using AddressList = std::unique_ptr<ifaddrs, decltype(&freeifaddrs)>;
AddressList ListAddresses() {
  ifaddrs* first = nullptr;
  if (getifaddrs(&first) != 0) throw std::system_error(errno, std::generic_category(), "network interfaces");
  return {first, &freeifaddrs};
}

// The own address from which the system would send to `host`; empty when it knows no way. Connecting a
// datagram socket sends nothing.
std::string SenderTowards(const char* host) {
  const addrinfo numeric{.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV, .ai_socktype = SOCK_DGRAM};
  addrinfo* found = nullptr;
  if (getaddrinfo(host, "53", &numeric, &found) != 0) return {};
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> target(found, &freeaddrinfo);
  const int probe = socket(target->ai_family, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (probe < 0) return {};
  sockaddr_storage own{};
  socklen_t size = sizeof own;
  const bool known = connect(probe, target->ai_addr, target->ai_addrlen) == 0 &&
                     getsockname(probe, reinterpret_cast<sockaddr*>(&own), &size) == 0;
  close(probe);
  return known ? ShownIp(reinterpret_cast<const sockaddr&>(own)) : "";
}

}  // namespace

std::vector<NetworkInterface> NetworkInterfaces() {
  const AddressList list = ListAddresses();
  std::vector<NetworkInterface> interfaces;
  for (const ifaddrs* entry = list.get(); entry; entry = entry->ifa_next) {  // one for each address
    const auto known = std::ranges::find(interfaces, entry->ifa_name, &NetworkInterface::name);
    NetworkInterface& owner = known != interfaces.end() ? *known : interfaces.emplace_back();
    owner.name = entry->ifa_name;
    if (entry->ifa_addr) Note(owner, *entry->ifa_addr);
  }
  return interfaces;
}

std::string InterfaceToInternet() {
  for (const char* rootNameServer : {"198.41.0.4", "2001:503:ba3e::2:30"}) {
    const std::string sender = SenderTowards(rootNameServer);
    if (sender.empty()) continue;
    const AddressList list = ListAddresses();
    for (const ifaddrs* entry = list.get(); entry; entry = entry->ifa_next) {
      const bool works = (entry->ifa_flags & IFF_RUNNING) && !(entry->ifa_flags & IFF_LOOPBACK);
      if (works && entry->ifa_addr && ShownIp(*entry->ifa_addr) == sender) return entry->ifa_name;
    }
  }
  return {};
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
