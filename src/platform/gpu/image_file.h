// Picture files: PNG and JPEG, in and out. Rows go from the bottom up, as in textures.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/gpu/texture.h"

namespace platform {

struct Bitmap {
  int width = 0, height = 0;
  std::vector<Color32> pixels;
};

// The bytes that a texture keeps, for pictures whose pixels nobody reads.
struct Texels {
  int width = 0, height = 0;
  std::vector<std::uint8_t> rgba;
};

// Both throw when it is no whole picture, or a huge one.
Bitmap DecodeImage(std::string_view file);
Texels DecodeTexels(std::string_view file);
std::int64_t PixelsOf(std::string_view file);  // from the header alone; throws when it is no picture
std::string EncodePng(const Bitmap& image, bool alpha = true);
std::string EncodeJpeg(const Bitmap& image, int quality = 75);  // 1 to 100; without alpha

Shared<Texture> MakeTexture(const Bitmap& image);
Shared<Texture> TurnIntoTexture(Texels image);  // copies nothing
Bitmap ReadImage(const Texture& texture);  // from the device

}  // namespace platform
