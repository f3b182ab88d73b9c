#include "platform/script/lua_values.h"

#include <algorithm>
#include <unordered_set>

#include "base/any.h"
#include "base/record.h"
#include "base/script_coroutine.h"
#include "base/script_forms.h"
#include "base/script_words.h"
#include "platform/script/method_calls.h"
#include "platform/script/script_table.h"

namespace platform {

const char kObjects = 0, kFunctions = 0;

namespace {

const char boxMark = 0;
ScriptFunction* functions = nullptr;

void StoreInteger(lua_State* L, int index, const Type& type, void* value) {
  int ok;
  const lua_Integer integer = lua_tointegerx(L, index, &ok);
  if (!ok) [[unlikely]]
    Mismatch(L, index, type);
  if (const WholeNumbers all = WholeNumbersOf(type.kind); !all.Has(integer)) [[unlikely]]
    throw WrongValue("", all.InWords() + " expected, got " + std::to_string(integer));
  std::memcpy(value, &integer, type.size);
}

void StoreNumber(lua_State* L, int index, const Type& type, void* value) {
  int ok;
  const lua_Number number = lua_tonumberx(L, index, &ok);
  if (!ok) [[unlikely]]
    Mismatch(L, index, type);
  if (type.kind == Kind::F32)
    *static_cast<float*>(value) = float(number);
  else
    *static_cast<double*>(value) = number;
}

void StoreText(lua_State* L, int index, const Type& type, void* value) {
  std::size_t size = 0;
  const char* chars = lua_tolstring(L, index, &size);
  if (type.kind == Kind::Text && lua_isnoneornil(L, index)) {
    *static_cast<Text*>(value) = Text();
    return;
  }
  if (!chars) Mismatch(L, index, type);
  const std::string_view text(chars, size);
  if (type.kind == Kind::String)
    *static_cast<std::string*>(value) = text;
  else if (type.kind == Kind::View)
    *static_cast<std::string_view*>(value) = text;
  else
    *static_cast<Text*>(value) = Text(text);
}

// Call before reading a nested table, which may hold itself. Tables are read raw: no script runs meanwhile.
void NeedLevel(lua_State* L) {
  constexpr int kTallestStack = 250;  // each level leaves a table on the stack
  if (lua_gettop(L) > kTallestStack || !lua_checkstack(L, 8)) throw ScriptError("tables nested too deeply");
}

// Reads the value on top, a part of a table. place() names it in errors.
template <class F>
void TakePart(lua_State* L, const Type& type, void* value, F place) try {
  FromLua(L, lua_gettop(L), type, value);
} catch (const WrongValue& wrong) {
  wrong.RethrowFrom(place());
}

void StoreField(lua_State* L, const Field& field, void* record) {
  if (field.readOnly || !IsAssignable(*field.type)) return;
  TakePart(L, *field.type, field.In(record), [&] { return std::string(".") + field.name; });
  CheckAssignment(field, field.In(record), nullptr);
}

void SetProperty(lua_State* L, const Property& property, void* record) {
  if (!property.set.run || property.IsStatic()) return;
  Arguments arguments;
  const Type& type = *property.set.signature->parameters[0].type;
  void* value = arguments.Make(type);
  TakePart(L, type, value, [&] { return std::string(".") + property.name; });
  property.set.run(property.set, record, &value, nullptr);
}

void StoreMembers(lua_State* L, int table, const Type& type, void* record) {  // those that the table has
  NeedLevel(L);
  const auto store = [&](const auto& members, auto storeOne) {
    for (const auto& member : members) {
      lua_pushstring(L, member.name);
      if (lua_rawget(L, table) != LUA_TNIL) storeOne(L, member, record);
      lua_pop(L, 1);
    }
  };
  for (const Type* part = &type; part; part = part->base) {
    store(part->fields, StoreField);
    store(part->locals, StoreField);
    if (part->script) store(part->script->properties, SetProperty);
  }
}

bool HasMember(const Type& type, std::string_view name) {
  const auto isNamed = [&](const auto& member) { return member.name == name; };
  for (const Type* part = &type; part; part = part->base) {
    if (std::ranges::any_of(part->fields, isNamed) || std::ranges::any_of(part->locals, isNamed)) return true;
    if (part->script && std::ranges::any_of(part->script->properties, isNamed)) return true;
  }
  return false;
}

// Keys of maps are numbers. All others must be names of the map's own members.
void CheckKey(lua_State* L, int index, const Type& map) {
  const char* text = lua_type(L, index) == LUA_TSTRING ? lua_tostring(L, index) : nullptr;
  if (text && HasMember(map, text)) return;
  const std::string key = text ? '"' + std::string(text) + '"' : ValueInWords(L, index);
  throw WrongValue("", InWords(*map.map->key) + " expected as a key, got " + key);
}

// Stores pairs by ascending key: a table has no order, and a map may keep that in which they come.
void StorePairs(lua_State* L, int table, const Type& type, void* map) {
  const MapForm& form = *type.map;
  Arguments arguments;
  void* key = arguments.Make(*form.key);
  std::vector<lua_Integer> numbers;
  for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) {
    if (lua_type(L, -2) != LUA_TNUMBER) {
      CheckKey(L, -2, type);
      continue;
    }
    FromLua(L, lua_gettop(L) - 1, *form.key, key);  // throws for what can't be a key
    numbers.push_back(lua_tointeger(L, -2));
  }
  std::ranges::sort(numbers);
  for (const lua_Integer number : numbers) {
    lua_pushinteger(L, number);
    FromLua(L, lua_gettop(L), *form.key, key);
    lua_rawget(L, table);
    TakePart(L, *form.value, form.entry(map, key), [&] { return "[" + std::to_string(number) + "]"; });
    lua_pop(L, 1);
  }
}

void StoreObject(lua_State* L, int index, const Type& type, void* value) {
  if (lua_istable(L, index) && TakesTable(type)) {
    Shared<SharedObject> made;  // stored only when whole
    void* record = RenewRecord(type, &made);
    StoreMembers(L, lua_absindex(L, index), *type.element, record);
    if (type.element->map) StorePairs(L, lua_absindex(L, index), *type.element, record);
    return SetObject(type, value, made.Get());
  }
  LuaBox* box = BoxAt(L, index);
  Object* object = box ? box->object.Get() : nullptr;  // null when destroyed
  const bool fits =
      box ? !box->value && (!object || box->type->Is(*type.element)) : lua_isnoneornil(L, index);
  if (!fits) [[unlikely]]
    Mismatch(L, index, type);
  SetObject(type, value, object);
}

// Lua's length of a table with holes is arbitrary: a few entries far apart can make it a billion.
int ListLength(lua_State* L, int index) {
  const lua_Unsigned length = lua_rawlen(L, index);
  lua_Unsigned plausible = 64;
  for (lua_pushnil(L); plausible < length; plausible += 2) {
    if (!lua_next(L, index)) throw WrongValue("", "too many holes for a list");
    lua_pop(L, 1);
  }
  lua_pop(L, 1);
  return int(length);
}

// Copies to a list or array with the same type of element.
void CopyItems(const Type& type, void* to, Items items) {
  auto* own = static_cast<char*>(type.resize(to, items.size, nullptr));
  for (std::size_t at = 0; at < std::size_t(items.size) * type.element->size; at += type.element->size)
    type.element->copy(own + at, static_cast<char*>(items.data) + at);
}

// Arrays share their elements. Those with plain pointers get their own here, since a box's links must stay
// true.
void CopyValue(const Type& type, void* to, const void* from) {
  if (type.kind != Kind::Array || !HoldsPointers(type)) return type.copy(to, from);
  CopyItems(type, to, type.items(const_cast<void*>(from)));
}

bool HoldsItemsFor(const LuaBox* box, const Type& type) {
  return box && box->type->items && box->type->element == type.element;
}

// From a list with another type of element, such as whole numbers for floats.
void ConvertItems(lua_State* L, const LuaBox& box, const Type& type, void* value) {
  NeedLevel(L);
  const Type& given = *box.type->element;
  const int count = box.type->items(box.value).size;
  auto* item = static_cast<char*>(type.resize(value, count, nullptr));
  for (int i = 0; i < count; ++i, item += type.element->size) {
    const Items items = box.type->items(box.value);  // anew: a finaliser may have changed the list
    if (i >= items.size) throw ScriptError("the list has changed while it was copied");
    ToLua(L, given, static_cast<char*>(items.data) + std::size_t(i) * given.size);
    TakePart(L, *type.element, item, [i] { return "[" + std::to_string(i) + "]"; });
    lua_pop(L, 1);
  }
}

void StoreItems(lua_State* L, int index, const Type& type, void* value) {
  if (const LuaBox* box = BoxAt(L, index); box && box->type->items) {
    box->CheckLinks();
    if (box->type == &type) return CopyValue(type, value, box->value);
    if (!HoldsItemsFor(box, type)) return ConvertItems(L, *box, type, value);
    return CopyItems(type, value, box->type->items(box->value));
  }
  if (type.kind == Kind::Array && lua_isnoneornil(L, index)) {
    type.destroy(value);
    type.construct(value);
    return;
  }
  if (!lua_istable(L, index)) Mismatch(L, index, type);
  NeedLevel(L);
  const int count = ListLength(L, index);
  auto* item = static_cast<char*>(type.resize(value, count, nullptr));
  for (int i = 1; i <= count; ++i, item += type.element->size) {
    lua_rawgeti(L, index, i);
    TakePart(L, *type.element, item, [i] { return "[" + std::to_string(i) + "]"; });
    lua_pop(L, 1);
  }
}

Any AnyAt(lua_State* L, int index) {
  if (lua_isnoneornil(L, index)) return {};
  if (lua_isboolean(L, index)) return bool(lua_toboolean(L, index));
  if (lua_isinteger(L, index)) return std::int64_t(lua_tointeger(L, index));
  if (lua_type(L, index) == LUA_TNUMBER) return lua_tonumber(L, index);
  if (lua_type(L, index) == LUA_TSTRING) {
    std::size_t size = 0;
    const char* chars = lua_tolstring(L, index, &size);
    return std::string_view(chars, size);
  }
  if (lua_istable(L, index)) return ScriptTable(FunctionAt(L, index));
  if (lua_isfunction(L, index)) return Delegate<void()>(FunctionAt(L, index).Get());
  const LuaBox* box = BoxAt(L, index);
  if (!box || box->links) Mismatch(L, index, TypeOf<Any>());
  if (box->value) return Any(*box->type, box->value);
  Object* object = box->object.Get();
  if (object && object->Keeper() == object) return Shared(object->Keeper());
  return object;
}

constexpr std::size_t kBoxSize = (sizeof(LuaBox) + 15) / 16 * 16;  // a value after the box is aligned like it

// Pushes an empty box, with `room` bytes after it for a value.
LuaBox& PushBox(lua_State* L, const Type& type, std::size_t room = 0) {
  if (!IsOpen(L)) throw ScriptError("scripts are closed");  // the box would never be collected
  void* memory = lua_newuserdatauv(L, kBoxSize + room, type.items ? LuaBox::kHomeKey : 0);
  auto* box = new (memory) LuaBox{&boxMark, &TypeOf<Object>()};
  PushMetatable(L, type);
  lua_setmetatable(L, -2);
  return *box;
}

void PushValue(lua_State* L, const Type& type, const void* value) {  // a copy after its box
  if (!type.construct || !type.copy) throw ScriptError("no script form: " + ScriptName(type));
  LuaBox& box = PushBox(L, type, type.size);
  void* behind = reinterpret_cast<char*>(&box) + kBoxSize;
  type.construct(behind);
  box.type = &type;
  box.value = behind;
  CopyValue(type, box.value, value);
  if (HoldsPointers(type)) box.Relink();
}

void PushHeld(lua_State* L, const ScriptFunction* held) {
  if (!held || held->released || !IsOpen(L)) return lua_pushnil(L);
  lua_rawgeti(L, LUA_REGISTRYINDEX, held->key);
}

void PushObject(lua_State* L, Object* object, const Type& declared) {
  if (!object || !object->Id()) return lua_pushnil(L);
  lua_rawgetp(L, LUA_REGISTRYINDEX, &kObjects);
  if (lua_rawgeti(L, -1, object->Id()) == LUA_TNIL) {  // by id: an address may be used again
    lua_pop(L, 1);
    const Type* type = FindType(*object);
    const Ref<Object> referred = object;
    const Shared<SharedObject> keeper(object->Keeper());  // held, since PushBox may run the collector
    LuaBox& box = PushBox(L, type ? *type : declared);
    box.type = type ? type : &declared;
    box.object = referred;
    box.keeper = keeper;
    lua_pushvalue(L, -1);
    lua_rawseti(L, -3, referred.Id());
  }
  lua_remove(L, -2);
}

}  // namespace

std::string ValueInWords(lua_State* L, int index) {
  if (const LuaBox* box = BoxAt(L, index)) {
    if (box->value) return InWords(*box->type);
    return box->object ? ScriptName(*box->type) : box->object.Id() ? "a destroyed object" : "none";
  }
  const int type = lua_type(L, index);
  if (type == LUA_TNIL) return "nil";
  if (type != LUA_TNUMBER) return type == LUA_TNONE ? "no value" : std::string("a ") + lua_typename(L, type);
  std::string number = luaL_tolstring(L, index, nullptr);
  lua_pop(L, 1);
  return number;
}

void Mismatch(lua_State* L, int index, const Type& want) {
  throw WrongValue("", InWords(want) + " expected, got " + ValueInWords(L, index));
}

void PushNone(lua_State* L) { PushBox(L, TypeOf<Object>()); }

void LuaBox::Relink() {
  std::vector<Object*> targets;
  GatherPointers(*type, value, targets);
  auto fresh = std::make_unique<std::vector<Link>>();
  for (Object* target : targets) fresh->push_back({target, Shared(target ? target->Keeper() : nullptr)});
  links = std::move(fresh);
}

void LuaBox::CheckLinks() const {
  if (!links) return;
  for (const Link& link : *links)
    if (link.object.Id() && !link.object)
      throw NullReference("null reference: what this " + ScriptName(*type) + " links to is gone");
}

LuaBox* BoxAt(lua_State* L, int index) {
  auto* box = static_cast<LuaBox*>(lua_touserdata(L, index));
  const bool ours =
      box && lua_rawlen(L, index) >= sizeof(LuaBox) && box->mark == &boxMark;  // light userdata has length 0
  return ours ? box : nullptr;
}

void* ObjectAt(lua_State* L, int index, const Type& want) {
  const LuaBox* box = BoxAt(L, index);
  if (!box) [[unlikely]]
    Mismatch(L, index, want);
  void* object = box->value ? box->value : box->object.Get();
  if (!object) [[unlikely]]
    Mismatch(L, index, want);
  void* cast = box->type->Cast(object, want);
  if (!cast) [[unlikely]]
    Mismatch(L, index, want);
  if (box->links) [[unlikely]]
    box->CheckLinks();
  return cast;
}

bool Fits(lua_State* L, int index, const Type& type) {
  const int have = lua_type(L, index);
  const LuaBox* box = BoxAt(L, index);
  switch (type.kind) {
    case Kind::Bool:
      return have == LUA_TBOOLEAN;
    case Kind::F32:
    case Kind::F64:
      return have == LUA_TNUMBER;
    case Kind::String:
    case Kind::View:
      return have == LUA_TSTRING;
    case Kind::Text:
      return have == LUA_TSTRING || have == LUA_TNIL;
    case Kind::List:
    case Kind::Array:
      return have == LUA_TTABLE || have == LUA_TNIL || HoldsItemsFor(box, type);
    case Kind::Struct:
      return box && box->type->Is(type);
    case Kind::Pointer:
    case Kind::Ref:
    case Kind::Shared:
      if (have == LUA_TTABLE) return TakesTable(type);
      return have == LUA_TNIL || (box && box->type->Is(*type.element));
    case Kind::Function:
      return have == LUA_TFUNCTION || have == LUA_TNIL || (box && box->type == &type);
    case Kind::Any:
      return true;
    case Kind::Table:
      return have == LUA_TTABLE || have == LUA_TNIL;
    default:
      return lua_isinteger(L, index) && WholeNumbersOf(type.kind).Has(lua_tointeger(L, index));
  }
}

void FromLua(lua_State* L, int index, const Type& type, void* value) {
  switch (type.kind) {
    case Kind::Bool:
      *static_cast<bool*>(value) = lua_toboolean(L, index);
      break;
    case Kind::F32:
    case Kind::F64:
      StoreNumber(L, index, type, value);
      break;
    case Kind::String:
    case Kind::View:
    case Kind::Text:
      StoreText(L, index, type, value);
      break;
    case Kind::Pointer:
    case Kind::Ref:
    case Kind::Shared:
      StoreObject(L, index, type, value);
      break;
    case Kind::List:
    case Kind::Array:
      StoreItems(L, index, type, value);
      break;
    case Kind::Struct:
      if (!type.copy) throw ScriptError("no script form: " + ScriptName(type));
      if (type.holds && lua_isnil(L, index)) {
        type.destroy(value);
        type.construct(value);
      } else {
        type.copy(value, ObjectAt(L, index, type));
      }
      break;
    case Kind::Function:
      if (const LuaBox* box = BoxAt(L, index); box && box->type == &type)
        type.copy(value, box->value);
      else if (lua_isnoneornil(L, index))
        type.bind(value, nullptr);
      else if (lua_isfunction(L, index))
        type.bind(value, FunctionAt(L, index).Get());
      else
        Mismatch(L, index, type);
      break;
    case Kind::Any:
      *static_cast<Any*>(value) = AnyAt(L, index);
      break;
    case Kind::Table:
      if (!lua_istable(L, index) && !lua_isnoneornil(L, index)) Mismatch(L, index, type);
      *static_cast<ScriptTable*>(value) =
          lua_istable(L, index) ? ScriptTable(FunctionAt(L, index)) : ScriptTable();
      break;
    case Kind::None:
      throw ScriptError("no script form: " + ScriptName(type));
    default:
      StoreInteger(L, index, type, value);
  }
}

void ResultFromLua(lua_State* L, Argument result) {
  if (result.type == &TypeOf<Answer>()) {
    const Answer given = lua_toboolean(L, -1) ? Answer::Yes : Answer::No;
    *static_cast<Answer*>(result.address) = lua_isnil(L, -1) ? Answer::Nothing : given;
    return;
  }
  FromLua(L, lua_gettop(L), *result.type, result.address);
  if (result.type->kind != Kind::View) return;
  static auto& texts = *new std::unordered_set<std::string>;  // never freed: a view may be used at any time
  auto& view = *static_cast<std::string_view*>(result.address);
  view = *texts.emplace(view).first;
}

void ToLua(lua_State* L, const Type& type, const void* value) {
  switch (type.kind) {
    case Kind::None:
      return lua_pushnil(L);
    case Kind::Bool:
      return lua_pushboolean(L, *static_cast<const bool*>(value));
    case Kind::I8:
      return lua_pushinteger(L, *static_cast<const std::int8_t*>(value));
    case Kind::U8:
      return lua_pushinteger(L, *static_cast<const std::uint8_t*>(value));
    case Kind::I16:
      return lua_pushinteger(L, *static_cast<const std::int16_t*>(value));
    case Kind::U16:
      return lua_pushinteger(L, *static_cast<const std::uint16_t*>(value));
    case Kind::I32:
      return lua_pushinteger(L, *static_cast<const std::int32_t*>(value));
    case Kind::U32:
      return lua_pushinteger(L, *static_cast<const std::uint32_t*>(value));
    case Kind::I64:
    case Kind::U64:
      return lua_pushinteger(L, *static_cast<const std::int64_t*>(value));  // the same 64 bits
    case Kind::F32:
      return lua_pushnumber(L, *static_cast<const float*>(value));
    case Kind::F64:
      return lua_pushnumber(L, *static_cast<const double*>(value));
    case Kind::String: {
      const std::string& text = *static_cast<const std::string*>(value);
      lua_pushlstring(L, text.data(), text.size());
      return;
    }
    case Kind::View:
    case Kind::Text: {
      const bool absent = type.kind == Kind::Text && !*static_cast<const Text*>(value);
      if (absent) return lua_pushnil(L);
      const std::string_view text = type.kind == Kind::Text ? static_cast<const Text*>(value)->View()
                                                            : *static_cast<const std::string_view*>(value);
      lua_pushlstring(L, text.data(), text.size());
      return;
    }
    case Kind::Pointer:
      if (*static_cast<void* const*>(value) && !IsObjectClass(*type.element))
        throw ScriptError("no script form: " + ScriptName(type));
      [[fallthrough]];
    case Kind::Ref:
    case Kind::Shared:
      return PushObject(L, GetObject(type, value), *type.element);
    case Kind::Function: {
      const ScriptFunction* function = type.function(value);
      if (function)
        PushHeld(L, function);
      else if (type.holds(value))
        PushValue(L, type, value);  // a function of the program: a script can keep it and pass it on
      else
        lua_pushnil(L);
      return;
    }
    case Kind::Any: {
      const Any& any = *static_cast<const Any*>(value);
      any ? ToLua(L, *any.GetType(), any.Address()) : lua_pushnil(L);
      return;
    }
    case Kind::Table:
      return PushHeld(L, static_cast<const ScriptTable*>(value)->Held());
    case Kind::Array:
      if (!type.items(const_cast<void*>(value)).data) return lua_pushnil(L);
      [[fallthrough]];
    case Kind::List:
      return PushValue(L, type, value);
    case Kind::Struct:
      if (!type.copy && type.Is(TypeOf<Object>()))  // an object inside another
        return PushObject(L, static_cast<Object*>(const_cast<void*>(value)), type);
      return type.holds && !type.holds(value) ? lua_pushnil(L) : PushValue(L, type, value);
  }
}

ScriptFunction* FirstFunction() { return functions; }

Kept<ScriptFunction> FunctionAt(lua_State* L, int index) {
  if (!IsOpen(L)) throw ScriptError("scripts are closed");
  index = lua_absindex(L, index);
  lua_rawgetp(L, LUA_REGISTRYINDEX, &kFunctions);
  lua_pushvalue(L, index);
  lua_rawget(L, -2);
  Kept<ScriptFunction> function(static_cast<ScriptFunction*>(lua_touserdata(L, -1)));
  lua_pop(L, 1);
  if (!function) {
    function = Kept(new ScriptFunction);
    lua_pushvalue(L, index);
    function->key = luaL_ref(L, LUA_REGISTRYINDEX);
    lua_pushvalue(L, index);
    lua_pushlightuserdata(L, function.Get());
    lua_rawset(L, -3);
    function->next = functions;
    if (functions) functions->previous = function.Get();
    functions = function.Get();
  }
  lua_pop(L, 1);
  return function;
}

void ForgetFunction(ScriptFunction& function) {
  lua_State* L = ScriptState();
  if (!L || std::exchange(function.released, true)) return;
  (function.previous ? function.previous->next : functions) = function.next;
  if (function.next) function.next->previous = function.previous;
  if (!lua_checkstack(L, 4)) return;
  lua_rawgetp(L, LUA_REGISTRYINDEX, &kFunctions);
  lua_rawgeti(L, LUA_REGISTRYINDEX, function.key);
  lua_pushnil(L);
  lua_rawset(L, -3);
  lua_pop(L, 1);
  luaL_unref(L, LUA_REGISTRYINDEX, function.key);
}

}  // namespace platform
