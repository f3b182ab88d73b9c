// Small arithmetic for the map's scripts.
#pragma once

#include "base/vector.h"

// The springs take steps of a millisecond, so that the frame rate does not matter; a frame counts as at most
// a second. `strength` is the thousandths of the way, or of the velocity, that each step takes.
namespace MathUtils {

float SpringLerp(float from, float to, float strength, float deltaTime);
// Slows `velocity` down, and returns the way covered meanwhile.
platform::Vec3 SpringDampen(platform::Vec3& velocity, float strength, float deltaTime);
platform::Vec2 SpringDampen(platform::Vec2& velocity, float strength, float deltaTime);

float GetDistance(platform::Vec2 a, platform::Vec2 b);
float GetDistance(float x1, float x2, float y1, float y2);

}  // namespace MathUtils

namespace BitHelper {  // on 32 bits; the scripts' own operators have 64

constexpr int And(int value, int offset) { return value & offset; }
constexpr int Or(int value, int offset) { return value | offset; }
constexpr int Xor(int value, int offset) { return value ^ offset; }
constexpr int Not(int value) { return ~value; }
constexpr int Shl(int value, int offset) { return value << (offset & 31); }
constexpr int Shr(int value, int offset) { return value >> (offset & 31); }

}  // namespace BitHelper
