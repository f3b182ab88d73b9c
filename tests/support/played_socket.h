// A socket without a network, for a connection of the game: it receives what a test or bench puts in
// `incoming`.
#pragma once

#include "core/byte_buffer.h"
#include "net/erl_connect.h"

class PlayedSocket : public MyIProxySocket {
 public:
  std::string_view incoming;

  // Opens a connection over `socket` and lets it receive the seeds of its keys: the server's key is
  // getPK(kSeed).
  static constexpr int kSeed = 2;
  static platform::Shared<ErlConnect> Open(const platform::Shared<PlayedSocket>& socket,
                                           const platform::Shared<PortHandler>& handler) {
    static constexpr char kHello[] = {0, 0, 0, 0, 0, 1, 0, 0, 0, kSeed};
    ::Connect::SOCKET_CREATOR = [socket](std::string, int) { return socket; };
    auto connect = platform::Make<ErlConnect>();
    connect->open("", 0);
    ::Connect::SOCKET_CREATOR = {};
    connect->portHandler = handler;
    socket->incoming = {kHello, sizeof kHello};
    connect->receive();
    connect->Update();
    return connect;
  }

  std::string Address() const override { return "played"; }
  int ReceiveBufferSize() const override { return 0; }
  void SetReceiveBufferSize(int) override {}
  bool Connected() const override { return true; }
  int Available() const override { return int(incoming.size()); }
  void BeginConnect(platform::Delegate<void()> onSucceed, platform::Delegate<void()>) override {
    onSucceed();
  }
  void Send(std::string_view, int, int) override {}
  int Receive(std::span<char> bytes) override {
    const std::size_t read = incoming.copy(bytes.data(), bytes.size());
    incoming.remove_prefix(read);
    return int(read);
  }
  int Receive(std::span<char> bytes, int offset, int len) override {
    return Receive(bytes.subspan(std::size_t(offset), std::size_t(len)));
  }
  void Close() override {}
  bool PoolRead(int) const override { return !incoming.empty(); }
};

// Builds frames as the server of such a connection sends them, with any content.
class PlayedServer {
 public:
  std::string Frame(int flags, std::string_view content) {
    TolvekCore::ByteBuffer head, body{std::string(content)};
    if (flags & ErlConnect::kScrambled) ErlConnect::encryptionCode(body, code_);
    head.writeShort(body.length() + 1);
    head.writeByte(flags);
    return head.toArray().append(body.Unread());
  }

 private:
  ErlConnect::ChallengeCode code_ = ErlConnect::getPK(PlayedSocket::kSeed);
};
