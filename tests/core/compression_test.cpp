/*
 * Checks packing, unpacking and checksums against fixed values and by round trips. ZIPUtil unpacks
 * inside the ByteBuffer it is given, so a refused stream must leave that buffer's content as it
 * was.
 */
#include "core/compression.h"

#include <gtest/gtest.h>

#include "base/deflate.h"

namespace TolvekCore {
namespace {

using namespace std::literals;

TEST(Compression, StreamsOfAnotherPacker) {
  // The sv suffix keeps the full size of the literal, which contains zero bytes.
  const std::string_view stored =
      "\x78\x01\x01\x10\x00\xEF\xFF"
      "abababababababab\x33\xD8\x06\x19"sv;
  EXPECT_EQ(ZIPUtil::Compress("abababababababab"), stored);

  const std::string_view packed =  // unpacks to 4000 bytes, over a hundred times its size
      "\x78\xDA\xED\xC2\x31\x0D\x00\x00\x00\x02\xA0\xAC\xDA\x3F\x84\x31\x7C\x18\xA4\x01\x00\x00\x00\xCE\x06"
      "\x9A"
      "\x1D\xF3\xBC"sv;
  ByteBuffer buffer{std::string(packed)};
  EXPECT_EQ(&ZIPUtil::Decompress(buffer), &buffer);
  ASSERT_EQ(buffer.length(), 4000);
  EXPECT_TRUE(buffer.toArray().starts_with("abab"));
}

TEST(Compression, ThereAndBack) {
  std::string bytes;
  // The product is taken before the shift: i = 300 gives 49 * 300 = 14700, and 14700 >> 7 = 114.
  // The largest product is below 25 million and fits an int.
  for (int i = 0; i < 100000; ++i) bytes += char(i % 251 * i >> 7);
  for (const int level : {0, 1, 7, 12}) {
    EXPECT_EQ(platform::Inflate(platform::Deflate(bytes, level)), bytes) << level;
    EXPECT_EQ(platform::Inflate(platform::Deflate("", level)), "") << level;
  }
}

TEST(Compression, StreamsRefusedLeaveTheBuffer) {
  const std::string good = ZIPUtil::Compress("some text");
  std::string wrong = good;
  wrong[8] ^= 1;
  const std::string large = platform::Deflate(std::string(9 << 20, 'x'), 1);
  // In turn: cut short by a byte, one bit flipped, not a stream, empty, and one that would unpack
  // to 9 MiB.
  for (const std::string& stream : {good.substr(0, good.size() - 1), wrong, "no stream"s, ""s, large}) {
    ByteBuffer buffer(stream);
    EXPECT_THROW(ZIPUtil::Decompress(buffer), std::runtime_error);
    EXPECT_EQ(buffer.toArray(), stream);
  }
}

TEST(Compression, Checksums) {
  const std::string text = "The quick brown fox jumps over the lazy dog";
  // A length of 0 means up to the end, and a longer one is cut there, so both give the sum of all
  // 43 bytes. A start at or past the end gives the sums of no data, 1 and 0.
  const struct {
    int start, length;
    std::uint32_t adler, crc;
  } cases[] = {
      {0, 0, 0x5BDC0FDA, 0x414FA339},
      {4, 5, 0x067A021E, 0x8DC71ED7},
      {0, 1000, 0x5BDC0FDA, 0x414FA339},
      {43, 0, 1, 0},
      {50, 3, 1, 0},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(std::uint32_t(ChecksumUtil::Adler32(ByteBuffer(text), c.start, c.length)), c.adler) << c.start;
    EXPECT_EQ(std::uint32_t(ChecksumUtil::CRC32(text, c.start, c.length)), c.crc) << c.start;
  }
}

}  // namespace
}  // namespace TolvekCore
