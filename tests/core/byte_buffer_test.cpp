/*
 * Pins the byte layout that ByteBuffer writes and checks that its readers undo its writers. Two
 * tables drive the layout and failure tests: a row pairs an action with the hex dump or error text
 * expected after it runs on a fresh buffer. Writes append at a top and reads consume from an
 * offset towards it, so reads have to follow the order of the writes. The later tests cover reuse
 * after clear, growth, and copies between buffers or from a buffer to itself.
 */
#include "core/byte_buffer.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "support/hex.h"

namespace TolvekCore {
namespace {

// A length takes one, two or four bytes, marked by the highest set bit: 127 gives FF, 128 gives 40
// 80 and 0x4000 gives 20 00 40 00. Strings store their byte count plus one, which leaves 80 for an
// absent text and 81 for an empty one; "abc" starts with 84. writeUTF takes a start and an end in
// UTF-16 units, so 1, 3 picks both halves of the emoji, while write takes a start and a length.
TEST(ByteBuffer, WireForm) {
  const struct {
    const char* hex;
    // A plain function pointer, so the lambdas in the rows cannot capture and get the buffer as
    // their argument.
    void (*write)(ByteBuffer&);
  } cases[] = {
      {"23 45", [](ByteBuffer& b) { b.writeShort(0x12345); }},
      {"FF FF FF FE", [](ByteBuffer& b) { b.writeInt(-2); }},
      {"01 02 03 04 05 06 07 08", [](ByteBuffer& b) { b.writeLong(0x0102030405060708); }},
      {"3F F0 00 00 00 00 00 00", [](ByteBuffer& b) { b.writeDouble(1); }},
      {"3F 80 00 00", [](ByteBuffer& b) { b.writeFloat(1); }},
      {"FF", [](ByteBuffer& b) { b.writeLength(127); }},
      {"40 80", [](ByteBuffer& b) { b.writeLength(128); }},
      {"7F FF", [](ByteBuffer& b) { b.writeLength(0x3FFF); }},
      {"20 00 40 00", [](ByteBuffer& b) { b.writeLength(0x4000); }},
      {"3F FF FF FF", [](ByteBuffer& b) { b.writeLength(0x1FFFFFFF); }},
      {"80", [](ByteBuffer& b) { b.writeString({}); }},
      {"81", [](ByteBuffer& b) { b.writeString(""); }},
      {"84 61 62 63", [](ByteBuffer& b) { b.writeString("abc"); }},
      {"83 2D 4E", [](ByteBuffer& b) { b.writeString("中", TextEncoding::Utf16); }},
      {"83 C0 80", [](ByteBuffer& b) { b.writeUTF(std::string_view("\0", 1)); }},
      {"83 C3 A9", [](ByteBuffer& b) { b.writeUTF("é"); }},
      {"87 ED A0 BD ED B8 80", [](ByteBuffer& b) { b.writeUTF("a😀b", 1, 3); }},
      {"80", [](ByteBuffer& b) { b.writeUTF({}); }},
      {"62 63", [](ByteBuffer& b) { b.write("abcd", 1, 2); }},
  };
  for (const auto& c : cases) {
    // One byte of room forces the longer forms to grow the buffer too.
    ByteBuffer buffer(1);
    c.write(buffer);
    EXPECT_EQ(Hex(buffer.toArray()), c.hex);
  }
}

TEST(ByteBuffer, ReadsWhatItWrote) {
  ByteBuffer buffer;
  buffer.writeByte(-1);
  // Written twice because it is read back once signed and once unsigned: -2 returns as 65536 - 2 =
  // 65534.
  buffer.writeShort(-2);
  buffer.writeShort(-2);
  buffer.writeBoolean(true);
  buffer.writeLong(INT64_MIN);
  buffer.writeFloat(0.1f);
  buffer.writeDouble(-0.1);
  // The values sit on both sides of each change of length form, plus the two extremes.
  for (const int length : {0, 127, 128, 0x3FFF, 0x4000, 0x1FFFFFFF}) buffer.writeLength(length);
  buffer.writeString("a中😀");
  // The explicit size of 9 (1 + 1 + 3 + 4 bytes) keeps the text from ending at its embedded zero.
  buffer.writeUTF(std::string_view("a\0中😀", 9));
  buffer.writeString({});
  buffer.writeString("");

  EXPECT_EQ(buffer.readUnsignedByte(), 255);
  EXPECT_EQ(buffer.readShort(), -2);
  EXPECT_EQ(buffer.readUnsignedShort(), 65534);
  EXPECT_TRUE(buffer.readBoolean());
  EXPECT_EQ(buffer.readLong(), INT64_MIN);
  EXPECT_EQ(buffer.readFloat(), 0.1f);
  EXPECT_EQ(buffer.readDouble(), -0.1);
  for (const int length : {0, 127, 128, 0x3FFF, 0x4000, 0x1FFFFFFF}) EXPECT_EQ(buffer.readLength(), length);
  // Index 1 skips the z; taking the 0x20 mark off 0x21020304 leaves 0x01020304.
  EXPECT_EQ(ByteKit::readLength("z\x21\x02\x03\x04", 1), 0x01020304);
  EXPECT_EQ(buffer.readString(), "a中😀");
  EXPECT_EQ(buffer.readUTF(), std::string_view("a\0中😀", 9));
  EXPECT_FALSE(buffer.readString());
  const platform::Text empty = buffer.readString();
  EXPECT_TRUE(empty && empty.empty()) << "absent differs from empty";
  // length() counts unread bytes, so zero shows that the reads consumed exactly what was written.
  EXPECT_EQ(buffer.length(), 0);
}

// The brackets in a message hold top, offset and capacity, so they also show how far a read got:
// readUTF fails at offset 1, after its length byte. The two readData rows surround the limit:
// 0x64002 - 1 = 409601 is refused as too large, while 409600 is accepted and only then runs out of
// bytes.
TEST(ByteBuffer, FailuresNameTheBufferAndTheNumber) {
  const struct {
    const char *bytes, *error;
    void (*act)(ByteBuffer&);
  } cases[] = {
      {"\x1F", "TolvekCore.ByteBuffer[1,0,1] readLength, invalid number:31", [](auto& b) { b.readLength(); }},
      {"\x83\xC3\x28", "TolvekCore.ByteBuffer[3,1,3] readUTF, format err, len=2",
       [](auto& b) { b.readUTF(); }},
      {"\x83\x61\xE4", "TolvekCore.ByteBuffer[3,1,3] readUTF, format err, len=2",
       [](auto& b) { b.readUTF(); }},
      {"\x20\x06\x40\x02", "TolvekCore.ByteBuffer[4,4,4] readData, data overflow:409601",
       [](auto& b) { b.readData(); }},
      {"\x20\x06\x40\x01", "end of data", [](auto& b) { b.readData(); }},
      {"\x84zz", "end of data", [](auto& b) { b.readString(); }},
      {"abc", "end of data", [](auto& b) { b.readInt(); }},
      {"abc", "end of data", [](auto& b) { b.readUTFBytes(4); }},
      {"", "TolvekCore.ByteBuffer[0,0,0] writeLength, invalid len:-1", [](auto& b) { b.writeLength(-1); }},
      {"", "TolvekCore.ByteKit writeLength, invalid len:536870912",
       [](auto& b) { ByteKit::writeLength(b, 0x20000000); }},
      {"a", "TolvekCore.ByteBuffer[1,0,1] setOffset, invalid offset:2", [](auto& b) { b.setOffset(2); }},
      {"", "TolvekCore.ByteBuffer[0,0,0] <init>, invalid capatity:0", [](auto&) { ByteBuffer(0); }},
      {"", "TolvekCore.ByteBuffer[0,0,0] <init>, invalid length:3", [](auto&) { ByteBuffer("abc", 1, 3); }},
  };
  for (const auto& c : cases) {
    // The conversion from a C string stops at the first zero byte, so no row may contain one.
    ByteBuffer buffer{std::string(c.bytes)};
    EXPECT_EQ(ErrorOf([&] { c.act(buffer); }), c.error);
  }
}

// The bound for a read is what was written since clear, not what the storage once held. The check
// has to come before the offset moves, or the readShort after the failed readInt would miss the 7.
TEST(ByteBuffer, NothingOfAnEarlierMessageCanBeRead) {
  ByteBuffer buffer;
  buffer.writeInt(1);
  buffer.clear();
  buffer.writeShort(7);
  EXPECT_THROW(buffer.readInt(), platform::EndOfData);
  EXPECT_EQ(buffer.readShort(), 7) << "the failed read moved nothing";
}

// A count of zero is valid even for a vector without storage, but a single byte is already out of
// range.
TEST(ByteBuffer, GivesNothingToNowhere) {
  std::vector<char> none;
  ByteBuffer buffer("ab");
  buffer.read(none, 0, 0);
  ByteKit::writeUTF("", 0, 0, none, 0);
  EXPECT_EQ(buffer.length(), 2);
  EXPECT_THROW(buffer.read(none, 0, 1), std::out_of_range);
}

TEST(ByteBuffer, GrowsForWhatComes) {
  ByteBuffer buffer(1);
  buffer.writeInt(0);
  EXPECT_EQ(buffer.capacity(), 63);
  buffer = ByteBuffer();
  for (int i = 0; i < 33; ++i) buffer.writeByte(i);
  // The 33rd byte no longer fits the default 32, and the new capacity is 2 * 32 + 1 = 65.
  EXPECT_EQ(buffer.capacity(), 65);
  buffer.writeBytes(buffer, 1, 32);  // from itself, while it grows
  EXPECT_EQ(buffer.toArray().substr(33), buffer.toArray().substr(1, 32));
}

TEST(ByteBuffer, MayBeWrittenFromItself) {
  const std::string text(40, 'x');
  ByteBuffer buffer(text);
  // Source and target are the same buffer, so making room for 80 bytes must not lose the 40 being
  // copied.
  buffer.writeBytes(buffer.Unread());
  EXPECT_EQ(buffer.Unread(), text + text);
}

TEST(ByteBuffer, BlocksFromBufferToBuffer) {
  // The block at index 2 has length byte 83, hence 3 - 1 = 2 bytes, "yz". The 80 after it marks an
  // absent block: bytesRead then returns null and leaves the target as it was.
  ByteBuffer source("ab\x83yz\x80.."), target;
  source.setOffset(2);
  ASSERT_EQ(target.bytesRead(source), &target);
  EXPECT_EQ(target.toArray(), "yz");
  EXPECT_EQ(target.bytesRead(source), nullptr);
  EXPECT_EQ(target.toArray(), "yz");

  source.setOffset(0);
  // The 0 is a position in the target, so "ab" replaces "yz" rather than following it.
  source.readBytes(target, 0, 2);
  EXPECT_EQ(target.toArray(), "ab");
  // The start counts from the source's offset, now 2, so 1 means index 3, where "yz" lies.
  target.writeBytes(source, 1, 2);
  EXPECT_EQ(target.toArray(), "abyz");
  target.setOffset(3);
  // Moves the one unread byte to the front, which turns top 4 and offset 3 into 1 and 0.
  target.zeroOffset();
  EXPECT_EQ(target.ToString(), "TolvekCore.ByteBuffer[1,0,32]");

  const ByteBuffer copy = target.Clone();
  EXPECT_EQ(copy.capacity(), 1);
  EXPECT_TRUE(copy.equals(target));
  target.writeByte(0);
  EXPECT_FALSE(copy.equals(target));
}

}  // namespace
}  // namespace TolvekCore
