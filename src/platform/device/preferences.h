// The player's settings and small flags, kept between runs: values by key. Changes last only once saved.
// Main thread only.
#pragma once

#include <string>
#include <string_view>

namespace platform {

class Preferences {
 public:
  // The fallback when there is no such key, or its value is of another kind.
  static int GetInt(std::string_view key, int fallback = 0);
  static float GetFloat(std::string_view key, float fallback = 0);
  static std::string GetString(std::string_view key, std::string_view fallback = {});

  static void SetInt(std::string_view key, int value);
  static void SetFloat(std::string_view key, float value);
  static void SetString(std::string_view key, std::string_view value);

  static bool HasKey(std::string_view key);
  static void DeleteKey(std::string_view key);
  static void DeleteAll();

  // A crash keeps the old values or the new ones. When the disk refuses, logs that and returns false.
  static bool Save();
  static void Reload();  // forgets what wasn't saved
};

}  // namespace platform
