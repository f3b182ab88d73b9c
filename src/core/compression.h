// Packing and checksums of server frames.
#pragma once

#include "core/byte_buffer.h"

namespace TolvekCore::ZIPUtil {

std::string Compress(std::string_view inputBytes);  // zlib, but stored uncompressed: a little longer

// Unpacks the unread bytes, a zlib stream; the result replaces the content. Throws, and changes nothing, when
// the stream is damaged or holds more than 8 MB.
ByteBuffer& Decompress(ByteBuffer& buffer);

}  // namespace TolvekCore::ZIPUtil

// Checksums of `len` bytes from `start`, or of all to the end when `len` is 0 or too large.
namespace ChecksumUtil {

std::int32_t Adler32(const TolvekCore::ByteBuffer& data, int start = 0, int len = 0);  // of its unread bytes
std::int32_t CRC32(std::string_view data, int start, int len);

}  // namespace ChecksumUtil
