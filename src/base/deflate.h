// Blocks of bytes packed as zlib streams, and the checksums of that family. From any thread: each keeps the
// packer's state, since making it anew takes ten times as long as packing a small block.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace platform {

std::string Deflate(std::string_view bytes, int level);  // from 0, which only wraps, to 12, the smallest
std::size_t Deflate(std::string_view bytes, int level, std::string& room);  // `room` as in Inflate

// Both throw std::runtime_error when the stream is damaged or cut short. The second writes into `room`, which
// grows when it must and never shrinks, and gives the size; it also throws when that is more than `most`.
std::string Inflate(std::string_view stream);
std::size_t Inflate(std::string_view stream, std::string& room, std::size_t most = std::string::npos);
void InflateExactly(std::string_view stream, std::span<char> bytes);  // throws unless `bytes` fits exactly

// To continue a checksum, pass that of the preceding bytes as `before`.
std::uint32_t Adler32(std::string_view bytes, std::uint32_t before = 1);
std::uint32_t Crc32(std::string_view bytes, std::uint32_t before = 0);

}  // namespace platform
