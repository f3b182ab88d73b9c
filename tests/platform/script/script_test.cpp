#include "platform/script/scripts.h"

#include <gtest/gtest.h>

#include "base/hotfix.h"
#include "base/methods.h"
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
};
DESCRIBE(Role, SharedObject) {
  FIELDS(hp, name);
  METHOD("Hotfix", [](std::string method, Delegate<void()> f) { SetHotfix(method, f.Script()); });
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
       "script:2: argument #1: ScriptTest::IPoolItem expected, got ScriptTest::Unit"},
      {"local ok, e = pcall(u.Fail, u, 'a text long enough to be allocated'); error(e, 0)",
       "to be allocated!"},
      {"u:Take(nil)", "null reference: argument #2"},
      {"u.Add(CS, 1, 2)", "ScriptTest::Unit expected, got table"},
      {"u.Add(io.stdout, 1, 2)", "got userdata"},
      {"h.Rage(u)", "ScriptTest::Hero expected, got ScriptTest::Unit"},
      {"u:Add('x', 2)", "argument #2: int expected, got string"},
      {"u:Hit({})", "no overload of Hit"},
      {"u.nothing = 1", "cannot set 'nothing'"},
      {"u.Fixed = 1", "cannot set 'Fixed'"},
      {"return u.nothing", "has no member 'nothing'"},
      {"u.path = {1}; return u.path[1]", "array index"},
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
  for (int i = 0; i < 300; ++i) {
    EXPECT_THROW(Unit::OnDestroy(i % 2), std::runtime_error);
  }
  EXPECT_EQ(cleaned, 300);
  Unit::OnDestroy = nullptr;
}

std::string steps;
const RestartStep second(2, [] { steps += "second"; }), early(1, [] { steps += "early "; });

TEST_F(Scripts, ARestartEmptiesEverySlotInOrder) {
  Delegate<void(int)>& hook = Unit::OnDestroy;
  RunScript("CS.ScriptTest.Unit.OnDestroy = function(i) seen = i end");
  hook(3);
  const Delegate<void(int)> copy = hook;
  RunScript("assert(seen == 3); CS.ScriptTest.Unit.OnDestroy = CS.ScriptTest.Unit.OnDestroy");
  EXPECT_EQ(copy, hook) << "the same function gives equal delegates";
  steps.clear();
  ReleaseScriptFunctions();
  EXPECT_EQ(steps, "early second");
  EXPECT_TRUE(!hook && !copy);
  EXPECT_THROW(copy(1), NullReference);
}

TEST_F(Scripts, HotfixesReplaceMethods) {
  const auto a = Make<Role>(), b = Make<Role>();
  const auto all = [&] {
    a->Die("x");
    return std::to_string(a->Hurt(1, b.Get())) + a->Name() + (&a->Nearest(*b) == a.Get() ? "self" : "other") +
           std::to_string(int(Role::Half(8)));
  };
  EXPECT_EQ(all(), "9xself4");
  RunScript(R"(local hook, r = CS.ScriptTest.Role.Hotfix, 'ScriptTest::Role::'
      hook(r .. 'Hurt', function(self, damage, from) return damage + from.hp end)
      hook(r .. 'Die', function(self, why) died = why end)
      hook(r .. 'Name', function(self) return died .. '!' end)
      hook(r .. 'Nearest', function(self, other) return other end)
      hook(r .. 'Half', function(v) return v end))");
  EXPECT_EQ(all(), "11x!other8");
  RunScript("CS.ScriptTest.Role.Hotfix('ScriptTest::Role::Half', nil)");
  EXPECT_EQ(Role::Half(8), 4);
  ReleaseScriptFunctions();
  EXPECT_EQ(all(), "8xself4");
}

TEST_F(Scripts, ADestroyedObjectIsNone) {
  App app;
  const auto panel = SceneObject::Create("Panel");
  RunScript("panel = CS.platform.SceneObject.Find('Panel'); assert(panel.name == 'Panel' and panel ~= none)");
  DestroyNow(panel);
  EXPECT_EQ(ErrorOf("assert(panel == none and CS.platform.SceneObject.Find('Panel') == nil)"), "");
  EXPECT_NE(ErrorOf("panel:SetActive(true)").find("null reference: none used as platform::SceneObject"),
            std::string::npos);
}

TEST_F(Scripts, PrintGoesToTheLog) {
  CaughtLog log;
  RunScript("print('a', 1, nil, u)");
  EXPECT_EQ(log.Text().substr(0, 26), "a\t1\tnil\tScriptTest::Unit #");
}

}  // namespace
