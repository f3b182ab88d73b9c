// From the socket to whoever handles the message: 1 KB, checked and scrambled.
#include "benches/bench.h"
#include "core/compression.h"
#include "net/connect_manager.h"

namespace {

constexpr int kFrames = 1000;

const TolvekCore::ByteBuffer& Body() {
  static const TolvekCore::ByteBuffer body = [] {
    ErlArray troops;
    for (int i = 0; troops.Length() < 170; ++i) troops.Add(ErlInt(i * 1000));
    ErlKVMessage reply("r_ok");
    reply.addValue("id", ErlInt(-1));
    reply.addValue("cmd", ErlString("march"));
    reply.addValue("msg", troops);
    TolvekCore::ByteBuffer bytes;
    reply.bytesWrite(bytes);
    return bytes;
  }();
  return body;
}

// Everything that a server would send, a frame at a time.
class Played : public MyIProxySocket {
 public:
  Played() {
    TolvekCore::ByteBuffer hello;
    hello.writeShort(0);
    hello.writeInt(1);
    hello.writeInt(2);
    frames_.push_back(hello.toArray());
    ErlConnect::ChallengeCode code = ErlConnect::getPK(2);
    for (int i = 0; i < kFrames; ++i) {
      TolvekCore::ByteBuffer body, frame;
      body.writeInt(ChecksumUtil::Adler32(Body()));
      body.writeBytes(Body().Unread());
      ErlConnect::encryptionCode(body, code);
      frame.writeShort(body.length() + 1);
      frame.writeByte(ErlConnect::kScrambled | ErlConnect::kChecksum | ErlConnect::kKv);
      frame.writeBytes(body.Unread());
      frames_.push_back(frame.toArray());
    }
  }
  void Rewind() { next_ = 0; }

  std::string Address() const override { return "played"; }
  int ReceiveBufferSize() const override { return 0; }
  void SetReceiveBufferSize(int) override {}
  bool Connected() const override { return true; }
  int Available() const override { return next_ < frames_.size() ? int(frames_[next_].size()) : 0; }
  void BeginConnect(platform::Delegate<void()> onSucceed, platform::Delegate<void()>) override {
    onSucceed();
  }
  void Send(std::string_view, int, int) override {}
  int Receive(std::span<char> bytes) override {
    return int(frames_[next_++].copy(bytes.data(), bytes.size()));
  }
  int Receive(std::span<char> bytes, int, int) override { return Receive(bytes); }
  void Close() override {}
  bool PoolRead(int) const override { return true; }

 private:
  std::vector<std::string> frames_;
  std::size_t next_ = 0;
};

double FrameTime(const platform::Shared<PortHandler>& handler) {
  static const auto played = platform::Make<Played>();
  Connect::SOCKET_CREATOR = [](std::string, int) { return played; };
  const double time = Nanoseconds(
      [&] {
        played->Rewind();
        const auto connect = platform::Make<ErlConnect>();
        connect->open("", 0);
        connect->portHandler = handler;
        for (int i = 0; i <= kFrames; ++i) {
          connect->receive();
          connect->Update();
        }
      },
      kFrames);
  Connect::SOCKET_CREATOR = {};
  return time;
}

FIGURE("net.frame", "ns") {
  struct Handler : PortHandler {
    bool receive(Connect&, TolvekCore::ByteBuffer& data, std::int64_t) override {
      Keep(data.length());
      return true;
    }
  };
  return FrameTime(platform::Make<Handler>());
}

// The same up to a script's handler, which gets Lua source.
FIGURE("net.push_to_script", "ns") {
  DataAccess::getInstance().luaNotifyHandler = [](std::string_view, const platform::Any& text, int) {
    Keep(text);
  };
  return FrameTime(platform::Shared<PortHandler>(&DataAccess::getInstance()));
}

// What frames are compared with.
FIGURE("net.checksum", "ns") {
  static const TolvekCore::ByteBuffer kilobyte(std::string(1024, 'x'));
  return Nanoseconds([] { Keep(ChecksumUtil::Adler32(kilobyte)); });
}

}  // namespace
