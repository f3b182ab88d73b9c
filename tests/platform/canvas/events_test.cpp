// The events that the objects of an interface get from a scripted finger, as text.
#include "base/type.h"
#include "platform/canvas/image.h"
#include "stage.h"

namespace platform {
namespace {

std::string heard;

void Hear(const Component& who, std::string_view what) {
  heard += who.object->name + "." + std::string(what) + " ";
}

class Toucher : public Component,
                public HoverHandler,
                public PressHandler,
                public ClickHandler,
                public SelectionHandler {
 public:
  void OnPointerEnter(PointerEventData&) override { Hear(*this, "enter"); }
  void OnPointerExit(PointerEventData&) override { Hear(*this, "exit"); }
  void OnPointerDown(PointerEventData&) override {
    Hear(*this, "down");
    EventSystem::Current()->SetSelected(object);
  }
  void OnPointerUp(PointerEventData&) override { Hear(*this, "up"); }
  void OnPointerClick(PointerEventData& data) override {
    Hear(*this, "click" + std::to_string(data.clickCount));
  }
  void OnSelect(BaseEventData&) override { Hear(*this, "select"); }
  void OnDeselect(BaseEventData&) override { Hear(*this, "deselect"); }
  void OnSubmit(BaseEventData&) override { Hear(*this, "submit"); }
  void OnCancel(BaseEventData&) override { Hear(*this, "cancel"); }
  void OnMove(AxisEventData& data) override { Hear(*this, "move" + std::string(NameOf(data.direction))); }
};
DESCRIBE(Toucher, Component) {}

class Dragger : public Component, public DragHandler, public DropHandler, public ScrollHandler {
 public:
  void OnInitializePotentialDrag(PointerEventData&) override { Hear(*this, "potential"); }
  void OnBeginDrag(PointerEventData&) override { Hear(*this, "begin"); }
  void OnDrag(PointerEventData& data) override { Hear(*this, "drag" + std::to_string(int(data.delta.x))); }
  void OnEndDrag(PointerEventData&) override { Hear(*this, "end"); }
  void OnDrop(PointerEventData& data) override { Hear(*this, "drop:" + data.draggedObject->name); }
  void OnScroll(PointerEventData& data) override {
    Hear(*this, "scroll" + std::to_string(int(data.scrollDelta.y)));
  }
};
DESCRIBE(Dragger, Component) {}

std::string Heard() {
  std::string text = std::exchange(heard, "");
  if (!text.empty()) text.pop_back();
  return text;
}

class Events : public Stage {
 protected:
  Events() {
    Heard();
    // A list on the left half with a button in it; a basket on the right half.
    Show(R"({"name": "list", "rect": {"anchorMin": [0, 0], "anchorMax": [0.5, 1], "sizeDelta": [0, 0]},
      "components": [{"class": "Image"}, {"class": "Dragger"}], "children": [
        {"name": "button", "rect": {"sizeDelta": [60, 40]}, "components": [{"class": "Image"}, {"class": "Toucher"}],
         "children": [{"name": "icon", "rect": {"sizeDelta": [20, 20]}, "components": [{"class": "Image"}]}]}]})");
    Show(R"({"name": "basket", "rect": {"anchorMin": [0.5, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
      "components": [{"class": "Image"}, {"class": "Dragger"}]})");
    Frame();
  }
};

TEST_F(Events, ATapReachesTheNearestWhoHandlesIt) {
  Down(50, 50);
  EXPECT_EQ(Heard(), "button.enter button.down button.select list.potential");
  Up(52, 51);
  EXPECT_EQ(Heard(), "button.up button.click1 button.exit");
  Down(79, 50);
  Heard();
  Up(84, 50);
  EXPECT_EQ(Heard(), "button.exit button.up") << "let go beside it: no click";
  Tap(50, 5);
  EXPECT_EQ(Heard(), "button.deselect list.potential");
}

TEST_F(Events, ADragBeginsAfterSomeWayAndTakesThePress) {
  Down(50, 50);
  Heard();
  Move(55, 50);
  EXPECT_EQ(Heard(), "") << "a finger is never still";
  Move(65, 50);
  EXPECT_EQ(Heard(), "list.begin button.up list.drag10");
  Move(150, 50);
  EXPECT_EQ(Heard(), "button.exit list.drag85");
  Up(150, 50);
  EXPECT_EQ(Heard(), "basket.drop:list list.end");
}

TEST_F(Events, FingersAreApart) {
  Down(50, 50, 0);
  Down(150, 50, 1);
  Heard();
  Move(170, 50, 1);
  EXPECT_EQ(Heard(), "basket.begin basket.drag20");
  Up(50, 50, 0);
  EXPECT_EQ(Heard(), "button.up button.click1 button.exit");
  Touch(InputEvent::FingerCancel, 170, 50, 1);
  EXPECT_EQ(Heard(), "basket.end") << "nothing is dropped when the system takes the finger away";
}

TEST_F(Events, TheMouseHoversAndScrolls) {
  Input::Feed({.kind = InputEvent::MouseMove, .position = {50, 50}});
  Frame();
  EXPECT_EQ(Heard(), "button.enter");
  Input::Feed({.kind = InputEvent::Wheel, .value = {0, 3, 0}});
  Frame();
  EXPECT_EQ(Heard(), "list.scroll3");
  for (int i = 0; i < 2; ++i) {
    Input::Feed({.kind = InputEvent::MouseDown, .position = {50, 50}});
    Input::Feed({.kind = InputEvent::MouseUp, .position = {50, 50}});
    Frame();
    Frame();
  }
  EXPECT_EQ(Heard(),
            "button.down button.select list.potential button.up button.click1 button.down list.potential "
            "button.up button.click2");
}

TEST_F(Events, KeysGoToTheSelected) {
  Press(Key::Return);
  EXPECT_EQ(Heard(), "");
  Tap(50, 50);
  Heard();
  Press(Key::Return);
  Press(Key::Up);
  Press(Key::Back);
  EXPECT_EQ(Heard(), "button.submit button.moveUp button.cancel");
  SceneObject::Find("button")->SetActive(false);
  Press(Key::Return);
  EXPECT_EQ(Heard(), "") << "hidden: it has lost the keys";
  EXPECT_FALSE(events->Selected());
}

// The objects under a point, uppermost first, as masks, groups and canvases decide.
TEST_F(Events, HitsInOrder) {
  const auto hits = [&](float x, float y) {
    std::string names;
    for (const RaycastHit& hit : events->RaycastAll({x, y})) names += hit.object->name + " ";
    return names;
  };
  EXPECT_EQ(hits(50, 50), "icon button list ");
  EXPECT_EQ(hits(25, 50), "button list ");
  EXPECT_EQ(hits(199.5f, 50), "basket ");
  EXPECT_EQ(hits(250, 50), "");

  const auto veil = Show(R"({"name": "veil", "rect": {"sizeDelta": [200, 100]}, "components": [
    {"class": "Image"}, {"class": "CanvasGroup", "blocksRaycasts": false}]})");
  EXPECT_EQ(hits(25, 50), "button list ");
  veil->Get<CanvasGroup>()->blocksRaycasts = true;
  EXPECT_EQ(hits(25, 50), "veil button list ");

  SceneObject::Find("button")->Get<Image>()->raycastTarget = false;
  const auto popup = SceneObject::Find("list")->Add<Canvas>();
  popup->overrideSorting = true;
  popup->sortingOrder = 5;
  popup->object->Add<GraphicRaycaster>();
  EXPECT_EQ(hits(25, 50), "list veil ") << "it sorts for itself now";
  popup->object->SetLocalScale({1, 1, 0});
  EXPECT_EQ(hits(25, 50), "list veil ") << "depth does not matter";
}

}  // namespace
}  // namespace platform
