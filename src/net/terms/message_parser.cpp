/*
 * Turns one key and its value per call from wire bytes into Lua source. ToLuaTable makes `builder`
 * large enough for the worst case beforehand, because Converter then writes through a bare pointer
 * without checking for room. ReadValue walks the bytes and passes what it finds to Converter;
 * tuples come back through Items, which reads their elements the same way. Since a comma follows
 * each term, closing a table and finishing the value both step back over the last one.
 */
#include "net/terms/message_parser.h"

#include <array>
#include <charconv>

#include "base/secrets.h"
#include "base/utf.h"
#include "net/terms/lua_text.h"
#include "net/terms/wire.h"

namespace TolvekCore::erlnet {
namespace {

using namespace ErlWire;

// The digits of each byte. Most numbers of a reply are small, and looking them up is quicker than formatting.
struct ByteText {
  char digits[3];
  std::uint8_t size;
};
constexpr std::array<ByteText, 256> kByteTexts = [] {
  std::array<ByteText, 256> texts{};
  for (int byte = 0; byte < 256; ++byte) {
    ByteText& text = texts[unsigned(byte)];
    text.size = byte < 10 ? 1 : byte < 100 ? 2 : 3;
    // Fills in digits from the right: 207 puts '7' at 2, '0' at 1 and '2' at 0.
    for (int at = text.size, rest = byte; at-- > 0; rest /= 10) text.digits[at] = char('0' + rest % 10);
  }
  return texts;
}();

// Writes Lua source into memory that is large enough from the start. A comma follows every term.
class Converter {
 public:
  static constexpr std::size_t kMostGrowth = 4;  // a byte becomes four characters at most: "255,"
  explicit Converter(char* to) : start_(to), to_(to) {}
  char* End() const { return to_; }
  int Lists() const { return lists_; }  // met so far
  void Put(std::string_view text) { to_ = std::copy(text.begin(), text.end(), to_); }

  void Number(int, Tag tag, std::int64_t number) {
    if (tag == kByte) {
      const ByteText& text = kByteTexts[std::uint8_t(number)];
      // Copies the whole entry, as a fixed size is quick. For 7 only one character counts; the
      // comma and later text overwrite the rest.
      std::memcpy(to_, &text, sizeof text);
      to_ += text.size;
    } else {
      // The longest 64-bit number, with its minus sign, has exactly 20 characters, so this can't
      // fail.
      to_ = std::to_chars(to_, to_ + 20, number).ptr;
    }
    *to_++ = ',';
  }
  void Text(int, Tag tag, std::string_view text) {
    // Binary data becomes a table of numbers, not a string: the bytes 1 and 255 give {1,255}.
    if (tag == kBinary) return PutBytes(text);
    to_ = LuaText::PutQuoted(to_, text);
    *to_++ = ',';
  }
  // An empty string rather than Lua's nil, so that the value keeps its place in a table.
  void Nil(int) { Put("\"\","); }
  Input Items(int, Tag tag, Input in);
  Input Unknown(int, Input in) {
    Put("{},");
    ++in.at;
    return in;
  }

 private:
  void Close(int count) {
    to_ -= count != 0;  // drops the comma before the brace
    Put("},");
  }
  void PutBytes(std::string_view bytes);
  Input PutCharacters(Input in);

  const char* const start_;
  char* to_;
  int depth_ = 0, lists_ = 0;
};

void Converter::PutBytes(std::string_view bytes) {
  *to_++ = '{';
  for (const char byte : bytes) Number(0, kByte, static_cast<unsigned char>(byte));
  Close(int(bytes.size()));
}

Input Converter::Items(int, Tag tag, Input in) {
  if (tag == kList) return PutCharacters(in);
  const int count = in.TakeCount(tag);
  // Limits the recursion that nested tuples cause. A throw leaves depth_ raised, which doesn't
  // matter because a Converter serves a single call. Lists don't count: they hold only numbers.
  if (++depth_ > kMostNested) Throw(kTooDeep);
  *to_++ = '{';
  in = ReadElements(*this, in, 0, count);
  Close(count);
  --depth_;
  return in;
}

// A list is a string whose characters came as numbers.
Input Converter::PutCharacters(Input in) {
  // Writes the digits while it gathers the characters, because only the tail, which comes last,
  // tells which is wanted. For 72 and 105 it first writes 72105; a nil tail then makes it start
  // again at `begin` and write "Hi" in quotes over them. An empty list becomes {}, but its tail
  // byte is still taken.
  ++lists_;
  const int count = in.TakeCount(kList);
  char* const begin = to_;
  std::u16string text;
  for (int i = 0; i < count; ++i) {
    const auto tag = in.Take<std::uint8_t>();
    if (tag != kByte && tag != kInt) {
      // The message quotes only the source written before this list, with secrets left out.
      throw std::runtime_error("未处理的Tag类型:" + std::to_string(tag) + "\n 截止中断时的数据:" +
                               Secrets::LeaveOut({start_, std::size_t(begin - start_)}));
    }
    const std::int32_t character = tag == kByte ? in.Take<std::uint8_t>() : in.Take<std::int32_t>();
    AddCharacter(text, character);
    to_ = std::to_chars(to_, to_ + 20, character).ptr;
  }
  const auto tail = in.Take<std::uint8_t>();
  if (!count) {
    Put("{}");
  } else if (tail == kNil) {  // with any other tail the digits stay
    const std::string utf8 = platform::ToUtf8(text);
    to_ = LuaText::PutQuoted(begin, utf8);
  }
  *to_++ = ',';
  return in;
}

}  // namespace

std::string_view ErlMessageParser::ToLuaTable(ByteBuffer& buffer, std::string& dataKey,
                                              std::string& builder) {
  constexpr std::string_view kReturn = "return ";
  dataKey.clear();
  Input in(buffer.Unread());
  if (!in.Left()) return {};

  dataKey = FromLatin1(in.TakeBytes(in.Take<std::uint8_t>()));
  const auto size = in.Take<std::uint16_t>();
  // With 10 bytes left after the key and size, this is 7 + 4 * 11 = 51. The extra unit leaves room
  // for an absent value, which takes characters but no bytes.
  const std::size_t most = kReturn.size() + Converter::kMostGrowth * (in.Left() + 1);
  // The buffer only grows, so later replies reuse its memory and overwrite the earlier result.
  if (builder.size() < most) builder.assign(most, '\0');
  Converter converter(builder.data());
  converter.Put(kReturn);
  if (size)
    in = ReadValue(converter, in, size);
  else
    converter.Nil(0);
  // Moves the buffer on to the next key. If reading throws, the offset stays at this key.
  buffer.setOffset(buffer.top() - int(in.Left()));
  WarnOfLists(converter.Lists());
  return {builder.data(), std::size_t(converter.End() - 1 - builder.data())};  // without the last comma
}

}  // namespace TolvekCore::erlnet
