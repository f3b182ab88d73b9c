// Reads most PNG pictures, nearly twice as fast as libpng: 8 bits a channel with or without alpha, no
// interlacing, palette or colour correction.
#pragma once

#include <string_view>

#include "platform/gpu/image_file.h"

namespace platform {

// Fills the pixels of an image that has the file's size. False for any other kind of picture and for damaged
// data, which are for libpng to read or to refuse.
bool FillFromPlainPng(std::string_view file, Texels& image);

}  // namespace platform
