// From the socket to whoever handles the message: 1 KB, checked and scrambled.
#include "benches/bench.h"
#include "core/compression.h"
#include "net/connect_manager.h"
#include "tests/support/played_socket.h"

namespace {

// Builds the frames once, outside the timing: the message is written, its checksum is put in
// front, and the server wraps the two together.
std::vector<std::string> Frames() {
  ErlArray troops;
  for (int i = 0; troops.Length() < 170; ++i) troops.Add(ErlInt(i * 1000));
  ErlKVMessage reply("r_ok");
  reply.addValue("id", ErlInt(-1));
  reply.addValue("cmd", ErlString("march"));
  reply.addValue("msg", troops);
  TolvekCore::ByteBuffer message, checked;
  reply.bytesWrite(message);
  // The sum covers the message alone, so it must be computed before the two are joined.
  checked.writeInt(ChecksumUtil::Adler32(message));
  checked.writeBytes(message.Unread());

  // One server makes all 1,000 frames, and they are played back in the same order.
  PlayedServer server;
  std::vector<std::string> frames(1000);
  for (std::string& frame : frames)
    frame = server.Frame(ErlConnect::kScrambled | ErlConnect::kChecksum | ErlConnect::kKv, checked.Unread());
  return frames;
}

double FrameTime(const platform::Shared<PortHandler>& handler) {
  // Static, so both figures read the same frames and only the first of them has to build any.
  static const std::vector<std::string> frames = Frames();
  const auto socket = platform::Make<PlayedSocket>();
  return Nanoseconds(
      [&] {
        // Each round opens a new connection, because the recorded frames begin at the start of a
        // conversation. Its cost is spread over 1,000 frames.
        const auto connect = PlayedSocket::Open(socket, handler);
        for (const std::string& frame : frames) {
          socket->incoming = frame;
          connect->receive();
          connect->Update();
        }
      },
      double(frames.size()));
}

FIGURE("net.frame", "ns") {
  struct Handler : PortHandler {
    bool receive(Connect&, TolvekCore::ByteBuffer& data, std::int64_t) override {
      // The handler only looks at the length, which leaves the cost of the way there.
      Keep(data.length());
      return true;
    }
  };
  return FrameTime(platform::Make<Handler>());
}

// The same up to a script's handler, which gets Lua source.
FIGURE("net.push_to_script", "ns") {
  // Replaces the handler that takes the finished text, so that no script runs within the
  // measurement.
  DataAccess::getInstance().luaNotifyHandler = [](std::string_view, const platform::Any& text, int) {
    Keep(text);
  };
  return FrameTime(platform::Shared<PortHandler>(&DataAccess::getInstance()));
}

}  // namespace
