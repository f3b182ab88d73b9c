// A battle record of 15 KB (3,800 terms), as the server sends it: to terms, back to bytes, and to Lua source.
#include "net/terms/terms.h"

#include "base/files.h"
#include "benches/bench.h"
#include "net/terms/message_parser.h"
#include "net/terms/messages.h"
#include "platform/script/scripts.h"

using TolvekCore::ByteBuffer;

namespace {

std::string Battle() { return platform::ReadFile("benches/net/terms/battle.term").value(); }

FIGURE("net.battle_decode", "MB/s") {
  ByteBuffer data(Battle());
  const double time = Nanoseconds([&] {
    // Each round reads from the first byte again, as decoding moves the offset.
    data.setOffset(0);
    Keep(TolvekCore::ByteKit::natureAnalyse(data));
  });
  return data.top() / time * 1000;
}

FIGURE("net.battle_encode", "MB/s") {
  ByteBuffer data(Battle()), out;
  // Decoded once beforehand, so that only the writing is timed.
  const ErlType battle = TolvekCore::ByteKit::natureAnalyse(data);
  const double time = Nanoseconds([&] {
    out.clear();
    battle.normalWrite(out);
    Keep(out);
  });
  return data.top() / time * 1000;
}

// A reply of 9,400 towns, about 1 MB of text.
ByteBuffer Towns() {
  // A fixed seed gives the same towns in each run, which keeps the figures comparable.
  std::uint32_t state = 1;
  const auto random = [&](std::uint32_t limit) {
    state = state * 1664525u + 1013904223u;
    // Scales the 32-bit state to the range from 0 to limit - 1 by its high bits: a state of
    // 3,000,000,000 with a limit of 100 gives 69.
    return std::int32_t(std::uint64_t(state) * limit >> 32);
  };
  ErlArray towns;
  for (int i = 0; i < 9400; ++i) {
    ErlArray town, stocks;
    // The base of 2 to the power of 40 makes each of these numbers too large for 32 bits.
    town.Add(ErlLong((1ll << 40) + random(1 << 30)));
    town.Add(ErlString("city" + std::to_string(random(100000))));
    town.Add(ErlByte(std::uint8_t(random(4))));
    for (int stock = 0; stock < 6; ++stock) {
      // Drawn in a statement of its own, because C++ does not fix the order in which arguments are
      // evaluated. Two draws within one call could swap between compilers and change the data.
      const ErlInt goods = random(100000);
      stocks.Add(ErlArray::Of(goods, ErlByte(std::uint8_t(random(200)))));
    }
    town.Add(stocks);
    // Gives numbers from -99,999 to 0, so that minus signs occur in the text as well.
    town.Add(ErlInt(-random(100000)));
    towns.Add(town);
  }
  ErlKVMessage reply;
  reply.addValue("msg", towns);
  ByteBuffer bytes;
  reply.bytesWriteInfo(bytes);
  return bytes;
}

std::string_view TownsInLua() {
  // The reply is built at the first call only. The strings are static too, so that the returned
  // view outlives the call; the next call overwrites the text.
  static ByteBuffer reply = Towns();
  static std::string key, text;
  reply.setOffset(0);
  return TolvekCore::erlnet::ErlMessageParser::ToLuaTable(reply, key, text);
}

FIGURE("net.lua_text", "MB/s") {  // of text
  return double(TownsInLua().size()) / Nanoseconds([] { Keep(TownsInLua()); }) * 1000;
}

// For comparison with net.lua_text: Lua reads the text.
FIGURE("net.lua_load", "MB/s") {
  platform::OpenScripts();
  // `Keep` hands the text to Lua once, and `Load` captures it, so copying the megabyte is not
  // timed. `load` merely compiles the chunk, which is never run.
  platform::RunScript("function Keep(text) function Load() load(text, 'reply', 't', {}) end end");
  platform::FindScript<void(std::string_view)>("Keep")(TownsInLua());
  const auto load = platform::FindScript<void()>("Load");
  const double time = Nanoseconds([&] { load(); });
  platform::CloseScripts();
  return double(TownsInLua().size()) / time * 1000;
}

}  // namespace
