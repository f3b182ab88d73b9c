/*
 * Runs a C++ method for a script call. PushMethod wraps a Method in a Lua closure that enters
 * through Invoke, or through InvokeWithNumbers when plain numbers are all it takes. With
 * overloads, Choose first picks one by looking at the Lua stack. CallMethod then takes the object
 * and the arguments from the stack, runs the method and pushes the results. The arguments have to
 * stay in their stack slots throughout, because structs are used in place and error texts are
 * worked out from the slots.
 */
#include "platform/script/method_calls.h"

#include <algorithm>

#include "base/script_forms.h"
#include "base/script_words.h"

namespace platform {
namespace {

std::string NameOf(const Method& method) {
  return method.owner ? ScriptName(*method.owner) + "." + method.name : std::string(method.name);
}

enum class Way { Plainly, OnObject, BySetting };
// Asks Lua how the running function, level 0, was named by its caller. Lua has no name for a
// function entered by a tail call or straight from C, so those count as Plainly.
Way WayOfCall(lua_State* L) {  // "Move(o, 1)", "o:Move(1)", "o.speed = 1"
  lua_Debug call{};
  const std::string_view way =
      lua_getstack(L, 0, &call) && lua_getinfo(L, "n", &call) && call.namewhat ? call.namewhat : "";
  return way == "method" ? Way::OnObject : way == "metamethod" ? Way::BySetting : Way::Plainly;
}

// "Texts:Find(7)", where Find is a function of the class and gets the class itself for its first argument.
bool IsCalledOnClass(lua_State* L, const Method& method) {
  // Without self the method expects no object, yet ':' puts the value before it in slot 1. A table
  // there is taken for the class, since objects are userdata.
  return !method.self && WayOfCall(L) == Way::OnObject && lua_istable(L, 1);
}

// Names an argument in errors: "GoHelp.SetParent, argument 2", as the script counts, so without the object in
// "o:Move(1)". A single argument has no number.
std::string NameOfArgument(lua_State* L, const Method& method, int index) {
  // `index` is a stack slot. In "o:Move(1, x)" the x is in slot 3 of 3, so number and count are
  // both 2 and the text ends in "argument 2". Needs the stack top to be still that of the call.
  const Way way = WayOfCall(L);
  if (way == Way::BySetting) return NameOf(method);
  if (IsCalledOnClass(L, method)) return NameOf(method) + ", called with ':' in place of '.'";
  const bool afterObject = way == Way::OnObject;
  const int number = index - afterObject, count = lua_gettop(L) - afterObject;
  if (number == 0) return NameOf(method) + ", its object";
  // The second test covers a missing argument: with one given where two are needed, count is 1 but
  // the number is 2, and it is still told.
  return NameOf(method) + (count > 1 || number > 1 ? ", argument " + std::to_string(number) : "");
}

// The commonest arguments, without building anything first. Returns false for others, which FromLua takes or
// refuses.
bool TakeNumber(lua_State* L, int index, const Type& type, void* value) {
  int ok = 0;
  if (type.kind == Kind::I32) {
    const lua_Integer number = lua_tointegerx(L, index, &ok);
    *static_cast<std::int32_t*>(value) = std::int32_t(number);
    // The range is checked on the wide number, not on the stored one: 4294967301 would be cut to
    // 5, but is refused here. A float such as 2.0 passes, 2.5 leaves ok at 0.
    return ok && WholeNumbersOf(Kind::I32).Has(number);
  }
  if (type.kind == Kind::F64)
    *static_cast<double*>(value) = lua_tonumberx(L, index, &ok);
  else if (type.kind == Kind::F32)
    *static_cast<float*>(value) = float(lua_tonumberx(L, index, &ok));
  return ok;
}

// A method may have changed the pointers in the script's own values.
void RelinkArguments(lua_State* L, int count) {
  for (int index = 1; index <= count; ++index)
    if (LuaBox* box = BoxAt(L, index); box && box->links && box->type->kind == Kind::Struct) box->Relink();
}

// True when the call could leave links out of date: self is copyable and holds pointers, or a
// struct with pointers is passed both in and out. Whether the method really changes self isn't
// asked, so each call on such a value pays for the relinking.
bool ChangesLinks(const Method& method) {
  const auto holdsLinks = [](const Parameter& parameter) {
    return parameter.out && parameter.type->kind == Kind::Struct && parameter.in &&
           HoldsPointers(*parameter.type);
  };
  const Signature& signature = *method.signature;
  return (method.self && method.self->copy && HoldsPointers(*method.self)) ||
         std::any_of(signature.parameters, signature.parameters + signature.count, holdsLinks);
}

void* TakeArgument(lua_State* L, int index, const Parameter& parameter, Arguments& arguments) {
  const Type& type = *parameter.type;
  // No copy is made, so what the method writes to the struct shows in the script's variable at
  // once.
  if (type.kind == Kind::Struct) return ObjectAt(L, index, type);  // the script's own value
  void* value = arguments.Place(type);
  if (TakeNumber(L, index, type, value)) return value;
  if (type.destroy) {
    type.construct(value);
    // Reported as built before FromLua, which may throw while the value already exists.
    arguments.Built(type, value);
  } else {
    // Also clears what a refused TakeNumber has left in the place.
    std::memset(value, 0, type.size);
  }
  FromLua(L, index, type, value);
  // A reference can't be null, so a value that converts to a null pointer is refused here, before
  // the method could use it.
  if (parameter.reference && !*static_cast<void**>(value)) Mismatch(L, index, type);
  return value;
}

// Returns the index after the last argument.
int TakeArguments(lua_State* L, int index, const Method& method, Arguments& arguments) {
  const Signature& signature = *method.signature;
  try {
    for (int i = 0; i < signature.count; ++i) {
      const Parameter& parameter = signature.parameters[i];
      if (parameter.in) {
        arguments.values[i] = TakeArgument(L, index, parameter, arguments);
        // Moves on only after success, so that the catch below names the argument that failed.
        // Parameters that are only out use up no argument of the script.
        ++index;
      } else {
        arguments.values[i] = arguments.Make(*parameter.type);
      }
    }
  } catch (const WrongValue& wrong) {
    wrong.RethrowFrom(NameOfArgument(L, method, index));
  }
  return index;
}

// The advice about ':' is given only for a plain call, where the object was probably left out: in
// "o.Move(1)" the 1 lands in slot 1.
void* TakeSelf(lua_State* L, const Method& method) try {
  return ObjectAt(L, 1, *method.self);
} catch (const WrongValue& wrong) {
  const Way way = WayOfCall(L);
  const char* advice = way == Way::Plainly ? " (is it called with ':'?)" : "";
  throw WrongValue(NameOf(method) + (way == Way::BySetting ? "" : ", its object"), wrong.reason + advice);
}

// Adds the method's name to errors of the C++ library, which say nothing of the call.
[[gnu::cold, gnu::noinline]] void ExplainError(const Method& method, const std::exception& error) {
  const std::string text = ErrorText(error);
  // When ErrorText has nothing to add, this returns and Run rethrows the original exception with
  // its type intact.
  if (text != error.what()) throw ScriptError(NameOf(method) + ": " + text);
}
[[gnu::always_inline]] inline void Run(const Method& method, void* self, void** arguments, void* result) try {
  method.run(method, self, arguments, result);
} catch (const std::exception& error) {
  ExplainError(method, error);
  throw;
}

}  // namespace

int CallMethod(lua_State* L, const Method& method) {
  const Signature& signature = *method.signature;
  if (signature.count > Arguments::kMost) throw ScriptError("too many arguments");
  // Lua guarantees LUA_MINSTACK free slots to a C function; more are requested only when the
  // parameters could use up over half of them.
  if (signature.count > LUA_MINSTACK / 2) luaL_checkstack(L, signature.count + LUA_MINSTACK, nullptr);
  Arguments arguments;
  void* self = method.self ? TakeSelf(L, method) : nullptr;
  const int end = TakeArguments(L, method.self ? 2 : 1, method, arguments);
  const std::span parameters(signature.parameters, std::size_t(signature.count));

  const Type& type = *signature.result.type;
  void* result = type.kind == Kind::None ? nullptr : arguments.Place(type);
  Run(method, self, arguments.values, result);
  // Only after Run: if the method throws, there is no result in the place.
  if (result) arguments.Built(type, result);
  // Done before any result is pushed, while slots 1 to end - 1 hold just the arguments.
  if (ChangesLinks(method)) [[unlikely]]
    RelinkArguments(L, end - 1);
  int results = 0;
  if (result) {
    ToLua(L, type, result);
    ++results;
  }
  for (std::size_t i = 0; i < parameters.size(); ++i) {
    const Parameter& parameter = parameters[i];
    // Results are the return value, then the out parameters in order: a bool method with an out
    // int gives "true, 7". A struct passed in and out is left out, as the script's own value has
    // been changed already.
    if (!parameter.out || (parameter.in && parameter.type->kind == Kind::Struct)) continue;
    luaL_checkstack(L, LUA_MINSTACK, nullptr);
    ToLua(L, *parameter.type, arguments.values[i]);
    ++results;
  }
  return results;
}

namespace {

// Conversions tried only when no overload takes the arguments without them.
struct Leeway {
  bool betweenNumbers;  // 4 / 2 serves as an integer, as it does without overloads; also in lists
  bool wrapsInAny;  // an Any takes a table or function; a list, record or delegate comes first
};
// From strict to loose. Choose tries all overloads with one entry before going to the next, so an
// exact match wins over a newer overload that needs a conversion.
constexpr Leeway kLeeways[] = {{false, false}, {true, false}, {false, true}, {true, true}};

bool AreBothNumbers(lua_State* L, int index, const Type& type) {  // or both lists
  if (lua_type(L, index) == LUA_TNUMBER) return type.IsNumber();
  const LuaBox* box = type.items ? BoxAt(L, index) : nullptr;
  return box && box->type->items;
}

// Only looks at the stack and converts nothing, so a later conversion can still fail. Slot 1 isn't
// checked for methods with self; TakeSelf does that.
bool Takes(lua_State* L, const Method& method, Leeway leeway) {
  const int given = lua_gettop(L);
  int index = method.self ? 2 : 1;
  for (int i = 0; i < method.signature->count; ++i) {
    const Parameter& parameter = method.signature->parameters[i];
    if (!parameter.in) continue;
    if (index > given) return false;
    const int have = lua_type(L, index);
    const bool wraps = parameter.type->kind == Kind::Any && (have == LUA_TTABLE || have == LUA_TFUNCTION);
    if (wraps && !leeway.wrapsInAny) return false;
    const bool converts = leeway.betweenNumbers && AreBothNumbers(L, index, *parameter.type);
    if (!converts && !Fits(L, index, *parameter.type)) return false;
    ++index;
  }
  // Surplus arguments rule an overload out: "o:F(1, 2)" has 3 slots, but one parameter ends at
  // index 3, not 4. CallMethod itself doesn't count them.
  return index == given + 1;
}

// "(a string, platform.TextAnchor)"
std::string ParametersInWords(const Method& method, bool afterObject) {
  std::string text;
  // After ':' a method without self has received the object as its first parameter, which is left
  // out here as it is from the given values.
  for (int i = afterObject && !method.self; i < method.signature->count; ++i) {
    const auto& [type, in, out, reference] = method.signature->parameters[i];
    if (!in) continue;
    text += (text.empty() ? "" : ", ") + (type->constants.empty() ? InWords(*type) : ScriptName(*type));
  }
  return "(" + text + ")";
}

[[noreturn]] void RefuseArguments(lua_State* L, const Method& newest) {
  if (IsCalledOnClass(L, newest)) throw ScriptError(NameOf(newest) + " is called with '.', not with ':'");
  // Comes before the list of overloads, because a wrong object would make that list misleading.
  if (newest.self) TakeSelf(L, newest);  // throws when the object is wrong
  const bool afterObject = newest.self || WayOfCall(L) == Way::OnObject;
  std::string given, taken;
  for (int index = afterObject ? 2 : 1; index <= lua_gettop(L); ++index)
    given += (given.empty() ? "" : ", ") + ValueInWords(L, index);
  // The chain runs from newest to oldest and each is put in front, so the oldest is named first.
  for (const Method* method = &newest; method; method = method->overload)
    taken = ParametersInWords(*method, afterObject) + (taken.empty() ? "" : " or ") + taken;
  throw ScriptError("no overload of " + NameOf(newest) + " takes " + (given.empty() ? "nothing" : given) +
                    ", only " + taken);
}

const Method& Choose(lua_State* L, const Method& newest) {
  for (const Leeway leeway : kLeeways) {
    for (const Method* method = &newest; method; method = method->overload)
      if (Takes(L, *method, leeway)) return *method;
  }
  RefuseArguments(L, newest);
}

int Invoke(lua_State* L) {
  const auto& method = *static_cast<const Method*>(lua_touserdata(L, lua_upvalueindex(1)));
  // Choosing happens inside Guard too, since a refusal throws.
  return Guard(L, [&] { return CallMethod(L, method.overload ? Choose(L, method) : method); });
}

// Most functions that scripts call in each frame take a few numbers and return nothing: they need no
// Arguments.
constexpr int kMostNumbers = 8;
// Checked once, when the closure is made, so that calls needn't repeat it. Out parameters,
// results, self and overloads all need the longer way.
bool TakesOnlyNumbers(const Method& method) {
  const Signature& signature = *method.signature;
  if (method.self || method.overload || signature.count > kMostNumbers) return false;
  const auto isNumber = [](const Parameter& parameter) {
    const Kind kind = parameter.type->kind;
    return !parameter.out && (kind == Kind::I32 || kind == Kind::F32 || kind == Kind::F64);
  };
  return signature.result.type->kind == Kind::None &&
         std::all_of(signature.parameters, signature.parameters + signature.count, isNumber);
}
int InvokeWithNumbers(lua_State* L) {
  const auto& method = *static_cast<const Method*>(lua_touserdata(L, lua_upvalueindex(1)));
  const auto [result, parameters, count] = *method.signature;
  double values[kMostNumbers];
  void* arguments[kMostNumbers];
  for (int i = 0; i < count; ++i) {
    arguments[i] = &values[i];
    // Starting over in Invoke is possible because TakeNumber leaves the stack as it was and the
    // method hasn't run. Invoke then converts the argument another way or reports it.
    if (!TakeNumber(L, i + 1, *parameters[i].type, arguments[i])) return Invoke(L);
  }
  return Guard(L, [&] { return Run(method, nullptr, arguments, nullptr), 0; });
}

}  // namespace

// Has no Guard, so exceptions reach the C++ caller. The arguments must lie from slot 1 up, with
// nothing above them.
int CallOverload(lua_State* L, const Method& newest) {
  return CallMethod(L, newest.overload ? Choose(L, newest) : newest);
}

// The closure keeps only the address, so the Method must outlive it. The const_cast is for Lua's
// void*; both entry functions read it back as const.
void PushMethod(lua_State* L, const Method& method) {
  lua_pushlightuserdata(L, const_cast<Method*>(&method));
  lua_pushcclosure(L, TakesOnlyNumbers(method) ? InvokeWithNumbers : Invoke, 1);
}

}  // namespace platform
