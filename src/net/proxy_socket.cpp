/*
 * Connects in short steps, one per frame, so that neither a host lookup nor a slow server holds up
 * the main thread. EachPump repeats a step until it says that it is over. Each step first checks
 * that its object still exists and, for SocketConnecter, that its race number is current, since
 * Clear leaves old steps queued. ProxyTcpSocket goes from lookup to connection by itself and keeps
 * the bytes the network hasn't taken. SocketConnecter runs its attempts through Race and Advance
 * and hands over the winning socket.
 */
#include "net/proxy_socket.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>

#include "base/clock.h"
#include "net/connect_manager.h"

using platform::AddressFamily;
using platform::SocketError;
using platform::TcpSocket;

namespace {

constexpr double kHeadStart = 0.1;  // seconds from an IPv6 attempt to the next one

// Calls `done` once a frame until it returns true.
void EachPump(std::function<bool()> done) {
  // Queues itself anew instead of looping, and moves `done` along; the lambda must be mutable for
  // that.
  ConnectManager::manager().MainThreadInvoke([done = std::move(done)]() mutable {
    if (!done()) EachPump(std::move(done));
  });
}

bool IsThere(const std::shared_future<std::vector<platform::EndPoint>>& found) {
  return found.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

}  // namespace

// mEndPoint is declared before mSocket, so Remote() is read before the move empties `connected`.
// Keep the members in that order.
ProxyTcpSocket::ProxyTcpSocket(std::unique_ptr<TcpSocket> connected)
    : mEndPoint(connected->Remote()), mSocket(std::move(connected)) {}

ProxyTcpSocket::ProxyTcpSocket(const std::string& host, int port)
    : found_(platform::LookUpHost(host, port)) {}

void ProxyTcpSocket::BeginConnect(platform::Delegate<void()> onSucceed, platform::Delegate<void()> onFail) {
  EachPump([self = platform::Ref<ProxyTcpSocket>(this), onSucceed, onFail] {
    if (!self) return true;  // closed meanwhile
    try {
      // A failed lookup ends in onFail too: found_.get() in Connecting rethrows its SocketError.
      if (self->Connecting()) return false;
    } catch (const SocketError&) {
      if (onFail) onFail();
      return true;
    }
    if (onSucceed) onSucceed();
    return true;
  });
}

bool ProxyTcpSocket::Connecting() {
  // A socket that came connected has no valid found_, so mSocket must be asked first. Otherwise
  // one call finds the lookup done and begins to connect, and later calls ask the socket.
  if (mSocket) return mSocket->Connecting();
  if (!IsThere(found_)) return true;
  mEndPoint = found_.get().at(0);
  mSocket = std::make_unique<TcpSocket>(mEndPoint.family);
  mSocket->BeginConnect(mEndPoint);
  return true;
}

void ProxyTcpSocket::Send(std::string_view data, int, int) {
  // Appending first keeps the order: bytes left from an earlier Send go out before these.
  unsent_ += data;
  Flush();
}

void ProxyTcpSocket::Flush() {
  if (unsent_.empty()) return;
  // The socket may take only a part: of 1000 bytes it takes 600, say, and 400 stay for the next
  // Flush.
  unsent_.erase(0, mSocket->Send(unsent_));
}

void SocketConnecter::ConnectTcpSocketAsync(const std::string& address, int port, FinishEvent finishEvent) {
  Clear();
  // The number is read after Clear has raised it, so it belongs to this lookup; any later Clear
  // makes it stale.
  EachPump([self = platform::Ref<SocketConnecter>(this), number = _connectNumber,
            found = platform::LookUpHost(address, port), finishEvent = std::move(finishEvent)] {
    if (!self || self->_connectNumber != number) return true;
    if (!IsThere(found)) return false;
    std::vector<platform::EndPoint> addresses;
    try {
      addresses = found.get();
    } catch (const SocketError& error) {
      // The error text goes in as a parameter, since braces in it would count as format fields.
      self->AddMessage("{0}", error.what());
    }
    // After a failed lookup the list is empty, and the race then ends at its first step with null.
    // This call raises _connectNumber again, so the lookup step must end here.
    self->ConnectTcpSocketAsync(addresses, finishEvent);
    return true;
  });
}

void SocketConnecter::ConnectTcpSocketAsync(const std::vector<platform::EndPoint>& addresses,
                                            FinishEvent finishEvent) {
  Clear();
  double begins = platform::SteadySeconds();
  for (const platform::EndPoint& to : addresses) {
    AddMessage("发现连接方式:{0}, ip:{1}", platform::NameOf(to.family), to.Address());
    const auto sameFamily = [&](const Attempt& attempt) { return attempt.to.family == to.family; };
    if (std::ranges::any_of(attempts_, sameFamily)) continue;
    attempts_.push_back({to, begins, nullptr});
    // With IPv6 first, it starts at once and IPv4 0.1 seconds later; with IPv4 first, both start
    // at once.
    if (to.family == AddressFamily::InterNetworkV6) begins += kHeadStart;
  }
  finishEvent_ = std::move(finishEvent);
  EachPump([self = platform::Ref<SocketConnecter>(this), number = _connectNumber] {
    return !self || self->_connectNumber != number || self->Race();
  });
}

void SocketConnecter::Clear() {
  ++_connectNumber;
  for (const Attempt& attempt : attempts_) SafetyCloseSocket(attempt);
  attempts_.clear();
}

bool SocketConnecter::Race() {
  // An attempt behind one that failed is at the front by the next frame, and then starts without
  // waiting for its time.
  std::erase_if(attempts_, [this](Attempt& attempt) { return !Advance(attempt); });
  const auto winner = std::ranges::find_if(
      attempts_, [](const Attempt& attempt) { return attempt.socket && attempt.socket->Connected(); });
  if (winner == attempts_.end() && !attempts_.empty()) return false;

  // The winning socket is moved out before Clear destroys the attempts. finishEvent_ is emptied
  // before it is called, so the callback may start a new race on this object.
  std::unique_ptr<TcpSocket> socket = winner == attempts_.end() ? nullptr : std::move(winner->socket);
  Clear();
  std::exchange(finishEvent_, {})(std::move(socket));
  return true;
}

bool SocketConnecter::Advance(Attempt& attempt) {
  const bool v4 = attempt.to.family == AddressFamily::InterNetwork;
  try {
    if (!attempt.socket) {
      // The second address waits for its time, or for the first to fail.
      if (attempt.begins > platform::SteadySeconds() && &attempt != &attempts_.front()) return true;
      attempt.socket = std::make_unique<TcpSocket>(attempt.to.family);
      attempt.socket->BeginConnect(attempt.to);
    } else if (!attempt.socket->Connecting()) {
      AddMessage(v4 ? "连接4 状态:{0}" : "连接6 状态:{0}", "True");
    }
    return true;
  } catch (const SocketError& error) {
    AddMessage(v4 ? "连接4 异常:{0}" : "连接6 异常:{0}", error.what());
    SafetyCloseSocket(attempt);
    return false;
  }
}

void SocketConnecter::SafetyCloseSocket(const Attempt& attempt) const {
  // Only reports; the socket goes when its attempt is erased.
  if (attempt.socket) AddMessage("关闭套接字:{0}", platform::NameOf(attempt.to.family));
}

void SocketConnecter::AddMessage(std::string_view msg, std::string_view param, std::string_view more) const {
  if (messageEvent) messageEvent(fmt::format(fmt::runtime(msg), param, more));
}
