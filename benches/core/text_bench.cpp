/*
 * Times the hash of an asset path and the appending of a number to a text. Keep is applied to the
 * inputs too, so the compiler must take them as changed and can't compute a result once for all
 * calls.
 */
#include "benches/bench.h"
#include "core/string_utils.h"

using namespace TolvekCore;

FIGURE("core.hash_path", "ns") {  // of an asset, 47 characters
  std::string path = "Assets/UI/Prefabs/Battle/BattleMainPanel.prefab";
  return Nanoseconds([&] {
    Keep(path);
    Keep(StringUtils::IHashCode(path));
  });
}

FIGURE("core.number_text", "ns") {
  std::string text;
  int number = 123456;
  return Nanoseconds([&] {
    Keep(number);
    text.clear();
    StringBuilderExtension::OptimizeAppend(text, number);
    Keep(text);
  });
}
