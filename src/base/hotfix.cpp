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

}  // namespace

ScriptFunction* HotfixSlot::Find() {
  if (!std::exchange(known, true)) {
    Replacement& replacement = Of(FunctionName(function));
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
