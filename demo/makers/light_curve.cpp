// Paints how the important point light fades: from the left, at the light, to the right, at its range.
//   ninja -C build light_curve && build/light_curve demo/resources/Texture/LightCurve.png
#include <iostream>

#include "base/files.h"
#include "platform/gpu/image_file.h"

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "usage: light_curve FILE\n";
    return 2;
  }
  platform::Bitmap curve{256, 1, {}};
  for (int x = 0; x < curve.width; ++x) {
    const float away = float(x) / float(curve.width - 1), left = (1 - away * away) / (1 + 4 * away * away);
    curve.pixels.push_back(platform::ToColor32({left, left, left, 1}));
  }
  platform::ReplaceFile(arguments[1], platform::EncodePng(curve, false));
}
