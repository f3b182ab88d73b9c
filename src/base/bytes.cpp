#include "base/bytes.h"

namespace platform {

void Reader::ThrowEnd() { throw EndOfData(); }

std::uint32_t Reader::LongVarint() {
  std::uint32_t value = 0;
  for (int shift = 0; shift < 35; shift += 7) {
    const auto byte = Get<std::uint8_t>();
    value |= std::uint32_t(byte & 127) << shift;
    if (byte < 128) return value;
  }
  throw std::runtime_error("int max length 32");
}

void PutVarint(std::string& out, std::uint32_t value) {
  for (; value > 127; value >>= 7) out += char(value | 128);
  out += char(value);
}

void PutString(std::string& out, std::string_view text) {
  PutVarint(out, std::uint32_t(text.size()));
  out += text;
}

}  // namespace platform
