#include "platform/script/script_table.h"

#include "platform/script/lua_values.h"

namespace platform {
namespace {

// Pushes the table that has the key, and the key's last part. False when a table on the way is missing.
bool PushPlace(lua_State* L, const ScriptTable& table, ScriptTable::Key key) {
  ToLua(L, TypeOf<ScriptTable>(), &table);
  for (std::size_t dot; key.form == key.Dotted && (dot = key.name.find('.')) != key.name.npos;) {
    lua_pushlstring(L, key.name.data(), dot);
    if (lua_gettable(L, -2) != LUA_TTABLE) return false;
    lua_remove(L, -2);
    key.name.remove_prefix(dot + 1);
  }
  if (key.form == key.Number) {
    lua_pushinteger(L, key.number);
  } else {
    lua_pushlstring(L, key.name.data(), key.name.size());
  }
  return true;
}

}  // namespace

ScriptTable ScriptTable::Create() {
  const LuaEntry lua;
  lua_newtable(lua);
  return ScriptTable(FunctionAt(lua, -1));
}

ScriptTable ScriptTable::Globals() {
  const LuaEntry lua;
  lua_pushglobaltable(lua);
  return ScriptTable(FunctionAt(lua, -1));
}

int ScriptTable::Length() const {
  if (!*this) ThrowNull(typeid(*this));
  const LuaEntry lua;
  ToLua(lua, TypeOf<ScriptTable>(), this);
  return int(lua_rawlen(lua, -1));
}

void ScriptTable::Read(Key key, Argument value) const {
  if (!*this) ThrowNull(typeid(*this));
  LuaEntry().Protected([&](lua_State* L) {
    if (PushPlace(L, *this, key) && lua_gettable(L, -2) != LUA_TNIL) ResultFromLua(L, value);
  });
}

void ScriptTable::Write(Key key, Argument value) const {
  if (!*this) ThrowNull(typeid(*this));
  LuaEntry().Protected([&](lua_State* L) {
    if (!PushPlace(L, *this, key)) throw ScriptError("no table on the way to " + std::string(key.name));
    ToLua(L, *value.type, value.address);
    lua_settable(L, -3);
  });
}

}  // namespace platform
