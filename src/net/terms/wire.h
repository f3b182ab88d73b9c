// The binary form of terms in a message. Numbers are big-endian, but for the digits of a long. The place
// decides which kinds are allowed and how a text gives its length:
//   the whole value of a key        numbers, texts and bytes; a text reaches to the end of the value
//   the same after a version byte   all but small numbers; a text begins with its length
//   an element of a tuple or list   all but bytes; a version byte may come before each
#pragma once

#include <algorithm>

#include "base/bytes.h"
#include "net/terms/terms.h"

namespace ErlWire {

enum Tag : std::uint8_t {
  kByte = 97,
  kInt = 98,
  kAtom = 100,
  kTuple = 104,
  kLargeTuple = 105,
  kNil = 106,
  kString = 107,
  kList = 108,
  kBinary = 109,
  kLong = 110,
  kVersion = 131,
};

inline constexpr int kMostNested = 150;  // no message comes near; Lua's parser gives up at 200

[[noreturn, gnu::cold]] void ThrowEnd();
[[noreturn, gnu::cold]] void Throw(const char* what);
inline constexpr char kTooDeep[] = "terms nested too deeply";
inline constexpr char kInnerBytes[] = "bytes can only be the whole value of a key";

// What is left to read. Passed and returned by value, it stays in registers: terms are read up to a quarter
// faster than from a platform::Reader in memory.
struct Input {
  const std::uint8_t* at;
  const std::uint8_t* end;

  explicit Input(std::string_view bytes)
      : at(reinterpret_cast<const std::uint8_t*>(bytes.data())), end(at + bytes.size()) {}

  std::size_t Left() const { return std::size_t(end - at); }
  void Need(std::size_t count) const {
    if (Left() < count) [[unlikely]]
      ThrowEnd();
  }
  std::uint8_t Peek() const {
    Need(1);
    return *at;
  }
  template <class T>
  T Take() {
    Need(sizeof(T));
    T value;
    std::memcpy(&value, at, sizeof value);
    at += sizeof value;
    return platform::SwapBytes(value);
  }
  std::string_view TakeBytes(std::size_t count) {
    Need(count);
    at += count;
    return {reinterpret_cast<const char*>(at - count), count};
  }

  // These read what follows the tag.
  std::string_view TakeText() { return TakeBytes(Take<std::uint16_t>()); }
  std::string_view TakeAtom() { return TakeBytes(std::size_t(std::max<int>(Take<std::int16_t>(), 0))); }
  std::int64_t TakeLong() {
    const int size = Take<std::uint8_t>();
    const bool negative = Take<std::uint8_t>() == 1;
    if (size > 8) [[unlikely]]
      Throw("a long has 8 digit bytes at most");
    std::uint64_t digits = 0;
    if (Left() >= 8) [[likely]] {
      std::memcpy(&digits, at, 8);
      digits = size ? digits << (64 - 8 * size) >> (64 - 8 * size) : 0;
      at += size;
    } else {
      const std::string_view last = TakeBytes(std::size_t(size));
      std::memcpy(&digits, last.data(), last.size());
    }
    return std::int64_t(negative ? 0 - digits : digits);
  }
  int TakeCount(Tag tag) {  // number of elements, each of at least one byte
    const int count = tag == kTuple ? Take<std::uint8_t>() : std::max(Take<std::int32_t>(), 0);
    Need(std::size_t(count));
    return count;
  }
};

std::string FromLatin1(std::string_view bytes);  // keys and atoms: a byte for each character
void AddCharacter(std::u16string& text, std::int32_t code);  // `code` is one number of a list
void WarnOfLists(int count);  // logs the lists of a message: the server should send strings

// The readers of the three places. Each passes what it reads to a sink, with its index among neighbours:
//   void Number(int at, Tag, std::int64_t);  void Text(int at, Tag, std::string_view);  void Nil(int at);
//   Input Items(int at, Tag, Input);  // a tuple or list: the sink reads what follows the tag
//   Input Unknown(int at, Input);     // a kind not allowed there: its tag is still to be read
template <class Sink>
Input ReadElements(Sink& sink, Input in, int at, int end);

template <class Sink>
Input ReadWhole(Sink& sink, Input in, std::size_t size) {  // `size` includes the tag
  const auto tag = Tag(in.Peek());
  switch (tag) {
    case kByte:
    case kInt:
    case kLong:
      return ReadElements(sink, in, 0, 1);
    case kString:
    case kBinary:
      sink.Text(0, tag, in.TakeBytes(std::max<std::size_t>(size, 1)).substr(1));
      return in;
    default:
      return sink.Unknown(0, in);
  }
}

template <class Sink>
Input ReadVersioned(Sink& sink, Input in, int at = 0) {
  switch (in.Peek()) {
    case kByte:
    case kInt:
    case kVersion:
      return sink.Unknown(at, in);
    default:
      return ReadElements(sink, in, at, at + 1);
  }
}

template <class Sink>
Input ReadElements(Sink& sink, Input in, int at, int end) {
  for (; at < end; ++at) {
    const auto tag = Tag(in.Take<std::uint8_t>());
    switch (tag) {
      case kByte:
        sink.Number(at, tag, in.Take<std::uint8_t>());
        break;
      case kInt:
        sink.Number(at, tag, in.Take<std::int32_t>());
        break;
      case kLong:
        sink.Number(at, tag, in.TakeLong());
        break;
      case kString:
        sink.Text(at, tag, in.TakeText());
        break;
      case kAtom:
        sink.Text(at, tag, FromLatin1(in.TakeAtom()));
        break;
      case kTuple:
      case kLargeTuple:
      case kList:
        in = sink.Items(at, tag, in);
        break;
      case kNil:
        sink.Nil(at);
        break;
      case kBinary:
        Throw(kInnerBytes);
      case kVersion:
        in = ReadVersioned(sink, in, at);
        break;
      default:
        --in.at;
        in = sink.Unknown(at, in);
    }
  }
  return in;
}

// Reads a value after its key and its size, which is not 0.
template <class Sink>
Input ReadValue(Sink& sink, Input in, std::size_t size) {
  if (in.Peek() != kVersion) return ReadWhole(sink, in, size);
  ++in.at;
  return ReadVersioned(sink, in);
}

}  // namespace ErlWire

// A sink that decodes terms into a region.
class ErlReader {
 public:
  using Input = ErlWire::Input;
  using Tag = ErlWire::Tag;
  ErlReader(ErlRegion& region, std::size_t inputSize) : region_(region), elementsLeft_(inputSize) {}

  ErlType* to = nullptr;  // where the term at index 0 is stored
  bool metUnknown = false;  // a kind wasn't allowed in its place: it reads as none, and stays unread
  int lists = 0;  // read so far

  void Number(int at, Tag tag, std::int64_t number) {
    Cell cell;
    cell.kind = tag == ErlWire::kByte ? Kind::Byte : tag == ErlWire::kInt ? Kind::Int : Kind::Long;
    cell.number = number;
    new (to + at) ErlType(cell);
  }
  void Text(int at, Tag tag, std::string_view text) {
    const Kind kind = tag == ErlWire::kString ? Kind::String
                      : tag == ErlWire::kAtom ? Kind::Atom
                                              : Kind::Binary;
    new (to + at) ErlType(ErlType::MakeText(kind, text, region_));
  }
  void Nil(int at) { new (to + at) ErlType(Kind::Nil); }
  Input Items(int at, Tag tag, Input in);
  Input Unknown(int at, Input in) {
    metUnknown = true;
    new (to + at) ErlType();
    return in;
  }

 private:
  using Kind = ErlType::Kind;
  using Cell = ErlType::Cell;

  ErlRegion& region_;
  std::size_t elementsLeft_;  // at first the input's bytes: else nested counts could demand any memory
  int depth_ = 0;
};
