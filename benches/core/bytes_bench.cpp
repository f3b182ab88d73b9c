// Messages and view frames: numbers in and out of a buffer, and packing.
#include "base/deflate.h"
#include "benches/bench.h"
#include "core/byte_buffer.h"

using namespace TolvekCore;

FIGURE("core.byte_buffer", "ns") {  // an integer written and read again
  ByteBuffer buffer;
  return Nanoseconds(
      [&] {
        buffer.clear();
        for (int i = 0; i < 1000; ++i) buffer.writeInt(i);
        int sum = 0;
        for (int i = 0; i < 1000; ++i) sum += buffer.readInt();
        Keep(sum);
      },
      1000);
}

static std::string ViewFrame() {  // the rage of 50 units, 650 bytes
  std::string frame;
  for (int unit = 0; unit < 50; ++unit) {
    frame += "\x03\x15\x02";
    platform::PutVarint(frame, std::uint32_t(unit));
    platform::Put(frame, float(unit * 7919 % 10000) * 0.1f);
    platform::Put(frame, 1000.f);
  }
  return frame;
}
FIGURE("core.pack_frame", "us") {
  const std::string frame = ViewFrame();
  return Nanoseconds([&] { Keep(platform::Deflate(frame, 7)); }, 1000);
}
FIGURE("core.unpack_frame", "us") {
  const std::string packed = platform::Deflate(ViewFrame(), 7);
  std::string room;
  return Nanoseconds([&] { Keep(platform::Inflate(packed, room)); }, 1000);
}
