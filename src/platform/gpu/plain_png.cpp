#include "platform/gpu/plain_png.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/deflate.h"
#include "base/large_blocks.h"

namespace platform {
namespace {

using namespace std::string_view_literals;

struct PackedRows {
  int channels = 0;  // 3 or 4; 0 when the picture is not plain
  std::string stream;
};

// Throws EndOfData for a file that is cut off.
PackedRows ReadChunks(std::string_view file) {
  constexpr std::string_view kWithoutMeaning[] = {"sRGB", "tEXt", "zTXt", "iTXt", "pHYs", "tIME"};
  constexpr std::size_t kSignature = 8, kName = 4, kSize = 8;
  PackedRows rows;
  rows.stream.reserve(file.size());
  for (Reader in(file.substr(std::min(kSignature, file.size())));;) {
    const std::size_t length = SwapBytes(in.Get<std::uint32_t>());
    const std::string_view chunk = in.Take(kName + length);
    if (SwapBytes(in.Get<std::uint32_t>()) != Crc32(chunk)) return {};
    const std::string_view name = chunk.substr(0, kName), data = chunk.substr(kName);
    if (name == "IEND") return rows;
    if (name == "IHDR" && length > kSize) {  // after the size: depth, colours, packing, filters, interlacing
      const std::string_view kind = data.substr(kSize);
      rows.channels = kind == "\x08\x02\0\0\0"sv ? 3 : kind == "\x08\x06\0\0\0"sv ? 4 : 0;
    } else if (name == "IDAT") {
      rows.stream += data;
    } else if (std::ranges::find(kWithoutMeaning, name) == std::end(kWithoutMeaning)) {
      return {};
    }
  }
}

// ---- rows: each byte is stored as its difference to a guess from its neighbours ----

using Pixel = std::uint8_t __attribute__((vector_size(4)));
using Wide = std::int16_t __attribute__((vector_size(8)));

Wide Distance(Wide a, Wide b) { return a < b ? b - a : a - b; }

Wide Nothing(Wide, Wide, Wide) { return Wide{}; }
Wide Left(Wide left, Wide, Wide) { return left; }
Wide Up(Wide, Wide up, Wide) { return up; }
Wide Mean(Wide left, Wide up, Wide) { return (left + up) >> 1; }
Wide Nearest(Wide left, Wide up, Wide corner) {  // the one nearest to left + up - corner; the first of equals
  const Wide toLeft = Distance(up, corner), toUp = Distance(left, corner);
  const Wide toCorner = Distance(left + up, corner + corner);
  const Wide upOrCorner = toUp <= toCorner ? up : corner;
  return ((toLeft <= toUp) & (toLeft <= toCorner)) ? left : upOrCorner;
}

template <int kChannels, Wide (*kGuess)(Wide, Wide, Wide)>
void ReadRow(const char* from, const std::uint8_t* above, std::uint8_t* to, int width) {
  Wide left{}, corner{};
  for (int x = 0; x < width; ++x, from += kChannels, above += 4, to += 4) {
    Pixel stored{}, over;
    std::memcpy(&stored, from, kChannels);
    std::memcpy(&over, above, sizeof over);
    const Wide up = __builtin_convertvector(over, Wide);
    left = (__builtin_convertvector(stored, Wide) + kGuess(left, up, corner)) & 255;
    corner = up;
    Pixel pixel = __builtin_convertvector(left, Pixel);
    if constexpr (kChannels == 3) pixel[3] = 255;
    std::memcpy(to, &pixel, sizeof pixel);
  }
}

template <int kChannels>
bool ReadRows(std::string_view rows, Texels& image) {
  constexpr decltype(&ReadRow<kChannels, Nothing>) kFilters[] = {
      ReadRow<kChannels, Nothing>, ReadRow<kChannels, Left>, ReadRow<kChannels, Up>, ReadRow<kChannels, Mean>,
      ReadRow<kChannels, Nearest>};
  const std::size_t length = std::size_t(image.width) * 4;
  const std::vector<std::uint8_t> nothing(length);
  const std::uint8_t* above = nothing.data();
  for (std::size_t row = std::size_t(image.height); row--;) {
    const auto filter = std::size_t(std::uint8_t(rows[0]));
    if (filter >= std::size(kFilters)) return false;
    std::uint8_t* to = &image.rgba[row * length];
    kFilters[filter](&rows[1], above, to, image.width);
    above = to;
    rows.remove_prefix(1 + std::size_t(image.width) * kChannels);
  }
  return true;
}

}  // namespace

bool FillFromPlainPng(std::string_view file, Texels& image) try {
  const auto [channels, stream] = ReadChunks(file);
  if (!channels) return false;
  const std::size_t size = std::size_t(image.height) * (1 + std::size_t(image.width) * std::size_t(channels));
  const auto rows = std::make_unique_for_overwrite<char[]>(size);
  PreferLargePages(rows.get(), size);
  InflateExactly(stream, {rows.get(), size});
  return channels == 3 ? ReadRows<3>({rows.get(), size}, image) : ReadRows<4>({rows.get(), size}, image);
} catch (const std::runtime_error&) {
  return false;
}

}  // namespace platform
