// A canvas of 400 by 300 pixels with Lua open, a finger that taps and drags, and a diary that scripts write
// with note().
#pragma once

#include <gtest/gtest.h>

#include "application/application.h"
#include "assets/asseter.h"
#include "base/error_of.h"
#include "game/lifetime.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/gpu/screen.h"
#include "platform/input/input.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"
#include "support/caught_log.h"
#include "support/demo_assets.h"
#include "support/new_phone.h"
#include "support/slow_loader.h"

class ScriptedScreen : public testing::Test {
 protected:
  using Node = platform::Ref<platform::SceneObject>;
  using Event = platform::InputEvent;

  ScriptedScreen() {
    platform::SetScreenSize({400, 300});
    platform::Input::Clear();
    ProvideDemoSprites();
    Engine::Ambrel::Asseter::Initialize(loader);
    app->render = [] {
      platform::CollectDraws();
      platform::FrameDraws().Reset();
    };
    canvas->Add<platform::Canvas>();
    canvas->Add<platform::GraphicRaycaster>();
    canvas->Add<platform::EventSystem>();
    ConnectFloors();
    platform::OpenScripts();
    platform::ReleaseScriptFunctions();  // as after a restart
    Set("canvas", canvas);
    Lua(R"(
      SceneObject, Vec3, Api = CS.platform.SceneObject, CS.platform.Vec3, CS.LumoCall.GoApi
      diary = ''
      function note(...)
        local words = table.pack(...)
        for i = 1, words.n do
          words[i] = type(words[i]) == 'number' and ('%g'):format(('%.3f'):format(words[i]) + 0.0) or tostring(words[i])
        end
        diary = diary .. (diary == '' and '' or ' ') .. table.concat(words, ',', 1, words.n)
      end
      function xyz(v) return v.x, v.y, v.z end)");
  }
  void TearDown() override {
    EXPECT_EQ(log.Count(platform::LogKind::Exception), 0) << log.Text();
    platform::ReleaseScriptFunctions();
    platform::CloseScripts();
    Engine::Ambrel::Asseter::Release();
    app.reset();
  }

  // Shows a copy of the template on the canvas. Scripts know it by its name, as a global.
  Node Show(std::string_view json) {
    const Node original = platform::LoadTemplate(json), copy = platform::Instantiate(original, canvas);
    copy->name = original->name;
    Set(copy->name, copy);
    Frames(1);
    return copy;
  }
  static void Set(std::string_view global, const auto& value) {
    platform::ScriptTable::Globals().Set(global, value);
  }
  // Runs `chunk` and returns what was noted since the last call.
  static std::string Lua(std::string_view chunk = "") {
    platform::RunScript(chunk);
    const auto diary = platform::ScriptTable::Globals().Get<std::string>("diary");
    Set("diary", "");
    return diary;
  }
  static testing::AssertionResult Refuses(std::string_view chunk, std::string_view complaint = "") {
    const auto error = ErrorOf([&] { Lua(chunk); });
    if (error && error->find(complaint) != error->npos) return testing::AssertionSuccess();
    return testing::AssertionFailure() << chunk << ": " << error.value_or("no error");
  }
  std::string TakeLog() {
    const std::string text = log.Text();
    log.entries.clear();
    return text;
  }

  void Frames(int count) {
    while (count--) {
      platform::Input::NewFrame();
      app->Step(1 / 32.0);
    }
  }
  void Touch(Event::Kind kind, float x, float y) {  // from the middle of the screen
    platform::Input::Feed({.kind = kind, .position = {200 + x, 150 + y}});
    Frames(1);
  }
  void Tap(float x, float y) {
    Touch(Event::FingerDown, x, y);
    Touch(Event::FingerUp, x, y);
  }
  void Drag(float dx, float dy) {
    Touch(Event::FingerDown, 0, 0);
    Touch(Event::FingerMove, dx / 2, dy / 2);
    Touch(Event::FingerMove, dx, dy);
    Touch(Event::FingerUp, dx, dy);
  }

  NewPhone phone;
  CaughtLog log;
  std::optional<platform::App> app{std::in_place};
  platform::Shared<SlowLoader> loader = platform::Make<SlowLoader>();
  Node canvas = platform::SceneObject::Create("Canvas");
};
