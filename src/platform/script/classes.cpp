// Classes as scripts see them: a metatable for objects and values, and the tables under CS.
#include <algorithm>
#include <memory>
#include <vector>

#include "base/hotfix.h"
#include "base/script_forms.h"
#include "platform/script/lua_values.h"

namespace platform {
namespace {

// Storage of the arguments of one call; cleans up whatever was built.
class Arguments {
 public:
  ~Arguments() {
    while (count_--) built_[count_].type->destroy(built_[count_].value);
  }
  void* Place(const Type& type) {
    used_ = (used_ + 15) & ~std::size_t(15);
    if (used_ + type.size > sizeof area_) [[unlikely]]
      return PlaceLarge(type);
    void* place = area_ + used_;
    used_ += type.size;
    return place;
  }
  void Built(const Type& type, void* value) {
    if (type.destroy) built_[count_++] = {&type, value};
  }
  void* Make(const Type& type) {
    if (!type.construct) throw ScriptError("no script form: " + std::string(type.FullName()));
    void* value = Place(type);
    type.construct(value);
    Built(type, value);
    return value;
  }
  static constexpr int kMost = 24;
  void* values[kMost];

 private:
  [[gnu::cold]] void* PlaceLarge(const Type& type) {
    return large_.emplace_back(std::make_unique<char[]>(type.size)).get();
  }
  std::vector<std::unique_ptr<char[]>> large_;
  alignas(16) char area_[1024];
  struct {
    const Type* type;
    void* value;
  } built_[kMost + 1];
  int count_ = 0;
  std::size_t used_ = 0;
};

// The commonest arguments, without building anything first.
bool TakeNumber(lua_State* L, int index, const Type& type, void* value) {
  int ok = 0;
  if (type.kind == Kind::I32) {
    *static_cast<std::int32_t*>(value) = std::int32_t(lua_tointegerx(L, index, &ok));
  } else if (type.kind == Kind::F64) {
    *static_cast<double*>(value) = lua_tonumberx(L, index, &ok);
  } else if (type.kind == Kind::F32) {
    *static_cast<float*>(value) = float(lua_tonumberx(L, index, &ok));
  }
  return ok;
}

// A method may have changed the pointers in the script's own values.
void RelinkArguments(lua_State* L, int count) {
  for (int index = 1; index <= count; ++index) {
    if (LuaBox* box = BoxAt(L, index); box && box->links && box->type->kind == Kind::Struct) box->Relink();
  }
}

int CallMethod(lua_State* L, const Method& method) {
  const Signature& signature = *method.signature;
  if (signature.count > Arguments::kMost) throw ScriptError("too many arguments");
  if (signature.count > LUA_MINSTACK / 2) luaL_checkstack(L, signature.count + LUA_MINSTACK, nullptr);
  Arguments arguments;
  int index = 1, results = 0;
  void* self = method.self ? ObjectAt(L, index++, *method.self) : nullptr;
  bool links = method.self && method.self->copy && HoldsPointers(*method.self);
  for (int i = 0; i < signature.count; ++i) {
    const Parameter& parameter = signature.parameters[i];
    const Type& type = *parameter.type;
    if (type.kind == Kind::Struct && parameter.in) {  // the script's own value
      arguments.values[i] = ObjectAt(L, index++, type);
      links = links || (parameter.out && HoldsPointers(type));
      continue;
    }
    if (!parameter.in) {
      arguments.values[i] = arguments.Make(type);
      continue;
    }
    void* value = arguments.values[i] = arguments.Place(type);
    if (TakeNumber(L, index, type, value)) {
      ++index;
      continue;
    }
    if (type.destroy) {
      type.construct(value);
      arguments.Built(type, value);
    } else {
      std::memset(value, 0, type.size);
    }
    FromLua(L, index++, type, value);
    if (parameter.reference && !*static_cast<void**>(value)) {
      throw NullReference("null reference: argument #" + std::to_string(index - 1));
    }
  }

  const Type& type = *signature.result.type;
  void* result = type.kind == Kind::None ? nullptr : arguments.Place(type);
  method.run(method, self, arguments.values, result);
  if (result) arguments.Built(type, result);
  if (links) RelinkArguments(L, index - 1);
  if (result) {
    ToLua(L, type, result);
    ++results;
  }
  for (int i = 0; i < signature.count; ++i) {
    const Parameter& parameter = signature.parameters[i];
    if (!parameter.out || (parameter.in && parameter.type->kind == Kind::Struct)) continue;
    luaL_checkstack(L, LUA_MINSTACK, nullptr);
    ToLua(L, *parameter.type, arguments.values[i]);
    ++results;
  }
  return results;
}

// What is allowed only when no overload takes the arguments without it.
struct Leeway {
  bool floatsAsIntegers;  // 4 / 2 serves as an integer, as it does without overloads
  bool wrapsInAny;  // a table or a function, which a list, a record or a delegate would take as what it is
};
constexpr Leeway kLeeways[] = {{false, false}, {true, false}, {false, true}, {true, true}};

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
    const bool converts = leeway.floatsAsIntegers && parameter.type->IsNumber() && have == LUA_TNUMBER;
    if (!converts && !Fits(L, index, *parameter.type)) return false;
    ++index;
  }
  return index == given + 1;
}

const Method& Choose(lua_State* L, const Method& newest) {
  for (const Leeway leeway : kLeeways) {
    for (const Method* method = &newest; method; method = method->overload) {
      if (Takes(L, *method, leeway)) return *method;
    }
  }
  throw ScriptError(std::string("no overload of ") + newest.name + " takes these arguments");
}

int Invoke(lua_State* L) {
  const auto& method = *static_cast<const Method*>(lua_touserdata(L, lua_upvalueindex(1)));
  return Guard(L, [&] { return CallMethod(L, method.overload ? Choose(L, method) : method); });
}

// Most functions that scripts call in each frame take numbers and give nothing: nothing is built for them.
constexpr int kMostNumbers = 8;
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
    if (!TakeNumber(L, i + 1, *parameters[i].type, arguments[i])) return Invoke(L);
  }
  return Guard(L, [&] { return method.run(method, nullptr, arguments, nullptr), 0; });
}

void PushMethod(lua_State* L, const Method& method) {
  lua_pushlightuserdata(L, const_cast<Method*>(&method));
  lua_pushcclosure(L, TakesOnlyNumbers(method) ? InvokeWithNumbers : Invoke, 1);
}
int ConstructObject(lua_State* L) {  // Class(...)
  lua_remove(L, 1);
  return Invoke(L);
}

// ---- members of objects and values ----
// The member table maps a name to a function, a Field, or a Property, told by the lowest bit of its address.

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

void* ItemAt(lua_State* L, const LuaBox& box, int index) {  // counted from 0
  const Items items = box.type->items(box.value);
  const lua_Integer i = lua_tointeger(L, index);
  if (i < 0 || i >= items.size) throw std::out_of_range("array index out of range");
  return static_cast<char*>(items.data) + std::size_t(i) * box.type->element->size;
}

void PushItem(lua_State* L, const LuaBox& box, int index) {
  const Type& element = *box.type->element;
  const void* item = ItemAt(L, box, index);
  if (element.kind == Kind::Pointer && !box.links->empty()) {  // none when it is gone
    return ToLua(L, TypeOf<Ref<Object>>(), &(*box.links)[std::size_t(lua_tointeger(L, index))].object);
  }
  box.CheckLinks();
  ToLua(L, element, item);
}

// Gives a place the script's value: the whole, or nothing of it when it is refused. check(value) may refuse.
template <class F>
void Assign(lua_State* L, int index, const Type& type, void* place, F check) {
  Arguments storage;
  void* value = storage.Make(type);
  FromLua(L, index, type, value);
  check(value);
  type.copy(place, value);
}

// Ends an __index: a list that is a copy remembers where it was read, so that its items can be set there.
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
  Assign(L, 3, *list.type->element, ItemAt(L, list, 2), [](const void*) {});
  if (list.links) list.Relink();
}

// The home's list is read anew, changed and assigned: what guards an assignment guards this too.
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
  ItemAt(L, list, 2);  // refused before anything changes
  StoreItemAtHome(L, *list.type);
  if (list.value) StoreItem(L, list);  // a finaliser's list may have been collected meanwhile
}

void SetField(lua_State* L, LuaBox& box, const Field& field) {
  void* object = ObjectAt(L, 1, *box.type);
  const Type& type = *box.type;
  Assign(L, 3, *field.type, field.In(object), [&](const void* value) {
    if (!box.links) {
      CheckAssignment(field, value, box.keeper.Get());
    } else if (field.range) {  // a value of the script's own keeps whatever it links to
      CheckAssignment(field, value, nullptr);
    }
  });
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
      if (lua_isinteger(L, 2) && lua_getfield(L, lua_upvalueindex(1), "Item") == LUA_TFUNCTION) {
        lua_pushvalue(L, 1);
        lua_pushvalue(L, 2);
        lua_call(L, 2, 1);
        return 1;
      }
      throw ScriptError(std::string(box->type->FullName()) + " has no member '" + NameAt(L, 2) + "'");
    }
    if (const Property* property = member.property()) return Get(L, *property);
    const Field& field = *member.field();
    ToLua(L, *field.type, field.In(ObjectAt(L, 1, *box->type)));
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
    if (lua_isinteger(L, 2)) {  // object[i] = v is object:Item(i, v)
      if (lua_getfield(L, lua_upvalueindex(1), "Item") == LUA_TFUNCTION) {
        lua_insert(L, 1);
        lua_call(L, 3, 0);
        return 0;
      }
      lua_pop(L, 1);
    }
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(1));
    const Member member{reinterpret_cast<std::uintptr_t>(lua_touserdata(L, -1))};
    lua_pop(L, 1);
    const Property* property = member.property();
    const Field* field = member.field();
    if (property ? !property->set.run : !field || field->readOnly || !IsAssignable(*field->type)) {
      throw ScriptError(std::string(box->type->FullName()) + ": cannot set '" + NameAt(L, 2) + "'");
    }
    if (property) {
      lua_remove(L, 2);
      return CallMethod(L, property->set);
    }
    SetField(L, *box, *field);
    return 0;
  });
}

// A script's finaliser may still hold the box: from now on it is none.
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

int Equal(lua_State* L) {  // asked only for two different userdata: equal when both are gone, or one array
  const LuaBox *a = BoxAt(L, 1), *b = BoxAt(L, 2);
  const bool areValues = a && b && a->value && b->value;
  lua_pushboolean(
      L, areValues ? AreOneArray(*a, *b) : a && b && !a->value && !b->value && a->object == b->object);
  return 1;
}

int Describe(lua_State* L) {
  const LuaBox* box = BoxAt(L, 1);
  if (!box) return 0;
  std::string text(box->type->FullName());
  if (!box->value) text += box->object ? " #" + std::to_string(box->object.Id()) : " (none)";
  lua_pushlstring(L, text.data(), text.size());
  return 1;
}

// Scripts that ask for the metatable on top get an empty one: a deep copy of a box is a harmless table.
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

void Remember(lua_State* L) {  // in __index: what is on top stays the answer for that key
  lua_pushvalue(L, 2);
  lua_pushvalue(L, -2);
  lua_rawset(L, 1);
}

const Variable* VariableAt(lua_State* L, int index) {
  lua_pushvalue(L, index);
  lua_rawget(L, lua_upvalueindex(1));
  return static_cast<const Variable*>(lua_touserdata(L, -1));
}
const Property* ClassPropertyAt(lua_State* L, int index) {  // one whose functions are static
  return Member{reinterpret_cast<std::uintptr_t>(VariableAt(L, index))}.property();
}
int ClassIndex(lua_State* L) {
  return Guard(L, [&] {
    if (const Property* property = ClassPropertyAt(L, 2)) return Get(L, *property);
    if (const Variable* variable = VariableAt(L, 2)) {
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
    if (const Property* property = ClassPropertyAt(L, 2)) {
      if (!property->set.run) throw ScriptError(std::string("cannot set '") + property->name + "'");
      lua_copy(L, 3, 1);
      lua_settop(L, 1);
      return CallMethod(L, property->set);
    }
    const Variable* variable = VariableAt(L, 2);
    if (!variable) throw ScriptError("no such variable: " + NameAt(L, 2));
    const Type& type = *variable->type;
    if (variable->readOnly || !IsAssignable(type))
      throw ScriptError(std::string("cannot set '") + variable->name + "'");
    Assign(L, 3, type, variable->address,
           [&](const void* value) { CheckAssignment({variable->name, &type, 0}, value, nullptr); });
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
      if (property.get.self) continue;
      lua_pushlightuserdata(L, reinterpret_cast<char*>(&property) + 1);
      lua_setfield(L, -2, property.name);
    }
  }
  lua_pushvalue(L, -1);
  lua_pushstring(L, (std::string(type.FullName()) + "::").c_str());
  lua_pushcclosure(L, ClassIndex, 2);
  lua_setfield(L, -3, "__index");
  lua_pushcclosure(L, ClassNewIndex, 1);
  lua_setfield(L, -2, "__newindex");
}

void PushClass(lua_State* L, const Type& type) {
  lua_newtable(L);
  lua_newtable(L);  // its metatable
  lua_pushlightuserdata(L, const_cast<Type*>(&type));
  lua_rawsetp(L, -2, &kClass);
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

void PushSpace(lua_State* L, const std::string& prefix);

int SpaceIndex(lua_State* L) {  // classes and namespaces are made when first named
  const std::string name = lua_tostring(L, lua_upvalueindex(1)) + NameAt(L, 2);
  const Type* type = Type::Find(name);
  type ? PushClass(L, *type) : PushSpace(L, name + "::");
  Remember(L);
  return 1;
}

void PushSpace(lua_State* L, const std::string& prefix) {
  lua_newtable(L);
  lua_newtable(L);
  lua_pushstring(L, prefix.c_str());
  lua_pushcclosure(L, SpaceIndex, 1);
  lua_setfield(L, -2, "__index");
  Protect(L);
  lua_setmetatable(L, -2);
}

// ---- hot fixes ----

const Type& ClassAt(lua_State* L, int index) {
  if (!lua_getmetatable(L, index) || lua_rawgetp(L, -1, &kClass) == LUA_TNIL) {
    throw ScriptError("argument #" + std::to_string(index) + ": a class of CS expected");
  }
  const auto* type = static_cast<const Type*>(lua_touserdata(L, -1));
  lua_pop(L, 2);
  return *type;
}

const Type& DeclaringClass(const Type& type, std::string_view name) {
  for (const Type* part = &type; part; part = part->base) {
    if (!part->script) continue;
    for (const Method& method : part->script->methods) {
      if (method.name == name) return *part;
    }
  }
  return type;
}

int Hotfix(lua_State* L) {  // lumo.hotfix(class, name, function or nil)
  return Guard(L, [&] {
    const std::string name = luaL_checkstring(L, 2);
    const Type& type = DeclaringClass(ClassAt(L, 1), name);
    Delegate<void()> fix;
    FromLua(L, 3, TypeOf<decltype(fix)>(), &fix);
    SetHotfix(std::string(type.FullName()) + "::" + name, fix.Script());
    return 0;
  });
}

}  // namespace

void PushMetatable(lua_State* L, const Type& type) {
  if (lua_rawgetp(L, LUA_REGISTRYINDEX, &type) == LUA_TTABLE) return;
  lua_pop(L, 1);
  lua_newtable(L);
  lua_newtable(L);
  AddMembers(L, type);
  if (type.kind == Kind::Function) {  // base/script_calls.h
    lua_getfield(L, -1, "Invoke");
    lua_setfield(L, -3, "__call");
  }
  lua_pushvalue(L, -1);
  lua_pushcclosure(L, NewIndex, 1);
  lua_setfield(L, -3, "__newindex");
  if (!HasOnlyMethods(type)) lua_pushcclosure(L, Index, 1);  // else the table itself serves, faster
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
