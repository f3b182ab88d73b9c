/*
 * Reads and writes Lua tables through a held reference. The members first refuse an empty or
 * released table, then push the held one. For keyed access PushPlace walks to the innermost table,
 * and Read or SetAll finishes with one get or set there. That work runs inside Protected, since
 * metamethods may raise errors on the way.
 */
#include "platform/script/script_table.h"

#include "platform/script/lua_values.h"

namespace platform {
namespace {

// Replaces the table on top by the one that has the key, and pushes the key's last part. False when a table
// on the way is missing.
bool PushPlace(lua_State* L, ScriptTable::Key key) {
  // "a.b.c" gets table "a" and drops the outer one, then does the same for "b", and leaves "c" to
  // be pushed below. The stack thus holds one table however long the path is.
  for (std::size_t dot; key.form == key.Dotted && (dot = key.name.find('.')) != key.name.npos;) {
    lua_pushlstring(L, key.name.data(), dot);
    if (lua_gettable(L, -2) != LUA_TTABLE) return false;
    lua_remove(L, -2);
    key.name.remove_prefix(dot + 1);
  }
  if (key.form == key.Number)
    lua_pushinteger(L, key.number);
  else
    lua_pushlstring(L, key.name.data(), key.name.size());
  return true;
}

}  // namespace

ScriptTable ScriptTable::Create(int names) {
  const LuaEntry lua;
  lua_createtable(lua, 0, names);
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
  // The raw length ignores __len, and in a table with holes it may be any border.
  return int(lua_rawlen(lua, -1));
}

std::vector<std::pair<std::int64_t, std::int64_t>> ScriptTable::Integers() const {
  if (!*this) ThrowNull(typeid(*this));
  std::vector<std::pair<std::int64_t, std::int64_t>> entries;
  LuaEntry().Protected([&](lua_State* L) {
    ToLua(L, TypeOf<ScriptTable>(), this);
    for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1)) {
      int isWhole = 0;
      const std::int64_t value = lua_tointegerx(L, -1, &isWhole);
      // A value such as 3.0 counts as whole and is stored as 3.
      if (isWhole && lua_isinteger(L, -2)) entries.emplace_back(lua_tointeger(L, -2), value);
    }
  });
  return entries;
}

void ScriptTable::Read(Key key, Argument value) const {
  if (!*this) ThrowNull(typeid(*this));
  LuaEntry().Protected([&](lua_State* L) {
    ToLua(L, TypeOf<ScriptTable>(), this);
    // Returning here leaves the caller's value untouched, which is how Get comes to give T().
    if (!PushPlace(L, key) || lua_gettable(L, -2) == LUA_TNIL) return;
    try {
      ResultFromLua(L, value);
    } catch (const WrongValue& wrong) {
      wrong.RethrowFrom(key.form == key.Number ? "[" + std::to_string(key.number) + "]"
                                               : std::string(key.name));
    }
  });
}

void ScriptTable::SetAll(std::span<const Entry> entries) const {
  if (!*this) ThrowNull(typeid(*this));
  LuaEntry().Protected([&](lua_State* L) {
    ToLua(L, TypeOf<ScriptTable>(), this);
    for (const auto& [key, value] : entries) {
      // PushPlace replaces the table on top, so it works on a copy and the original stays for the
      // next entry. When a later entry throws, the earlier ones remain set.
      lua_pushvalue(L, -1);
      if (!PushPlace(L, key)) throw ScriptError("no table on the way to " + std::string(key.name));
      ToLua(L, *value.type, value.address);
      lua_settable(L, -3);
      lua_pop(L, 1);
    }
  });
}

}  // namespace platform
