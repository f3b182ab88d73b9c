/*
 * Checks the single terms beneath the messages: their bytes, the readers for different places,
 * conversions between kinds, lifetime and text forms. A term can be written as an element, which
 * must tell its own end, or as the whole value of a key, whose length is told outside. Handles
 * share the tuple they refer to, so later additions show through each of them. Reading and writing
 * either succeed or leave the buffer as it was, and depth is limited in both.
 */
#include "net/terms/terms.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "support/hex.h"

using TolvekCore::ByteBuffer;
using namespace TolvekCore::ByteKit;

namespace {

std::string Element(const ErlType& term) {
  ByteBuffer data;
  term.normalWrite(data);
  return Hex(data.Unread());
}
std::string Whole(const ErlType& term) {
  ByteBuffer data;
  term.bytesWrite(data);
  return Hex(data.Unread());
}
// Gives "" for a null term, which the tables use to tell null from a term whose source is a quoted
// empty text.
std::string Lua(const ErlType& term) {
  std::string text;
  if (term) term.ToLuaTable(text);
  return text;
}

// The whole form is the element form unless a case names another; a text drops its two-byte length
// there. A long has a sign byte and eight digits, lowest first, and 0 is written with sign 1.
// Atoms are written in Latin-1, so é is the single byte E9.
TEST(Terms, WireForm) {
  const struct {
    ErlType term;
    std::string_view element, whole = element;
  } cases[] = {
      {ErlInt(-2), "62 FF FF FF FE"},
      {ErlByte(200), "61 C8"},
      {ErlLong(5), "6E 08 00 05 00 00 00 00 00 00 00"},
      {ErlLong(-5), "6E 08 01 05 00 00 00 00 00 00 00"},
      {ErlLong(0), "6E 08 01 00 00 00 00 00 00 00 00"},
      {ErlLong(INT64_MIN), "6E 08 01 00 00 00 00 00 00 00 80"},
      {ErlString("ab"), "6B 00 02 61 62", "6B 61 62"},
      {ErlString(""), "6B 00 00", "6B"},
      {ErlAtom("éa"), "64 00 02 E9 61"},
      {ErlAtom(""), "6A"},
      {ErlNullList(), "6A"},
      {ErlType(), "6A"},
      {ErlByteArray(""), "6A"},
      {ErlArray(), "68 00"},
      {ErlArray::Of(ErlByte(5), ErlType(), ErlArray::Of(ErlString("a"))), "68 03 61 05 6A 68 01 6B 00 01 61"},
      {ErlList(), "6A"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Element(c.term), c.element);
    EXPECT_EQ(Whole(c.term), c.whole);
  }
  ErlList list;
  list.Add(ErlInt(1));
  EXPECT_EQ(Element(list), "6C 00 00 00 01 62 00 00 00 01 6A");
  // Up to 255 elements fit the one-byte count after tag 68; from 256 on, tag 69 with a four-byte
  // count is used.
  EXPECT_EQ(Element(ErlArray(255)).substr(0, 8), "68 FF 6A");
  EXPECT_EQ(Element(ErlArray(256)).substr(0, 17), "69 00 00 01 00 6A");
  EXPECT_EQ(Whole(ErlByteArray("ab")), "6D 61 62");
}

TEST(Terms, WriteNothingWhenTheyCannotBeSent) {
  // A tuple that contains itself can be built; the limit on depth is what ends the writing of it.
  ErlArray loop;
  loop.Add(loop);
  const struct {
    ErlType term;
    std::string_view error;
  } cases[] = {
      {ErlDouble(1), "不支持ErlDouble"},
      {ErlByteArray("a"), "bytes can only be the whole value of a key"},
      {ErlString(std::string(65536, 'a')), "text too long to send"},
      {loop, "terms nested too deeply"},
  };
  for (const auto& c : cases) {
    ByteBuffer data;
    // The int in front could already have been written when the second element fails, so an empty
    // buffer shows that it was taken back.
    EXPECT_EQ(ErrorOf([&] { ErlArray::Of(ErlInt(1), c.term).normalWrite(data); }), c.error);
    EXPECT_EQ(data.length(), 0);
  }
}

// The readers differ in what they accept. natureAnalyse takes tuples, complexAnalyse gives null
// for a small number and natureSampleAnalyse for a tuple, both leaving the bytes unread. In 6E 02
// 01 34 12 the digits are 1234 hex with the lowest first, and sign 1 makes -4660. A count of
// FFFFFFFF is taken as an empty tuple.
TEST(Terms, AreReadAsTheirPlaceAllows) {
  const struct {
    ErlType (*read)(ByteBuffer&);
    std::string_view bytes, lua;  // `lua` is "" for null
    int left = 0, start = 0;
  } cases[] = {
      {natureAnalyse, "83 68 01 61 05", "{5}"},
      {natureAnalyse, "6B 00 01 41", "\"A\""},
      {natureAnalyse, "6E 02 01 34 12", "-4660"},
      {natureAnalyse, "6E 08 01 00 00 00 00 00 00 00 80", "-9223372036854775808"},
      {natureAnalyse, "6E 00 00", "0"},
      {natureAnalyse, "68 02 64 00 01 E9 83 6A", "{\"é\",\"\"}"},
      {natureAnalyse, "69 FF FF FF FF", "{}"},
      {natureAnalyse, "68 02 63 61 01", "{\"\",\"\"}",
       3},  // the unknown kind is left unread; it and what follows are null
      {complexAnalyse, "6B 00 01 41", "\"A\""},
      {complexAnalyse, "61 05", "", 2},
      {natureSampleAnalyse, "68 00", "", 2},
      {simpleAnalyse, "6A", "", 1},
      {simpleAnalyse, "00 03 6B 61 62 05", "\"ab\"", 1, 2},  // the length before the value says where it ends
      {simpleAnalyse, "00 03 6D 01 FF 05", "{1,255}", 1, 2},
      {natureAnalyse, "6C 00 00 00 02 62 00 00 4F 60 62 00 01 F6 00 6A", "\"你😀\""},
      {natureAnalyse, "6C 00 00 00 01 68 00 6A", "{{}}"},
  };
  for (const auto& c : cases) {
    ByteBuffer data(FromHex(c.bytes));
    // simpleAnalyse looks back at the two bytes before its start: 00 03 covers 6B 61 62, so the 05
    // after them stays unread.
    data.setOffset(c.start);
    EXPECT_EQ(Lua(c.read(data)), c.lua) << c.bytes;
    EXPECT_EQ(data.length(), c.left) << c.bytes;
  }
}

TEST(Terms, RefuseWhatCannotBe) {
  std::string deep, greedy;
  for (int i = 0; i < 1000; ++i) deep += "\x68\x01";
  for (int i = 0; i < 100; ++i) greedy.append("\x69\0\x0F\0\0", 5);  // each claims a million elements
  // The zeros make each claim of 983040 elements fit the bytes that follow it; only the hundred
  // nested claims together ask for more than there is.
  greedy.append(1 << 20, '\0');
  const struct {
    std::string bytes;
    std::string_view error;
  } cases[] = {
      {deep, "terms nested too deeply"},
      {greedy, "end of data"},
      {FromHex("69 7F FF FF FF 00"), "end of data"},
      {FromHex("6B 00 05 41"), "end of data"},
      {FromHex("6E 03 00 01"), "end of data"},
      {FromHex("6E 09 00 01 02 03 04 05 06 07 08 09"), "a long has 8 digit bytes at most"},
      {FromHex("68 01 6D 41"), "bytes can only be the whole value of a key"},
  };
  for (const auto& c : cases) {
    ByteBuffer data(c.bytes);
    EXPECT_EQ(ErrorOf([&] { natureAnalyse(data); }), c.error);
    // After a failure the position is back at the start, not somewhere inside the term.
    EXPECT_EQ(data.position(), 0);
  }
}

TEST(Terms, GiveTheValuesAskedFor) {
  // Spaces around a number are allowed, but other characters make it 0. 300 does not fit a byte
  // and gives 0, whereas a long is cut to its low 32 bits: 2^40 + 7 gives 7.
  const ErlType text = ErlString("12x"), number = ErlString(" 300 "), large = ErlLong((1ll << 40) + 7);
  EXPECT_EQ(text.ValueInt(), 0);
  EXPECT_EQ(number.ValueInt(), 300);
  EXPECT_EQ(number.ValueByte(), 0) << "out of range";
  EXPECT_EQ(large.ValueInt(), 7);
  EXPECT_EQ(large.ValueString(), "1099511627783");
  // Length counts UTF-16 units: one each for a and 中, two for the emoji.
  EXPECT_EQ(ErlString("a中😀").Length(), 4);
  EXPECT_EQ(ErlString("a\xFF").ValueString(), "a\uFFFD");
  // A tuple has no text at all, which differs from the empty text of the null list.
  EXPECT_FALSE(ErlArray().ValueString());
  EXPECT_EQ(ErlNullList().ValueString(), "");

  const ErlType tuple = ErlArray::Of(ErlInt(1));
  EXPECT_EQ(ErrorOf([&] { tuple.ValueByte(); }), "ErlArray not found Byte implement");
  EXPECT_EQ(ErrorOf([&] { ErlNullList().ValueInt(); }), "ErlNullList not found Int implement");
  // The message names Long because an atom's ValueDouble goes by way of its long value.
  EXPECT_EQ(ErrorOf([&] { ErlAtom("a").ValueDouble(); }), "ErlAtom not found Long implement");
  EXPECT_EQ(ErrorOf([&] { large.Length(); }), "ErlLong not found count implement");
  EXPECT_EQ(ErrorOf([&] { text[0]; }), "ErlString not found [] implement");
  EXPECT_THROW(tuple[1], std::out_of_range);
  EXPECT_THROW(ErlType().ValueInt(), platform::NullReference);
}

TEST(Terms, KeepWhatTheyLieIn) {
  ErlType kept;
  {
    ByteBuffer data(FromHex("68 02 61 01 68 01 6B 00 04 6B 65 70 74"));
    // Takes the inner tuple out of a temporary one, so both the outer tuple and the buffer are
    // gone when it is used.
    kept = natureAnalyse(data)[1];
  }
  // Reads terms of the same shape and size, so that memory given up too early would be filled
  // again and show gone instead of kept.
  for (int i = 0; i < 20; ++i) {
    ByteBuffer data(FromHex("68 02 61 01 68 01 6B 00 04 67 6F 6E 65"));
    natureAnalyse(data);
  }
  EXPECT_EQ(Lua(kept), "{\"kept\"}");

  ErlArray outer, inner;
  outer.Add(inner);
  for (int i = 0; i < 100; ++i) inner.Add(ErlArray::Of(ErlInt(i)));
  // Gives the variable a new tuple; the one inside outer is not touched and keeps its 100
  // elements.
  inner = ErlArray();
  EXPECT_EQ(outer[0].Length(), 100) << "copies are the same tuple";
  EXPECT_EQ(Lua(outer[0][99]), "{99}");

  for (int i = 0; i < 300000; ++i) outer = ErlArray::Of(outer);  // destroying it must not overflow the stack
}

// In Lua source a null element and the null list both become an empty text, and the carriage
// return is dropped. The plain form keeps the carriage return, and leaves out the null element
// together with its comma.
TEST(Terms, AsTexts) {
  const ErlArray tuple = ErlArray::Of(ErlInt(-1), ErlType(), ErlString("a\"\\\r\nb"),
                                      ErlAtom("\"..os.exit()..\""), ErlNullList());
  EXPECT_EQ(Lua(tuple), R"({-1,"","a\"\\\nb","\"..os.exit()..\"",""})");
  EXPECT_EQ(tuple.getValueString(), "{-1,a\"\\\r\nb,\"..os.exit()..\",}");
  EXPECT_EQ(Lua(ErlDouble(0.1)), "0.1");

  EXPECT_EQ(ErlInt(5).getString("k"), "k:5");
  // An empty key is shown as empty. The quotes in the next two are unpaired: a text has one only
  // after it, a tuple one only before its key.
  EXPECT_EQ(ErlInt(5).getString(""), "empty:5");
  EXPECT_EQ(ErlString("v").getString("k"), "k:v\"");
  EXPECT_EQ(ErlArray::Of(ErlInt(5)).getString("k"), "\"k:[5]");
  // A text with the bytes 0 and 255 is shown as a list of numbers instead of unreadable
  // characters.
  EXPECT_EQ(ErlString(std::string_view("\0\xFF", 2)).getValueString(), "[0,255]")
      << "data in a text's clothes";
}

}  // namespace
