// Reading and writing binary data, little-endian. Reader is for stored and received bytes: it throws
// EndOfData rather than pass their end. Copy a Reader, a small value, to look ahead.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

namespace platform {

static_assert(std::endian::native == std::endian::little);

// Converts to and from big-endian numbers, which servers and many file formats use.
template <class T>
T SwapBytes(T value) {
  static_assert(std::is_arithmetic_v<T>);
  using std::bit_cast;
  if constexpr (sizeof(T) == 2) return bit_cast<T>(__builtin_bswap16(bit_cast<std::uint16_t>(value)));
  if constexpr (sizeof(T) == 4) return bit_cast<T>(__builtin_bswap32(bit_cast<std::uint32_t>(value)));
  if constexpr (sizeof(T) == 8) return bit_cast<T>(__builtin_bswap64(bit_cast<std::uint64_t>(value)));
  return value;
}

struct EndOfData : std::runtime_error {
  EndOfData() : runtime_error("end of data") {}
};

struct Reader {
  const std::uint8_t* at = nullptr;
  const std::uint8_t* end = nullptr;
  struct Links* links = nullptr;  // finds what links refer to (codec.h)
  class ArrayChunks* chunks = nullptr;  // holds small arrays and texts; null: each has its own memory
  int depth = 0;  // number of enclosing records

  Reader() = default;
  Reader(const void* data, std::size_t size) : at(static_cast<const std::uint8_t*>(data)), end(at + size) {}
  explicit Reader(std::string_view bytes) : Reader(bytes.data(), bytes.size()) {}
  explicit Reader(std::span<const std::uint8_t> bytes) : Reader(bytes.data(), bytes.size()) {}

  std::size_t Left() const { return std::size_t(end - at); }
  void Need(std::size_t count) const {
    if (Left() < count) [[unlikely]]
      ThrowEnd();
  }
  template <class T>
  T Get() {
    Need(sizeof(T));
    T value;
    std::memcpy(&value, at, sizeof value);
    at += sizeof value;
    return value;
  }
  std::string_view Take(std::size_t count) {
    Need(count);
    at += count;
    return {reinterpret_cast<const char*>(at - count), count};
  }
  std::uint32_t Varint() {  // LEB128, at most 5 bytes
    if (at != end && *at < 128) return *at++;
    return LongVarint<std::uint32_t>();
  }
  std::uint64_t Varint64() { return LongVarint<std::uint64_t>(); }  // at most 10 bytes
  std::string_view String() { return Take(Varint()); }

 private:
  [[noreturn, gnu::cold]] static void ThrowEnd();
  template <class T>
  T LongVarint();
};

template <class T>
void Put(std::string& out, T value) {
  static_assert(std::is_trivially_copyable_v<T>);
  out.append(reinterpret_cast<const char*>(&value), sizeof value);
}
void PutVarint(std::string& out, std::uint32_t value);
void PutVarint64(std::string& out, std::uint64_t value);
void PutString(std::string& out, std::string_view text);

}  // namespace platform
