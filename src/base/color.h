// Colours: four floats to compute with, four bytes to keep and draw. Alpha is never multiplied in.
#pragma once

#include <cstdint>

namespace platform {

struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  friend bool operator==(Color, Color) = default;
};
inline Color operator+(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
inline Color operator-(Color a, Color b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }
inline Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
inline Color operator*(Color a, float f) { return {a.r * f, a.g * f, a.b * f, a.a * f}; }

struct Color32 {
  std::uint8_t r = 255, g = 255, b = 255, a = 255;
  friend bool operator==(Color32, Color32) = default;
};
Color32 ToColor32(Color color);  // clamped and rounded
inline Color ToColor(Color32 c) { return Color(c.r, c.g, c.b, c.a) * (1 / 255.f); }

}  // namespace platform
