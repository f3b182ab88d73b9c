#include "platform/device/ping.h"

#include <arpa/inet.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <map>
#include <optional>

#include "base/clock.h"
#include "platform/device/socket.h"

namespace platform {
namespace {

class EchoSocket {
 public:
  EchoSocket() {
    constexpr int kFlags = SOCK_NONBLOCK | SOCK_CLOEXEC;
    file_ = ::socket(AF_INET, SOCK_DGRAM | kFlags, IPPROTO_ICMP);  // what a phone allows every program
    raw_ = file_ < 0;
    if (raw_) file_ = ::socket(AF_INET, SOCK_RAW | kFlags, IPPROTO_ICMP);
    if (file_ < 0) throw SocketError("send echo requests", errno);
  }
  ~EchoSocket() { ::close(file_); }
  EchoSocket(const EchoSocket&) = delete;

  // Returns false when the request must be sent again. An unreachable host counts as asked, and stays silent.
  bool Ask(in_addr host) const {
    icmphdr request{};
    request.type = ICMP_ECHO;
    request.checksum = htons(std::uint16_t(~(ICMP_ECHO << 8)));  // all else is zero
    const sockaddr_in to{.sin_family = AF_INET, .sin_addr = host};
    const auto* address = reinterpret_cast<const sockaddr*>(&to);
    return ::sendto(file_, &request, sizeof request, 0, address, sizeof to) >= 0 || errno != EAGAIN;
  }

  std::optional<in_addr_t> NextAnswer() const {
    for (;;) {
      unsigned char packet[128];
      sockaddr_in from{};
      socklen_t size = sizeof from;
      const ssize_t length =
          ::recvfrom(file_, packet, sizeof packet, 0, reinterpret_cast<sockaddr*>(&from), &size);
      if (length <= 0) return {};
      const int start = raw_ ? (packet[0] & 15) * 4 : 0;  // after the IP header
      if (start < length && packet[start] == ICMP_ECHOREPLY) return from.sin_addr.s_addr;
    }
  }

  void Wait(bool wantsToAsk) const {
    pollfd ask{file_, short(wantsToAsk ? POLLIN | POLLOUT : POLLIN), 0};
    ::poll(&ask, 1, 20);
  }

 private:
  int file_;
  bool raw_;
};

}  // namespace

void Ping(std::span<const std::string> addresses, double seconds,
          const std::function<void(const std::string&)>& answered, std::stop_token stop) {
  const EchoSocket socket;
  std::map<in_addr_t, const std::string*> silent;
  double end = SteadySeconds() + seconds;
  while (!stop.stop_requested() && (!addresses.empty() || (!silent.empty() && SteadySeconds() < end))) {
    socket.Wait(!addresses.empty());
    if (!addresses.empty()) {
      in_addr host{};
      const bool valid = ::inet_pton(AF_INET, addresses.front().c_str(), &host) == 1;
      if (valid) silent[host.s_addr] = &addresses.front();
      if (!valid || socket.Ask(host)) addresses = addresses.subspan(1);
      end = SteadySeconds() + seconds;
    }
    while (const auto host = socket.NextAnswer())
      if (const auto asked = silent.extract(*host)) answered(*asked.mapped());
  }
}

}  // namespace platform
