#include "platform/script/lua_entry.h"

#include <string>
#include <vector>

#include "base/delegate.h"
#include "base/script_words.h"

namespace platform {
namespace {

constexpr int kDeepest = 64, kSpareSlots = 8;

lua_State* state = nullptr;
std::vector<lua_State*> closing;
int depth = 0;

lua_State*& StateOf(lua_State* thread) {  // a new thread inherits it
  return *static_cast<lua_State**>(lua_getextraspace(thread));
}

void FinishClosing() {
  for (lua_State* closed : std::exchange(closing, {})) lua_close(closed);
}

// The stack is added where the error happens; whatever passes the error on adds no more.
bool HasStack(std::string_view text) { return text.find("\nstack traceback:") != text.npos; }

int Trace(lua_State* L) {
  const char* message = luaL_tolstring(L, 1, nullptr);
  if (!HasStack(message)) luaL_traceback(L, L, message, 1);
  return 1;
}

[[noreturn]] int ThrowError(lua_State* L) {
  const char* message = lua_tostring(L, -1);
  throw ScriptError(message ? message : "unknown script error");
}

lua_State* ThreadToEnter() {
  if (!state) throw ScriptError("scripts are closed");
  lua_State* running = detail::runningThread;
  return running && IsOpen(running) ? running : state;
}

}  // namespace

void OpenLua() {
  if (state) throw std::logic_error("scripts are already open");
  findScriptPlace = [] { return detail::runningThread ? PlaceOnStack(detail::runningThread, 1) : ""; };
  state = luaL_newstate();
  StateOf(state) = state;
  lua_atpanic(state, ThrowError);  // for errors outside calls: memory has run out
}

void CloseLua() {
  closing.push_back(std::exchange(state, nullptr));
  if (!depth) FinishClosing();
}

lua_State* ScriptState() { return state; }
bool IsOpen(lua_State* L) { return StateOf(L) == state; }

std::string PlaceOnStack(lua_State* L, int level) {
  lua_Debug call;
  for (; lua_getstack(L, level, &call); ++level)
    if (lua_getinfo(L, "Sl", &call) && call.currentline > 0)
      return std::string(call.short_src) + ":" + std::to_string(call.currentline);
  return "";
}

void PushError(lua_State* L, const std::exception& error) {
  std::string text = ErrorText(error);
  if (const std::string place = HasStack(text) ? "" : PlaceOnStack(L, 1); !place.empty())
    text.insert(0, place + ": ");
  lua_pushlstring(L, text.data(), text.size());
}

LuaEntry::Closer::Closer() { ++depth; }

LuaEntry::Closer::~Closer() {
  if (!--depth && !closing.empty()) FinishClosing();
}

LuaEntry::LuaEntry(int slots) : L_(ThreadToEnter()), running_(L_) {
  if (depth > kDeepest || !lua_checkstack(L_, slots + kSpareSlots))
    throw ScriptError("stack overflow: scripts and the program call each other too deeply");
  top_ = lua_gettop(L_);
  lua_pushcfunction(L_, Trace);
}

LuaEntry::~LuaEntry() { lua_settop(L_, top_); }

void LuaEntry::Call(int arguments, int results) const {
  if (lua_pcall(L_, arguments, results, top_ + 1) != LUA_OK) ThrowError(L_);
}

void LuaEntry::Protected(void (*run)(lua_State*, void*), void* body) const {
  auto task = std::pair(run, body);
  const lua_CFunction begin = [](lua_State* L) {
    const auto& given = *static_cast<decltype(task)*>(lua_touserdata(L, 1));
    return Guard(L, [&] {
      lua_settop(L, 0);
      given.first(L, given.second);
      return 0;
    });
  };
  lua_pushcfunction(L_, begin);
  lua_pushlightuserdata(L_, &task);
  Call(1, 0);
}

}  // namespace platform
