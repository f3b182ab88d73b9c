#include "base/bytes.h"

namespace platform {

void Reader::ThrowEnd() { throw EndOfData(); }

template <class T>
T Reader::LongVarint() {
  constexpr int kBits = sizeof(T) * 8;
  T value = 0;
  for (int shift = 0; shift < kBits; shift += 7) {
    const auto byte = Get<std::uint8_t>();
    value |= T(byte & 127) << shift;
    if (byte < 128) return value;
  }
  throw std::runtime_error("int max length " + std::to_string(kBits));
}
template std::uint32_t Reader::LongVarint();
template std::uint64_t Reader::LongVarint();

void PutVarint(std::string& out, std::uint32_t value) { PutVarint64(out, value); }

void PutVarint64(std::string& out, std::uint64_t value) {
  for (; value > 127; value >>= 7) out += char(value | 128);
  out += char(value);
}

void PutString(std::string& out, std::string_view text) {
  PutVarint(out, std::uint32_t(text.size()));
  out += text;
}

}  // namespace platform
