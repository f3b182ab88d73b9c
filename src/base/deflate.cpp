#include "base/deflate.h"

#include <libdeflate.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

namespace platform {
namespace {

struct Free {
  void operator()(libdeflate_compressor* packer) const { libdeflate_free_compressor(packer); }
  void operator()(libdeflate_decompressor* unpacker) const { libdeflate_free_decompressor(unpacker); }
};

libdeflate_compressor* Packer(int level) {
  thread_local std::unique_ptr<libdeflate_compressor, Free> packers[13];
  if (level < 0 || level > 12) throw std::invalid_argument("no compression level: " + std::to_string(level));
  auto& packer = packers[level];
  if (!packer) packer.reset(libdeflate_alloc_compressor(level));
  if (!packer) throw std::bad_alloc();
  return packer.get();
}

libdeflate_decompressor* Unpacker() {
  thread_local const std::unique_ptr<libdeflate_decompressor, Free> unpacker(libdeflate_alloc_decompressor());
  if (!unpacker) throw std::bad_alloc();
  return unpacker.get();
}

}  // namespace

std::string Deflate(std::string_view bytes, int level) {
  std::string stream;
  stream.resize(Deflate(bytes, level, stream));
  return stream;
}

std::size_t Deflate(std::string_view bytes, int level, std::string& room) {
  libdeflate_compressor* packer = Packer(level);
  room.resize(std::max(room.size(), libdeflate_zlib_compress_bound(packer, bytes.size())));
  return libdeflate_zlib_compress(packer, bytes.data(), bytes.size(), room.data(), room.size());
}

std::string Inflate(std::string_view stream) {
  std::string bytes;
  bytes.resize(Inflate(stream, bytes));
  return bytes;
}

std::size_t Inflate(std::string_view stream, std::string& room, std::size_t most) {
  const std::size_t usual = std::min(4 * stream.size(), most);
  if (room.size() < usual) room.resize(usual);
  while (true) {
    const std::size_t place = std::min(room.size(), most);
    std::size_t size = 0;
    const libdeflate_result result =
        libdeflate_zlib_decompress(Unpacker(), stream.data(), stream.size(), room.data(), place, &size);
    if (result == LIBDEFLATE_SUCCESS) return size;
    if (result != LIBDEFLATE_INSUFFICIENT_SPACE) throw std::runtime_error("damaged zlib stream");
    if (place == most) throw std::runtime_error("zlib stream holds too much");
    room.resize(std::min(4 * room.size(), most));
  }
}

void InflateExactly(std::string_view stream, std::span<char> bytes) {
  if (libdeflate_zlib_decompress(Unpacker(), stream.data(), stream.size(), bytes.data(), bytes.size(),
                                 nullptr) != LIBDEFLATE_SUCCESS) {
    throw std::runtime_error("damaged zlib stream, or one of another length");
  }
}

std::uint32_t Adler32(std::string_view bytes, std::uint32_t before) {
  return libdeflate_adler32(before, bytes.data(), bytes.size());
}

std::uint32_t Crc32(std::string_view bytes, std::uint32_t before) {
  return libdeflate_crc32(before, bytes.data(), bytes.size());
}

}  // namespace platform
