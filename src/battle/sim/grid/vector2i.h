// The index of a cell of the battlefield's grid: x is the row, y the column. Sums and products wrap around.
#pragma once

#include <cmath>
#include <cstdint>

namespace BattleSystem {

struct Vector2i {
  std::int32_t x = 0, y = 0;

  static const Vector2i one, zero;

  double SqrMagnitude() const { return std::int32_t(Bits(x) * Bits(x) + Bits(y) * Bits(y)); }
  double Magnitude() const { return std::sqrt(SqrMagnitude()); }
  Vector2i Inversed() const { return *this * -1; }
  void Inverse() { *this = Inversed(); }

  friend Vector2i operator+(Vector2i a, Vector2i b) {
    return Of(Bits(a.x) + Bits(b.x), Bits(a.y) + Bits(b.y));
  }
  friend Vector2i operator-(Vector2i a, Vector2i b) { return a + b.Inversed(); }
  friend Vector2i operator*(Vector2i a, std::int32_t b) {
    return Of(Bits(a.x) * Bits(b), Bits(a.y) * Bits(b));
  }
  bool operator==(const Vector2i&) const = default;

 private:
  static std::uint32_t Bits(std::int32_t number) { return std::uint32_t(number); }
  static Vector2i Of(std::uint32_t x, std::uint32_t y) { return {std::int32_t(x), std::int32_t(y)}; }
};
inline constexpr Vector2i Vector2i::one{1, 1};
inline constexpr Vector2i Vector2i::zero{0, 0};

}  // namespace BattleSystem
