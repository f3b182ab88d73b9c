// The log, the loader, and the small components around the manager.
#include "base/clock.h"
#include "base/error_of.h"
#include "base/files.h"
#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "platform/gpu/renderer.h"
#include "support/asset_files.h"
#include "ui/framework/manager/ui_animator.h"
#include "ui/framework/manager/ui_asset_loader.h"
#include "ui/framework/pieces/floating_item.h"
#include "ui/framework/pieces/qir_tip.h"
#include "ui/framework/pieces/rect_transform_info.h"
#include "ui/framework/pieces/text_typer.h"
#include "ui/framework/pieces/ui_effects.h"
#include "ui_system.h"

using namespace platform;
using namespace TolvekAmbrel::GUI::QirUI;
using Debug::UiLog, Core::QirUIAssetLoader, TolvekAmbrel::App::QNApplication;

TEST_F(UiSystem, TheLogKeepsToItsLevelAndThrowsErrorsAgain) {
  const auto fail = [] { UiLog::Error("while: ", std::make_exception_ptr(std::runtime_error("broken"))); };
  UiLog::Level = UiLog::LogLevel::Off;
  EXPECT_EQ(ErrorOf(fail), std::nullopt);
  UiLog::Level = UiLog::LogLevel::Warning;
  Lua("UI.Debug.UiLog.Info('quiet') UI.Debug.UiLog.Warning('loud')");
  EXPECT_EQ(ErrorOf(fail), "broken");
  UiLog::Level = UiLog::LogLevel::All;
  EXPECT_EQ(TakeLog(), "Waining : loud\n*** Error : while: broken\n");

  UiLog::init(Make<Debug::QNLoggerBridge>(), true);
  UiLog::Error("bridged");
  EXPECT_TRUE(TakeLog().starts_with("Error:"));
}

TEST_F(UiSystem, AComponentDrawsOnceAndNeedsNoApplication) {
  struct Bar : Core::QirUIComponent {
    int draws = 0, updates = 0;
    void Touch() { _isDirty = true; }
    void DrawUI() override { ++draws, Touch(); }
    void OnUpdate() override { ++updates; }
  };
  const auto bar = SceneObject::Create("Bar")->Add<Bar>();
  QNApplication::IsInited = false;
  bar->Touch();
  bar->Touch();
  Frames(3);
  EXPECT_EQ(bar->draws, 1);
  EXPECT_EQ(bar->updates, 3);
}

TEST_F(UiSystem, WithoutHooksTheLoaderUsesTheBuiltInResources) {
  const TemporaryFolder game;
  ReplaceFile(game.Path() + "/resources/row.template.json", R"({"name": "Row"})");
  ReplaceFile(game.Path() + "/resources/icon.png", PngOf(4, 2));
  GetFolders().packaged = game.Path();
  const auto settle = [&] {
    for (const double end = SteadySeconds() + 30;
         SceneObject::Find("AsyncLoadProcessor") && SteadySeconds() < end;)
      Frames(1);
    return TakeDiary();
  };
  const auto noteObject = [&](Ref<SceneObject> object) { Note(object ? object->name : "none")(); };
  QirUIAssetLoader::LoadPrefabFromPool("row", noteObject);
  EXPECT_EQ(settle(), "Row(Clone)");
  QirUIAssetLoader::LoadPrefabFromPool("lost", noteObject);
  EXPECT_EQ(settle(), "none");
  EXPECT_EQ(log.Count(LogKind::Error), 1);

  const auto noteSprite = [&](Shared<Sprite> sprite, Core::ExtraArguments) {
    Note(std::to_string(int(sprite->Size().x)))();
  };
  for (const char* path : {"icon", "row", "icon@named"}) QirUIAssetLoader::LoadSprite(path, noteSprite);
  EXPECT_EQ(settle(), "4");
}

TEST_F(UiSystem, HooksTakeTheLoadersWork) {
  Lua(R"(UI.Core.QirUIAssetLoader.LoadSpriteCustomFunc = function(path, name) asked = path .. '|' .. name end
    UI.Core.QirUIAssetLoader.LoadSprite('Icons@gold@more', print)
    assert(asked == 'Icons|gold'))");

  QirUIAssetLoader::LoadUIAssetAsyncCustomFunc = [](const std::string&, Core::LoadCallback done) {
    done(MakeSprite(WhiteTexture()).Get(), {7, 8});
  };
  QirUIAssetLoader::LoadSprite("icon", [&](Shared<Sprite>, Core::ExtraArguments extra) {
    Note(extra[0].As<const Core::ExtraArguments>()->begin()[1].ToString())();
  });
  QirUIAssetLoader::LoadUIAssetAsyncCustomFunc = nullptr;
  EXPECT_EQ(diary, "8");
}

TEST_F(UiSystem, ScriptsThatSetTheHooksCanAnswerThem) {
  const Shared<Sprite> frame = MakeSprite(WhiteTexture());
  frame->name = "walk0";
  Builder::CreatePrefab_Image({}, {})->SetSprite(frame);
  Lua(R"(local Loader, frame = UI.Core.QirUIAssetLoader, SceneObject.Find('Image'):GetComponent('Image').sprite
    Loader.LoadAllSpritesCustomFunc = function(path, done) done({frame}) end
    Loader.LoadUIAssetAsyncCustomFunc = function(path, done) done(frame, nil) end
    Loader.LoadPrefabFromPoolCustomFunc = function(path, done) done(SceneObject.Create(path)) end

    Loader.LoadSprite('icon', function(sprite) icon = sprite end)
    manager:GetUI('Shop', function(loaded) shop = loaded end)
    assert(icon == frame and shop.name == 'Shop')
    player = SceneObject.Create('Walker'):AddComponent('SimpleSpritePlayer')
    player._AtlasPath, player.AnimName = 'sheet', 'walk')");
  Frames(1);
  EXPECT_EQ(SceneObject::Find("Walker")->Get<SpriteRenderer>()->sprite, frame);
}

TEST_F(UiSystem, TheTyperRevealsOneWholeCharacterAStep) {
  const auto label = Builder::CreatePrefab_Text({}, {});
  label->SetText("a😀城");
  const auto typer = label->object->Add<Core::TextTyper>();
  typer->onTypingFinish = Note("done");
  Frames(9);
  EXPECT_EQ(label->text, "");
  typer->Play();
  for (const char* shown : {"a", "a😀", "a😀城", "a😀城"}) {
    Frames(1, 2);
    EXPECT_EQ(label->text, shown);
    typer->Play();  // also after the last character
  }
  EXPECT_EQ(TakeDiary(), "done");

  typer->AutoTypingOnEnable = true;
  typer->onTypingFinish = Note("skipped");
  typer->setTypeData("xyz");
  Frames(4);
  EXPECT_EQ(label->text, "x");
  Lua("SceneObject.Find('Text'):GetComponent('TextTyper'):SkipTyping()");
  typer->Play();
  Frames(20);
  EXPECT_EQ(label->text + diary, "xyzskipped");
}

TEST_F(UiSystem, ATyperThatIsToldToPlayBeforeItHasPreparedItsTextTypesIt) {
  const auto label = Builder::CreatePrefab_Text({}, {});
  label->SetText("own");
  const auto typer = label->object->Add<Core::TextTyper>();
  for (const char* text : {"own", "new"}) {
    typer->Play();
    Frames(20);
    EXPECT_EQ(label->text, text);
    typer->setTypeData("new");
  }
}

TEST_F(UiSystem, ATyperKeepsATextThatIsShownAtOnce) {
  struct WritesAtItsStart : Component {
    void OnStart() override { object->Get<Label>()->SetText("written"); }
  };
  const auto label = Builder::CreatePrefab_Text({}, {});
  const auto typer = label->object->Add<Core::TextTyper>();
  label->object->Add<WritesAtItsStart>();  // after the typer has found no text
  Frames(2);
  EXPECT_EQ(label->text, "written");
  typer->setTypeData("skipped");
  typer->SkipTyping();
  Frames(2);
  EXPECT_EQ(label->text, "skipped");

  const auto first = Builder::CreatePrefab_Text({}, {});
  const auto fresh = first->object->Add<Core::TextTyper>();
  fresh->setTypeData("at once");
  fresh->onTypingFinish = Note("finished");
  fresh->SkipTyping();  // before its start
  Frames(2);
  EXPECT_EQ(first->text + diary, "at oncefinished");
}

TEST_F(UiSystem, TheTyperShowsNoTagInPieces) {
  const auto label = Builder::CreatePrefab_Text({}, {});
  const auto typer = label->object->Add<Core::TextTyper>();
  typer->Interval = 0;
  typer->AutoTypingOnEnable = true;
  typer->setTypeData("<color=red>a<sprite=b></color> < 1");
  Frames(1);
  for (const char* shown : {"<color=red>a</color>", "<color=red>a<sprite=b></color>",
                            "<color=red>a<sprite=b></color> ", "<color=red>a<sprite=b></color> <"}) {
    EXPECT_EQ(label->text, shown);
    Frames(1);
  }
}

TEST_F(UiSystem, AHitPointTipLivesAnewWithEachEnable) {
  const auto object = SceneObject::Create("Tip");
  const auto label = Builder::CreatePrefab_Text(object, {});
  Lua("UI.Components.HPTip.createHPTip(SceneObject.Find('Tip')).ValueString = '-5'");
  const auto tip = object->Get<Components::HPTip>();
  tip->DestroyCallBack = Note("over");
  Frames(15);
  EXPECT_EQ(label->text + diary, "-5");
  EXPECT_EQ(label->color, (Color{1, 0, 0, 1}));
  Frames(9);
  tip->HPTipType = Components::HPTip::HPTipTypeEnum::addHP;
  object->SetActive(false);
  object->SetActive(true);
  EXPECT_EQ(label->color, (Color{0, 1, 0, 1}));
  Lua("SceneObject.Find('Tip'):GetComponent('HPTip').HPTipType = 1");  // as of one from a pool
  EXPECT_EQ(label->color, (Color{1, 0, 0, 1}));
  Frames(16);
  EXPECT_EQ(diary, "over over");
}

TEST_F(UiSystem, ATipIsSeenAfterEachOpenAndClosesInTime) {
  const auto window = Builder::CreatePrefab_UIBase(manager->GetLayerById(0), {});
  const auto tip = Builder::CreatePrefab_UIBase(window, {})->Add<Components::QirTip>();
  const auto animator = tip->object->Add<Animtion::QirUIAnimator>();
  animator->FadeIN = animator->FadeOUT = Animtion::QirUIAnimationType::zoom;
  tip->isStatic = true;
  tip->open();
  Frames(1);
  EXPECT_TRUE(tip->object->IsActive()) << "opened before its start";
  tip->close();
  Frames(1);
  tip->open();
  Frames(9);
  EXPECT_TRUE(tip->object->IsActive()) << "opened while it faded out";
  tip->close([tip] {
    EXPECT_TRUE(tip->object->IsActive()) << "it goes after its callback";
    tip->open();
  });
  tip->close();  // a second tap
  Frames(9);
  EXPECT_TRUE(tip->object->IsActive()) << "opened at the end of its closing";
  window->SetActive(false);
  tip->delayClose(1);
  Frames(1);
  window->SetActive(true);
  Frames(16);
  EXPECT_FALSE(tip->object->IsActive()) << "timed while its window was hidden";
  tip->onClose = Note("closed");
  tip->open();
  tip->close();
  Frames(16);
  EXPECT_EQ(diary, "closed");
  tip->isStatic = false;
  tip->open();
  tip->object->SetActive(false);  // as a pool does that takes it back
  Frames(16);
  EXPECT_TRUE(tip);
}

TEST_F(UiSystem, EffectsBlurTheManagersCameraAndGrayACopy) {
  const auto blur = manager->UICamera->object->Add<RadialBlurEffect>();
  blur->SetEnabled(false);
  QNApplication::Instance()->AddManager(*manager);
  const auto effect = SceneObject::Create("Blur")->Add<effects::UIRadialBlurEffect>();
  effect->Power = 7;
  Frames(1);
  EXPECT_TRUE(blur->Enabled());
  EXPECT_EQ(blur->Power, 7);
  effect->SetEnabled(false);
  EXPECT_FALSE(blur->Enabled());

  const auto image = Builder::CreatePrefab_Image({}, {});
  Lua("UI.effects.InjectionMethod.SetGray(SceneObject.Find('Image'):GetComponent('Image'), true)");
  EXPECT_EQ(image->material->Number("_Gray"), 1);
  EXPECT_EQ(image->DefaultMaterial()->Number("_Gray"), 0);
}

TEST_F(UiSystem, TheEchoShowsARectangle) {
  const auto echo = SceneObject::Create("Echo");
  for (const std::string name : {"anchoredPosition", "anchorMin", "anchorMax", "offsetMin", "offsetMax",
                                 "sizeDelta", "rect", "pivot", "localPosition"}) {
    Builder::CreatePrefab_Text(echo, {})->object->name = "echo_" + name;
  }
  echo->Add<RectTransformInfo>()->target =
      Builder::CreatePrefab_UIBase({}, {.position = {1, 2}, .sizeDelta = {10, 20}});
  Frames(1);
  EXPECT_EQ(echo->Child("echo_offsetMax")->Get<Label>()->text, "offsetMax = (6.00, 12.00)");
  EXPECT_EQ(echo->Child("echo_rect")->Get<Label>()->text,
            "rect = (x:-5.00, y:-10.00, width:10.00, height:20.00)");
}
