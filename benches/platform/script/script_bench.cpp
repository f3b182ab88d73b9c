// A script calls methods: described ones beside the same bound by hand with a checked userdata.
#include "base/methods.h"
#include "benches/bench.h"
#include "platform/script/lua_values.h"
#include "platform/script/scripts.h"

using namespace platform;

namespace ScriptBench {

struct Unit : SharedObject {
  double x = 0, y = 0;
  Delegate<int(int, double)> onHit;
  // Kept out of line so that both bindings pay for a real call to the same function.
  [[gnu::noinline]] int Move(int a, double b) {
    x += a;
    y += b;
    return a;
  }
  static inline Ref<Unit> Kept;
};
DESCRIBE(Unit, SharedObject) {
  FIELDS(x, y, onHit);
  METHODS(Move);
  STATICS(Kept);
  CONSTRUCTORS(());
}

// Takes the userdata and two numbers from the stack; a wrong type raises a Lua error. The returned
// 1 is the count of results.
int MoveByHand(lua_State* L) {
  auto* unit = *static_cast<Unit**>(luaL_checkudata(L, 1, "hand"));
  lua_pushinteger(L, unit->Move(int(luaL_checkinteger(L, 2)), luaL_checknumber(L, 3)));
  return 1;
}

// The userdata holds a bare pointer, so `unit` must outlive the scripts. It does, because the
// destructor's body closes them before members are released.
struct Opened {
  Shared<Unit> unit = Make<Unit>();
  Opened() {
    OpenScripts();
    lua_State* L = ScriptState();
    *static_cast<Unit**>(lua_newuserdatauv(L, sizeof(Unit*), 0)) = unit.Get();
    // The name must be the one that MoveByHand checks. Each later setter pops what it stores, so
    // the stack ends as it began.
    luaL_newmetatable(L, "hand");
    lua_newtable(L);
    lua_pushcfunction(L, MoveByHand);
    lua_setfield(L, -2, "Move");
    lua_setfield(L, -2, "__index");
    lua_setmetatable(L, -2);
    lua_setglobal(L, "hand");
    RunScript(
        "unit = CS.ScriptBench.Unit() CS.ScriptBench.Unit.Kept = unit unit.onHit = function(a) return a end");
  }
  ~Opened() { CloseScripts(); }
};

// Gives the cost of the body alone by subtracting an empty loop: 12 ns with it and 2 ns without
// give 10. Each text redefines `run`, so the function is looked up after the script has run.
double Loop(const std::string& body) {
  const Opened opened;
  const auto time = [&](const std::string& text) {
    RunScript("function run() local u, h = unit, hand for i = 1, 10000 do " + text + " end end");
    const auto run = FindScript<void()>("run");
    return Nanoseconds([&] { run(); }, 10000);
  };
  return time(body) - time("");
}

}  // namespace ScriptBench

FIGURE("base.script_call", "ns") { return ScriptBench::Loop("u:Move(i, 0.5)"); }
FIGURE("base.script_call_by_hand", "ns") { return ScriptBench::Loop("h:Move(i, 0.5)"); }
FIGURE("base.script_field", "ns") { return ScriptBench::Loop("local x = u.x"); }
FIGURE("base.call_into_script", "ns") {
  const ScriptBench::Opened opened;
  // Set by the script that Opened runs.
  const auto unit = ScriptBench::Unit::Kept;
  return Nanoseconds(
      [&] {
        for (int i = 0; i < 1000; ++i) unit->onHit(i, 0.5);
      },
      1000);
}
