// Error messages for people who write scripts: in Lua's words and the names that scripts use, never in those
// of the C++ library.
#pragma once

#include <exception>
#include <string>

#include "base/type.h"

namespace platform {

std::string WithDots(std::string_view name);  // "platform::SceneObject" becomes "platform.SceneObject"
inline std::string ScriptName(const Type& type) { return WithDots(type.FullName()); }
const Type* TypeNamed(std::string_view name);  // "Game.Fader" or "Game::Fader"; null when there is none
// The values that a type accepts: "a string", "platform.SceneObject", "ETrack (Music, Voice)".
std::string InWords(const Type& type);

// What an exception says; where the C++ library has thrown it, what that means.
std::string ErrorText(const std::exception& error);

// The script line that is calling the program: "Town.lua:36". Empty when there is none or on other threads.
std::string ScriptPlace();
extern std::string (*findScriptPlace)();  // filled in by whoever runs the scripts

// The whole numbers that scripts may give for a type. 32-bit types take signed and unsigned values: masks and
// colours are written as -1 and as 0xFFFFFFFF.
struct WholeNumbers {
  std::int64_t least, most;
  bool Has(std::int64_t number) const { return number >= least && number <= most; }
  std::string InWords() const;  // "a whole number from 0 to 255"
};
constexpr WholeNumbers WholeNumbersOf(Kind kind) {
  switch (kind) {
    case Kind::I8:
      return {INT8_MIN, INT8_MAX};
    case Kind::U8:
      return {0, UINT8_MAX};
    case Kind::I16:
      return {INT16_MIN, INT16_MAX};
    case Kind::U16:
      return {0, UINT16_MAX};
    case Kind::I32:
    case Kind::U32:
      return {INT32_MIN, UINT32_MAX};
    default:
      return {INT64_MIN, INT64_MAX};
  }
}

}  // namespace platform
