// TCP on IPv4 and IPv6. Nothing here waits unless its name or comment says so. One thread may send while
// another receives; everything else belongs to one thread at a time.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <future>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct SocketError : std::runtime_error {
  SocketError(std::string_view doing, int error);
  int code;  // the value of errno
};

enum class AddressFamily : std::uint8_t { InterNetwork, InterNetworkV6 };

struct EndPoint {
  AddressFamily family = AddressFamily::InterNetwork;
  std::array<std::uint8_t, 16> address{};  // IPv4 uses the first four
  std::uint32_t scope = 0;  // the network interface of a link-local IPv6 address
  int port = 0;

  std::string Address() const;  // 127.0.0.1 or ::1
  std::string Text() const;  // 127.0.0.1:80 or [::1]:80
};

// Returns all addresses of a host, the preferred ones first; the future throws SocketError when there are
// none. An unreachable name server takes many seconds, and nothing can end the lookup: it has a thread of its
// own, for which nobody need wait, not even the program's end. An IP address as `host` is ready at once.
std::shared_future<std::vector<EndPoint>> LookUpHost(const std::string& host, int port);

// Waits for LookUpHost: not for the main thread, unless `host` is an address or this machine.
std::vector<EndPoint> ResolveHost(const std::string& host, int port, double seconds = 60);

class TcpSocket {
 public:
  explicit TcpSocket(AddressFamily family);
  ~TcpSocket();
  TcpSocket(const TcpSocket&) = delete;
  TcpSocket& operator=(const TcpSocket&) = delete;

  // Waits until one of the host's addresses is connected, `seconds` at most in all. Throws SocketError when
  // none is.
  static std::unique_ptr<TcpSocket> ConnectTo(const std::string& host, int port, double seconds);

  // Starts connecting. Call Connecting() now and then: it returns false once connected, and throws on
  // failure.
  void BeginConnect(const EndPoint& to);
  bool Connecting();

  bool Connected() const { return connected_; }  // until closed, or until sending or receiving has failed
  int Available() const;  // bytes that Receive would get now
  bool WaitReadable(double seconds) const;  // also true once the other side has closed
  bool WaitWritable(double seconds) const;

  // How much was taken or read: less than asked, or 0, when the network isn't ready. Both throw SocketError;
  // Receive also when the other side has closed and all it sent is read.
  std::size_t Send(std::string_view bytes);
  std::size_t Receive(std::span<char> into);
  void SendAll(std::string_view bytes);  // waits until everything is taken

  // Ends the connection both ways, from any thread: whoever waits in this socket comes back.
  void Disconnect();

  EndPoint Remote() const;
  EndPoint Local() const;
  int ReceiveBufferSize() const;
  void SetReceiveBufferSize(int bytes);

 private:
  friend class TcpListener;
  explicit TcpSocket(int accepted);
  [[noreturn]] void Fail(std::string_view doing, int error);

  int file_;
  std::atomic<bool> connected_ = false;
};

class TcpListener {
 public:
  explicit TcpListener(const EndPoint& at);  // port 0: any free one
  ~TcpListener();
  TcpListener(const TcpListener&) = delete;
  TcpListener& operator=(const TcpListener&) = delete;

  int Port() const;
  std::unique_ptr<TcpSocket> Accept(double seconds);  // null when nobody has connected in time

 private:
  int file_;
};

}  // namespace platform
