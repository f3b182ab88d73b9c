// Picture files: PNG and JPEG, in and out. Rows go from the bottom up, as in textures.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/gpu/texture.h"

namespace platform {

struct Bitmap {
  int width = 0, height = 0;
  std::vector<Color32> pixels;
};

Bitmap DecodeImage(std::string_view file);  // throws when it is no whole picture, or a huge one
std::string EncodePng(const Bitmap& image, bool alpha = true);
std::string EncodeJpeg(const Bitmap& image, int quality = 75);  // 1 to 100; without alpha

Shared<Texture> MakeTexture(const Bitmap& image);
Bitmap ReadImage(const Texture& texture);  // from the device

}  // namespace platform
