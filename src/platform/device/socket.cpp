#include "platform/device/socket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <system_error>
#include <thread>

#include "base/clock.h"
#include "base/type.h"
#include "platform/device/background.h"
#include "platform/device/network_interfaces.h"

using namespace std::chrono_literals;

namespace platform {
namespace {

struct SystemAddress {
  sockaddr_storage storage{};
  socklen_t size = sizeof storage;

  sockaddr* Get() { return reinterpret_cast<sockaddr*>(&storage); }
};

SystemAddress ToSystem(const EndPoint& point) {
  SystemAddress out;
  if (point.family == AddressFamily::InterNetwork) {
    sockaddr_in v4{};
    v4.sin_family = AF_INET;
    v4.sin_port = htons(std::uint16_t(point.port));
    std::memcpy(&v4.sin_addr, point.address.data(), 4);
    std::memcpy(&out.storage, &v4, out.size = sizeof v4);
  } else {
    sockaddr_in6 v6{};
    v6.sin6_family = AF_INET6;
    v6.sin6_port = htons(std::uint16_t(point.port));
    v6.sin6_scope_id = point.scope;
    std::memcpy(&v6.sin6_addr, point.address.data(), 16);
    std::memcpy(&out.storage, &v6, out.size = sizeof v6);
  }
  return out;
}

EndPoint FromSystem(const sockaddr* address) {
  EndPoint out;
  if (address->sa_family == AF_INET) {
    sockaddr_in v4;
    std::memcpy(&v4, address, sizeof v4);
    std::memcpy(out.address.data(), &v4.sin_addr, 4);
    out.port = ntohs(v4.sin_port);
  } else {
    sockaddr_in6 v6;
    std::memcpy(&v6, address, sizeof v6);
    out.family = AddressFamily::InterNetworkV6;
    std::memcpy(out.address.data(), &v6.sin6_addr, 16);
    out.scope = v6.sin6_scope_id;
    out.port = ntohs(v6.sin6_port);
  }
  return out;
}

int Open(AddressFamily family) {
  const int domain = family == AddressFamily::InterNetwork ? AF_INET : AF_INET6;
  const int file = ::socket(domain, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_TCP);
  if (file < 0) throw SocketError("open a socket", errno);
  return file;
}

bool Wait(int file, short events, double seconds) {
  using Clock = std::chrono::steady_clock;
  const auto end = Clock::now() + std::chrono::duration<double>(seconds);
  for (;;) {
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
    pollfd ask{file, events, 0};
    const int ready = ::poll(&ask, 1, int(std::clamp<std::int64_t>(left, 0, 1 << 30)));
    if (ready >= 0) return ready > 0;
    if (errno != EINTR) throw SocketError("wait for a socket", errno);
  }
}

bool NotReady(int error) { return error == EAGAIN || error == EWOULDBLOCK || error == EINTR; }

}  // namespace

DESCRIBE_ENUM(AddressFamily, InterNetwork, InterNetworkV6)

SocketError::SocketError(std::string_view doing, int error)
    : runtime_error("cannot " + std::string(doing) + ": " + std::generic_category().message(error)),
      code(error) {}

std::string EndPoint::Address() const {
  char text[INET6_ADDRSTRLEN];
  ::inet_ntop(family == AddressFamily::InterNetwork ? AF_INET : AF_INET6, address.data(), text, sizeof text);
  return text;
}

std::string EndPoint::Text() const {
  const std::string address = Address(), port = ":" + std::to_string(this->port);
  return family == AddressFamily::InterNetwork ? address + port : "[" + address + "]" + port;
}

static std::vector<EndPoint> Find(const std::string& host, int port) {
  addrinfo hints{}, *found = nullptr;
  hints.ai_socktype = SOCK_STREAM;
  const int error = ::getaddrinfo(host.c_str(), nullptr, &hints, &found);
  const std::unique_ptr<addrinfo, decltype(&::freeaddrinfo)> keep(found, &::freeaddrinfo);
  if (error == EAI_SYSTEM) throw SocketError("find " + host, errno);
  if (error) throw SocketError("find " + host + " (" + ::gai_strerror(error) + ")", EHOSTUNREACH);

  std::vector<EndPoint> all;
  for (const addrinfo* one = found; one; one = one->ai_next) {
    if (one->ai_family != AF_INET && one->ai_family != AF_INET6) continue;
    all.push_back(FromSystem(one->ai_addr));
    all.back().port = port;
  }
  return all;
}

std::shared_future<std::vector<EndPoint>> LookUpHost(const std::string& host, int port) {
  std::packaged_task<std::vector<EndPoint>()> lookup([=] { return Find(host, port); });
  std::shared_future<std::vector<EndPoint>> found = lookup.get_future().share();
  IsIpAddress(host) ? lookup() : std::thread(std::move(lookup)).detach();
  return found;
}

std::vector<EndPoint> ResolveHost(const std::string& host, int port, double seconds) {
  const auto found = LookUpHost(host, port);
  for (const double end = SteadySeconds() + seconds; found.wait_for(20ms) != std::future_status::ready;)
    if (SteadySeconds() >= end || BackgroundEnds().stop_requested())
      throw SocketError("find " + host, ETIMEDOUT);
  return found.get();
}

TcpSocket::TcpSocket(AddressFamily family) : file_(Open(family)) {}
TcpSocket::TcpSocket(int accepted) : file_(accepted), connected_(true) {}
TcpSocket::~TcpSocket() { ::close(file_); }

std::unique_ptr<TcpSocket> TcpSocket::ConnectTo(const std::string& host, int port, double seconds) {
  int error = EHOSTUNREACH;
  const double end = SteadySeconds() + seconds;
  for (const EndPoint& to : ResolveHost(host, port, seconds)) {
    try {
      auto socket = std::make_unique<TcpSocket>(to.family);
      socket->BeginConnect(to);
      socket->WaitWritable(end - SteadySeconds());
      if (!socket->Connecting()) return socket;
      error = ETIMEDOUT;
    } catch (const SocketError& failure) {
      error = failure.code;
    }
  }
  throw SocketError("connect to " + host + ":" + std::to_string(port), error);
}

void TcpSocket::BeginConnect(const EndPoint& to) {
  const int yes = 1;
  ::setsockopt(file_, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);  // sends small requests at once
  SystemAddress address = ToSystem(to);
  if (::connect(file_, address.Get(), address.size) != 0 && errno != EINPROGRESS && errno != EINTR)
    Fail("connect to " + to.Text(), errno);
}

bool TcpSocket::Connecting() {
  if (connected_) return false;
  if (!WaitWritable(0)) return true;
  int error = 0;
  socklen_t size = sizeof error;
  ::getsockopt(file_, SOL_SOCKET, SO_ERROR, &error, &size);
  if (error) Fail("connect", error);
  connected_ = true;
  return false;
}

int TcpSocket::Available() const {
  int count = 0;
  return ::ioctl(file_, FIONREAD, &count) == 0 ? count : 0;
}

bool TcpSocket::WaitReadable(double seconds) const { return Wait(file_, POLLIN, seconds); }
bool TcpSocket::WaitWritable(double seconds) const { return Wait(file_, POLLOUT, seconds); }

std::size_t TcpSocket::Send(std::string_view bytes) {
  const ssize_t sent = ::send(file_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
  if (sent >= 0) return std::size_t(sent);
  if (!NotReady(errno)) Fail("send", errno);
  return 0;
}

std::size_t TcpSocket::Receive(std::span<char> into) {
  if (into.empty()) return 0;
  const ssize_t read = ::recv(file_, into.data(), into.size(), 0);
  if (read > 0) return std::size_t(read);
  if (read == 0) Fail("receive", ECONNRESET);
  if (!NotReady(errno)) Fail("receive", errno);
  return 0;
}

void TcpSocket::SendAll(std::string_view bytes) {
  while (!bytes.empty()) {
    bytes.remove_prefix(Send(bytes));
    if (!bytes.empty()) WaitWritable(1);
  }
}

void TcpSocket::Disconnect() {
  connected_ = false;
  ::shutdown(file_, SHUT_RDWR);
}

EndPoint TcpSocket::Remote() const {
  SystemAddress address;
  if (::getpeername(file_, address.Get(), &address.size) != 0)
    throw SocketError("name the other side", errno);
  return FromSystem(address.Get());
}

EndPoint TcpSocket::Local() const {
  SystemAddress address;
  if (::getsockname(file_, address.Get(), &address.size) != 0) throw SocketError("name this side", errno);
  return FromSystem(address.Get());
}

int TcpSocket::ReceiveBufferSize() const {
  int bytes = 0;
  socklen_t size = sizeof bytes;
  ::getsockopt(file_, SOL_SOCKET, SO_RCVBUF, &bytes, &size);
  return bytes / 2;  // the system counts its own needs on top of what was asked
}

void TcpSocket::SetReceiveBufferSize(int bytes) {
  ::setsockopt(file_, SOL_SOCKET, SO_RCVBUF, &bytes, sizeof bytes);
}

void TcpSocket::Fail(std::string_view doing, int error) {
  connected_ = false;
  throw SocketError(doing, error);
}

TcpListener::TcpListener(const EndPoint& at) : file_(Open(at.family)) {
  const int yes = 1;
  ::setsockopt(file_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  SystemAddress address = ToSystem(at);
  if (::bind(file_, address.Get(), address.size) != 0 || ::listen(file_, 16) != 0) {
    const int error = errno;
    ::close(file_);
    throw SocketError("listen at " + at.Text(), error);
  }
}

TcpListener::~TcpListener() { ::close(file_); }

int TcpListener::Port() const {
  SystemAddress address;
  ::getsockname(file_, address.Get(), &address.size);
  return FromSystem(address.Get()).port;
}

std::unique_ptr<TcpSocket> TcpListener::Accept(double seconds) {
  if (!Wait(file_, POLLIN, seconds)) return nullptr;
  const int accepted = ::accept4(file_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
  if (accepted < 0) return nullptr;  // the client has gone again
  return std::unique_ptr<TcpSocket>(new TcpSocket(accepted));
}

}  // namespace platform
