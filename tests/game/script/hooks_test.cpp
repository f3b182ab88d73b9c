#include "platform/canvas/layout.h"
#include "scripted_screen.h"
#include "support/played_game.h"
#include "ui/components/lists/self_sizing_item.h"
#include "ui/components/text/extend_text.h"

using namespace platform;

namespace {

class Hooks : public ScriptedScreen {
 protected:
  // A list with rows of 50 in a view of 200, which scripts know as `view`.
  Ref<RecyclingView> ShowView(const std::string& className, const std::string& itemComponents = "") {
    const Node list =
        Show(R"({"name": "list", "rect": {"sizeDelta": [200, 200]}, "components": [{"class": "Image"},
      {"class": ")" +
             className + R"(", "content": "rows", "itemTemplates": ["row"], "inertia": false}],
      "children": [{"name": "row", "active": false, "rect": {"sizeDelta": [100, 50]}, "components": [)" +
             itemComponents + R"(]},
        {"name": "rows", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1]}}]})");
    Set("view", list->Get<RecyclingView>());
    return list->Get<RecyclingView>();
  }
};

TEST_F(Hooks, PointerEventsReportTheirIds) {
  const Node pad = Show(R"({"name": "pad", "components": [{"class": "Image"}]})");
  Lua(R"(
    L = CS.EventTriggerCsListener
    function L._baseEventDataEvent(id, event, data) note(id, event, data and data.position.x) end
    function L._objectDestroyEvent(id) note('gone', id == padId) end
    padId = pad:Id()
    L.SetEventTriggerListenerEvent(1, pad, 0, false)
    for _, event in ipairs {0, 1, 4, 8, 10, 12, 16, 17} do L.SetEventTriggerListenerEvent(7, pad, event, false) end)");
  Tap(5, 0);
  EXPECT_EQ(Lua(), "7,1,205 7,4,205 7,0,205");
  Touch(Event::FingerDown, 0, 0);
  Frames(8);
  Touch(Event::FingerMove, 90, 0);
  Touch(Event::FingerUp, 90, 0);
  EXPECT_EQ(Lua(), "7,1,200 7,16,nil 7,8,290 7,4,290 7,10,290");
  DestroyNow(pad);
  EXPECT_EQ(Lua(), "gone,true");
}

TEST_F(Hooks, ThePlatformsTriggerCountsItsOwnWayAndAddsUp) {
  Show(R"({"name": "pad", "components": [{"class": "Image"}]})");
  Lua("L = CS.EventTriggerCsListener function L._pointerEventDataEvent(id, event, data) note(id, event, "
      "data.clickCount) end "
      "L.AddAmbrelEvent(1, pad, 4) L.AddAmbrelEvent(2, pad, 4)");
  Tap(0, 0);
  EXPECT_EQ(Lua("L.ClearAmbrelEvent(pad) L.ClearAmbrelEvent(canvas)"), "1,4,1 2,4,1");
  Tap(0, 0);
  EXPECT_EQ(Lua(), "");

  Lua("function L._pointerEventDataEvent(id) note(id) if id < 9 then L.AddAmbrelEvent(id + 1, pad, 4) end "
      "end "
      "L.AddAmbrelEvent(1, pad, 4)");
  Tap(0, 0);
  EXPECT_EQ(Lua(), "1") << "what a hook binds waits for the next click";
}

TEST_F(Hooks, LinksReportTheirText) {
  const auto text = Show(R"({"name": "chat", "components": [{"class": "ExtendText"}]})")->Get<ExtendText>();
  Lua("H = CS.ExtendTextHelp H._hrefClickEvent = note H.AddOnHrefClickEvent(3, chat) H.SetEmojiScale(2, "
      "H.GetExtendText(chat))");
  text->onHrefClick("12,34");
  EXPECT_EQ(Lua("H.ClearOnHrefClickEvent(chat)"), "3,12,34");
  EXPECT_TRUE(!text->onHrefClick && text->emojScale == 2);
  EXPECT_TRUE(Refuses("H.GetExtendText(nil)", "ExtendTextHelp.GetExtendText 不能传递null"));
}

TEST_F(Hooks, AListAsksForItsRows) {
  const Ref<RecyclingView> view = ShowView("RecyclingListView");
  const auto run = [&](const char* chunk) {
    Lua(std::string("asked = 0 ") + chunk);
    Frames(1);
    return Lua("note(asked > 0, H.GetListViewItem(view, 0) ~= nil, H.GetListViewItem(view, 40) ~= nil)");
  };
  Lua(R"(H, viewId = CS.RecyclingListViewHelp, view:Id()
    function H.onRefreshEvent(id, index) assert(id == viewId) asked = asked + 1 return H.NewListViewItem(view, 'row') end
    function H.onDestroyEvent(id) note(id == viewId) end
    H.onEndDragEvent = note)");
  EXPECT_EQ(run("H.InitListView(view, 100, 40)"), "true,false,true");
  EXPECT_EQ(run(""), "false,false,true");
  EXPECT_EQ(run("H.RefreshListViewItemAll(view, -1, false)"), "true,false,true");
  EXPECT_EQ(run("H.RefreshListViewItemAll(view, 90, false)"), "true,false,true");
  EXPECT_EQ(view->ItemCount(), 90);
  EXPECT_EQ(run("H.RefreshListViewItemAll(view, 90, true)"), "true,true,false");

  run("H.SetViewItemSize(view, 0, 80) H.SetViewItemSize(view, 50, 80) H.OnItemSizeChanged(view, 0)");
  EXPECT_EQ(view->ShownItem(0)->object->Position().y - view->ShownItem(1)->object->Position().y, 65);
  EXPECT_EQ(Lua("note(H.NewListViewItem(view, 'none')) H.RegisterEndDragEvent(view, 6)"), "nil");
  Drag(0, 60);
  EXPECT_EQ(Lua("H.UnRegisterEndDragEvent(view)"), "6,0");
  Drag(0, 60);
  DestroyNow(view->object);
  EXPECT_EQ(Lua(), "true");
}

TEST_F(Hooks, AGridHasHooksOfItsOwn) {
  const Ref<RecyclingView> view = ShowView("RecyclingGridView");
  Lua(R"(H = CS.RecyclingGridViewHelp
    CS.RecyclingListViewHelp.onDestroyEvent = error
    function H.onRefreshEvent(id, index) note(index) return H.NewViewItem(view, 'row') end
    function H.onDestroyEvent() note 'gone' end)");
  EXPECT_EQ(Lua("H.InitGridView(view, 3)") + (Frames(1), ""), "0 1 2");
  EXPECT_EQ(Lua("H.SetItemCount(view, 2, true) note(H.GetItemByItemIndex(view, 1) ~= nil, "
                "H.GetItemByItemIndex(view, 2))"),
            "0 1 true,nil");
  EXPECT_TRUE(Refuses("H.NewViewItem(view, 'none')"));
  DestroyNow(view->object);
  EXPECT_EQ(Lua(), "gone");
}

TEST_F(Hooks, ACarouselTellsItsCellsAndWhereItRests) {
  Show(R"({"name": "cards", "components": [{"class": "ScrollPositionController"},
    {"class": "ScrollCardView", "cellTemplate": "cell"}], "children": [{"name": "cell", "active": false, "rect": {}}]})");
  Lua(R"(H, view, places = CS.ScrollCardViewHelp, cards:GetComponent 'ScrollCardView', {}
    function H._cellUpdateEvent(id, cell, index, place) places[index] = id == view:Id() and place end
    function H._cellMoveEndEvent(id, index) note(id == view:Id(), index) end
    H.SetCellUpdateEvent(view) H.AddCellMoveEndEvent(view) H.UpdateDataCount(view, 3) H.ScrollTo(view, 2, .1))");
  Frames(9);
  EXPECT_EQ(Lua("note(places[2]) H.ClearCellMoveEndEvent(view) H.ScrollTo(view, 3, .1)"), "true,2 0.5");
  Frames(9);
  EXPECT_EQ(Lua("note(places[3])"), "0.5");
}

TEST_F(Hooks, ASelfSizingItemTellsItsListOnlyTheFirstTime) {
  const Ref<RecyclingView> view =
      ShowView("RecyclingListView", R"({"class": "RecyclingListItemEx", "LayoutList": ["row", null]},
    {"class": "LayoutElement", "preferredHeight": 80}, {"class": "ContentSizeFitter", "verticalFit": "PreferredSize"})");
  Lua(R"(H = CS.RecyclingListViewHelp
    function H.onRefreshEvent()
      local row = H.NewListViewItem(view, 'row')
      row:GetComponent 'RecyclingListItemEx':CalculateLayout()
      return row
    end
    H.InitListView(view, 2, 0))");
  const Ref<SceneObject> first = view->ShownItem(0)->object;
  EXPECT_EQ(first->Size().y, 50);
  Frames(2);
  EXPECT_EQ(view->content->Size().y, 160);
  first->Get<LayoutElement>()->preferredHeight = 20;
  first->Get<RecyclingListItemEx>()->CalculateLayout();
  EXPECT_EQ(first->Size().y, 20);
  Frames(2);
  EXPECT_EQ(view->content->Size().y, 160);
}

TEST(HooksAndHandles, StartAnewAfterARestart) {
  PlayedGame played;
  played.Boot();
  const auto use = [&] {
    played.Lua(R"(
      local Api, List, Listener = CS.LumoCall.GoApi, CS.RecyclingListViewHelp, CS.EventTriggerCsListener
      assert(not (Api.onMainObjectDestroyEvent or CS.ScrollCardViewHelp._cellUpdateEvent or CS.RecyclingGridViewHelp.onDestroyEvent))
      told = 0
      local function tell() told = told + 1 end
      Api.onMainObjectDestroyEvent, List.onDestroyEvent, Listener._objectDestroyEvent = tell, tell, tell
      CS.ScrollCardViewHelp._cellUpdateEvent, CS.RecyclingGridViewHelp.onDestroyEvent = tell, tell
      local lasting, brief = CS.platform.SceneObject.Create 'lasting', CS.platform.SceneObject.Create 'brief'
      lasting:KeepAcrossLoads()
      assert(Api.ToMainObjectId(lasting) == 1 and Api.ToMainObjectId(brief) == 2)
      brief:AddComponent 'RecyclingListView'
      Listener.SetEventTriggerListenerEvent(1, brief, 0, false)
      brief:Destroy())");
    played.Step(1);
    played.Lua("assert(told == 3, told)");
  };
  use();
  played.Restart();
  use();
}

}  // namespace
