// For developers' tools: asks the scripts how a text report reads. Functions are named by dotted paths;
// without scripts, or without the function, the answer is empty.
#pragma once

#include <string>
#include <vector>

#include "base/any.h"

namespace BattleSystem {
class ZRBattle;
}

struct EditorTextBattleHelper {
  static void GetOneData(BattleSystem::ZRBattle& battle);  // gives its text report to SetBattleTest
  static void SetBattleTest(std::string_view bytes);  // only inflates it, so throws for a damaged one

  static void SetParseData(std::string_view path, const platform::Any& value);
  static std::vector<std::string> GetPassiveData(std::string_view path, const platform::Any& value);
  static std::vector<std::string> GetPassiveText(int relegation);
  static std::string GetLuaValue(std::string_view path, std::int64_t dataLogicId, int relegation);
  static std::string GetText(std::int64_t dataLogicId, int relegation);
};
