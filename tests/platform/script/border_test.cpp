// What crosses the border to Lua, and what each side's mistakes do to the other.
#include <gtest/gtest.h>

#include <map>

#include "base/any.h"
#include "base/hotfix.h"
#include "base/json.h"
#include "base/methods.h"
#include "base/script_forms.h"
#include "base/vector.h"
#include "platform/script/lua_entry.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"
#include "platform/script/time_limit.h"

using namespace platform;

namespace Border {

struct Row : Object {
  int id = 0;
  Row* link = nullptr;
  Array<Row*> links;
  SharedObject* region = nullptr;
  SharedObject* Keeper() override { return region; }
};
struct Rows : SharedObject {
  static inline int living = 0;
  Row first, second;
  Rows() {
    ++living;
    first.region = second.region = this;
    second.id = 2;
  }
  ~Rows() override { --living; }
  std::vector<Row*> All() { return {&first, &second}; }
};
struct Undescribed {};
struct Thing : SharedObject {
  int count = 1, serial = 7;
  std::vector<int> numbers, locked{1};
  std::vector<std::vector<int>> grid;
  std::vector<Array<float>> fine;
  static inline std::vector<int> common;
  std::vector<int> Numbers() const { return numbers; }
  void SetNumbers(std::vector<int> all) { numbers = std::move(all); }
  std::string_view label = "fixed";
  ScriptTable table;
  Delegate<void()> hook;
  void Fire() { hook(); }
  bool Place(Out<Vec3> place) const {
    place = Vec3{1, 2, 3};
    return true;
  }
  std::string_view Name() const {
    HOTFIX(this);
    return "body";
  }
  static inline Delegate<void()> lasting;
};
struct Heir : Thing {};
struct Words : SharedObject {
  std::map<std::string, int, std::less<>> all;
  int Count() const { return int(all.size()); }
};
struct Soldier : SharedObject {  // ends with its battle, even if a script holds it
  SharedObject* battle = nullptr;
  SharedObject* Keeper() override { return battle; }
};
struct Battle : SharedObject {
  Soldier soldier;
  Shared<SharedObject> kept;
  Battle() { soldier.battle = this; }
  Soldier* First() { return &soldier; }
};

DESCRIBE(Row, Object) { LOCALS(id, link, links); }
DESCRIBE(Rows, SharedObject) {
  CONSTRUCTORS(());
  METHODS(All);
}
DESCRIBE(Thing, SharedObject) {
  FIELDS(count);
  LOCALS(serial, numbers, locked, grid, fine, label, table, hook);
  RANGE(count, 1, 10);
  READ_ONLY(serial, locked);
  STATICS(lasting, common);
  PROPERTY(Both, Numbers, SetNumbers);
  PROPERTY(Seen, Numbers);
  CONSTRUCTORS(());
  METHODS(Fire, Place, Name, Numbers);
  METHOD("Close", [] { CloseScripts(); });
}
DESCRIBE(Heir, Thing) {}
DESCRIBE(Words, SharedObject) {
  HIDDEN(all);
  CONSTRUCTORS(());
  PROPERTY(Count, Count);
  METHOD("Item", [](Words& self, std::string_view key) {
    return Any(self.all.contains(key) ? Any(self.all.find(key)->second) : Any());
  });
  METHOD("Item", [](Words& self, std::string key, int value) { self.all[key] = value; });
}
DESCRIBE(Soldier, SharedObject) {}
DESCRIBE(Battle, SharedObject) {
  LOCALS(kept);
  CONSTRUCTORS(());
  METHODS(First);
}

struct Faulty {};
DESCRIBE(Faulty) {
  METHOD("Value", [](Undescribed) {});
  METHOD("Pointer", [](Vec3*) {});
  METHOD("Views", [](std::vector<std::string_view>) {});
  METHOD("Fine", [](const Vec3&, Out<Vec3>, std::vector<Row*>) {});
}

}  // namespace Border

namespace {

using Border::Thing;

class AtTheBorder : public testing::Test {
 protected:
  AtTheBorder() {
    OpenScripts();
    ScriptTable::Globals().Set("t", thing);
    RunScript(R"(function fails(text, f)
      local ok, e = pcall(f)
      assert(not ok and e:find(text, 1, true), e)
    end)");
  }
  ~AtTheBorder() override { CloseScripts(); }
  const Shared<Thing> thing = Make<Thing>();
};

TEST_F(AtTheBorder, MistakesAreErrorsAndChangeNothing) {
  for (const char* code : {
           "local ok, v = t:Place(); assert(ok and v.z == 3)",
           "fails('count must be from 1 to 10, not 11', function() t.count = 11 end); assert(t.count == 1)",
           "fails('cannot set', function() t.serial = 1 end); fails('cannot set', function() t.label = 'x' "
           "end)",
           "t.numbers = {1, 2}; fails('a whole number expected', function() t.numbers = {5, 'x', 6} end) "
           "assert(#t.numbers == 2 and t.numbers[0] == 1)",
           "t.grid = {{1}, {2, 3}}; t.fine = t.grid; assert(t.fine[1][1] == 3); t.fine[1][1] = .5 "
           "fails('grid[1][1]: a whole number expected, got 0.5', function() t.grid = t.fine end) "
           "assert(t.grid[1][1] == 3)",
           "local s = load('return {' .. ('[0] = 0,'):rep(64) .. '}')() for i = 30, 0, -1 do s[1 << i] = 1 "
           "end "
           "fails('too many holes', function() t.numbers = s end)",
           "assert(tostring(setmetatable({}, getmetatable(CS.platform.Vec3()))):find('table')); "
           "collectgarbage()",
           "assert(getmetatable(CS).__index == nil and getmetatable(CS.Border.Thing).__call == nil)",
           "setmetatable({}, {__gc = function(self) late = self.list end}).list = t.numbers collectgarbage() "
           "collectgarbage() "
           "assert(#late == 0 and not pcall(function() return late[0] end))",
           "t.hook = function() coroutine.wrap(t.Fire)(t) end; fails('stack overflow', function() t:Fire() "
           "end)",
           "t.hook = function() thread = coroutine.running() end "
           "local co = coroutine.create(t.Fire); assert(coroutine.resume(co, t) and thread == co)",
       }) {
    EXPECT_NO_THROW(RunScript(code)) << code;
  }
  EXPECT_THROW(ReadJson(R"({"count": 0})", TypeOf<Thing>(), thing.Get()), JsonError);
  EXPECT_EQ(thing->count, 1);
}

TEST_F(AtTheBorder, AnItemIsSetWhereItsListWasReadOrRefused) {
  for (const char* code : {
           "t.numbers[1] = 9; assert(t.numbers[0] == 1 and t.numbers[1] == 9)",
           "local a, b = t.numbers, t.Both; a[0] = 8; b[1] = 9; assert(a[0] == 8 and t.numbers[0] == 8 and "
           "t.numbers[1] == 9)",
           "t.grid = {{1}, {2, 3}}; t.grid[1][0] = 9; assert(t.grid[1][0] == 9 and t.grid[1][1] == 3)",
           "local T = CS.Border.Thing; T.common = {1}; T.common[0] = 9; assert(T.common[0] == 9)",
           "local own = t:Numbers(); own[0] = 9; assert(own[0] == 9 and t.numbers[0] == 1)",
           "local l = t.locked; fails('cannot set', function() l[0] = 9 end); assert(l[0] == 1 and "
           "t.locked[0] == 1)",
           "fails('cannot set', function() t.Seen[0] = 9 end)",
           "local old = t.numbers; t.numbers = {}; fails('out of range', function() old[0] = 9 end)",
           "local rows, far = CS.Border.Rows():All(), CS.Border.Rows():All()[0]; local row = rows[0] "
           "row.links = {row}; row.links[0] = rows[1]; fails('can link only', function() row.links[0] = far "
           "end) "
           "assert(row.links[0] == rows[1])",
       }) {
    thing->numbers = {1, 2};
    EXPECT_NO_THROW(RunScript(code)) << code;
  }
}

TEST_F(AtTheBorder, ATextIsAKeyWhereItemTakesOne) {
  RunScript(R"(local words = CS.Border.Words()
    words['P_Q'] = 3
    assert(words['P_Q'] == 3 and words.none == nil and words.Count == 1)
    fails("has no member '5'", function() return words[5] end))");
}

TEST_F(AtTheBorder, WhatEndsWithAnotherIsNotKept) {
  RunScript(R"(local battle, other = CS.Border.Battle(), CS.Border.Battle()
    fails('ends with what it belongs to', function() other.kept = battle:First() end)
    other.kept = battle)");
}

TEST_F(AtTheBorder, AnEndlessCallIsEndedWhateverItCatches) {
  SetScriptSeconds(1);
  try {
    RunScript(R"(
      while true do
        pcall(function() coroutine.wrap(function()
          local last <close> = setmetatable({}, {__close = function() while true do end end})
          xpcall(function() while true do end end, function() while true do end end)
        end)() end)
      end)",
              "Endless.lua");
    ADD_FAILURE();
  } catch (const ScriptError& error) {
    EXPECT_TRUE(std::string_view(error.what()).starts_with("Endless.lua:")) << error.what();
  }
  SetScriptSeconds(10);
  RunScript("for i = 1, 1000 do n = i end coroutine.wrap(function() n = n + 1 end)() assert(n == 1001)");
}

TEST_F(AtTheBorder, FailedEntriesLeaveTheStackAsItWas) {
  RunScript("function Take() end; Raising = setmetatable({}, {__index = function() error('no') end})");
  const auto take = FindScript<void(int, Border::Undescribed)>("Take");
  EXPECT_THROW(take(1, {}), ScriptError);
  EXPECT_THROW(FindScriptFunction("Raising.Start"), ScriptError);
  EXPECT_FALSE(FindScriptFunction("Take.Further"));
  EXPECT_EQ(lua_gettop(ScriptState()), 0);
}

TEST_F(AtTheBorder, PlainPointersKeepTheirRegionAndStayInIt) {
  RunScript(R"(rows = CS.Border.Rows():All(); collectgarbage(); collectgarbage()
    assert(rows[1].id == 2)
    rows[0].link = rows[1]
    fails('can link only', function() rows[0].link = CS.Border.Rows():All()[1] end)
    assert(rows[0].link == rows[1]); collectgarbage(); collectgarbage())");
  EXPECT_EQ(Border::Rows::living, 1);
  RunScript("rows = nil; collectgarbage(); collectgarbage()");
  EXPECT_EQ(Border::Rows::living, 0);

  auto unkept = std::make_unique<Border::Row>();
  ScriptTable::Globals().Set("rows", std::vector{unkept.get()});
  unkept.reset();
  RunScript("assert(#rows == 1 and rows[0] == nil)");
}

TEST_F(AtTheBorder, AHotfixIsSetByScriptsAndItsTextLasts) {
  RunScript(
      "n = 0; lumo.hotfix(CS.Border.Heir, 'Name', function() n = n + 1; return ('x'):rep(50) .. n end)");
  const std::string_view first = thing->Name(), second = thing->Name();
  RunScript(
      "lumo.hotfix(CS.Border.Thing, 'Name', nil); collectgarbage(); for i = 1, 99 do s = ('y'):rep(51) end");
  EXPECT_EQ(first, std::string(50, 'x') + "1");
  EXPECT_EQ(second.back(), '2');
  EXPECT_EQ(thing->Name(), "body");
}

TEST_F(AtTheBorder, ClosingScriptsGiveTheProgramNothingToKeep) {
  RunScript(R"(local Thing = CS.Border.Thing
    last = setmetatable({}, {__gc = function() Thing.lasting = function() end end})
    Thing.Close()
    fails('scripts are closed', function() Thing.lasting = print end)
    t.count = 5)");
  EXPECT_EQ(thing->count, 5) << "a running script goes on to its end";
  EXPECT_FALSE(ScriptsAreOpen() || Thing::lasting);
  EXPECT_THROW(RunScript(""), ScriptError);
}

TEST_F(AtTheBorder, ATableIsHeld) {
  const ScriptTable table = thing->table = ScriptTable::Create();
  table.Set("a.b", "plain key");
  table.Set("panel", ScriptTable::Create());
  table.Set(ScriptTable::Path("panel.owner"), thing);
  table.Set(1, 2.5);
  RunScript(R"(collectgarbage()
    assert(t.table['a.b'] == 'plain key' and t.table.panel.owner == t and t.table[1] == 2.5)
    t.table.name = 'set'; same = t.table
    t.table = setmetatable({}, {__index = function() error('no') end}))");
  EXPECT_EQ(table.Get<std::string>("name"), "set");
  EXPECT_EQ(table.Get<Shared<Thing>>(ScriptTable::Path("panel.owner")), thing);
  EXPECT_EQ(table.Get<int>(ScriptTable::Path("missing.count")), 0);
  EXPECT_EQ(table.Length(), 1);
  EXPECT_EQ(ScriptTable::Globals().Get<ScriptTable>("same"), table);
  EXPECT_THROW(table.Set(ScriptTable::Path("missing.count"), 1), ScriptError);
  EXPECT_THROW(table.Get<int>("panel"), ScriptError);
  EXPECT_THROW(thing->table.Get<int>("any"), ScriptError);

  ReleaseScriptFunctions();
  EXPECT_THROW(table.Set("name", nullptr), NullReference);
  RunScript("assert(t.table == nil)");
}

TEST(ScriptForms, WhatCannotWorkIsNamed) {
  const std::string faults = CheckScriptForms(TypeOf<Border::Faulty>());
  for (const char* member : {"::Value: ", "::Pointer: ", "::Views: "})
    EXPECT_NE(faults.find(member), faults.npos) << member;
  EXPECT_EQ(faults.find("Fine"), faults.npos);
}

}  // namespace
