// Dresses the screens for the festival of the demo's next version: what is blue in their picture becomes red.
//   ninja -C build festival && build/festival demo/assets/Pictures/ui.png demo/update/assets/Pictures/ui.png
#include <algorithm>
#include <iostream>

#include "base/files.h"
#include "platform/gpu/image_file.h"

int main(int count, char** arguments) {
  if (count != 3) {
    std::cerr << "usage: festival FROM TO\n";
    return 2;
  }
  platform::Bitmap picture = platform::DecodeImage(platform::ReadFile(arguments[1]).value());
  for (platform::Color32& pixel : picture.pixels)
    if (pixel.b > std::max(pixel.r, pixel.g)) pixel = {pixel.b, pixel.r, pixel.r, pixel.a};
  platform::ReplaceFile(arguments[2], platform::EncodePng(picture));
}
