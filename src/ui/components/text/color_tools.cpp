#include "ui/components/text/color_tools.h"

#include <fmt/format.h>

#include <cmath>

#include "base/methods.h"

using platform::Color;

static constexpr Color Rgb(int red, int green, int blue) {
  return {ColorTools::nTof(red), ColorTools::nTof(green), ColorTools::nTof(blue), 1};
}

const Color ColorTools::Color_White = Rgb(219, 219, 219), ColorTools::Qulity_Green = Rgb(179, 247, 112),
            ColorTools::Qulity_Blue = Rgb(129, 203, 255), ColorTools::Qulity_Purple = Rgb(194, 130, 239),
            ColorTools::Qulity_Orange = Rgb(255, 181, 108), ColorTools::Qulity_red = Rgb(250, 78, 78);

int ColorTools::fTon(float f) {
  const float n = std::ceil(f * 255);  // in double precision many would come out one too high
  return std::fabs(n) < 2e9f ? int(n) : 0;
}

std::string ColorTools::GetColorStr(Color color) {
  const auto channel = [](float part) { return unsigned(fTon(part)); };
  return fmt::format("{:02x}{:02x}{:02x}", channel(color.r), channel(color.g), channel(color.b));
}

std::string ColorTools::GetTextColor(Color color) { return fmt::format("<color=#{0}>", GetColorStr(color)); }

std::string ColorTools::HandlerTextAddColor(Color color, std::string_view text) {
  return HandlerTextAddColor(GetColorStr(color), text);
}

std::string ColorTools::HandlerTextAddColor(Color32 color, std::string_view text) {
  return HandlerTextAddColor(Rgb(color.r, color.g, color.b), text);
}

std::string ColorTools::HandlerTextAddColor(std::string_view color, std::string_view text) {
  return fmt::format("<color=#{0}>{1}</color>", color, text);
}

template <class Ink>
static std::string AddColor(Ink color, std::string_view text) {
  return ColorTools::HandlerTextAddColor(color, text);
}

DESCRIBE(ColorTools) {
  STATICS(Color_White, Qulity_Green, Qulity_Blue, Qulity_Purple, Qulity_Orange, Qulity_red, GemColor_Green,
          GemColor_Blue, GemColor_Purple, GemColor_Orange);
  METHODS(nTof, fTon, GetColorStr, GetTextColor);
  METHOD("HandlerTextAddColor", &AddColor<Color>);
  METHOD("HandlerTextAddColor", &AddColor<platform::Color32>);
  METHOD("HandlerTextAddColor", &AddColor<std::string_view>);
}
