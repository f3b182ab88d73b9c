// A battle record of 15 KB (3,800 terms), as the server sends it: to terms, back to bytes, and to Lua source.
#include "net/terms/terms.h"

#include <fstream>
#include <iterator>

#include "benches/bench.h"
#include "net/terms/message_parser.h"

using TolvekCore::ByteBuffer;

namespace {

std::string Battle() {
  std::ifstream file("benches/net/terms/battle.term", std::ios::binary);
  // The empty second iterator marks the end of the stream, so the whole file is read.
  return {std::istreambuf_iterator<char>(file), {}};
}

FIGURE("net.battle_decode", "MB/s") {
  ByteBuffer data(Battle());
  const double time = Nanoseconds([&] {
    // Decoding moves the offset, so each round has to go back to the first byte.
    data.setOffset(0);
    Keep(TolvekCore::ByteKit::natureAnalyse(data));
  });
  // Bytes for each nanosecond times 1000 are megabytes a second: 15,000 bytes in 30,000 ns make
  // 500.
  return data.top() / time * 1000;
}

FIGURE("net.battle_encode", "MB/s") {
  ByteBuffer data(Battle()), out;
  const ErlType battle = TolvekCore::ByteKit::natureAnalyse(data);
  const double time = Nanoseconds([&] {
    // Without this the buffer would gain another copy of the record each round.
    out.clear();
    battle.normalWrite(out);
    Keep(out);
  });
  return data.top() / time * 1000;
}

FIGURE("net.lua_text", "MB/s") {  // of text
  const std::string battle = Battle();
  ByteBuffer reply;
  // One entry is laid out by hand: the key's length, the key, the value's length as a short, then
  // the value. The 3 must match "msg".
  reply.writeByte(3);
  reply.writeBytes("msg");
  reply.writeShort(int(battle.size()));
  reply.writeBytes(battle);
  std::string key, text;
  const double time = Nanoseconds([&] {
    reply.setOffset(0);
    TolvekCore::erlnet::ErlMessageParser::ToLuaTable(reply, key, text);
    Keep(text);
  });
  return double(text.size()) / time * 1000;
}

}  // namespace
