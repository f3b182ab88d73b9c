// Scripts can replace methods of the program, so that an update of the scripts alone mends them:
//   bool BattleRole::Hurt(int damage, Out<int> left) { HOTFIX(this, damage, left); ... }
//   lumo.hotfix(CS.BattleRole, "Hurt", function(self, damage) return true, self.Hp - damage end)
// The function gets what a script would pass to the method, and gives what a script would get from it. In a
// static method leave out `this`.
//
// The rule: in a class with one such method, every method that scripts can call begins with HOTFIX. Exempt
// are constructors, routines, overloads that call another, and accessors of one line in the header. A
// function written inside the description (METHOD("Spawn", [](Pool& self) ...)) needs none, since only
// scripts call it. Nothing in base, core, platform, config or battle can be replaced. Worker threads always
// run the method's own body.
#pragma once

#include "base/log.h"
#include "base/methods.h"

namespace platform {

class Any;

// Replaces a method and all its overloads; a null `script` gives them back their own bodies. Returns false
// when the class has no such method, or none that can be replaced.
bool SetHotfix(const Type& type, std::string_view method, ScriptFunction* script);
void ClearHotfixes();

struct alignas(32) HotfixSlot {
  const char* function;  // the compiler's text: "bool BattleSystem::BattleRole::Hurt(int, ...)"
  const Type* owner;  // class on which scripts call the method; null: the one in `function`
  ScriptFunction* script = nullptr;
  std::string Name() const;  // "BattleSystem::BattleRole::Hurt"
};
std::span<HotfixSlot> HotfixSlots();  // of the whole program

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

struct HookArgument {
  const Parameter& parameter;
  void* value;  // address of the argument, or of the object referred to
};
template <class T>
void* PlaceOf(const T& value) {
  static_assert(std::is_base_of_v<Object, T> || std::is_same_v<decltype(Pass(value)), Argument>,
                "scripts get this type in another form: hand on that, as in HOTFIX(this, Pass(args).list)");
  return const_cast<void*>(static_cast<const void*>(&value));
}
template <class T>
void* PlaceOf(const Out<T>& result) {
  return &result.value;
}

// Calls the script when converted to the result type of the replaced method.
struct HookResult {
  ScriptFunction& script;
  std::span<const HookArgument> arguments;

  void Call(Argument result) const;
  template <class T>
  operator T() const {
    T result{};
    Call({&TypeOf<T>(), &result});
    return result;
  }
  operator Any() const;  // without this, Any would store the HookResult itself
};
struct HookReference : HookResult {
  template <class T>
  operator T&() const {
    using V = std::remove_const_t<T>;
    if constexpr (std::is_base_of_v<Object, V>) {
      V* result = nullptr;
      Call({&TypeOf<V*>(), &result});
      if (!result) throw NullReference("null reference: result of a script function");
      return *result;
    } else {
      static V last;  // overwritten by the next such call
      Call({&TypeOf<V>(), &last});
      return last;
    }
  }
};

template <Returns returns>
auto CallHook(const HotfixSlot& slot, std::initializer_list<HookArgument> arguments) {
  const HookResult result{*slot.script, {arguments.begin(), arguments.size()}};
  if constexpr (returns == Returns::Void)
    result.Call({});
  else if constexpr (returns == Returns::Value)
    return result;
  else
    return HookReference{result};
}

// How many parameters the compiler's text of a function has, or how many arguments a bracketed list.
constexpr int CountParameters(std::string_view text) {
  std::size_t i = 0;
  int depth = 0;
  for (; text[i] != '(' || depth; ++i) depth += (text[i] == '<') - (text[i] == '>');
  int count = text[i + 1] != ')';
  do {
    depth += (text[i] == '(' || text[i] == '<') - (text[i] == ')' || text[i] == '>');
    if (text[i] == ',' && depth == 1) ++count;
    ++i;
  } while (depth);
  return count;
}
constexpr bool HandsOnAll(std::string_view function, std::string_view arguments) {
  const bool hasThis = arguments.starts_with("(this)") || arguments.starts_with("(this,");
  return CountParameters(arguments) == CountParameters(function) + hasThis;
}

}  // namespace platform

// The linker puts all slots side by side, which makes them known before their first call. Without `used` the
// optimiser would take `script` to be always null.
#define HOTFIX(...)                                                                \
  static_assert(::platform::HandsOnAll(__PRETTY_FUNCTION__, "(" #__VA_ARGS__ ")"), \
                "HOTFIX takes every parameter, after `this`");                     \
  PX_HOTFIX(nullptr __VA_OPT__(, ) __VA_ARGS__)
// For a helper class whose methods scripts call on another class: HOTFIX_OF(BattleManager, manager_, id);
#define HOTFIX_OF(Class, ...) PX_HOTFIX(&::platform::TypeOf<Class>() __VA_OPT__(, ) __VA_ARGS__)
#define PX_HOTFIX(owner, ...)                                                                  \
  [[gnu::used, gnu::section("hotfix_slots")]] static constinit ::platform::HotfixSlot hotfix_{ \
      __PRETTY_FUNCTION__, owner};                                                             \
  if (hotfix_.script && ::platform::OnMainThread()) [[unlikely]]                               \
  return ::platform::CallHook<::platform::ReturnOf(__PRETTY_FUNCTION__)>(hotfix_,              \
                                                                         {PX_EACH(PX_HOOKED, __VA_ARGS__)})
#define PX_HOOKED(argument) \
  {::platform::Travel<decltype(argument)>::parameter, ::platform::PlaceOf(argument)},
