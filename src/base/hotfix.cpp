#include "base/hotfix.h"

#include <unordered_map>

namespace platform {
namespace {

struct Replacement {
  Kept<ScriptFunction> script;
  std::vector<HotfixSlot*> slots;  // overloads share a name

  void Apply() {
    for (HotfixSlot* slot : slots) {
      slot->script = script.Get();
      slot->active = bool(script);
    }
  }
};

Replacement& Of(std::string_view method) {
  static std::unordered_map<std::string, Replacement> all;
  return all[std::string(method)];
}

// "int BattleRole::Hurt(int)" -> "BattleRole::Hurt"
std::string_view MethodName(std::string_view function) {
  std::size_t depth = 0, begin = 0, end = 0;
  for (; end < function.size() && function[end] != '('; ++end) {
    if (function[end] == '<') ++depth;
    if (function[end] == '>') --depth;
    if (!depth && std::strchr(" &*", function[end])) begin = end + 1;
  }
  return function.substr(begin, end - begin);
}

}  // namespace

ScriptFunction* HotfixSlot::Find() {
  if (!std::exchange(known, true)) {
    Replacement& replacement = Of(MethodName(function));
    replacement.slots.push_back(this);
    replacement.Apply();
  }
  if (script && script->released) script = nullptr;  // cleared by a restart
  active = script;
  return script;
}

void SetHotfix(std::string_view method, ScriptFunction* script) {
  Replacement& replacement = Of(method);
  replacement.script = script;
  replacement.Apply();
}

}  // namespace platform
