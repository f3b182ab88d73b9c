/*
 * Checks which registered rectangles a clipping view reports as coming into sight or leaving it.
 * The fixture writes each report as a sign and an id, so one string shows both what was told in a
 * frame and in which order. Scripts get their reports through handlers that belong to the class,
 * so a view's id comes with each.
 */
#include "ui/components/lists/rect_clipping.h"

#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

class RectClipping : public WidgetStage {
 protected:
  std::string ToldInAFrame() {
    Frame();
    return std::exchange(told, "");
  }
  void Note(std::int64_t id, bool inView) { told += (inView ? "+" : "-") + std::to_string(id); }

  Ref<UIRectClipping> view = Put<UIRectClipping>();
  std::string told;
};

TEST_F(RectClipping, ChangesAreToldInTheOrderOfRegistration) {
  view->_viewContent = SceneObject::Create("content", view->object);
  view->_viewChangeEvent = [this](std::int64_t id, bool inView) { Note(id, inView); };
  view->AddViewObjectRect(9, -40, 0, 10, 10);
  view->AddViewObjectRect(2, 55, 0, 10, 10);  // touches the edge
  view->AddViewObjectRect(5, 0, 0, 10, 10);
  EXPECT_EQ(ToldInAFrame(), "+9+5");
  view->_viewContent->SetLocalPosition({-20, 0, 0});
  view->AddViewObjectRect(5, 1, 0, 10, 10);
  // With the content at -20, 9 spans -65 to -55 and is out, while 2 spans 30 to 40 and is in.
  // Registering 5 again only moves it, and as it stays in view nothing is told.
  EXPECT_EQ(ToldInAFrame(), "-9+2");
  EXPECT_TRUE(view->CurrentNumber == 3 && view->ShowNumber == 2);
  EXPECT_TRUE(view->RemoveViewObject(5) && view->RemoveViewObject(9) && !view->RemoveViewObject(9));
  view->AddViewObjectRect(5, 0, 0, 10, 10);
  EXPECT_TRUE(view->RemoveViewObject(2));
  // The removal of 2 is not told, but 5 counts as new after its own removal.
  EXPECT_EQ(ToldInAFrame(), "+5");
}

TEST_F(RectClipping, CallbacksMayChangeAnything) {
  for (int id = 0; id < 6; ++id) view->AddViewObjectRect(id, 0, 0, 1, 1);
  view->_viewChangeEvent = [this](std::int64_t id, bool inView) {
    Note(id, inView);
    view->UpdateImmediately();
    for (int gone = 0; gone < 4; ++gone) view->RemoveViewObject(gone);
    if (id == 4) view->ClearAllViewObject();
    view->AddViewObjectRect(id + 10, 0, 0, 1, 1);
    view->AddViewObjectRect(99, 0, 0, 1, 1);
    if (id == 14) DestroyNow(view->object);
  };
  // The report of 0 removes 1 to 3 and that of 4 clears 5, so these are not told. What a callback
  // adds waits for the next frame, in which 14 destroys the view before 99 has its turn.
  EXPECT_EQ(ToldInAFrame(), "+0+4");
  EXPECT_EQ(ToldInAFrame(), "+14");
}

TEST_F(RectClipping, ScriptsHearOfItByInstance) {
  Lua(R"(
    local view, told = New "Image":Object():AddComponent "UIRectClipping", {}
    local id = view:AddLuaEvent()
    CS.UIRectClipping._luaViewUpdateEvent = function(from) view:AddViewObjectRect(1 << 40, 0, 0, 1, 1) end
    CS.UIRectClipping._luaViewChangeEvent = function(...) told = {...} end
    view:UpdateImmediately()
    CS.UIRectClipping.Release()
    assert(told[1] == id and told[2] == 1 << 40 and told[3] and view.ShowNumber == 1))");
}

}  // namespace
