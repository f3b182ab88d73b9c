#include "devtools/remote/tools/developer_components.h"

#include <gtest/gtest.h>

#include "assets/asseter.h"
#include "assets/resources_loader.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/image.h"
#include "platform/gpu/frame.h"
#include "platform/input/text_entry.h"
#include "platform/scene/app.h"
#include "platform/scene/time.h"
#include "support/caught_log.h"
#include "support/new_phone.h"

using namespace platform;
using Engine::Ambrel::Asseter;

namespace {

struct DeveloperComponents : testing::Test {
  void Strike(Key key) {
    for (const auto kind : {InputEvent::KeyDown, InputEvent::KeyUp}) {
      Input::Feed({.kind = kind, .key = key});
      Input::NewFrame();
      app.Run(1);
    }
  }

  NewPhone phone;
  CaughtLog log;
  App app;
  const Ref<SceneObject> top = SceneObject::Create("top");
};

TEST_F(DeveloperComponents, TemplatesAreShownInTurn) {
  struct Loader : Engine::Ambrel::ResourcesLoader {
    void ForceAssetRecyleCheck() override { LogInfo("unload"); }
  };
  ReplaceFile(phone.saved / "resources/one.template.json", R"({"name": "one"})");
  GetFolders().packaged = phone.saved.Path();
  Asseter::Initialize(Make<Loader>());
  const auto finder = top->Add<MatVariantFind>();
  finder->root = top;
  std::fill_n(finder->files.Resize(23), 23, "one");
  finder->files[1] = "missing";
  app.Run(1);
  EXPECT_EQ(Time::Scale(), 10);
  EXPECT_EQ(top->ChildCount(), 1);
  app.Run(400);
  Asseter::Release();

  std::string expected = "准备采集总量:23\n当前采集序号:0\n";
  for (int i = 2; i < 23; ++i)
    expected += (i == 21 ? "unload\n当前采集序号:" : "当前采集序号:") + std::to_string(i) + "\n";
  EXPECT_EQ(log.Text(), expected + "[Shader采集完成] 实际采集:22  未采集到的1可能由于报错或者为NULL\n");
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_EQ(top->ChildCount(), 0);
  EXPECT_FALSE(finder->files);
}

TEST_F(DeveloperComponents, ThePathUnderThePointerIsLogged) {
  top->Add<Canvas>();
  top->Add<GraphicRaycaster>();
  top->Add<EventSystem>();
  top->Add<GetUIPathHelper>();
  for (const char* name : {"below", "above"}) SceneObject::Create(name, top)->Add<Image>();
  CollectDraws();
  FrameDraws().Reset();
  for (const Vec2 place : {Vec2{5, 5}, Vec2{640, 360}}) {
    Input::Feed({.kind = InputEvent::MouseMove, .position = place});
    Strike(Key::G);
  }
  EXPECT_EQ(log.Text(), "top/above\n");
}

TEST_F(DeveloperComponents, ACardFlipsAndIsPutBack) {
  const auto card = top->Add<RazarRotateTest>();
  card->effectObj = SceneObject::Create("effect");
  card->effectTransform = top;
  Strike(Key::B);
  EXPECT_EQ(top->LocalPosition().x, -437);
  Strike(Key::Space);
  EXPECT_LT(top->LocalPosition().x, -300);
  app.Run(70);
  EXPECT_EQ(top->LocalPosition().x, 0);
  EXPECT_NEAR(ToEuler(top->Rotation()).y, 180, 0.01);
  EXPECT_EQ(top->ChildCount(), 1);
}

TEST_F(DeveloperComponents, ObjectsAreCounted) {
  const auto on = SceneObject::Create("on", top), off = SceneObject::Create("off", top);
  const auto inner = SceneObject::Create("inner", off);
  inner->Add<Image>();
  inner->Add<Button>();
  off->SetActive(false);
  const auto counter = top->Add<TestObjectNumber>();
  const struct {
    bool all, ui, active, inactive;
    int number;
  } cases[] = {{false, true, true, true, 2},  {false, true, true, false, 1},  {true, false, true, false, 3},
               {true, false, false, true, 1}, {true, false, false, false, 4}, {true, true, true, false, 2}};
  for (const auto& each : cases) {
    std::tie(counter->seeInChildrenAll, counter->isUIBehaviour, counter->seeActive, counter->seeNotActive) =
        std::tuple(each.all, each.ui, each.active, each.inactive);
    app.Run(1);
    EXPECT_EQ(counter->number, each.number) << &each - cases;
  }

  top->SetPosition({1.234f, 2, -3.336f});
  on->SetLocalPosition({3, 4, 0});
  counter->distanceTarget = on;
  app.Run(1);
  EXPECT_FLOAT_EQ(counter->distance, 5);
  counter->Copy();
  EXPECT_EQ(ClipboardText(), "1.23+2+-3.34");
}

}  // namespace
