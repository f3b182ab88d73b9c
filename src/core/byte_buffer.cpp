/*
 * Keeps bytes in one string with two indices, the position and the top, and turns numbers, texts
 * and blocks into bytes and back. Raw blocks are added by write, which grows the storage before it
 * copies, and reads go through TakeBytes, which checks before it moves the position. On these rest
 * the length prefixes: writeLength puts one before a text, and TakeBlock reads it for readString,
 * readUTF, readData and bytesRead. ByteKit works on plain arrays and lends readUTF its decoder.
 */
#include "core/byte_buffer.h"

#include <algorithm>
#include <limits>

#include "base/methods.h"
#include "base/utf.h"

namespace TolvekCore {
namespace {

// Size of the length prefix that begins with this byte; 0 when none does.
int PrefixFrom(int first) { return first >= 0x80 ? 1 : first >= 0x40 ? 2 : first >= 0x20 ? 4 : 0; }

// Size of the length prefix for n; 0 when it has none.
int PrefixFor(int n) { return n < 0 || n >= 0x20000000 ? 0 : n < 0x80 ? 1 : n < 0x4000 ? 2 : 4; }

// Takes 64-bit numbers so that the sum of two ints can't overflow. An empty slice at the very end
// passes: size 5, pos 5, len 0.
void CheckSlice(std::size_t size, std::int64_t pos, std::int64_t len) {
  if (pos < 0 || len < 0 || pos + len > std::int64_t(size))
    throw std::out_of_range("byte array index out of range");
}

// Each unit is encoded alone, so a surrogate pair becomes two sequences of 3 bytes. Zero becomes
// C0 80, which keeps zero bytes out of the result. An `end` before `start` makes the length
// negative and throws.
std::string UnitsToBytes(std::string_view str, int start, int end) {
  const std::u16string units = platform::ToUtf16(str);
  CheckSlice(units.size(), start, std::int64_t(end) - start);
  std::string bytes;
  for (int i = start; i < end; ++i)
    if (units[std::size_t(i)])
      platform::PutUtf8(bytes, units[std::size_t(i)]);
    else
      bytes += "\xC0\x80";
  return bytes;
}

[[noreturn]] void FailKit(std::string_view what, int number) {
  throw std::runtime_error("TolvekCore.ByteKit" + std::string(what) + std::to_string(number));
}

}  // namespace

ByteBuffer::ByteBuffer(int capacity) {
  if (capacity <= 0) Fail(" <init>, invalid capatity:", capacity);
  array.resize(std::size_t(capacity));
}

ByteBuffer::ByteBuffer(std::string data) : array(std::move(data)), _top(capacity()) {}

ByteBuffer::ByteBuffer(std::string data, int index, int length) {
  const int size = int(data.size());
  if (index < 0 || index > size) Fail(" <init>, invalid index:", index);
  if (length < 0 || length > size - index) Fail(" <init>, invalid length:", length);
  array = std::move(data);
  _top = index + length;
  _position = index;
}

// Leaves `other` empty but valid, with capacity 0; it can be written again, as setCapacity grows
// from 0, too.
ByteBuffer::ByteBuffer(ByteBuffer&& other) noexcept
    : array(std::exchange(other.array, {})),
      _top(std::exchange(other._top, 0)),
      _position(std::exchange(other._position, 0)) {}

ByteBuffer& ByteBuffer::operator=(ByteBuffer other) noexcept {
  array.swap(other.array);
  _top = other._top;
  _position = other._position;
  return *this;
}

void ByteBuffer::setTop(int top) {
  if (top < _position) Fail(" setTop, invalid top:", top);
  setCapacity(top);
  _top = top;
}

void ByteBuffer::setOffset(int offset) {
  if (offset < 0 || offset > _top) Fail(" setOffset, invalid offset:", offset);
  _position = offset;
}

// Grows in steps of 2 * size + 1: from 32, a request for 100 gives 65, then 131. In 64 bits the
// doubling can't overflow before the limit is checked. Growing may move the storage, which ends
// views such as those of Unread and TakeBlock.
void ByteBuffer::setCapacity(std::int64_t len) {
  std::int64_t size = capacity();
  if (size >= len) return;
  while (size < len) size = 2 * size + 1;
  if (size > std::numeric_limits<int>::max()) throw std::length_error("byte buffer above 2 GB");
  array.resize(std::size_t(size));
}

// The two ranges may overlap, hence memmove. The top must be set first, as length() needs the old
// position: position 4 and top 10 become 0 and 6.
void ByteBuffer::zeroOffset() {
  std::memmove(array.data(), array.data() + _position, std::size_t(length()));
  _top = length();
  _position = 0;
}

std::uint8_t& ByteBuffer::operator[](int index) {
  CheckSlice(array.size(), index, 1);
  return buffer()[std::size_t(index)];
}

ByteBuffer ByteBuffer::Clone() const {
  return ByteBuffer(array.substr(0, std::size_t(_top)), _position, length());
}

bool ByteBuffer::equals(const ByteBuffer& other) const {
  return _top == other._top && _position == other._position &&
         std::memcmp(array.data(), other.array.data(), std::size_t(_top)) == 0;
}

std::string ByteBuffer::ToString() const {
  return "TolvekCore.ByteBuffer[" + std::to_string(_top) + "," + std::to_string(_position) + "," +
         std::to_string(capacity()) + "]";
}

void ByteBuffer::Fail(std::string_view what, std::int64_t number) const {
  throw std::runtime_error(ToString() + std::string(what) + std::to_string(number));
}

void ByteBuffer::write(std::string_view data, int pos, int len) {
  if (len < 1) return;
  CheckSlice(data.size(), pos, len);
  if (std::int64_t(_top) + len > capacity()) {
    const std::string copy(data.substr(std::size_t(pos), std::size_t(len)));  // growing may move the source
    setCapacity(std::int64_t(_top) + len);
    return write(copy, 0, len);
  }
  std::memmove(array.data() + _top, data.data() + pos, std::size_t(len));
  _top += len;
}

void ByteBuffer::writeBytes(const ByteBuffer& buffer, int offset, int len) {
  write(buffer.Unread(), offset, len);
}

void ByteBuffer::read(std::span<char> data, int pos, int len) {
  CheckSlice(data.size(), pos, len);
  if (len) std::memmove(data.data() + pos, TakeBytes(len), std::size_t(len));  // `data` may be null
}

void ByteBuffer::readBytes(ByteBuffer& target, int pos, int len) {
  // Checked first, so that too few bytes leave `target` as it was, its storage included.
  if (len > length()) throw platform::EndOfData();
  // Grows unless a spare byte is left behind the data: in an empty target of 32, 31 bytes at 0
  // fit, while 32 make it ask for 64, which gives 65.
  if (std::int64_t(pos) + len + 1 > target.capacity())
    target.setCapacity(std::int64_t(std::max(target._top, pos)) + len + 32);
  read({target.array.data(), target.array.size()}, pos, len);
  target._position = pos;
  target._top = pos + len;
}

platform::Text ByteBuffer::readUTFBytes(int len) const {
  if (len < 0) return {};
  if (len > MAX_DATA_LENGTH) Fail(" readUTF, data overflow:", len);
  if (len > length()) throw platform::EndOfData();
  return Decode(Unread().substr(0, std::size_t(len)), TextEncoding::Utf8);
}

// The top bits of the first byte tell the size, and the limits in PrefixFor keep `n` below its
// mark: 5 gives 85, 300 gives 41 2C, 20000 gives 20 00 4E 20, in hex.
void ByteBuffer::writeLength(int n) {
  switch (PrefixFor(n)) {
    case 1:
      return writeByte(n + 0x80);
    case 2:
      return writeShort(n + 0x4000);
    case 4:
      return writeInt(n + 0x20000000);
    default:
      Fail(" writeLength, invalid len:", n);
  }
}

int ByteBuffer::readLength() {
  if (!length()) throw platform::EndOfData();
  // Only looks at the byte. The reader chosen by it moves the position, and moves nothing if the
  // prefix is cut short.
  const int first = buffer()[std::size_t(_position)];
  switch (PrefixFrom(first)) {
    case 1:
      return readUnsignedByte() - 0x80;
    case 2:
      return readUnsignedShort() - 0x4000;
    case 4:
      return readInt() - 0x20000000;
    default:
      Fail(" readLength, invalid number:", first);
  }
}

void ByteBuffer::writeString(std::string_view str, TextEncoding encoding) {
  // Null writes 0 and an empty text 1, which is how the reader tells them apart.
  if (!str.data()) return writeLength(0);
  if (encoding != TextEncoding::Utf8) return writeString(Encode(str, encoding));
  writeLength(int(str.size()) + 1);
  writeBytes(str);
}

// Takes a prefix and its block. Prefix 0 gives size -1, thus absent; 1 gives an empty block. The
// view points into `array`, so callers copy or decode it before the buffer changes.
std::optional<std::string_view> ByteBuffer::TakeBlock(std::string_view overflow) {
  const int start = _position;
  const int size = readLength() - 1;
  if (size < 0) return std::nullopt;
  if (size > MAX_DATA_LENGTH) Fail(overflow, size);
  if (size > length()) {
    // Back before the prefix, so that the whole block can be read again once more bytes are there.
    _position = start;
    throw platform::EndOfData();
  }
  return std::string_view(TakeBytes(size), std::size_t(size));
}

platform::Text ByteBuffer::readString(TextEncoding encoding) {
  const auto block = TakeBlock(" readString, data overflow:");
  return block ? platform::Text(Decode(*block, encoding)) : platform::Text();
}

void ByteBuffer::writeUTF(std::string_view str) { writeUTF(str, 0, int(platform::Utf16Length(str))); }

void ByteBuffer::writeUTF(std::string_view str, int start, int end) {
  if (!str.data()) return writeLength(0);
  const std::string bytes = UnitsToBytes(str, start, end);
  writeLength(int(bytes.size()) + 1);
  writeBytes(bytes);
}

platform::Text ByteBuffer::readUTF() {
  const auto block = TakeBlock(" readUTF, data overflow:");
  if (!block) return {};
  std::u16string chars;
  if (ByteKit::readUTF(*block, 0, int(block->size()), chars) < 0) {
    // Back to the block's first byte, behind its prefix; Fail then reports this position.
    _position -= int(block->size());
    Fail(" readUTF, format err, len=", std::int64_t(block->size()));
  }
  return platform::ToUtf8(chars);
}

std::optional<std::string> ByteBuffer::readData() {
  const auto block = TakeBlock(" readData, data overflow:");
  return block ? std::optional(std::string(*block)) : std::nullopt;
}

ByteBuffer* ByteBuffer::bytesRead(ByteBuffer& source) {
  const auto block = source.TakeBlock(" bytesRead, data overflow:");
  if (!block) return nullptr;
  // If `source` is this buffer, its block fits the storage already, so nothing is resized under
  // `block`, and memmove allows the overlap.
  if (block->size() > array.size()) array.resize(block->size());
  std::memmove(array.data(), block->data(), block->size());
  _top = int(block->size());
  _position = 0;
  return this;
}

namespace ByteKit {

int writeLength(ByteBuffer& buffer, int len) {
  const int size = PrefixFor(len);
  if (!size) FailKit(" writeLength, invalid len:", len);
  buffer.writeLength(len);
  return size;
}

// Moves no position; getReadLength of the first byte tells how far behind `pos` the content
// begins. An index past the end throws std::out_of_range, not EndOfData.
int readLength(std::string_view bytes, int pos) {
  const int first = readUnsignedByte(bytes, pos);
  switch (PrefixFrom(first)) {
    case 1:
      return first - 0x80;
    case 2:
      return readUnsignedShort(bytes, pos) - 0x4000;
    case 4:
      return (readUnsignedShort(bytes, pos) << 16 | readUnsignedShort(bytes, pos + 2)) - 0x20000000;
    default:
      FailKit(" readLength, invalid number:", first);
  }
}

int getReadLength(int b) {
  const int size = PrefixFrom(b);
  if (!size) FailKit(" getReadLength, invalid number:", b);
  return size;
}

int getWriteLength(int len) {
  const int size = PrefixFor(len);
  if (!size) FailKit(" getWriteLength, invalid len:", len);
  return size;
}

std::uint8_t readUnsignedByte(std::string_view bytes, int pos) {
  CheckSlice(bytes.size(), pos, 1);
  return std::uint8_t(bytes[std::size_t(pos)]);
}

std::uint16_t readUnsignedShort(std::string_view bytes, int pos) {
  return std::uint16_t(readUnsignedByte(bytes, pos) << 8 | readUnsignedByte(bytes, pos + 1));
}

int getUTFLength(std::string_view str, int start, int end) {
  return int(UnitsToBytes(str, start, end).size());
}

void writeUTF(std::string_view str, int start, int end, std::span<char> bytes, int pos) {
  const std::string units = UnitsToBytes(str, start, end);
  CheckSlice(bytes.size(), pos, int(units.size()));
  std::ranges::copy(units, bytes.begin() + pos);
}

int readUTF(std::string_view bytes, int pos, int len, std::u16string& chars) {
  chars.clear();
  if (len <= 0) return 0;
  CheckSlice(bytes.size(), pos, len);
  bytes = bytes.substr(std::size_t(pos), std::size_t(len));
  for (std::size_t at = 0; at < bytes.size();) {
    const auto first = std::uint8_t(bytes[at++]);
    // Bytes that follow the first: none below 80, one for C0 to DF, two for E0 to EF, in hex.
    // Others are malformed, four-byte sequences among them, as a unit has only 16 bits.
    const int more = first < 0x80 ? 0 : first >> 5 == 6 ? 1 : first >> 4 == 14 ? 2 : -1;
    if (more < 0 || bytes.size() - at < std::size_t(more)) return -1;
    // Keeps the payload bits of the first byte, 5 or 4 when more follow: C3 A9 gives 3, then 3 <<
    // 6 | 29 = E9, in hex.
    int unit = more == 0 ? first : first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
      const auto next = std::uint8_t(bytes[at++]);
      if (next >> 6 != 2) return -1;
      unit = unit << 6 | (next & 0x3F);
    }
    chars += char16_t(unit);
  }
  return int(chars.size());
}

}  // namespace ByteKit

// Scripts use strings as byte arrays.
DESCRIBE(ByteBuffer) {
  HIDDEN(array, _top, _position);
  METHOD("new", [] { return ByteBuffer(); });
  METHOD("new", [](std::string data) { return ByteBuffer(std::move(data)); });
  METHODS(top, position, offset, setOffset, length, bytesAvailable, clear, zeroOffset, toArray, Clone, equals,
          ToString);
  METHODS(writeByte, writeBoolean, writeShort, writeInt, writeLong, writeFloat, writeDouble, writeUTFBytes,
          writeLength);
  METHODS(readByte, readUnsignedByte, readBoolean, readShort, readUnsignedShort, readInt, readLong, readFloat,
          readDouble, readUTFBytes, readLength, readUTF);
  // writeBytes has three overloads; the lambda picks the one for scripts.
  METHOD("writeBytes", [](ByteBuffer& self, std::string_view bytes) { self.writeBytes(bytes); });
}

}  // namespace TolvekCore
