#include "platform/script/scripts.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/temporary_folder.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"
#include "support/caught_log.h"

using namespace platform;

namespace ScriptTest {

enum class EColor : std::int32_t { Red, Green = 4, Blue };
struct Vec {
  double x = 0, y = 0;
  double Sum() const { return x + y; }
};
struct IPoolItem {
  virtual int OnSpawn(int times) = 0;
};
struct Unit : SharedObject {
  std::string name = "none";
  std::int64_t big = 0;
  float speed = 1;
  EColor color = EColor::Red;
  Array<std::int32_t> path;
  Vec position;
  Delegate<int(int)> onHit;
  Shared<Unit> partner;

  Unit() = default;
  explicit Unit(std::string n) : name(std::move(n)) {}
  int Add(int a, double b) { return a + int(b); }
  Unit* Self() { return this; }
  int Hit(int n) { return onHit ? onHit(n) : -1; }
  bool TryGet(int id, Out<Unit*> found) {
    found = id == 1 ? this : nullptr;
    return id == 1;
  }
  std::uint64_t Unsigned(std::uint64_t v) const { return v; }
  void Fail(std::string text) { throw std::runtime_error(text + "!"); }
  const std::string& Name() const { return name; }
  void Take(Unit& other) { other.big = 7; }
  bool Grow(int by, double& size) {
    size += by;
    return by > 0;
  }
  int HalfSpeed() const { return int(speed * 2); }
  void SetHalfSpeed(int v) { speed = float(v) / 2; }
  static int Twice(int v, int times) { return v * times; }
  static inline Delegate<void(int)> OnDestroy;
  static inline Ref<Component> Kept;
};
struct Hero : Unit, IPoolItem {
  int rage = 5;
  int Rage() const { return rage; }
  int OnSpawn(int times) override { return rage * times; }
  static int Spawn(IPoolItem* item) { return item->OnSpawn(2); }
  static IPoolItem* Same(IPoolItem* item) { return item; }
};

DESCRIBE_ENUM(EColor, Red, Green, Blue)
DESCRIBE(Vec) {
  FIELDS(x, y);
  METHODS(Sum);
  CONSTRUCTORS((), (double, double));
}
DESCRIBE(IPoolItem) {}
DESCRIBE(Unit, SharedObject) {
  FIELDS(name, big, speed, color, path, position, onHit, partner);
  METHODS(Add, Self, TryGet, Unsigned, Fail, Name, Take, Grow, Twice, Hit);
  METHOD("Hit", [](Unit&, const std::string& s) { return int(s.size()); });
  METHOD("Letter", [](Unit& self, int index) { return int(self.name.at(std::size_t(index))); });
  METHOD("Twice", [](int v) { return Unit::Twice(v, 2); });
  PROPERTY(Half, HalfSpeed, SetHalfSpeed);
  PROPERTY(Fixed, HalfSpeed);
  STATICS(OnDestroy, Kept);
  CONSTRUCTORS((), (std::string));
}
DESCRIBE(Hero, Unit) {
  INTERFACES(IPoolItem);
  FIELDS(rage);
  METHODS(Rage, Spawn, Same);
  CONSTRUCTORS(());
}

struct Role : SharedObject {  // a class marked for hot-fixing
  int hp = 10;
  std::string name = "body";
  int Hurt(int damage, Role* from) {
    HOTFIX(this, damage, from);
    return hp -= from ? damage : 0;
  }
  void Die(const std::string& why) {
    HOTFIX(this, why);
    name = why;
  }
  const std::string& Name() const {
    HOTFIX(this);
    return name;
  }
  Role& Nearest(Role& other) {
    HOTFIX(this, other);
    return *this;
  }
  static double Half(double v) {
    HOTFIX(v);
    return v / 2;
  }
  bool Divide(int by, int& number, Out<int> rest) {
    HOTFIX(this, by, number, rest);
    rest = number % by;
    number /= by;
    return rest.value == 0;
  }
  void Locked() {}
};
DESCRIBE(Role, SharedObject) {
  FIELDS(hp, name);
  CONSTRUCTORS(());
  METHODS(Hurt, Die, Name, Nearest, Half, Divide, Locked);
  METHOD("Double", [](Role& self, int n) { return self.hp = n * 2; });
}

}  // namespace ScriptTest

namespace {

using ScriptTest::Role, ScriptTest::Unit;

class Scripts : public testing::Test {
 protected:
  Scripts() {
    OpenScripts([](std::string_view path) -> std::optional<std::string> {
      if (path == "Battle/Main.lua") return "return {name = ...}";
      if (path == "Battle/Broken.lua") return "local x = = 1";
      if (path == "Compiled.lua") return "\x1BLua";
      return std::nullopt;
    });
    RunScript("u, h = CS.ScriptTest.Unit('Ann'), CS.ScriptTest.Hero()");
  }
  ~Scripts() override { CloseScripts(); }

  static std::string ErrorOf(std::string_view code) {
    try {
      RunScript(code);
      return "";
    } catch (const std::exception& error) {
      return error.what();
    }
  }
};

TEST_F(Scripts, ValuesAndObjects) {
  for (const char* code : {
           "assert(u.name == 'Ann' and u:Name() == 'Ann' and u:Add(2, 3.5) == 5)",
           "assert(u:Self() == u and rawequal(u:Self(), u)); t = {[u] = 1}; assert(t[u:Self()] == 1)",
           "u.big = math.mininteger; assert(u.big == math.mininteger and u:Unsigned(-1) == -1)",
           "u.big = 0xFFFFFFFFFFFFFFFF; assert(u.big == -1)",
           "u.onHit = function(n) return n * 2 end; assert(u:Hit(21) == 42 and u:Hit('four') == 4)",
           "assert(u:Hit(4 / 2) == 4 and not pcall(u.Hit, u, 2.5))",
           "assert(coroutine.wrap(function() return u:Hit(3) end)() == 6)",
           "local f = u.onHit; u.onHit = f; assert(u.onHit == f); u.onHit = nil; assert(u:Hit(1) == -1)",
           "local ok, v = u:TryGet(1); assert(ok and v == u); ok, v = u:TryGet(2); assert(not ok and v == "
           "nil)",
           "local ok, size = u:Grow(2, 0.5); assert(ok and size == 2.5)",
           "assert(CS.ScriptTest.Unit.Twice(4) == 8 and CS.ScriptTest.Unit.Twice(4, 3) == 12)",
           "u.Half = 7; assert(u.speed == 3.5 and u.Half == 7 and u.Fixed == 7)",
           "u.color = CS.ScriptTest.EColor.Blue; assert(u.color == 5)",
           "u.path = {3, 4, 5}; u.path[0] = 9; assert(#u.path == 3 and u.path[0] == 9)",
           "u.path = nil; assert(u.path == nil)",
           "u.position.x = 5; assert(u.position.x == 0)",
           "local p = u.position; p.x = 2; u.position = p; assert(u.position:Sum() == 2)",
           "u.position = CS.ScriptTest.Vec(3, 4); assert(u.position:Sum() == 7)",
           "assert(h.rage == 5 and h:Rage() == 5 and h:Add(1, 1) == 2 and h.name == 'none')",
           "u:Take(h); assert(h.big == 7)",
           "assert(CS.ScriptTest.Hero.Spawn(h) == 10 and CS.ScriptTest.Hero.Same(h) == h)",
           "u.partner = CS.ScriptTest.Unit('Bob'); collectgarbage(); collectgarbage(); assert(u.partner.name "
           "== 'Bob')",
           "assert(require('Battle.Main').name == 'Battle.Main')",
       }) {
    EXPECT_EQ(ErrorOf(code), "") << code;
  }
}

TEST_F(Scripts, ErrorsAreCatchableAndTellWhere) {
  const struct {
    const char *code, *error;
  } cases[] = {
      {"\nCS.ScriptTest.Hero.Spawn(u)",
       "script:2: ScriptTest.Hero.Spawn: ScriptTest.IPoolItem expected, got ScriptTest.Unit"},
      {"local ok, e = pcall(u.Fail, u, 'a text long enough to be allocated'); error(e, 0)",
       "to be allocated!"},
      {"u:Take(nil)", "ScriptTest.Unit.Take: ScriptTest.Unit expected, got nil"},
      {"u.Add(CS, 1, 2)",
       "ScriptTest.Unit.Add, its object: ScriptTest.Unit expected, got a table (is it called with ':'?)"},
      {"CS.ScriptTest.Hero:Spawn(u)", "ScriptTest.Hero.Spawn, called with ':' in place of '.'"},
      {"CS.ScriptTest.EColor('Red')", "ScriptTest.EColor has no constructor"},
      {"u.Add(io.stdout, 1, 2)", "got a userdata"},
      {"h.Rage(u)", "ScriptTest.Hero expected, got ScriptTest.Unit"},
      {"u:Add('x', 2)", "ScriptTest.Unit.Add, argument 1: a whole number expected, got a string"},
      {"u:Add(1)", "argument 2: a number expected, got no value"},
      {"u:Add(1 << 32, 2)", "to 4294967295 expected, got 4294967296"},
      {"CS.ScriptTest.Unit.OnDestroy = 5", "ScriptTest.Unit.OnDestroy: a function expected, got 5"},
      {"u.name = {}", "ScriptTest.Unit.name: a string expected, got a table"},
      {"u.color = 'Blu'", "ScriptTest.EColor (Red, Green, Blue) expected, got a string"},
      {"u.path = {1, 'x'}", "ScriptTest.Unit.path[2]: a whole number expected, got a string"},
      {"CS.ScriptTest.Unitt()", "there is no class CS.ScriptTest.Unitt"},
      {"CS.Preference.Set('a', 1)", "there is no class CS.Preference"},
      {"CS.Preference.OnSet = print", "there is no class CS.Preference"},
      {"CS.Preference = print", "cannot set CS.Preference"},
      {"u:Letter(9)", "ScriptTest.Unit.Letter: index 9 is out of range: the count is 3"},
      {"u:Hit({})", "no overload of ScriptTest.Unit.Hit takes a table, only ("},
      {"u.nothing = 1", "ScriptTest.Unit has no member 'nothing'"},
      {"u.Fixed = 1", "cannot set 'Fixed'"},
      {"return u.nothing", "ScriptTest.Unit has no member 'nothing'"},
      {"u.path = {1}; return u.path[1]", "index 1 is out of range: the count is 1"},
      {"require 'Nowhere'", "no script 'Nowhere.lua'"},
      {"require 'Battle.Broken'", "Battle/Broken.lua:1:"},
      {"require 'Compiled'", "attempt to load a binary chunk"},
      {"assert(load(string.dump(function() end)))", "attempt to load a binary chunk"},
      {"local function f() error('deep') end f()", "stack traceback"},
  };
  for (const auto& c : cases)
    EXPECT_NE(ErrorOf(c.code).find(c.error), std::string::npos) << c.code << ErrorOf(c.code);
}

TEST_F(Scripts, AnErrorJumpsOverNoDestructor) {
  struct Local {
    int& count;
    ~Local() { ++count; }
  };
  int cleaned = 0;
  const auto unit = Make<Unit>();
  unit->onHit = [&](int n) {
    const Local local{cleaned};
    if (n) throw std::runtime_error("inside");
    return FindScript<int()>("Fail")();
  };
  Unit::OnDestroy = [&](int n) { unit->Hit(n); };
  RunScript("function Fail() error('from the script') end  hook = CS.ScriptTest.Unit.OnDestroy");
  for (int i = 0; i < 300; ++i) EXPECT_THROW(Unit::OnDestroy(i % 2), std::runtime_error);
  EXPECT_EQ(cleaned, 300);
  Unit::OnDestroy = nullptr;
}

TEST_F(Scripts, ARestartEmptiesEverySlot) {
  Delegate<void(int)>& hook = Unit::OnDestroy;
  RunScript("CS.ScriptTest.Unit.OnDestroy = function(i) seen = i end");
  hook(3);
  const Delegate<void(int)> copy = hook;
  RunScript("assert(seen == 3); CS.ScriptTest.Unit.OnDestroy = CS.ScriptTest.Unit.OnDestroy");
  EXPECT_EQ(copy, hook) << "the same function gives equal delegates";
  releaseForScripts = [&] { hook(4), throw std::runtime_error("broken"); };
  ReleaseScriptFunctions();
  releaseForScripts = nullptr;
  RunScript("assert(seen == 4)");
  EXPECT_TRUE(!hook && !copy);
  EXPECT_THROW(copy(1), NullReference);
}

TEST_F(Scripts, HotfixesReplaceMethodsBeforeAndAfterTheirFirstCall) {
  const auto a = Make<Role>(), b = Make<Role>();
  const auto all = [&] {
    a->Die("x");
    return std::to_string(a->Hurt(1, b.Get())) + a->Name() + (&a->Nearest(*b) == a.Get() ? "self" : "other") +
           std::to_string(int(Role::Half(8)));
  };
  constexpr const char* kFixes = R"(local Role = CS.ScriptTest.Role
      lumo.hotfix(Role, 'Hurt', function(self, damage, from) return damage + from.hp end)
      lumo.hotfix(Role, 'Die', function(self, why) died = why end)
      lumo.hotfix(Role, 'Name', function(self) return died .. '!' end)
      lumo.hotfix(Role, 'Nearest', function(self, other) return other end)
      lumo.hotfix(Role, 'Half', function(v) return v end))";
  RunScript(kFixes);
  EXPECT_EQ(all(), "11x!other8");
  RunScript("assert(lumo.hotfix(CS.ScriptTest.Role, 'Half', nil))");
  EXPECT_EQ(Role::Half(8), 4);
  ReleaseScriptFunctions();
  EXPECT_EQ(all(), "9xself4");
  RunScript(kFixes);
  EXPECT_EQ(all(), "11x!other8");
}

TEST_F(Scripts, AHotfixGivesAllResults) {
  const CaughtLog log;
  const auto role = Make<Role>();
  const auto divide = [&](int number) {
    int rest = -1;
    const bool whole = role->Divide(3, number, rest);
    return std::to_string(whole) + " " + std::to_string(number) + " " + std::to_string(rest);
  };
  const struct {
    const char* fix;
    std::string result;
  } cases[] = {{"return true, number + by, 9", "1 10 9"},
               {"return true", "1 7 -1"},
               {"return nil, nil, 5", "refused"},
               {"error('no')", "refused"},
               {"lumo.hotfix(Role, 'Divide', nil) return self:Divide(by, number * 10)", "0 23 1"}};
  RunScript("Role = CS.ScriptTest.Role");
  for (const auto& [fix, result] : cases) {
    RunScript(std::string("lumo.hotfix(Role, 'Divide', function(self, by, number) ") + fix + " end)");
    std::string got = "refused";
    Guarded([&] { got = divide(7); });
    EXPECT_EQ(got, result) << fix;
  }
}

TEST_F(Scripts, WhatCannotBeReplacedIsNamed) {
  CaughtLog log;
  RunScript(R"(local Role = CS.ScriptTest.Role
      assert(not lumo.hotfix(Role, 'Hrut', print) and not lumo.hotfix(Role, 'Locked', print))
      assert(not lumo.hotfix(CS.ScriptTest.Unit, 'Add', print) and not lumo.hotfix(Role, 'Half', 3))
      assert(not lumo.hotfix(nil, 'Half', print))
      assert(lumo.hotfix(Role, 'Double', function(self, n) return self.hp + n end)) -- known to scripts alone
      local role = Role()
      assert(role:Double(1) == 11 and lumo.hotfix(Role, 'Double') and role:Double(1) == 2))",
            "Fixes.lua");
  RunScript("lumo.hotfix(CS.ScriptTest.Role, 'Double', function() return 0 end)");
  RestartScripts();
  RunScript("assert(CS.ScriptTest.Role():Double(1) == 2)");
  for (const char* name : {"'Hrut'", "'Locked'", "'Add'", "'Half'"})
    EXPECT_NE(log.Text().find(name), std::string::npos) << log.Text();
  EXPECT_EQ(log.Text().find("Fixes.lua:2: "), 0u);
  EXPECT_EQ(log.Count(LogKind::Error), 5);
}

// All that scripts find, with values: "_G.math.pi = 3.1415926535898", "_G.print = C".
constexpr const char* kPicture = R"lua(
  local lines, above = {}, {}
  local function Walk(path, value)
    local kind = type(value)
    if kind == "function" then kind = debug.getinfo(value, "S").what end
    lines[#lines + 1] = path .. " = " .. ((kind == "number" or kind == "string") and tostring(value) or kind)
    if above[value] then return end
    above[value] = true
    for key, inner in next, kind == "table" and value or {} do Walk(path .. "." .. tostring(key), inner) end
    if debug.getmetatable(value) then Walk(path .. "'s metatable", debug.getmetatable(value)) end
    above[value] = nil
  end
  for _, root in ipairs {_G, true, print, coroutine.create(print)} do Walk(type(root), root) end
  table.sort(lines)
  print(table.concat(lines, "\n")))lua";

TEST_F(Scripts, ARestartGivesBackFirstValues) {
  CaughtLog log;
  RestartScripts();
  RunScript(kPicture);
  RunScript(R"lua(
    local color, unit = CS.ScriptTest.EColor, CS.ScriptTest.Unit("Ann")
    setmetatable({}, {__gc = function() Ghost = true end})
    rawset(color, "Red", 99)
    rawset(CS, "Old", function() end)
    lumo.hotfix = print
    debug.getmetatable(unit).__tostring = function() return "?" end
    debug.getmetatable(none).__len = nil
    debug.setmetatable(true, {__index = {}})
    debug.setmetatable(print, {__index = {}})
    getmetatable("").__index = function() end
    getmetatable(io.stdout).__index.write = nil
    io.output(io.stderr)
    package.loaded.string, package.searchers[2], package.path = {}, nil, "?"
    math.pi, math.random, table.insert = 3, function() return 4 end, nil
    collectgarbage("generational")
    collectgarbage("stop")
    local set, lock = setmetatable, {__index = function(_, name) error("no " .. name) end, __metatable = "locked"}
    require, next, pairs, type, debug.getinfo, _VERSION, Own = error, nil, nil, print, print, nil, 1
    set(_G, lock)
    debug.sethook(function() error("hooked") end, "l"))lua");
  RestartScripts();
  RunScript(kPicture);
  ASSERT_EQ(log.entries.size(), 2u) << log.Text();
  EXPECT_GT(log.entries[0].message.size(), 5000u);
  EXPECT_EQ(log.entries[0].message, log.entries[1].message);
  RunScript(R"(assert(collectgarbage("isrunning") and collectgarbage("incremental") == "incremental")
      assert(not debug.gethook() and io.output() == io.stdout and require("Battle.Main").name == "Battle.Main")
      assert(CS.ScriptTest.EColor.Red == 0 and tostring(CS.ScriptTest.Unit("Ann")):find("ScriptTest")))");
}

TEST_F(Scripts, ARestartClosesTheFilesOfTheOldScripts) {
  const TemporaryFolder folder;
  RunScript("left = io.open('" + (folder / "left.txt") + "', 'w') left:write('all')");
  RestartScripts();
  EXPECT_EQ(ReadFile(folder / "left.txt"), "all");
}

TEST_F(Scripts, ADestroyedObjectIsNone) {
  App app;
  const auto panel = SceneObject::Create("Panel");
  RunScript("panel = CS.platform.SceneObject.Find('Panel'); assert(panel.name == 'Panel' and panel ~= none)");
  DestroyNow(panel);
  EXPECT_EQ(ErrorOf("assert(panel == none and CS.platform.SceneObject.Find('Panel') == nil)"), "");
  for (const char* use : {"panel:SetActive(true)", "panel.name = 'Late'", "return panel.layer"})
    EXPECT_NE(ErrorOf(use).find(": platform.SceneObject expected, got a destroyed object"),
              std::string::npos);
}

TEST_F(Scripts, PrintGoesToTheLog) {
  CaughtLog log;
  RunScript("print('a', 1, nil, u)");
  EXPECT_EQ(log.Text().substr(0, 25), "a\t1\tnil\tScriptTest.Unit #");
  RunScript(
      "warn('@on') warn('a', 'b') setmetatable({}, {__gc = function() error('late') end}) collectgarbage()");
  ASSERT_EQ(log.entries.size(), 3u);
  EXPECT_EQ(log.entries[1].message, "ab");
  EXPECT_NE(log.entries[2].message.find("script:1: late"), std::string::npos);
}

}  // namespace
