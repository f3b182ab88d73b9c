/*
 * Pins the exact bytes of two binary formats and reads them back. In the first, arrays and objects
 * start with a presence byte, and arrays follow it with a four-byte count, low byte first; the
 * second writes bare values, and strings with a variable-length byte count. Malformed input has to
 * end in an exception, not in a huge allocation or an exhausted stack. Writes and reads must run
 * in the same order, since these streams carry no type names.
 */
#include "core/dormant/serialize.h"

#include <gtest/gtest.h>

#include "core/decimal.h"

namespace TolvekCore {
namespace {

using namespace std::literals;
using platform::Array;
using platform::EndOfData;
using platform::Reader;
using platform::Shared;
using platform::Text;
namespace SerializeUtils = IO::SerializeUtils;
namespace StreamUtils = Engine::Ambrel::StreamUtils;

TEST(SerializeUtils, AnAbsentTextIsAnEmptyOneInArrays) {
  std::string out;
  SerializeUtils::Write(out, Array<platform::Text>{"a", {}});
  // Presence byte, count 2, then each text with its length: 1 and 'a', then 0. The absent text
  // leaves just that 0, so a reader can't tell it from an empty one.
  EXPECT_EQ(out, "\1\2\0\0\0\1a\0"s);
}

TEST(SerializeUtils, Decimals) {
  // Twelve bytes of whole number, low byte first, then four of flags with the scale in the third
  // and the sign in the fourth. -12.50 is 1250 = 0x04E2 with scale 2 and sign 0x80; keeping the
  // scale is what brings the trailing zero back.
  const struct {
    const char* text;
    std::string bytes;
  } cases[] = {
      {"0", std::string(16, '\0')},
      {"-12.50", "\xE2\x04\0\0\0\0\0\0\0\0\0\0\0\0\x02\x80"s},
      {"0.05", "\5\0\0\0\0\0\0\0\0\0\0\0\0\0\2\0"s},
      {"79228162514264337593543950335", std::string(12, '\xFF') + std::string(4, '\0')},
  };
  for (const auto& c : cases) {
    std::string out;
    SerializeUtils::Write(out, Decimal(c.text));
    EXPECT_EQ(out, c.bytes) << c.text;
    Reader in(out);
    EXPECT_EQ(SerializeUtils::ReadObject<Decimal>(in).ToString(), c.text);
  }
  // The last text is one more than the largest 96-bit number.
  for (const char* text : {"", "-", ".", "1.2.3", "1e5", "79228162514264337593543950336"})
    EXPECT_ANY_THROW(Decimal{text}) << text;
  // All bits set means a scale of 255, which no decimal can have.
  const std::string damaged(16, '\xFF');
  Reader in(damaged);
  EXPECT_THROW(SerializeUtils::ReadObject<Decimal>(in), std::runtime_error);
}

// A linked list whose `next` is written inside its owner, so a chain of notes nests one level
// deeper with each link. Deserialize must read the fields in the order in which Serialize wrote
// them.
struct Note : platform::SharedObject, ISerializeable {
  std::int32_t number = 0;
  Shared<Note> next;
  void Serialize(std::string& writer) const override {
    platform::Put(writer, number);
    SerializeUtils::Write(writer, next);
  }
  void Deserialize(Reader& reader) override {
    number = reader.Get<std::int32_t>();
    next = SerializeUtils::ReadObject<Shared<Note>>(reader);
  }
};
DESCRIBE(Note, platform::SharedObject) { FIELDS(number); }

enum class Color { Red };
DESCRIBE_ENUM(Color, Red)

TEST(SerializeUtils, ByType) {
  const auto note = platform::Make<Note>();
  note->number = 7;
  note->next = platform::Make<Note>();
  std::string out;
  SerializeUtils::Write(out, Array<Shared<Note>>{note, nullptr});
  SerializeUtils::Write(out, Array<Array<char16_t>>{{u'a', u'中'}, {}});
  SerializeUtils::Write(out, 2.5);
  // Notes: present, count 2, a present 7 whose `next` is a present 0 without a next, then a 0 for
  // the null. Characters: the inner array is present with count 2 and holds them as UTF-8, so 中
  // takes three bytes; the absent one is a single 0. The last eight bytes are 2.5.
  EXPECT_EQ(out, "\1\2\0\0\0\1\7\0\0\0\1\0\0\0\0\0\0\1\2\0\0\0\1\2\0\0\0a中\0\0\0\0\0\0\0\x04\x40"s);

  Reader in(out);
  const auto notes = SerializeUtils::ReadObject<Array<Shared<Note>>>(in);
  EXPECT_TRUE(notes[0]->number == 7 && notes[0]->next && !notes[0]->next->next && !notes[1]);
  const auto texts = SerializeUtils::ReadObject<Array<Array<char16_t>>>(in);
  EXPECT_TRUE(texts[0][1] == u'中' && !texts[1]);
  EXPECT_EQ(SerializeUtils::ReadObject<double>(in), 2.5);

  // An enum, a signed byte and an object that isn't ISerializeable have no form here, and the
  // writer must say so.
  EXPECT_THROW(SerializeUtils::Write(out, Color::Red), std::logic_error);
  EXPECT_THROW(SerializeUtils::Write(out, std::int8_t(1)), std::logic_error);
  EXPECT_THROW(SerializeUtils::Write(out, platform::Make<platform::SharedObject>()), std::logic_error);
}

TEST(SerializeUtils, CountsThatCannotBeTrue) {
  // The counts are 2147483647 and -1, with four bytes behind them. Each call has its own reader,
  // because a failed read may already have moved it.
  for (const std::string count : {"\xFF\xFF\xFF\x7F", "\xFF\xFF\xFF\xFF"}) {
    const std::string bytes = "\1" + count + "abcd";
    Reader numbers(bytes), texts(bytes), notes(bytes);
    EXPECT_THROW(SerializeUtils::ReadInt64Array(numbers), EndOfData);
    EXPECT_THROW(SerializeUtils::ReadStringArray(texts), EndOfData);
    EXPECT_THROW(SerializeUtils::ReadObject<Array<Shared<Note>>>(notes), EndOfData);
  }
}

TEST(SerializeUtils, EndlessNestingIsRefused) {
  std::string chain;
  // Five bytes make one note, a presence byte and a zero number, and the next note begins where
  // its `next` is read. Reading recurses once per note, so depth has to be limited before the
  // stack runs out.
  for (int i = 0; i < 100000; ++i) chain += "\1\0\0\0\0"sv;
  Reader in(chain);
  EXPECT_THROW(SerializeUtils::ReadObject<Shared<Note>>(in), std::runtime_error);
}

TEST(StreamUtils, WireForm) {
  std::string out;
  StreamUtils::Write(out, 258);
  StreamUtils::Write(out, true);
  StreamUtils::Write(out, u'中');
  StreamUtils::Write(out, {}, TextEncoding::Utf8);
  StreamUtils::Write(out, "", TextEncoding::Utf8);
  StreamUtils::Write(out, "é", TextEncoding::BigEndianUtf16);
  StreamUtils::Write(out, "abc", 1, 2);
  // 258 is 0x0102, low byte first, and 中 is U+4E2D. An absent string has length -1, seven bits per
  // byte, which gives FF FF FF FF 0F; an empty one has length 0. The length of "é" counts its two
  // bytes, not characters.
  EXPECT_EQ(out,
            "\2\1\0\0\1\x2D\x4E\xFF\xFF\xFF\xFF\x0F\0\2\0\xE9"
            "bc"s);

  Reader in(out);
  EXPECT_EQ(StreamUtils::ReadInt32(in), 258);
  EXPECT_TRUE(StreamUtils::ReadBoolean(in));
  EXPECT_EQ(StreamUtils::ReadChar(in), u'中');
  EXPECT_FALSE(StreamUtils::ReadString(in));
  EXPECT_TRUE(StreamUtils::ReadString(in));
  EXPECT_EQ(StreamUtils::ReadString(in, TextEncoding::BigEndianUtf16), "é");
  EXPECT_EQ(StreamUtils::ReadBytes(in, 2), "bc");
  EXPECT_THROW(StreamUtils::ReadBytes(in, 1), EndOfData);

  for (const std::string& half : {"\3\xED\xA0\x80"s, "\2\x3D\xD8"s}) {  // half a pair, in UTF-8 and UTF-16
    Reader lone(half);
    const auto encoding = half[0] == 3 ? TextEncoding::Utf8 : TextEncoding::Utf16;
    // U+FFFD takes three bytes in UTF-8. Just the first is compared, as one bad sequence may give
    // several.
    EXPECT_EQ(StreamUtils::ReadString(lone, encoding).View().substr(0, 3), "\uFFFD");
  }
  Reader two("\2");
  EXPECT_FALSE(StreamUtils::ReadBoolean(two)) << "only 1 is true here";
  // The low half has its top bit set; widening it as a signed number would give -1.
  Reader low("\xFF\xFF\xFF\xFF\0\0\0\0"sv);
  EXPECT_EQ(StreamUtils::ReadInt64(low), 0xFFFFFFFF);
}

}  // namespace
}  // namespace TolvekCore
