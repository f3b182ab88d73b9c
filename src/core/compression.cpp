/*
 * Packs and unpacks message bytes and computes checksums over a part of them.
 */
#include "core/compression.h"

#include "base/deflate.h"

namespace TolvekCore::ZIPUtil {

std::string Compress(std::string_view inputBytes) { return platform::Deflate(inputBytes, 0); }

ByteBuffer& Decompress(ByteBuffer& buffer) {
  constexpr std::size_t kMost = 8 << 20;  // no message comes near
  thread_local std::string room;
  // Unpacked into `room` first, because the source lies in `buffer`, which is then cleared and
  // refilled.
  const std::size_t size = platform::Inflate(buffer.Unread(), room, kMost);
  buffer.clear();
  buffer.writeBytes(std::string_view(room).substr(0, size));
  return buffer;
}

}  // namespace TolvekCore::ZIPUtil

namespace ChecksumUtil {
namespace {

// A `len` of 0 takes everything from `start` on. A `start` past the end gives an empty range,
// where substr alone would throw.
std::string_view Range(std::string_view bytes, int start, int len) {
  const std::size_t from = std::min(std::size_t(unsigned(start)), bytes.size());
  return bytes.substr(from, len == 0 ? bytes.npos : unsigned(len));
}

}  // namespace

std::int32_t Adler32(const TolvekCore::ByteBuffer& data, int start, int len) {
  return std::int32_t(platform::Adler32(Range(data.Unread(), start, len)));
}

std::int32_t CRC32(std::string_view data, int start, int len) {
  return std::int32_t(platform::Crc32(Range(data, start, len)));
}

}  // namespace ChecksumUtil
