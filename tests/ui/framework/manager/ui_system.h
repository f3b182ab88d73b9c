// A started UI manager on a screen of 960 by 640 pixels, with a finger to script and a diary for callbacks.
#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "application/application.h"
#include "platform/canvas/canvas.h"
#include "platform/gpu/screen.h"
#include "platform/input/input.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "support/caught_log.h"
#include "support/demo_assets.h"
#include "support/new_phone.h"
#include "ui/framework/manager/ui_builder.h"
#include "ui/framework/manager/ui_log.h"
#include "ui/framework/manager/ui_manager.h"

class UiSystem : public testing::Test {
 protected:
  using QirUIManager = TolvekAmbrel::GUI::QirUI::QirUIManager;
  using Builder = TolvekAmbrel::GUI::QirUI::Core::QirUiRuntimeUtility;

  UiSystem() {
    platform::SetScreenSize({960, 640});
    platform::Input::Clear();
    ProvideDemoSprites();
    app->render = [] {
      platform::CollectDraws();
      platform::FrameDraws().Reset();
    };
    TolvekAmbrel::App::QNApplication::Instance();
    TolvekAmbrel::GUI::QirUI::Debug::UiLog::init({}, true);  // the game's log holds warnings back
    manager = QirUIManager::CreateQirUiManager(nullptr, {});
    Frames(2);
    log.entries.clear();
  }
  void TearDown() override {
    EXPECT_EQ(log.Count(platform::LogKind::Exception), 0) << log.Text();
    if (platform::ScriptsAreOpen()) platform::CloseScripts();
    app.reset();  // before the members that its callbacks use
  }

  void Frames(int count, double seconds = .125) {
    while (count--) {
      platform::Input::NewFrame();
      app->Step(seconds);
    }
  }
  void Touch(platform::InputEvent::Kind kind, float x, float y) {
    platform::Input::Feed({.kind = kind, .position = {x, y}});
    Frames(1);
  }
  void Lua(std::string_view chunk) {
    if (!platform::ScriptsAreOpen()) platform::OpenScripts();
    platform::RunScript(
        "local UI, SceneObject = CS.TolvekAmbrel.GUI.QirUI, CS.platform.SceneObject "
        "local manager = SceneObject.Find('__QirUISystem'):GetComponent('QirUIManager') " +
        std::string(chunk));
  }

  auto Note(std::string word) {
    return [this, word](auto&&...) { diary += (diary.empty() ? "" : " ") + word; };
  }
  std::string TakeDiary() { return std::exchange(diary, ""); }
  std::string TakeLog() {
    const std::string text = log.Text();
    EXPECT_EQ(log.Count(platform::LogKind::Exception), 0) << text;
    log.entries.clear();
    return text;
  }

  NewPhone phone;
  CaughtLog log;
  std::optional<platform::App> app{std::in_place};
  platform::Ref<QirUIManager> manager;
  std::string diary;
};
