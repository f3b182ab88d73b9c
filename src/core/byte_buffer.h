// The growable buffer in which messages of the game server are written and read. Numbers are big-endian.
// Writing appends at the top, reading moves the position; what is written can be read at once.
// Reading past the top throws platform::EndOfData and moves nothing, a slice outside an array
// std::out_of_range. Other misuse throws std::runtime_error, whose message begins with ToString().
//
// Byte arrays are std::string. A text that may be absent is written from a std::string_view, absent when
// data() is null, and read as a platform::Text. Texts and blocks follow a length prefix of 1, 2 or 4 bytes
// that holds their size + 1; 0 means absent.
#pragma once

#include <optional>
#include <span>

#include "base/array.h"
#include "base/bytes.h"
#include "base/type.h"
#include "core/text_encoding.h"

namespace TolvekCore {

class ByteBuffer {
 public:
  static constexpr int CAPACITY = 32;
  static constexpr int MAX_DATA_LENGTH = 409600;  // the largest block that can be read

  ByteBuffer() : ByteBuffer(CAPACITY) {}
  explicit ByteBuffer(int capacity);
  explicit ByteBuffer(std::string data);  // to be read
  ByteBuffer(std::string data, int index, int length);  // of which this slice is to be read
  ByteBuffer(const ByteBuffer&) = default;
  ByteBuffer(ByteBuffer&& other) noexcept;
  ByteBuffer& operator=(ByteBuffer other) noexcept;

  int top() const { return _top; }
  void setTop(int top);  // not below the position; grows when needed
  int position() const { return _position; }
  int offset() const { return _position; }
  void setOffset(int offset);  // not above the top
  int length() const { return _top - _position; }  // unread bytes
  int bytesAvailable() const { return length(); }
  int capacity() const { return int(array.size()); }
  void setCapacity(std::int64_t len);  // never shrinks
  void clear() { _top = _position = 0; }
  void zeroOffset();  // moves the unread bytes to the start

  std::string_view Unread() const { return {array.data() + _position, std::size_t(length())}; }
  std::string toArray() const { return std::string(Unread()); }
  std::span<std::uint8_t> buffer() { return {reinterpret_cast<std::uint8_t*>(array.data()), array.size()}; }
  std::uint8_t& operator[](int index);  // any byte of the storage
  ByteBuffer Clone() const;  // without spare capacity
  bool equals(const ByteBuffer& other) const;  // in both indices and all bytes below the top
  std::string ToString() const;  // TolvekCore.ByteBuffer[top,position,capacity]

  void writeByte(int b) { Append(std::int8_t(b)); }
  void writeBoolean(bool b) { Append(std::int8_t(b)); }
  void writeShort(int s) { Append(std::int16_t(s)); }
  void writeChar(char16_t c) { Append(c); }
  void writeInt(std::int32_t i) { Append(i); }
  void writeLong(std::int64_t l) { Append(l); }
  void writeFloat(float f) { Append(f); }
  void writeDouble(double d) { Append(d); }

  std::int8_t readByte() { return Take<std::int8_t>(); }
  std::uint8_t readUnsignedByte() { return Take<std::uint8_t>(); }
  bool readBoolean() { return Take<std::uint8_t>() != 0; }
  std::int16_t readShort() { return Take<std::int16_t>(); }
  std::uint16_t readUnsignedShort() { return Take<std::uint16_t>(); }
  char16_t readChar() { return Take<char16_t>(); }
  std::int32_t readInt() { return Take<std::int32_t>(); }
  std::int64_t readLong() { return Take<std::int64_t>(); }
  float readFloat() { return Take<float>(); }
  double readDouble() { return Take<double>(); }

  void write(std::string_view data, int pos, int len);
  void writeBytes(std::string_view bytes) { write(bytes, 0, int(bytes.size())); }
  void writeBytes(std::string_view bytes, int offset, int len) { write(bytes, offset, len); }
  void writeBytes(const ByteBuffer& buffer, int offset, int len);  // `offset` from its position, which stays
  void read(std::span<char> data, int pos, int len);
  void readBytes(std::span<char> bytes, int pos, int len) { read(bytes, pos, len); }
  void readBytes(ByteBuffer& target, int pos, int len);  // afterwards `target` reads just these bytes
  void writeUTFBytes(std::string_view str) { writeBytes(str); }
  platform::Text readUTFBytes(int len) const;  // the position stays; absent when `len` is negative

  void writeLength(int n);
  int readLength();
  void writeString(std::string_view str, TextEncoding encoding = TextEncoding::Utf8);
  platform::Text readString(TextEncoding encoding = TextEncoding::Utf8);
  void writeUTF(std::string_view str);  // each UTF-16 unit on its own: see ByteKit::writeUTF
  void writeUTF(std::string_view str, int start, int end);
  platform::Text readUTF();
  std::optional<std::string> readData();
  // Replaces all content by the next block of `source`; returns null when that is absent.
  ByteBuffer* bytesRead(ByteBuffer& source);

 private:
  friend void Describe(platform::Describer<ByteBuffer>);
  template <class T>
  void Append(T value) {
    if (capacity() - _top < int(sizeof(T))) [[unlikely]]
      setCapacity(std::int64_t(_top) + 32);
    value = platform::SwapBytes(value);
    std::memcpy(array.data() + _top, &value, sizeof value);
    _top += int(sizeof value);
  }
  template <class T>
  T Take() {
    T value;
    std::memcpy(&value, TakeBytes(sizeof value), sizeof value);
    return platform::SwapBytes(value);
  }
  const char* TakeBytes(int count) {
    if (length() < count) [[unlikely]]
      throw platform::EndOfData();
    return array.data() + std::exchange(_position, _position + count);
  }
  std::optional<std::string_view> TakeBlock(std::string_view overflow);
  [[noreturn, gnu::cold]] void Fail(std::string_view what, std::int64_t number) const;

  std::string array;  // all of it is storage: its size is the capacity
  int _top = 0;  // position <= top <= capacity
  int _position = 0;
};

// Length prefixes and texts in plain byte arrays, by absolute index.
namespace ByteKit {

int writeLength(ByteBuffer& buffer, int len);  // gives the size of the prefix
int readLength(std::string_view bytes, int pos);
int getReadLength(int b);  // size of the prefix that begins with this byte
int getWriteLength(int len);  // size of the prefix for this length
std::uint8_t readUnsignedByte(std::string_view bytes, int pos);
std::uint16_t readUnsignedShort(std::string_view bytes, int pos);

// A UTF-8 in which each UTF-16 unit is encoded on its own: surrogate pairs take 6 bytes, U+0000 takes 2.
// `start` and `end` count UTF-16 units.
int getUTFLength(std::string_view str, int start, int end);  // in bytes
void writeUTF(std::string_view str, int start, int end, std::span<char> bytes, int pos);
int readUTF(std::string_view bytes, int pos, int len, std::u16string& chars);  // their count; -1: malformed

}  // namespace ByteKit
}  // namespace TolvekCore
