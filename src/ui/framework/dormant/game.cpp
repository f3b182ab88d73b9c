#include "ui/framework/dormant/game.h"

#include "base/log.h"
#include "platform/device/background.h"
#include "platform/device/socket.h"

using platform::AddressFamily;

namespace TolvekGame {

std::optional<Game::PassData> Game::GetPassData(const std::string& name) {
  auto entry = dataDic.extract(name);
  return entry ? std::optional(std::move(entry.mapped())) : std::nullopt;
}

void Connect::Open(std::string host, int port) {
  _socket = std::make_shared<platform::TcpSocket>(AddressFamily::InterNetwork);
  const auto connect = [socket = _socket, host = std::move(host), port] {
    for (const platform::EndPoint& address : platform::ResolveHost(host, port))
      if (address.family == AddressFamily::InterNetwork) return socket->BeginConnect(address);
  };
  platform::AddWaitingWork([connect] { platform::Guarded(connect); });
}

}  // namespace TolvekGame
