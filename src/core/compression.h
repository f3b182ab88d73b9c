// Packing and checksums of server frames.
#pragma once

#include "core/byte_buffer.h"

namespace TolvekCore::ZIPUtil {

std::string Compress(std::string_view inputBytes);  // a zlib stream that stores: always a little longer

// What the unread bytes held takes their place. Throws when they are no whole zlib stream, or one of more
// than 8 MB, and changes nothing.
ByteBuffer& Decompress(ByteBuffer& buffer);

}  // namespace TolvekCore::ZIPUtil

// Of `len` bytes from `start`, or of all to the end when `len` is 0 or too large.
namespace ChecksumUtil {

std::int32_t Adler32(const TolvekCore::ByteBuffer& data, int start = 0, int len = 0);  // of its unread bytes
std::int32_t CRC32(std::string_view data, int start, int len);

}  // namespace ChecksumUtil
