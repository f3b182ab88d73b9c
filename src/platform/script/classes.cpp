// Classes as scripts see them: a metatable for objects and values, and the tables under CS.
#include <algorithm>
#include <memory>
#include <vector>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/script_forms.h"
#include "base/script_words.h"
#include "platform/script/method_calls.h"

namespace platform {
namespace {

int ConstructObject(lua_State* L) {  // CS.Unit(...)
  lua_remove(L, 1);
  const auto& maker = *static_cast<const Method*>(lua_touserdata(L, lua_upvalueindex(1)));
  return Guard(L, [&] { return CallOverload(L, maker); });
}
int RefuseToConstruct(lua_State* L) {
  return Guard(L, [&]() -> int {
    const auto& type = *static_cast<const Type*>(lua_touserdata(L, lua_upvalueindex(1)));
    throw ScriptError(ScriptName(type) + " has no constructor");
  });
}

// ---- members of objects and values ----
// The member table maps a name to a function, a Field or a Property. The lowest bit of the address marks a
// Property.

struct Member {
  std::uintptr_t bits;
  const Field* field() const { return bits & 1 ? nullptr : reinterpret_cast<const Field*>(bits); }
  const Property* property() const {
    return bits & 1 ? reinterpret_cast<const Property*>(bits - 1) : nullptr;
  }
};

std::string NameAt(lua_State* L, int index) {
  std::string name = luaL_tolstring(L, index, nullptr);
  lua_pop(L, 1);
  return name;
}

std::string ClassOf(const LuaBox& box) { return box.type->items ? "list" : ScriptName(*box.type); }

void* OwnerOf(lua_State* L, const LuaBox& box, const Field& field) try {
  return ObjectAt(L, 1, *box.type);
} catch (const WrongValue& wrong) {  // the object is gone
  wrong.RethrowFrom(ClassOf(box) + "." + field.name);
}

// Pushes the method by which units[7] means units:Item(7). False when the class has no Item for the key at
// index 2.
bool PushIndexer(lua_State* L, bool forSetting) {
  if (lua_getfield(L, lua_upvalueindex(1), "Item") == LUA_TFUNCTION) {
    lua_getupvalue(L, -1, 1);  // the Method, as PushMethod stores it
    const auto* method = static_cast<const Method*>(lua_touserdata(L, -1));
    lua_pop(L, 1);
    for (; method; method = method->overload) {
      const int key = method->self ? 0 : 1;
      const Signature& signature = *method->signature;
      if (signature.count == key + 1 + forSetting && Fits(L, 2, *signature.parameters[key].type)) return true;
    }
  }
  lua_pop(L, 1);
  return false;
}

void* ItemAt(lua_State* L, const LuaBox& box, int index) {  // the number at `index` counts from 0
  const Items items = box.type->items(box.value);
  const lua_Integer i = lua_tointeger(L, index);
  if (i < 0 || i >= items.size) {
    throw ScriptError("index " + std::to_string(i) + " is out of range: the count is " +
                      std::to_string(items.size));
  }
  return static_cast<char*>(items.data) + std::size_t(i) * box.type->element->size;
}

void PushItem(lua_State* L, const LuaBox& box, int index) {
  const Type& element = *box.type->element;
  const void* item = ItemAt(L, box, index);
  if (element.kind == Kind::Pointer && !box.links->empty())  // nil when the object is gone
    return ToLua(L, TypeOf<Ref<Object>>(), &(*box.links)[std::size_t(lua_tointeger(L, index))].object);
  box.CheckLinks();
  ToLua(L, element, item);
}

// Stores the script's value at `place`; a value that is refused changes nothing. check(value) throws to
// refuse it; name() names the place in errors.
template <class F, class N>
void Assign(lua_State* L, int index, const Type& type, void* place, F check, N name) {
  Arguments storage;
  void* value = storage.Make(type);
  try {
    FromLua(L, index, type, value);
  } catch (const WrongValue& wrong) {
    wrong.RethrowFrom(name());
  }
  check(value);
  type.copy(place, value);
}

// Last step of an __index: a copied list remembers where it was read, so that its items can be set there.
int Found(lua_State* L, const Type& type) {
  const bool copied = type.kind == Kind::List || (type.kind == Kind::Array && HoldsPointers(type));
  if (!copied || !BoxAt(L, -1)) return 1;
  lua_pushvalue(L, 1);
  lua_setiuservalue(L, -2, LuaBox::kHome);
  lua_pushvalue(L, 2);
  lua_setiuservalue(L, -2, LuaBox::kHomeKey);
  return 1;
}

int Get(lua_State* L, const Property& property) {
  CallMethod(L, property.get);
  return Found(L, *property.get.signature->result.type);
}

void StoreItem(lua_State* L, LuaBox& list) {
  list.CheckLinks();
  Assign(
      L, 3, *list.type->element, ItemAt(L, list, 2), [](const void*) {},
      [&] { return "[" + NameAt(L, 2) + "]"; });
  if (list.links) list.Relink();
}

// Also changes the member that the list was read from: reads it anew, sets the item and assigns it, as a
// script would.
void StoreItemAtHome(lua_State* L, const Type& type) {
  const int home = lua_gettop(L) + 1, key = home + 1;
  if (lua_getiuservalue(L, 1, LuaBox::kHome) == LUA_TNIL) return;
  lua_getiuservalue(L, 1, LuaBox::kHomeKey);
  lua_pushvalue(L, key);
  lua_gettable(L, home);
  LuaBox* current = BoxAt(L, -1);
  if (!current || current->type != &type) throw NullReference("null reference: the list is gone");
  StoreItem(L, *current);
  lua_settable(L, home);
}

void SetItem(lua_State* L, LuaBox& list) {
  list.CheckLinks();
  ItemAt(L, list, 2);  // throws before anything changes
  StoreItemAtHome(L, *list.type);
  if (list.value) StoreItem(L, list);  // a finaliser's list may have been collected meanwhile
}

void SetField(lua_State* L, LuaBox& box, const Field& field) {
  void* object = OwnerOf(L, box, field);
  const Type& type = *box.type;
  const auto check = [&](const void* value) {
    if (!box.links)
      CheckAssignment(field, value, box.keeper.Get());
    else if (field.range)  // a script's own value may link to anything: it keeps that alive
      CheckAssignment(field, value, nullptr);
  };
  Assign(L, 3, *field.type, field.In(object), check, [&] { return ScriptName(type) + "." + field.name; });
  if (box.links) box.Relink();
  if (type.written && box.object) type.written(object);
}

int Index(lua_State* L) {
  lua_pushvalue(L, 2);
  if (lua_rawget(L, lua_upvalueindex(1)) == LUA_TFUNCTION) return 1;
  return Guard(L, [&] {
    const LuaBox* box = BoxAt(L, 1);
    if (!box) throw ScriptError("not an object");
    if (lua_isinteger(L, 2) && box->type->items) {
      const Type& element = *box->type->element;
      PushItem(L, *box, 2);
      return Found(L, element);
    }
    const Member member{reinterpret_cast<std::uintptr_t>(lua_touserdata(L, -1))};
    if (!member.bits) {
      if (PushIndexer(L, false)) {
        lua_pushvalue(L, 1);
        lua_pushvalue(L, 2);
        lua_call(L, 2, 1);
        return 1;
      }
      throw ScriptError(ClassOf(*box) + " has no member '" + NameAt(L, 2) + "'");
    }
    if (const Property* property = member.property()) return Get(L, *property);
    const Field& field = *member.field();
    ToLua(L, *field.type, field.In(OwnerOf(L, *box, field)));
    return Found(L, *field.type);
  });
}

int NewIndex(lua_State* L) {
  return Guard(L, [&] {
    LuaBox* box = BoxAt(L, 1);
    if (!box) throw ScriptError("not an object");
    if (lua_isinteger(L, 2) && box->type->items && IsAssignable(*box->type)) {
      SetItem(L, *box);
      return 0;
    }
    lua_pushvalue(L, 2);
    const bool isMember = lua_rawget(L, lua_upvalueindex(1)) != LUA_TNIL;
    const Member member{reinterpret_cast<std::uintptr_t>(lua_touserdata(L, -1))};
    lua_pop(L, 1);
    if (!isMember && PushIndexer(L, true)) {
      lua_insert(L, 1);
      lua_call(L, 3, 0);
      return 0;
    }
    if (!isMember && !lua_isinteger(L, 2))
      throw ScriptError(ClassOf(*box) + " has no member '" + NameAt(L, 2) + "'");
    const Property* property = member.property();
    const Field* field = member.field();
    if (property ? !property->set.run : !field || field->readOnly || !IsAssignable(*field->type))
      throw ScriptError(ClassOf(*box) + ": cannot set '" + NameAt(L, 2) + "'");
    if (property) {
      lua_remove(L, 2);
      return CallMethod(L, property->set);
    }
    SetField(L, *box, *field);
    return 0;
  });
}

// Frees what the box holds. A script's finaliser may still use the box: it then equals `none`.
int Collect(lua_State* L) {
  LuaBox* box = BoxAt(L, 1);
  if (!box) return 0;
  return Guard(L, [&] {
    const LuaBox old = std::exchange(*box, {box->mark, &TypeOf<Object>()});
    if (old.value && old.type->destroy) old.type->destroy(old.value);
    return 0;
  });
}

int Length(lua_State* L) {
  const LuaBox* box = BoxAt(L, 1);
  lua_pushinteger(L, box && box->type->items ? box->type->items(box->value).size : 0);
  return 1;
}

int NextPair(lua_State* L) {  // the upvalue counts the steps
  const LuaBox* box = BoxAt(L, 1);
  if (!box || !box->value) return 0;
  const Type& type = *box->type;
  const lua_Integer step = lua_tointeger(L, lua_upvalueindex(1));
  if (step >= (type.items ? type.items(box->value).size : std::ssize(type.fields))) return 0;
  lua_pushinteger(L, step + 1);
  lua_replace(L, lua_upvalueindex(1));
  type.items ? lua_pushinteger(L, step) : void(lua_pushstring(L, type.fields[std::size_t(step)].name));
  lua_pushvalue(L, -1);
  lua_gettable(L, 1);
  return 2;
}

// pairs() walks a list from 0, and a plain value by the names of its fields.
int Pairs(lua_State* L) {
  lua_pushinteger(L, 0);
  lua_pushcclosure(L, NextPair, 1);
  lua_pushvalue(L, 1);
  return 2;
}

bool AreOneArray(const LuaBox& a, const LuaBox& b) {
  const Type& type = *a.type;
  return type.kind == Kind::Array && b.type == &type && type.items(a.value).data == type.items(b.value).data;
}

int Equal(lua_State* L) {  // called only for two different userdata: equal when both are gone, or one array
  const LuaBox *a = BoxAt(L, 1), *b = BoxAt(L, 2);
  const bool areValues = a && b && a->value && b->value;
  lua_pushboolean(
      L, areValues ? AreOneArray(*a, *b) : a && b && !a->value && !b->value && a->object == b->object);
  return 1;
}

int Describe(lua_State* L) {
  const LuaBox* box = BoxAt(L, 1);
  if (!box) return 0;
  std::string text = ClassOf(*box);
  if (!box->value) text += box->object ? " #" + std::to_string(box->object.Id()) : " (none)";
  lua_pushlstring(L, text.data(), text.size());
  return 1;
}

// Hides the metatable on top: scripts that ask for it get an empty one, so their deep copy of a box is
// harmless.
void Protect(lua_State* L) {
  lua_newtable(L);
  lua_setfield(L, -2, "__metatable");
}

void AddMembers(lua_State* L, const Type& type) {  // into the table on top; the nearest class wins
  if (type.base) AddMembers(L, *type.base);
  for (auto list : {type.fields, type.locals}) {
    for (Field& field : list) {
      lua_pushlightuserdata(L, &field);
      lua_setfield(L, -2, field.name);
    }
  }
  if (!type.script) return;
  for (Property& property : type.script->properties) {
    lua_pushlightuserdata(L, reinterpret_cast<char*>(&property) + 1);
    lua_setfield(L, -2, property.name);
  }
  for (const Method& method : type.script->methods) {
    PushMethod(L, method);
    lua_setfield(L, -2, method.name);
  }
}

bool HasOnlyMethods(const Type& type) {
  for (const Type* part = &type; part; part = part->base) {
    if (!part->fields.empty() || !part->locals.empty() || part->items) return false;
    if (!part->script) continue;
    const auto isIndexer = [](const Method& method) { return std::string_view(method.name) == "Item"; };
    if (!part->script->properties.empty() || std::ranges::any_of(part->script->methods, isIndexer))
      return false;
  }
  return true;
}

// ---- classes: their functions, constants and variables ----

const char kClass = 0;  // its address is the key of the Type in a class's metatable

void PushClass(lua_State* L, const Type& type);

void Remember(lua_State* L) {  // in __index: keeps the value on top as the answer for that key
  lua_pushvalue(L, 2);
  lua_pushvalue(L, -2);
  lua_rawset(L, 1);
}

const Variable* VariableAt(lua_State* L, int index) {
  lua_pushvalue(L, index);
  lua_rawget(L, lua_upvalueindex(1));
  return static_cast<const Variable*>(lua_touserdata(L, -1));
}
const Property* AsProperty(const Variable* found) {  // null unless it is a static property
  return Member{reinterpret_cast<std::uintptr_t>(found)}.property();
}
int ClassIndex(lua_State* L) {
  return Guard(L, [&] {
    const Variable* variable = VariableAt(L, 2);
    if (const Property* property = AsProperty(variable)) return Get(L, *property);
    if (variable) {
      ToLua(L, *variable->type, variable->address);
      return Found(L, *variable->type);
    }
    if (const Type* nested = Type::Find(lua_tostring(L, lua_upvalueindex(2)) + NameAt(L, 2))) {
      PushClass(L, *nested);
      Remember(L);
    }
    return 1;
  });
}
int ClassNewIndex(lua_State* L) {
  return Guard(L, [&] {
    const auto name = [L] { return WithDots(lua_tostring(L, lua_upvalueindex(2)) + NameAt(L, 2)); };
    const Variable* variable = VariableAt(L, 2);
    if (const Property* property = AsProperty(variable)) {
      if (!property->set.run) throw ScriptError("cannot set " + name());
      lua_copy(L, 3, 1);
      lua_settop(L, 1);
      return CallMethod(L, property->set);
    }
    if (!variable) throw ScriptError("there is no variable " + name());
    const Type& type = *variable->type;
    if (variable->readOnly || !IsAssignable(type)) throw ScriptError("cannot set " + name());
    const auto check = [&](const void* value) {
      CheckAssignment({variable->name, &type, 0}, value, nullptr);
    };
    Assign(L, 3, type, variable->address, check, name);
    return 0;
  });
}

void AddVariables(lua_State* L, const Type& type) {  // to the metatable on top
  lua_newtable(L);
  for (const Type* part = &type; part; part = part->base) {
    if (!part->script) continue;
    for (Variable& variable : part->script->variables) {
      lua_pushlightuserdata(L, &variable);
      lua_setfield(L, -2, variable.name);
    }
    for (Property& property : part->script->properties) {
      if (!property.IsStatic()) continue;
      lua_pushlightuserdata(L, reinterpret_cast<char*>(&property) + 1);
      lua_setfield(L, -2, property.name);
    }
  }
  for (const auto& [event, function] : {luaL_Reg{"__index", ClassIndex}, {"__newindex", ClassNewIndex}}) {
    lua_pushvalue(L, -1);
    lua_pushstring(L, (std::string(type.FullName()) + "::").c_str());
    lua_pushcclosure(L, function, 2);
    lua_setfield(L, -3, event);
  }
  lua_pop(L, 1);
}

void PushClass(lua_State* L, const Type& type) {
  lua_newtable(L);
  lua_newtable(L);  // its metatable
  lua_pushlightuserdata(L, const_cast<Type*>(&type));
  lua_pushvalue(L, -1);
  lua_rawsetp(L, -3, &kClass);
  lua_pushcclosure(L, RefuseToConstruct, 1);
  lua_setfield(L, -2, "__call");
  AddVariables(L, type);
  for (const Type* part = &type; part; part = part->base) {
    if (!part->script) continue;
    for (const Method& method : part->script->methods) {
      if (part == &type && std::string_view(method.name) == "new") {
        lua_pushlightuserdata(L, const_cast<Method*>(&method));
        lua_pushcclosure(L, ConstructObject, 1);
        lua_setfield(L, -2, "__call");
      }
      lua_pushstring(L, method.name);
      if (lua_rawget(L, -3) == LUA_TNIL) {
        PushMethod(L, method);
        lua_setfield(L, -4, method.name);
      }
      lua_pop(L, 1);
    }
  }
  for (const Constant& constant : type.constants) {
    lua_pushlstring(L, constant.name.data(), constant.name.size());
    lua_pushinteger(L, constant.value);
    lua_rawset(L, -4);
  }
  Protect(L);
  lua_setmetatable(L, -2);
}

bool IsSpace(std::string_view prefix) {
  for (const Type* type = Type::First(); type; type = type->next)
    if (type->FullName().starts_with(prefix)) return true;
  return false;
}

// Stands for a class that doesn't exist. Naming it is no error yet, so that lumo.hotfix can log it and go on;
// using it is.
const char kMissing = 0;  // its address is the key of the class's name

[[noreturn]] void ThrowMissing(const char* name) {
  throw ScriptError(std::string("there is no class CS.") + name);
}

void PushMissing(lua_State* L, const std::string& name) {
  const lua_CFunction refuse = [](lua_State* state) {
    return Guard(state, [&]() -> int { ThrowMissing(lua_tostring(state, lua_upvalueindex(1))); });
  };
  lua_newtable(L);
  lua_newtable(L);
  lua_pushstring(L, name.c_str());
  for (const char* event : {"__index", "__newindex", "__call"}) {
    lua_pushvalue(L, -1);
    lua_pushcclosure(L, refuse, 1);
    lua_setfield(L, -3, event);
  }
  lua_rawsetp(L, -2, &kMissing);
  Protect(L);
  lua_setmetatable(L, -2);
}

void PushSpace(lua_State* L, const std::string& prefix);

int SpaceIndex(lua_State* L) {  // classes and namespaces are made when first named
  return Guard(L, [&] {
    const std::string name = lua_tostring(L, lua_upvalueindex(1)) + NameAt(L, 2);
    if (const Type* type = Type::Find(name)) {
      PushClass(L, *type);
    } else if (IsSpace(name + "::")) {
      PushSpace(L, name + "::");
    } else {
      PushMissing(L, WithDots(name));
      return 1;
    }
    Remember(L);
    return 1;
  });
}

int SpaceNewIndex(lua_State* L) {  // refused: nobody would call what a script puts there
  return Guard(L, [&]() -> int {
    throw ScriptError("cannot set CS." + WithDots(lua_tostring(L, lua_upvalueindex(1)) + NameAt(L, 2)));
  });
}

void PushSpace(lua_State* L, const std::string& prefix) {
  lua_newtable(L);
  lua_newtable(L);
  for (const auto& [event, run] : {luaL_Reg{"__index", SpaceIndex}, {"__newindex", SpaceNewIndex}}) {
    lua_pushstring(L, prefix.c_str());
    lua_pushcclosure(L, run, 1);
    lua_setfield(L, -2, event);
  }
  Protect(L);
  lua_setmetatable(L, -2);
}

// ---- hot fixes ----

const Type& ClassAt(lua_State* L, int index) {
  if (!lua_istable(L, index) || !lua_getmetatable(L, index))
    throw WrongValue("", "a class of CS expected, got " + ValueInWords(L, index));
  if (lua_rawgetp(L, -1, &kMissing) == LUA_TSTRING) ThrowMissing(lua_tostring(L, -1));
  if (lua_rawgetp(L, -2, &kClass) == LUA_TNIL)
    throw WrongValue("", "a class of CS expected, got a namespace");
  const auto* type = static_cast<const Type*>(lua_touserdata(L, -1));
  lua_pop(L, 3);
  return *type;
}

void Replace(lua_State* L, std::string_view method) {
  const Type& type = ClassAt(L, 1);
  if (!lua_isfunction(L, 3) && !lua_isnoneornil(L, 3)) throw ScriptError("a function or nil expected");
  const Kept<ScriptFunction> fix = lua_isfunction(L, 3) ? FunctionAt(L, 3) : nullptr;
  if (!SetHotfix(type, method, fix.Get()))
    throw ScriptError(ScriptName(type) + " has no method of this name that a script may replace");
}

// lumo.hotfix(class, name, function or nil) logs what can't be replaced and returns false, so that the fixes
// after it still arrive.
int Hotfix(lua_State* L) {
  lua_settop(L, 3);
  return Guard(L, [&] {
    const std::string name = NameAt(L, 2);
    bool done = true;
    try {
      Replace(L, name);
    } catch (const std::runtime_error& error) {
      done = false;
      LogError(ScriptPlace() + ": no hot fix for '" + name + "': " + error.what());
    }
    lua_pushboolean(L, done);
    return 1;
  });
}

}  // namespace

static std::vector<const Type*> withMetatable;

void ForgetMetatables(lua_State* L) {
  for (const Type* type : std::exchange(withMetatable, {})) {
    lua_pushnil(L);
    lua_rawsetp(L, LUA_REGISTRYINDEX, type);
  }
  lua_newtable(L);  // weak: the objects that scripts hold, by id
  lua_newtable(L);
  lua_pushliteral(L, "v");
  lua_setfield(L, -2, "__mode");
  lua_setmetatable(L, -2);
  lua_rawsetp(L, LUA_REGISTRYINDEX, &kObjects);
}

void PushMetatable(lua_State* L, const Type& type) {
  if (lua_rawgetp(L, LUA_REGISTRYINDEX, &type) == LUA_TTABLE) return;
  withMetatable.push_back(&type);
  lua_pop(L, 1);
  lua_newtable(L);
  lua_newtable(L);
  AddMembers(L, type);
  if (type.kind == Kind::Function) {  // Invoke comes from base/script_calls.h
    lua_getfield(L, -1, "Invoke");
    lua_setfield(L, -3, "__call");
  }
  lua_pushvalue(L, -1);
  lua_pushcclosure(L, NewIndex, 1);
  lua_setfield(L, -3, "__newindex");
  if (!HasOnlyMethods(type)) lua_pushcclosure(L, Index, 1);  // else the member table itself serves, faster
  lua_setfield(L, -2, "__index");

  static constexpr luaL_Reg kCommon[] = {
      {"__gc", Collect}, {"__len", Length}, {"__eq", Equal}, {"__tostring", Describe}, {nullptr, nullptr}};
  luaL_setfuncs(L, kCommon, 0);
  if (type.items || (!type.base && !type.fields.empty())) {
    lua_pushcfunction(L, Pairs);
    lua_setfield(L, -2, "__pairs");
  }
  Protect(L);
  lua_pushvalue(L, -1);
  lua_rawsetp(L, LUA_REGISTRYINDEX, &type);
}

void AddClassTables(lua_State* L) {
  PushSpace(L, "");
  lua_setglobal(L, "CS");
  lua_newtable(L);
  lua_pushcfunction(L, Hotfix);
  lua_setfield(L, -2, "hotfix");
  lua_setglobal(L, "lumo");
}

}  // namespace platform
