// The colours of qualities and gems, and the tags that colour a part of a text.
#pragma once

#include <string>
#include <string_view>

#include "base/color.h"

struct ColorTools {
  using Color = platform::Color;
  using Color32 = platform::Color32;

  static const Color Color_White, Qulity_Green, Qulity_Blue, Qulity_Purple, Qulity_Orange, Qulity_red;
  static constexpr Color32 GemColor_Green{136, 190, 115}, GemColor_Blue{255, 255, 255},
      GemColor_Purple{130, 77, 149}, GemColor_Orange{223, 186, 80};

  static constexpr float nTof(int n) { return float(n) / 255; }
  static int fTon(float f);  // rounds up; undoes nTof exactly

  static std::string GetColorStr(Color color);  // "ff0000": without alpha
  static std::string GetTextColor(Color color);  // the opening tag
  static std::string HandlerTextAddColor(Color color, std::string_view text);
  static std::string HandlerTextAddColor(Color32 color, std::string_view text);
  static std::string HandlerTextAddColor(std::string_view color, std::string_view text);
};
