#include "application/application.h"
#include "support/caught_log.h"
#include "support/new_phone.h"
#include "ui/framework/manager/ui_asset_loader.h"
#include "ui/framework/pieces/qir_tip.h"
#include "ui/framework/pieces/render_tx_view.h"
#include "ui/framework/pieces/sprite_players.h"
#include "ui/framework/pieces/tiled_raw_image.h"
#include "ui/framework/pieces/value_displays.h"
#include "ui/framework/widgets/widget_stage.h"

namespace {

using namespace platform;
using namespace TolvekAmbrel::GUI::QirUI::Components;
using Loader = TolvekAmbrel::GUI::QirUI::Core::QirUIAssetLoader;

class Pieces : public WidgetStage {
 protected:
  Pieces() {
    SceneObject::Create("QNApplication")->Add<TolvekAmbrel::App::QNApplication>();
    Frame();
    TolvekAmbrel::App::QNApplication::IsInited = true;
    SetScreenSize({200, 100});  // the application has set its own
    Loader::LoadAllSpritesCustomFunc = [this](const std::string&, Loader::SpritesCallback done) {
      asked.push_back(done);
    };
  }
  ~Pieces() override { Loader::LoadAllSpritesCustomFunc = nullptr; }
  void Answer(std::size_t request, std::initializer_list<const char*> names) {
    Simple2DPlayer::Sprites sprites;
    for (const char* name : names) sprites.emplace_back(SpriteOf(8, 4))->name = name;
    asked.at(request)(sprites);
  }

  NewPhone phone;
  CaughtLog log;
  std::vector<Loader::SpritesCallback> asked;
};

TEST_F(Pieces, APlayerWrapsAsItsModeSays) {
  const std::tuple<int, bool, const char*> cases[] = {{2, false, "01201201"},  {2, true, "21021021"},
                                                      {4, false, "01221001"},  {8, false, "01222222"},
                                                      {1, false, "012.22222"}, {0, true, "210.00000"}};
  for (const auto& [mode, reverse, expected] : cases) {
    const auto player = Put<SimpleSpritePlayer>();
    player->_AtlasPath = "sheet";
    Frame();
    Answer(asked.size() - 1, {"a0", "b0", "a1", "a2"});
    std::string seen;
    player->onStop = [&] { seen += "."; };
    EXPECT_TRUE(player->Play("a", WrapMode(mode), reverse));
    for (int i = 0; i < 8; ++i, Frame(.05)) seen += player->_image->sprite->name[1];
    EXPECT_EQ(seen, expected);
    EXPECT_EQ(player->_image->color.a, player->isPlaying());
    DestroyNow(player->object);
  }
}

TEST_F(Pieces, APlayWaitsForTheLatestSheet) {
  const auto player = Put<SimpleImagePlayer>();
  player->_AtlasPath = "old";
  player->FPS = 1;
  Frame();
  EXPECT_FALSE(player->Play("walk", WrapMode::Loop, false));
  EXPECT_FALSE(player->Play("run", WrapMode::Loop, false));
  player->setAtlasPath("new");
  Answer(1, {"run new", "walk new"});
  Answer(0, {"walk old"});
  Frame();
  EXPECT_EQ(player->_image->sprite->name, "walk new");
  EXPECT_EQ(player->object->Size(), (Vec2{8, 4}));
  EXPECT_FALSE(player->Play("fly", WrapMode::Loop, false));
  for (int i = 0; i < 8; ++i) Frame(.25);
  EXPECT_FALSE(player->isPlaying());
}

TEST_F(Pieces, TheSecondBarTrailsOnlyAfterADrop) {
  const auto bar = Show(R"({"components": [{"class": "BloodBarHandler", "_Value": 100}], "children": [
    {"name": "MColorL#", "components": [{"class": "Image"}]}, {"name": "TColorL#", "components": [{"class": "Image"}]},
    {"name": "ValueEcho#", "components": [{"class": "Label"}]}]})")
                       ->Get<BloodBarHandler>();
  const auto part = [&](int child) { return bar->object->Child(child)->GetRect()->anchorMax.x; };
  Frame();
  bar->SetValue(40);
  for (const float trailing : {1.f, .975f, .975f, .9505f}) {
    Frame();
    EXPECT_NEAR(part(0), trailing, 1e-5);
    EXPECT_FLOAT_EQ(part(1), .4f);
  }
  for (int i = 0; i < 100; ++i) Frame();
  EXPECT_FLOAT_EQ(part(0), .4f);
  bar->SetValue(62.5f);
  Frame();
  EXPECT_FLOAT_EQ(part(0), .625f);
  EXPECT_EQ(bar->object->Child(2)->Get<Label>()->text, "63 / 100");
  bar->SetMaxValue(-1);
  Frame();
  EXPECT_EQ(part(1), 0);
}

TEST_F(Pieces, ProgressMovesFillTextAndPointer) {
  const auto bar = Show(R"({"components": [{"class": "ProgressBarHandler", "_TotalBytes": 200}], "children": [
    {"name": "pgb_bg#", "rect": {"sizeDelta": [80, 9]}, "children": [{"name": "pgb_fillArea#", "children": [{"name": "pgb_fill#"}]},
     {"name": "ValueEcho#", "components": [{"class": "Label"}]}, {"name": "pgb_point#"}]}]})")
                       ->Get<ProgressBarHandler>();
  bar->SetLoadedBytes(50);
  Frame();
  const auto echo = bar->object->Child("pgb_bg#/ValueEcho#")->Get<Label>();
  EXPECT_EQ(echo->text, "25.00 %");
  EXPECT_EQ(bar->object->Child("pgb_bg#/pgb_fillArea#/pgb_fill#")->GetRect()->anchorMax.x, .25f);
  EXPECT_EQ(bar->point()->GetRect()->position.x, 20);
  bar->SetTotalBytes(0);
  Frame();
  EXPECT_EQ(echo->text, "0.00 %");
}

TEST_F(Pieces, ANumberCountsToItsLastValue) {
  const auto label = Put<Label>();
  const auto number = label->object->Add<NumFollow>();
  number->SetValue(10);
  Frame();
  number->SetValue(99);
  number->SetValue(20);
  for (int i = 0; i < 9; ++i) Frame();
  EXPECT_NEAR(std::stoi(label->text), 15, 1);
  for (int i = 0; i < 12; ++i) Frame();
  EXPECT_EQ(label->text, "20");
}

TEST_F(Pieces, ATipThatOpensByItselfStaysItsWholeTime) {
  const auto tip =
      Show(R"({"components": [{"class": "QirTip", "autoOpenOnEnable": true, "autoCloseOnDelayTime": 1,
    "_message": "one\\ntwo"}], "children": [{"name": "bg#", "children": [{"name": "echo#", "components": [{"class": "Label"}]}]}]})")
          ->Get<QirTip>();
  int opened = 0, frames = 0;
  tip->onOpen = [&] { ++opened; };
  for (; frames < 3; ++frames) Frame(.125);
  EXPECT_EQ(opened, 2);
  EXPECT_EQ(tip->message(), "one\ntwo");
  EXPECT_EQ(tip->object->Child(0)->Size().y,
            tip->object->Child("bg#/echo#")->Get<Label>()->PreferredHeight() + 10);
  for (; tip && frames < 99; ++frames) Frame(.125);
  EXPECT_EQ(frames, 10);  // the one that opens it, and nine that count
}

TEST_F(Pieces, AHiddenTipKeepsItsSizeUntilAMessageIsSet) {
  const auto tip = [this] {
    return Show(R"({"components": [{"class": "QirTip", "isStatic": true}], "children": [
      {"name": "bg#", "rect": {"sizeDelta": [150, 70]}, "children": [
        {"name": "echo#", "components": [{"class": "Label"}]}]}]})")
        ->Get<QirTip>();
  };
  const auto sized = [](Ref<QirTip> one) {
    return one->object->Child(0)->Size().y ==
           one->object->Child("bg#/echo#")->Get<Label>()->PreferredHeight() + 10;
  };
  const auto unset = tip(), early = tip();
  early->SetMessage("early");
  for (int i = 0; i < 3; ++i) Frame();
  EXPECT_EQ(unset->object->Child(0)->Size(), (Vec2{150, 70}));
  EXPECT_EQ(unset->object->Child("bg#/echo#")->Get<Label>()->text, "tip massage");
  EXPECT_TRUE(sized(early));
  unset->open();
  for (int i = 0; i < 3; ++i) Frame();
  EXPECT_EQ(unset->object->Child(0)->Size(), (Vec2{150, 70}));
  unset->close();
  EXPECT_FALSE(unset->object->IsActive());
  unset->SetMessage("while it is hidden");
  for (int i = 0; i < 3; ++i) Frame();
  EXPECT_TRUE(sized(unset));
}

TEST_F(Pieces, AStaticTipOnlyHidesAndCallbacksMayDestroyIt) {
  const auto tip = Put<QirTip>();
  tip->isStatic = true;
  Frame();
  EXPECT_FALSE(tip->object->IsActive());
  tip->open();
  EXPECT_TRUE(tip->object->IsActive());
  tip->close();
  Frame();
  EXPECT_FALSE(tip->object->IsActive());
  tip->open([tip] { DestroyNow(tip->object); });
  EXPECT_FALSE(tip);
}

TEST_F(Pieces, AViewOwnsItsTextureAndCameraAndTurnsItsModel) {
  const auto view = Put<RenderTXView>();
  const auto camera = view->_renderCamera = SceneObject::Create("camera")->Add<Camera>();
  view->m_Model = SceneObject::Create("model");
  view->m_RotateModel = true;
  Frame();
  EXPECT_TRUE(camera->target) << "without a size, too: else it draws on the screen";
  view->RenderTexInit({8, 8}, 0, 0, {}, {}, 0);
  const Shared<Texture> first = view->renderTex();
  view->RenderTexInit({64.9f, 32}, 4, 24, {}, {}, 0);
  EXPECT_FALSE(first);
  EXPECT_EQ(camera->target, view->_rawImage->texture);
  EXPECT_EQ(camera->target->Width(), 64);
  EXPECT_EQ(camera->target->samples, 4);
  EXPECT_THROW(view->RenderTexInit({1e9f, 32}, 4, 24, {}, {}, 0), std::out_of_range);
  EXPECT_EQ(camera->target->Width(), 64);
  Frame();
  Down(60, 50);
  Move(120, 50);
  Frame();
  Up(120, 50);
  EXPECT_NEAR(ToEuler(view->m_Model->LocalRotation()).y, 350, .01);
  DestroyNow(view->object);
  Frame();
  EXPECT_FALSE(camera);
}

TEST_F(Pieces, TilesKeepTheirSizeWhenTheParentGrows) {
  const auto parent = Put<LayoutElement>({400, 200})->object;
  const auto tiles = Put<TiledRawImage>({}, parent);
  tiles->object->SetRect({.anchorMin = {}, .anchorMax = {1, 1}, .sizeDelta = {}});
  EXPECT_EQ(Vertices(tiles).at(2).uv, (Vec2{400, 200}));
  tiles->SetTexUnitSize({100, 100});
  tiles->SetOffset({.5f, 0});
  EXPECT_EQ(Vertices(tiles).at(2).uv, (Vec2{4.5f, 2}));
  parent->SetRect({.sizeDelta = {400, 300}});
  EXPECT_EQ(Vertices(tiles).at(2).uv, (Vec2{4.5f, 3}));
}

TEST_F(Pieces, FromScripts) {
  Lua(R"(
    local Components = CS.TolvekAmbrel.GUI.QirUI.Components
    local bar, tip, done = New "BloodBarHandler", New "QirTip", false
    bar.Value = 150
    assert(bar.Value == 100)
    tip.customClose = function(finished) finished() end
    tip:close(function() done = true end)
    assert(done and tip.message == "tip massage")
    assert(not New("SimpleImagePlayer"):Play("walk", 2, false))
    local dialog, portrait = Components.DialogData(), Components.DialogPortraitInfo()
    portrait.PortraitType = Components.DialogPortraitType.prefab
    dialog:SetPortrait(3, portrait)
    dialog.DialogList = {"Halt!"}
    assert(dialog:GetPortrait(3).PortraitType == 2 and dialog.DialogList[0] == "Halt!")
  )");
}

}  // namespace
