// For developers: follows the scripts' calls and returns, and names each function that it meets.
#pragma once

#include <map>
#include <string>

#include "base/object.h"

class LuaEnv;

struct LuaRuntimeProfiler {
  static inline int _sampleDepth = 0;
  static inline std::map<int, std::string> _showNames;  // "[lua]Town.lua:Open 36"

  static void TryAutoAttach() {}  // it is attached only by hand
  static void ExecuteAttach();  // throws without an environment
  static void ExecuteDetach();

  static void BeginSample() { ++_sampleDepth; }
  static void BeginSample(int id, std::string_view name);
  static void EndSample();

  static platform::Ref<LuaEnv> GetLuaEnv();  // null while there is no host
};
