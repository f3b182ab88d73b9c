#include "base/hotfix.h"

#include <algorithm>
#include <unordered_map>

#include "base/any.h"
#include "base/script_words.h"

// Set by the linker; null in a program without HOTFIX.
extern "C" [[gnu::weak]] platform::HotfixSlot __start_hotfix_slots[], __stop_hotfix_slots[];

namespace platform {
namespace {

std::unordered_map<HotfixSlot*, Kept<ScriptFunction>> fixes;

bool Fix(HotfixSlot& slot, ScriptFunction* script) {  // false when there was no fix to remove
  slot.script = script;
  if (!script) return fixes.erase(&slot);
  fixes[&slot] = script;
  return true;
}

const auto& SlotsByName() {
  static const auto& all = *[] {
    auto* slots = new std::unordered_multimap<std::string, HotfixSlot*>;
    for (HotfixSlot& slot : HotfixSlots()) slots->emplace(slot.Name(), &slot);
    return slots;
  }();
  return all;
}

// ---- functions written inside a description: their entry there is changed to call the fix ----

struct Replaced {
  Method original;
  Kept<ScriptFunction> script;
};
std::unordered_map<Method*, Replaced> replaced;

void RunFix(const Method& method, void* self, void** values, void* result) {
  const Kept<ScriptFunction> script(
      reinterpret_cast<ScriptFunction*>(method.target[0]));  // the fix may replace itself
  const auto [returns, parameters, count] = *method.signature;
  const Parameter whose{method.self, true, false, false};
  std::vector<HookArgument> arguments;
  if (self) arguments.push_back({whose, self});
  for (int i = 0; i < count; ++i) {
    arguments.push_back(
        {parameters[i], parameters[i].reference ? *static_cast<void**>(values[i]) : values[i]});
  }
  const HookResult call{*script.Get(), arguments};
  if (!result) return call.Call({});
  returns.type->construct ? returns.type->construct(result)
                          : void(std::memset(result, 0, returns.type->size));
  try {
    call.Call({returns.type, result});
  } catch (...) {
    if (returns.type->destroy) returns.type->destroy(result);
    throw;
  }
}

bool Fix(Method& method, ScriptFunction* script) {
  const auto known = replaced.find(&method);
  if (known != replaced.end()) method = known->second.original;
  if (!script) return replaced.erase(&method);
  replaced.insert_or_assign(&method, Replaced{method, script});
  method.run = RunFix;
  method.target[0] = reinterpret_cast<std::uintptr_t>(script);
  return true;
}

// Removing a fix that isn't there logs a warning: a misspelt function is nil, too.
template <class T>
void FixAll(const std::vector<T*>& all, std::string_view name, ScriptFunction* script) {
  bool done = false;
  for (T* one : all) done |= Fix(*one, script);
  if (!done)
    LogWarning(ScriptPlace().append(": nil for '").append(name).append("', which has no hot fix to end"));
}

std::vector<HotfixSlot*> SlotsOf(const Type& type, std::string_view name) {
  std::vector<HotfixSlot*> all;
  const auto [first, last] =
      SlotsByName().equal_range(std::string(type.FullName()).append("::").append(name));
  for (auto slot = first; slot != last; ++slot) all.push_back(slot->second);
  return all;
}

// The method's overloads if METHOD made them all, else none.
std::vector<Method*> StandingAlone(const Type& type, std::string_view name) {
  std::vector<Method*> all;
  if (!type.script) return all;
  const auto first = std::ranges::find(type.script->methods, name, &Method::name);
  if (first == type.script->methods.end()) return all;
  for (Method* method = &*first; method; method = const_cast<Method*>(method->overload)) {
    if (!method->scriptsAlone) return {};
    all.push_back(method);
  }
  return all;
}

bool IsOpen(const Type& type) {
  const std::string space = std::string(type.FullName()) + "::";
  return std::ranges::any_of(SlotsByName(), [&](const auto& named) {
    return named.first.starts_with(space) && named.first.find("::", space.size()) == std::string::npos;
  });
}

}  // namespace

std::string HotfixSlot::Name() const {
  const std::string_view name = FunctionName(function);
  return owner ? std::string(owner->FullName()).append(name.substr(name.rfind("::"))) : std::string(name);
}

std::span<HotfixSlot> HotfixSlots() {
  return __start_hotfix_slots ? std::span(__start_hotfix_slots, __stop_hotfix_slots)
                              : std::span<HotfixSlot>();
}

bool SetHotfix(const Type& type, std::string_view method, ScriptFunction* script) {
  for (const Type* part = &type; part; part = part->base) {
    if (const auto slots = SlotsOf(*part, method); !slots.empty()) return FixAll(slots, method, script), true;
    if (const auto alone = StandingAlone(*part, method); !alone.empty() && IsOpen(*part))
      return FixAll(alone, method, script), true;
  }
  return false;
}

void ClearHotfixes() {
  for (const auto& [slot, script] : fixes) slot->script = nullptr;
  fixes.clear();
  for (const auto& [method, was] : replaced) *method = was.original;
  replaced.clear();
}

HookResult::operator Any() const {
  Any result;
  Call({&TypeOf<Any>(), &result});
  return result;
}

void HookResult::Call(Argument result) const {
  std::vector<Argument> given, more;
  for (const HookArgument& argument : arguments) {
    const auto& [type, in, out, isObject] = argument.parameter;
    const Argument passed{type, isObject ? const_cast<void**>(&argument.value) : argument.value};
    if (in) given.push_back(passed);
    if (out && !(in && type->kind == Kind::Struct)) more.push_back(passed);
  }
  CallScript(script, given, result, more);
}

}  // namespace platform
