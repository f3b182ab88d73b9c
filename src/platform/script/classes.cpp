// Classes as scripts see them: a metatable for objects and values, and the tables under CS.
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
    if (used_ + type.size > sizeof area_) throw ScriptError("arguments too large");
    void* place = area_ + used_;
    used_ += type.size;
    return place;
  }
  void Built(const Type& type, void* value) {
    if (type.destroy) built_[count_++] = {&type, value};
  }
  static constexpr int kMost = 24;
  void* values[kMost];

 private:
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

int CallMethod(lua_State* L, const Method& method) {
  const Signature& signature = *method.signature;
  if (signature.count > Arguments::kMost) throw ScriptError("too many arguments");
  Arguments arguments;
  int index = 1, results = 0;
  void* self = method.self ? ObjectAt(L, index++, *method.self) : nullptr;
  for (int i = 0; i < signature.count; ++i) {
    const Parameter& parameter = signature.parameters[i];
    const Type& type = *parameter.type;
    if (type.kind == Kind::Struct && parameter.in) {  // the script's own value
      arguments.values[i] = ObjectAt(L, index++, type);
      continue;
    }
    void* value = arguments.values[i] = arguments.Place(type);
    if (parameter.in && TakeNumber(L, index, type, value)) {
      ++index;
      continue;
    }
    if (type.destroy) {
      type.construct(value);
      arguments.Built(type, value);
    } else {
      std::memset(value, 0, type.size);
    }
    if (parameter.in) FromLua(L, index++, type, value);
    if (parameter.reference && !*static_cast<void**>(value)) {
      throw NullReference("null reference: argument #" + std::to_string(index - 1));
    }
  }

  const Type& type = *signature.result.type;
  void* result = type.kind == Kind::None ? nullptr : arguments.Place(type);
  method.run(method, self, arguments.values, result);
  if (result) {
    arguments.Built(type, result);
    ToLua(L, type, result);
    ++results;
  }
  for (int i = 0; i < signature.count; ++i) {
    const Parameter& parameter = signature.parameters[i];
    if (!parameter.out || parameter.type->kind == Kind::Struct) continue;
    ToLua(L, *parameter.type, arguments.values[i]);
    ++results;
  }
  return results;
}

const Method& Choose(lua_State* L, const Method& newest) {
  const int given = lua_gettop(L);
  for (const Method* method = &newest; method; method = method->overload) {
    int index = method->self ? 2 : 1;
    bool fits = true;
    for (int i = 0; i < method->signature->count && fits; ++i) {
      const Parameter& parameter = method->signature->parameters[i];
      if (!parameter.in) continue;
      fits = index <= given && Fits(L, index, *parameter.type);
      ++index;
    }
    if (fits && index == given + 1) return *method;
  }
  throw ScriptError(std::string("no overload of ") + newest.name + " takes these arguments");
}

int Invoke(lua_State* L) {
  const auto& method = *static_cast<const Method*>(lua_touserdata(L, lua_upvalueindex(1)));
  return Guard(L, [&] { return CallMethod(L, method.overload ? Choose(L, method) : method); });
}
void PushMethod(lua_State* L, const Method& method) {
  lua_pushlightuserdata(L, const_cast<Method*>(&method));
  lua_pushcclosure(L, Invoke, 1);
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

void* ItemAt(lua_State* L, const Box& box, int index) {  // counted from 0
  const Items items = box.type->items(box.value);
  const lua_Integer i = lua_tointeger(L, index);
  if (i < 0 || i >= items.size) throw std::out_of_range("array index out of range");
  return static_cast<char*>(items.data) + std::size_t(i) * box.type->element->size;
}

int Index(lua_State* L) {
  lua_pushvalue(L, 2);
  if (lua_rawget(L, lua_upvalueindex(1)) == LUA_TFUNCTION) return 1;
  return Guard(L, [&] {
    const Box* box = BoxAt(L, 1);
    if (!box) throw ScriptError("not an object");
    if (lua_isinteger(L, 2) && box->type->items) {
      ToLua(L, *box->type->element, ItemAt(L, *box, 2));
      return 1;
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
    if (const Property* property = member.property()) {
      lua_settop(L, 1);
      return CallMethod(L, property->get);
    }
    const Field& field = *member.field();
    ToLua(L, *field.type, field.In(ObjectAt(L, 1, *box->type)));
    return 1;
  });
}

int NewIndex(lua_State* L) {
  return Guard(L, [&] {
    const Box* box = BoxAt(L, 1);
    if (!box) throw ScriptError("not an object");
    if (lua_isinteger(L, 2) && box->type->items) {
      FromLua(L, 3, *box->type->element, ItemAt(L, *box, 2));
      return 0;
    }
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(1));
    const Member member{reinterpret_cast<std::uintptr_t>(lua_touserdata(L, -1))};
    lua_pop(L, 1);
    const Property* property = member.property();
    if (!member.bits || (property && !property->set.run)) {
      throw ScriptError(std::string(box->type->FullName()) + ": cannot set '" + NameAt(L, 2) + "'");
    }
    if (property) {
      lua_remove(L, 2);
      return CallMethod(L, property->set);
    }
    const Field& field = *member.field();
    void* object = ObjectAt(L, 1, *box->type);
    FromLua(L, 3, *field.type, field.In(object));
    if (box->type->written) box->type->written(object);
    return 0;
  });
}

int Collect(lua_State* L) {
  auto* box = static_cast<Box*>(lua_touserdata(L, 1));
  if (box->value && box->type->destroy) box->type->destroy(box->value);
  box->~Box();
  return 0;
}

int Length(lua_State* L) {
  const Box* box = BoxAt(L, 1);
  lua_pushinteger(L, box && box->type->items ? box->type->items(box->value).size : 0);
  return 1;
}

int Equal(lua_State* L) {  // asked only for two different userdata: equal when both are gone
  const Box *a = BoxAt(L, 1), *b = BoxAt(L, 2);
  lua_pushboolean(L, a && b && !a->value && !b->value && a->object == b->object);
  return 1;
}

int Describe(lua_State* L) {
  const Box* box = BoxAt(L, 1);
  std::string text(box->type->FullName());
  if (!box->value) text += box->object ? " #" + std::to_string(box->object.Id()) : " (none)";
  lua_pushlstring(L, text.data(), text.size());
  return 1;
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
    if (part->script && !part->script->properties.empty()) return false;
  }
  return true;
}

// ---- classes: their functions, constants and variables ----

const Variable* VariableAt(lua_State* L, int index) {
  lua_pushvalue(L, index);
  lua_rawget(L, lua_upvalueindex(1));
  return static_cast<const Variable*>(lua_touserdata(L, -1));
}
int ClassIndex(lua_State* L) {
  return Guard(L, [&] {
    if (const Variable* variable = VariableAt(L, 2)) ToLua(L, *variable->type, variable->address);
    return 1;
  });
}
int ClassNewIndex(lua_State* L) {
  return Guard(L, [&] {
    const Variable* variable = VariableAt(L, 2);
    if (!variable) throw ScriptError("no such variable: " + NameAt(L, 2));
    if (variable->readOnly) throw ScriptError(std::string("cannot set '") + variable->name + "'");
    FromLua(L, 3, *variable->type, variable->address);
    return 0;
  });
}

void FillClass(lua_State* L, const Type& type) {  // on the stack: the class's table, its metatable
  lua_newtable(L);
  for (const Type* part = &type; part; part = part->base) {
    if (!part->script) continue;
    for (Variable& variable : part->script->variables) {
      lua_pushlightuserdata(L, &variable);
      lua_setfield(L, -2, variable.name);
    }
  }
  lua_pushvalue(L, -1);
  lua_pushcclosure(L, ClassIndex, 1);
  lua_setfield(L, -3, "__index");
  lua_pushcclosure(L, ClassNewIndex, 1);
  lua_setfield(L, -2, "__newindex");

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
}

int SpaceIndex(lua_State* L) {  // classes and namespaces are made when first named
  const std::string name = std::string(lua_tostring(L, lua_upvalueindex(1))) + NameAt(L, 2);
  lua_newtable(L);
  lua_newtable(L);
  if (const Type* type = Type::Find(name)) {
    FillClass(L, *type);
  } else {
    lua_pushstring(L, (name + "::").c_str());
    lua_pushcclosure(L, SpaceIndex, 1);
    lua_setfield(L, -2, "__index");
  }
  lua_setmetatable(L, -2);
  lua_pushvalue(L, 2);
  lua_pushvalue(L, -2);
  lua_rawset(L, 1);
  return 1;
}

}  // namespace

void PushMetatable(lua_State* L, const Type& type) {
  if (lua_rawgetp(L, LUA_REGISTRYINDEX, &type) == LUA_TTABLE) return;
  lua_pop(L, 1);
  lua_newtable(L);
  lua_newtable(L);
  AddMembers(L, type);
  lua_pushvalue(L, -1);
  lua_pushcclosure(L, NewIndex, 1);
  lua_setfield(L, -3, "__newindex");
  if (!HasOnlyMethods(type)) lua_pushcclosure(L, Index, 1);  // else the table itself serves, faster
  lua_setfield(L, -2, "__index");

  static constexpr luaL_Reg kCommon[] = {
      {"__gc", Collect}, {"__len", Length}, {"__eq", Equal}, {"__tostring", Describe}, {nullptr, nullptr}};
  luaL_setfuncs(L, kCommon, 0);
  lua_pushvalue(L, -1);
  lua_rawsetp(L, LUA_REGISTRYINDEX, &type);
}

void AddClassTable(lua_State* L) {
  lua_newtable(L);
  lua_newtable(L);
  lua_pushstring(L, "");
  lua_pushcclosure(L, SpaceIndex, 1);
  lua_setfield(L, -2, "__index");
  lua_setmetatable(L, -2);
  lua_setglobal(L, "CS");
}

}  // namespace platform
