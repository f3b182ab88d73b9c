#include "ui/framework/manager/event_listener.h"

#include "platform/canvas/image.h"
#include "platform/scene/time.h"
#include "ui/framework/manager/ui_logic.h"
#include "ui_system.h"

using namespace platform;
using namespace TolvekAmbrel::GUI::QirUI;
using namespace events;

namespace {

struct Logic : QirUIGlobalLogicBase {
  std::string heard;
  void Receive_Down(SceneObject& go, EventData&) override { heard += "down:" + go.name + " "; }
  void Receive_Click(SceneObject& go, EventData&) override { heard += "click:" + go.name + " "; }
};

class Gestures : public UiSystem {
 protected:
  template <class T>
  Ref<T> Listen(Ref<SceneObject> parent, const std::string& name, bool all) {
    const Ref<T> listener = Builder::CreatePrefab_Image(parent, Builder::kStretched)->object->Add<T>();
    listener->object->name = name;
    listener->LongPress = listener->Down = listener->Up = listener->Drag = listener->Swing = all;
    listener->onEventClick = Note(name + "click");
    listener->onEventLongPress = Note(name + "long");
    listener->onEventDown = Note(name + "down");
    listener->onEventUp = Note(name + "up");
    listener->onEventDrag = Note(name + "drag");
    listener->onEventSwing = Note(name + "swing");
    Frames(1);
    return listener;
  }
  std::string Stroke(float travel, int framesHeld) {  // a frame has 125 ms
    Touch(InputEvent::FingerDown, 400, 300);
    Touch(InputEvent::FingerMove, 400 + travel, 300);
    Frames(framesHeld);
    Touch(InputEvent::FingerUp, 400 + travel, 300);
    return TakeDiary();
  }
};

TEST_F(Gestures, TimeAndTravelTellThemApart) {
  Listen<QirUIEventListener>(manager->GetLayerById(0), "", true);
  const struct {
    float travel;
    int held;
    const char* heard;
  } cases[] = {{10, 0, "down up click"},
               {0, 2, "down up"},
               {0, 6, "down up"},
               {0, 7, "down long up"},
               {50, 0, "down up"},
               {50, 9, "down up"},
               {60, 0, "down drag up"},
               {100, 1, "down drag drag up swing"},
               {100, 3, "down drag drag drag drag up"}};
  for (const auto& c : cases) EXPECT_EQ(Stroke(c.travel, c.held), c.heard) << c.travel << " px, " << c.held;

  Time::SetScale(0);
  EXPECT_EQ(Stroke(0, 20), "down up click");
}

TEST_F(Gestures, WhatAListenerDoesNotTakeGoesUpAndAllReachesTheLogic) {
  const auto logic = manager->object->Add<Logic>();
  manager->QirUIInterfaceLogic = logic;
  const auto outer = Listen<QirUIEventListener>(manager->GetLayerById(0), "outer.", true);
  const auto middle = Listen<QirUIEventListener>(outer->object, "middle.", false);
  const auto inner = Listen<QirUIEventListener>(middle->object, "inner.", false);
  EXPECT_EQ(Stroke(0, 0), "outer.down outer.up inner.click");
  EXPECT_EQ(logic->heard, "down:outer. click:inner. ");

  middle->parentEventListener = inner;  // a circle in which nobody takes a press
  EXPECT_EQ(Stroke(0, 0), "inner.click");
}

TEST_F(Gestures, SwitchingOffEndsThePress) {
  const auto listener = Listen<QirUIEventListener>(manager->GetLayerById(0), "", true);
  Touch(InputEvent::FingerDown, 400, 300);
  listener->object->SetActive(false);
  Touch(InputEvent::FingerUp, 400, 300);
  listener->object->SetActive(true);
  Frames(20);
  EXPECT_EQ(diary, "down");
}

TEST_F(Gestures, ArmiesTimeNothingAndTakeTheDragsOfTheEventSystem) {
  const auto outer = Listen<QirUIEventListenerForMapArmy>(manager->GetLayerById(0), "outer.", true);
  const auto army = Listen<QirUIEventListenerForMapArmy>(outer->object, "", false);
  army->onEventBeginDrag = Note("begin");
  army->onEventEndDrag = Note("end");
  EXPECT_EQ(Stroke(0, 30), "outer.down outer.up click");
  EXPECT_EQ(Stroke(200, 16), "outer.down begin drag outer.up outer.swing end");
}

TEST_F(Gestures, AConfigerSetsTheLimitsAndLeaves) {
  Lua(R"(local panel = UI.Core.QirUiRuntimeUtility.CreatePrefab_QirPage(manager:GetLayerById(0))
    panel:AddComponent('QirUIEventListener').onEventClick = function(go, data) clicked = data.position.x end
    SceneObject.Create('Limits'):AddComponent('QirUIEventConfiger'))");
  Frames(1);
  Stroke(5, 0);
  Lua(R"(assert(not clicked and not SceneObject.Find('Limits'):GetComponent('QirUIEventConfiger'))
    UI.events.QirUIEventConfig.ClickDelay = 500)");
  Stroke(5, 0);
  Lua("assert(clicked == 405)");
}

}  // namespace
