// A script may replace any method that begins with HOTFIX(this, its, arguments):
//   int BattleRole::Hurt(int damage, BattleRole* from) { HOTFIX(this, damage, from); ... }
// Not for constructors, coroutines or worker threads. In a static method leave out `this`.
#pragma once

#include <tuple>

#include "base/delegate.h"

namespace platform {

// `method` is "BattleSystem::BattleRole::Hurt"; null gives the method back its own body.
void SetHotfix(std::string_view method, ScriptFunction* script);

struct HotfixSlot {
  const char* function;  // the compiler's text: "int BattleSystem::BattleRole::Hurt(int, ...)"
  ScriptFunction* script = nullptr;
  bool active = true;  // until the first call has made the slot known under its name
  bool known = false;
  ScriptFunction* Find();
};

enum class Returns { Void, Value, Reference };
constexpr Returns ReturnOf(std::string_view function) {
  std::size_t depth = 0, name = 0;  // name: where the space before the function's name stands
  for (std::size_t i = 0; i < function.size() && function[i] != '('; ++i) {
    if (function[i] == '<') ++depth;
    if (function[i] == '>') --depth;
    if (function[i] == ' ' && depth == 0) name = i;
  }
  if (function[name + 1] == '&' || function[name - 1] == '&')
    return Returns::Reference;  // "int &f" or "int& f"
  const bool isVoid = function.substr(0, name).ends_with("void") && function[name + 1] != '*';
  return isVoid ? Returns::Void : Returns::Value;
}

// Converts itself to whatever the replaced method returns.
template <class... A>
struct HookResult {
  ScriptFunction& script;
  std::tuple<A...> arguments;

  void Call(Argument result) const {
    std::apply([&](auto... argument) { CallScript(script, {Argument(argument)...}, result); }, arguments);
  }
  template <class T>
  operator T() const {
    T result{};
    Call({&TypeOf<T>(), &result});
    return result;
  }
};
template <class... A>
struct HookReference : HookResult<A...> {
  template <class T>
  operator T&() const {
    using V = std::remove_const_t<T>;
    if constexpr (std::is_base_of_v<Object, V>) {
      V* result = nullptr;
      this->Call({&TypeOf<V*>(), &result});
      if (!result) throw NullReference("null reference: result of a script function");
      return *result;
    } else {
      static V last;  // lives until the next such call
      this->Call({&TypeOf<V>(), &last});
      return last;
    }
  }
};

template <Returns returns, class... A>
auto CallHook(ScriptFunction& script, A&&... arguments) {
  using Result = HookResult<decltype(Pass(arguments))...>;
  if constexpr (returns == Returns::Void) {
    Result{script, {Pass(arguments)...}}.Call({});
  } else if constexpr (returns == Returns::Value) {
    return Result{script, {Pass(arguments)...}};
  } else {
    return HookReference<decltype(Pass(arguments))...>{{script, {Pass(arguments)...}}};
  }
}

}  // namespace platform

#define HOTFIX(...)                                                     \
  static constinit ::platform::HotfixSlot hotfix_{__PRETTY_FUNCTION__}; \
  if (hotfix_.active) [[unlikely]]                                      \
    if (::platform::ScriptFunction* script_ = hotfix_.Find())           \
  return ::platform::CallHook<::platform::ReturnOf(__PRETTY_FUNCTION__)>(*script_ __VA_OPT__(, ) __VA_ARGS__)
