// What screens do all day: a call by handle, the node table of a new screen, a frame of a scrolled list.
#include "benches/bench.h"
#include "game/script/go_api.h"
#include "game/script/node_table.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/lists/recycling_view.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "platform/script/lua_values.h"
#include "platform/script/scripts.h"

using namespace platform;

namespace {

// The base constructor opens the scripts before the members of a derived fixture are made, and
// those members are gone again before this destructor closes the scripts.
struct Scripted {
  App app;
  Scripted() { OpenScripts(); }
  // ReleaseAll comes first, while the script state is still open. The app is a member and so
  // outlives both calls.
  ~Scripted() {
    LumoCall::GoApi::ReleaseAll();
    CloseScripts();
  }
};

// The nodes are known to the scripts already, so that the table alone is measured.
struct FiftyNodes : Scripted {
  Ref<UIGoTable> screen = SceneObject::Create("screen")->Add<UIGoTable>();
  // Holds the first table for the whole measurement, although the screen's own is replaced in each
  // round.
  ScriptTable known;
  FiftyNodes() {
    for (int i = 0; i < 50; ++i) {
      const Ref<SceneObject> node = SceneObject::Create("node", screen->object);
      // The keys run from obj_Node0 to obj_Node49.
      screen->uiNodeArray.push_back({"obj_Node" + std::to_string(i), node, node});
    }
    screen->PushGoTableObject();
    known = screen->GetLuaGoTable();
  }
};

// A frame that scrolls a list by one row, which a script fills; without the GPU's work.
double ScrolledFrame(int rows) {
  Scripted game;
  SetScreenSize({1280, 720});
  // The draws are collected as for a real picture and then dropped, so that they do not pile up
  // from frame to frame.
  game.app.render = [] {
    CollectDraws();
    FrameDraws().Reset();
  };
  // The view is 700 high and a row 70, so about ten rows are on the screen however long the list
  // is.
  const Ref<SceneObject> list = Instantiate(LoadTemplate(R"({"rect": {"sizeDelta": [380, 700]},
    "components": [{"class": "RectMask"}, {"class": "RecyclingListView", "content": "rows", "itemTemplates": ["row"]}],
    "children": [{"name": "row", "active": false, "rect": {"sizeDelta": [360, 70]}, "components": [{"class": "Label"}]},
                 {"name": "rows", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1]}}]})"),
                                            SceneObject::Create("Canvas")->Add<Canvas>()->object);
  ScriptTable::Globals().Set("view", list->Get<RecyclingListView>());
  ScriptTable::Globals().Set("rows", rows);
  RunScript(R"(
    local Help = CS.RecyclingListViewHelp
    function Help.onRefreshEvent(_, index)
      local row = Help.NewListViewItem(view, 'row')
      row:GetComponent 'Label'.text = ('%06d'):format(index)
      return row
    end
    Help.InitListView(view, rows, rows // 2))");
  const Ref<SceneObject> content = list->Child("rows");
  int frame = 0;
  // The divisor of 1000 turns nanoseconds into the microseconds that the figures promise.
  return Nanoseconds(
      [&] {
        // Frames 1 to 29 move by 70, which is one row, frames 30 to 59 by -70, and so on. The
        // content thus swings over some 30 rows and never runs off to an end of the list.
        const float way = ++frame / 30 % 2 ? -70 : 70;  // there and back
        content->SetLocalPosition(content->LocalPosition() + Vec3{0, way, 0});
        game.app.Step(1 / 60.0);
      },
      1000);
}

}  // namespace

FIGURE("scripts.handle_call", "ns") {  // with the loop around the call
  const Scripted game;
  // The function and the handle are locals that `run` captures, so the loop does not look them up
  // in the API table at each call.
  RunScript(R"(
    local Api = CS.LumoCall.GoApi
    local move, unit = Api.SetLocalPosition, Api.ToMainObjectId(CS.platform.SceneObject.Create 'unit')
    function run() for i = 1, 10000 do move(unit, i, 0.5, 2) end end)");
  // One timed call of `run` makes 10,000 moves, and the result is divided by as many.
  return Nanoseconds(FindScript<void()>("run"), 10000);
}

FIGURE("scripts.node_table", "ns") {
  const FiftyNodes game;
  return Nanoseconds([&] {
    // The screen gets an empty table first, so that each round starts the creation from the same
    // state.
    game.screen->SetLuaGoTable({});
    game.screen->CreateLuaGoTable();
  });
}

// A yardstick for scripts.node_table: the same 50 keys and objects set straight through Lua's C
// interface.
FIGURE("scripts.node_table_by_hand", "ns") {
  const FiftyNodes game;
  lua_State* L = ScriptState();
  return Nanoseconds([&] {
    // Room for 50 named fields is reserved at once, so the table need not grow while it is filled.
    lua_createtable(L, 0, 50);
    for (const UINodeInfo& node : game.screen->uiNodeArray) {
      ToLua(L, TypeOf<Ref<Object>>(), &node.Obj);
      lua_setfield(L, -2, node.KeyName.c_str());
    }
    // Takes the finished table off the stack, which would otherwise grow by one entry each round.
    lua_pop(L, 1);
  });
}

FIGURE("scripts.list_frame", "us") { return ScrolledFrame(100'000); }
// Compared with the figure above, this shows whether the length of the list matters, as the same
// number of rows is visible.
FIGURE("scripts.list_frame_short", "us") { return ScrolledFrame(100); }
