#include "platform/input/text_entry.h"
#include "support/caught_log.h"
#include "ui/components/input/clicks.h"
#include "ui/components/input/touches.h"
#include "ui/components/input/typing.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

// A listener in the middle of the screen, which notes the ids of its events; not those of hovering.
class Listener : public WidgetStage {
 protected:
  Listener() {
    for (const int id : {0, 1, 4, 8, 9, 10, 14, 15, 16})
      listener->Bind(id, [this, id](BaseEventData*) { heard.push_back(id); });
    listener->longPressTime = 10;
    Frame();
  }
  std::vector<int> Heard() { return std::exchange(heard, {}); }

  Ref<EventTriggerListener> below = EventTriggerListener::Get(Put<Empty4Raycast>()->object);
  Ref<EventTriggerListener> listener = EventTriggerListener::Get(Put<Empty4Raycast>()->object);
  std::vector<int> heard;
};

TEST_F(Listener, ASecondFingerIsRefused) {
  Down(90, 50);
  Down(110, 50, 1);
  Up(110, 50, 1);
  EXPECT_EQ(Heard(), std::vector{1});
  Up(90, 50);
  EXPECT_EQ(Heard(), (std::vector{4, 0}));
}

TEST_F(Listener, ALongPressRepeatsUntilTheProgramReturns) {
  Down(100, 50);
  Move(120, 50);
  EXPECT_EQ(Heard(), (std::vector{1, 8, 9}));
  listener->_downValue = 9.96f;
  for (int i = 0; i < 6; ++i) Frame();
  EXPECT_EQ(Heard(), (std::vector{16, 14, 14, 15, 14, 14, 15}));
  app->Pause(false);
  Frame();
  Up(120, 50);
  std::erase(heard, 0);
  EXPECT_EQ(Heard(), (std::vector{10, 4}));
}

TEST_F(Listener, SwitchedOffWhilePressedItForgetsThePress) {
  listener->longPressTime = .1f;
  Down(100, 50);
  listener->object->SetActive(false);
  Up(100, 50);
  listener->object->SetActive(true);
  Frame(.2);
  EXPECT_EQ(Heard(), std::vector{1});
  EXPECT_EQ(listener->GetPressCount(), 0);
}

TEST_F(Listener, PenetratingSendsADragBelow) {
  std::vector<EventTriggerType> got;
  const auto trigger = below->object->Add<EventTrigger>();
  for (const auto type : {EventTriggerType::Drag, EventTriggerType::PointerDown})
    trigger->Add(type, [&got, type](BaseEventData&) { got.push_back(type); });
  listener->penetrate = true;
  Down(100, 50);
  EXPECT_EQ(got, std::vector{EventTriggerType::Drag});
  EXPECT_EQ(Heard(), std::vector{1});
}

TEST_F(Listener, BothPinchesMeasureTheSameWithOppositeSigns) {
  float stretch = 0;
  listener->object->Add<DoubleTouchStretch>()->onStretchEvent = [&](float pixels) { stretch = pixels; };
  listener->pressMaxNumber = 2;
  Down(80, 50);
  Down(110, 50, 1);
  EXPECT_EQ(listener->GetCurrentMultiStretchDelta(), 0);
  Move(130, 50, 1);
  EXPECT_FLOAT_EQ(listener->GetCurrentMultiStretchDelta(), 20);
  EXPECT_FLOAT_EQ(stretch, -20);
}

TEST_F(Listener, ACallbackMayDestroyIt) {
  int destroyed = 0;
  EventTriggerListener::destroyingEvent = [&](EventTriggerListener&) { ++destroyed; };
  listener->onLongPressOne = [](SceneObject& object) { DestroyNow(&object); };
  Down(100, 50);
  listener->longPressTime = 0;
  Frame();
  EventTriggerListener::Release();
  EXPECT_EQ(destroyed, 1);
  EXPECT_EQ(Heard(), std::vector{1});
}

TEST_F(Listener, AClickPlaysAStateAndADragMovesAScrollViewElsewhere) {
  const auto clicks = listener->object->Add<ClickAnimator>();
  clicks->animator = below->object->Add<Animator>();
  clicks->animator->states = {{.name = "rest", .clip = {}, .next = {}},
                              {.name = "bounce", .clip = {}, .next = {}}};
  clicks->aniName = "bounce";
  Down(100, 50);
  Up(100, 50);
  EXPECT_EQ(clicks->animator->State(), "bounce");

  const auto view = Put<ScrollRect>();
  view->content = Put<Empty4Raycast>({400, 100}, view->object)->object;
  Put<Empty4Raycast>()->object->Add<ScrollRectInDragHandler>()->Target = view;
  Frame();
  Down(80, 50);
  Move(100, 50);
  Move(130, 50);
  EXPECT_FLOAT_EQ(view->content->LocalPosition().x, 30);
}

TEST_F(WidgetStage, AClickOnTheBackgroundClosesItsWindow) {
  OpenScripts();
  RunScript("closed = '' PopWindowHelper = {CloseWindow = function(name) closed = closed .. name end}");
  const auto action = Put<Empty4Raycast>()->object->Add<UIPopBackgroundCloseAction>();
  Frame();
  Tap(100, 50);
  action->SetStopCloseAction(true);
  Tap(100, 50);
  EXPECT_NO_THROW(RunScript("assert(closed == 'Canvas', closed)"));
  CloseScripts();
}

TEST_F(WidgetStage, ScriptsHearOfClicksAndToggles) {
  Lua(R"(
    local toggle, changes = New("SimpleToggle"), 0
    toggle.OnObj = Objects.Create("on")
    toggle:AddOnToggleChanged(function() changes = changes + 1 end)
    toggle.IsOn = false
    assert(changes == 0 and not toggle.OnObj:ActiveSelf())
    toggle.IsOn = true
    assert(changes == 1 and toggle.OnObj:ActiveSelf())

    local place = Objects.Create("place")
    local listener = CS.EventTriggerListener.Get(place)
    listener.parameter = 7
    assert(listener == CS.EventTriggerListener.Get(place) and listener.parameter == 7)
    local Extension = CS.AmbrelEngineObjectExtention
    assert(place:SafeAddComponent("EventTriggerListener") == listener)
    assert(Extension.IsNull(nil) and not Extension.IsNull(place) and not Extension.IsNull(0))
    assert(CS.Def.BATTLE_POOL_NAME == "Battle"))");
}

TEST_F(WidgetStage, ADropDownsArrowTurnsWhileItIsOpen) {
  const auto list = Show(R"({"name": "choice", "rect": {}, "components": [{"class": "Empty4Raycast"},
    {"class": "QirDropDown", "listTemplate": "list"}], "children": [{"name": "Arrow"},
    {"name": "list", "children": [{"name": "item", "components": [{"class": "Toggle"}]}]}]})");
  Frame();
  Tap(100, 50);
  EXPECT_EQ(list->Child("Arrow")->LocalScale().y, -1);
  Tap(5, 5);  // beside it
  EXPECT_EQ(list->Child("Arrow")->LocalScale().y, 1);
}

TEST_F(WidgetStage, AShortTouchSparklesAndALongOneDoesNot) {
  CaughtLog log;
  const auto area = SceneObject::Create("QirUIArea");
  canvas->object->name = "UICanvas";
  canvas->object->SetParent(area);
  const auto view =
      Show(R"({"name": "touch", "components": [{"class": "ShowTouchPointViewOvo"}], "children": [
    {"name": "root"}]})")
          ->Get<ShowTouchPointViewOvo>();
  std::string told;
  view->LuaOnClickCallBack = [&] { told += "click "; };
  view->LuaOnPressCallBack = [&] { told += "press "; };
  Frame();
  for (const auto& [x, seconds] : {std::pair{130.f, .19}, {40.f, .21}}) {
    Down(x, 60);
    Frame(seconds);
    Up(x, 60);
  }
  EXPECT_EQ(told, "click press ");
  EXPECT_EQ(view->object->Child("root")->LocalPosition(), (Vec3{30, 10, 0}));
}

// The canvas is like the game's: 720 units high, with the world's origin in the middle.
class Typing : public WidgetStage {
 protected:
  Typing() {
    SetScreenSize({1280, 720});
    const auto eye = SceneObject::Create("eye")->Add<Camera>();
    eye->orthographic = true;
    eye->orthographicSize = 360;
    canvas->mode = CanvasMode::Camera;
    canvas->camera = eye;
    canvas->object->Add<CanvasScaler>();
    window = Show(R"({"name": "window", "rect": {"position": [0, -200]}, "children": [
      {"name": "field", "rect": {"position": [0, -50]}, "components": [
        {"class": "QirInputField", "textComponent": "field/text"}, {"class": "UIInputGoUp", "_targetWindow": ""},
        {"class": "AutoInputCaretOffset", "offset": [3, 4]}],
       "children": [{"name": "text", "rect": {"pivot": [0.5, 0]}, "components": [{"class": "Label"}]}]}]})");
    field = window->Child("field")->Get<InputField>();
    Frame();
    field->Select();
    Frame();
  }
  ~Typing() override { SetKeyboardHeight(-1); }
  void Keyboard(int height, int frames) {
    SetKeyboardHeight(height);
    while (frames--) Frame(.1);
  }
  float FieldAboveBottom() const { return field->object->Position().y + 360; }

  CaughtLog log;
  Ref<SceneObject> window;
  Ref<InputField> field;
};

TEST_F(Typing, TheWindowRidesOnTheKeyboardAndReturnsWithIt) {
  EXPECT_FLOAT_EQ(FieldAboveBottom(), 110);
  Keyboard(200, 2);
  EXPECT_NEAR(FieldAboveBottom(), 220, .01);
  Keyboard(300, 12);
  Keyboard(340, 2);  // too late
  EXPECT_NEAR(FieldAboveBottom(), 320, .01);
  Type("a");
  Frame();
  EXPECT_NEAR(FieldAboveBottom(), 360, .01);
  Keyboard(0, 5);
  EXPECT_FALSE(field->IsFocused());
  EXPECT_EQ(window->GetRect()->position, (Vec2{0, -200}));
}

// Canvases lie wherever their cameras look, and may be scaled; windows hang on any edge.
TEST_F(Typing, TheWindowRisesOnAnyCanvas) {
  canvas->camera->object->SetPosition({0, 100, -100});
  canvas->camera->orthographicSize = 3.6f;
  const Ref<CanvasScaler> scaler = canvas->object->Get<CanvasScaler>();
  for (const float factor : {1.f, 2.f}) {
    scaler->scaleMode = ScaleMode::ConstantPixelSize;
    scaler->scaleFactor = factor;
    window->SetRect({.anchorMin = {.5f, 0}, .anchorMax = {.5f, 0}, .position = {0, 120}});
    Frame();
    field->ActivateInputField();
    Keyboard(300, 2);
    const float bottom = 100 - 3.6f, unit = .01f * factor;  // of the canvas, in the world
    EXPECT_NEAR(field->object->Position().y, bottom + 3 + 20 * unit, .001f) << factor;
    field->DeactivateInputField();
    Keyboard(0, 2);
    EXPECT_EQ(window->GetRect()->position, (Vec2{0, 120}));
  }
}

TEST_F(Typing, TheWindowReturnsWhicheverOfItsFieldsWasLast) {
  const auto other = Instantiate(field->object, window)->Get<InputField>();
  for (const auto& next : {other, field}) {
    next->Select();
    Keyboard(300, 2);
    EXPECT_NEAR(FieldAboveBottom(), 320, .01);
  }
  field->object->SetActive(false);
  EXPECT_EQ(window->GetRect()->position, (Vec2{0, -200}));
}

TEST_F(Typing, WithoutAPanelEditingGoesOnAndTheCaretKeepsItsOffset) {
  Keyboard(0, 15);
  EXPECT_TRUE(field->IsFocused());
  EXPECT_FALSE(field->object->Get<UIInputGoUp>()->HasInputPanel());
  Type("a");
  EXPECT_EQ(field->object->Child("field Input Caret")->GetRect()->position, (Vec2{3, 4}));
}

}  // namespace
