// A small screen for tests of the interface: 200 by 100 pixels, one unit a pixel, with a finger to script.
#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/gpu/screen.h"
#include "platform/input/input.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "support/demo_assets.h"

class Stage : public testing::Test {
 protected:
  Stage() {
    using namespace platform;
    SetScreenSize({200, 100});
    Input::Clear();
    ProvideDemoSprites();
    app->render = [] {
      CollectDraws();
      FrameDraws().Reset();
    };
    canvas = SceneObject::Create("Canvas")->Add<Canvas>();
    canvas->object->Add<GraphicRaycaster>();
    events = SceneObject::Create("EventSystem")->Add<EventSystem>();
  }

  void TearDown() override { app.reset(); }  // before the members that its callbacks use

  // Builds a template on the canvas.
  platform::Ref<platform::SceneObject> Show(std::string_view json) {
    const auto shown = platform::Instantiate(platform::LoadTemplate(json), canvas->object);
    shown->name.resize(shown->name.size() - std::string_view("(Clone)").size());
    return shown;
  }

  void Frame(double seconds = 1 / 60.0) {
    platform::Input::NewFrame();
    app->Step(seconds);
  }
  void Touch(platform::InputEvent::Kind kind, float x, float y, int finger = 0) {
    platform::Input::Feed({.kind = kind, .id = finger, .position = {x, y}});
    Frame();
  }
  void Down(float x, float y, int finger = 0) { Touch(platform::InputEvent::FingerDown, x, y, finger); }
  void Move(float x, float y, int finger = 0) { Touch(platform::InputEvent::FingerMove, x, y, finger); }
  void Up(float x, float y, int finger = 0) { Touch(platform::InputEvent::FingerUp, x, y, finger); }
  void Tap(float x, float y) {
    Down(x, y);
    Up(x, y);
  }
  void Type(std::string_view text) {
    platform::Input::Feed({.kind = platform::InputEvent::Text, .text = std::string(text)});
    Frame();
  }
  void Press(platform::Key key) {
    platform::Input::Feed({.kind = platform::InputEvent::KeyDown, .key = key});
    platform::Input::Feed({.kind = platform::InputEvent::KeyUp, .key = key});
    Frame();
    Frame();
  }

  std::unique_ptr<platform::App> app = std::make_unique<platform::App>();
  platform::Ref<platform::Canvas> canvas;
  platform::Ref<platform::EventSystem> events;
};
