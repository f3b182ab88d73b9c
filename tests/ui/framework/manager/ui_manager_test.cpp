#include "base/error_of.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "presentation/display_config.h"
#include "ui/framework/manager/ui_asset_loader.h"
#include "ui/framework/pieces/floating_item.h"
#include "ui_system.h"

using namespace platform;
using namespace TolvekAmbrel::GUI::QirUI;
using enum ScaleModeType;

TEST_F(UiSystem, StageFollowsTheScreenInEachMode) {
  const struct {
    ScaleModeType mode;
    bool notch;
    float scale;
    Vec2 size;
  } cases[] = {{normal, false, 1, {1920, 1080}},
               {noScale, false, 1, {960, 640}},
               {widthBase, false, 2, {960, 540}},
               {heightBase, false, 1.6875f, {1137.78f, 640}},
               {heightBase, true, 1.6875f, {1017.78f, 640}},
               {fitScreen, false, 1.6875f, {960, 640}},
               {envelopeScreen, false, 2, {960, 640}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(NameOf(c.mode));
    TolvekAmbrel::App::QNApplication::Instance()->mIsNotchAdapter = c.notch;
    SetScreenSize({500, 900});
    manager->SetScaleMode(c.mode);
    Frames(1);
    SetScreenSize({1920, 1080});
    Frames(1);
    EXPECT_EQ(manager->Stage()->LocalScale(), (Vec3{c.scale, c.scale, c.scale}));
    EXPECT_NEAR(manager->Stage()->Size().x, c.size.x, .01);
    EXPECT_NEAR(manager->Stage()->Size().y, c.size.y, .01);
  }
  EXPECT_EQ(manager->background()->LocalScale(), (Vec3{2, 2, 1}));

  manager->SetBGScaleMode(normal);  // in this mode nothing follows the screen
  SetScreenSize({960, 640});
  Frames(1);
  EXPECT_EQ(manager->StageScale(), (Vec2{2, 2}));
  EXPECT_EQ(manager->background()->Size(), (Vec2{960, 640}));
}

TEST_F(UiSystem, BackgroundHangsOnItsAlignment) {
  for (const auto& [alignment, point] :
       {std::pair{0, Vec2{0, 1}}, {5, {1, .5f}}, {7, {.5f, 0}}, {9, {.5f, .5f}}}) {
    manager->SetBgAlignType(BGAlignType(alignment));
    EXPECT_EQ(*manager->background()->GetRect(), (Rect{point, point, point, {}, {960, 640}}));
  }
}

TEST_F(UiSystem, ARowSetsItUpAndTheCallbackComesOnce) {
  DestroyNow(manager->object);
  TolvekAmbrel::DisplayConfig row;
  row.DesginStageSize = {480, 320};
  row.BackgroundSize = {100, 100};
  row.ScaleMode = "widthBase";
  row.BGScaleMode = "fitScreen";
  row.BGAlignType = "bLeft";
  manager = QirUIManager::CreateQirUiManager3D(&row, Note("started"));
  Frames(5);
  EXPECT_EQ(diary, "started");
  EXPECT_EQ(manager->Stage()->Size(), (Vec2{480, 320}));
  EXPECT_EQ(manager->StageScale(), (Vec2{2, 2}));
  EXPECT_TRUE(manager->background()->IsActive());
  EXPECT_FALSE(manager->UICamera->orthographic);
  EXPECT_EQ(manager->UICamera->object->Position().z, -100);
  EXPECT_EQ(manager->UICamera->cullingMask, 32 | 1 << 15);

  row.ScaleMode = "wide";
  EXPECT_EQ(ErrorOf([&] { QirUIManager::CreateQirUiManager(&row, {}); }), "no such ScaleModeType: wide");
}

TEST_F(UiSystem, TheStartedCallbackIsAwaitedForAThousandFrames) {
  Frames(1001);
  manager->SetManagerStartedAction(Note("started"));
  Frames(2);
  EXPECT_EQ(diary, "");
  EXPECT_EQ(TakeLog(), "Info : QirUIManager._onManagerStarted no set !\n");
}

TEST_F(UiSystem, FadesHideOnlyAtTheirEnd) {
  const auto image = manager->GetBackgroundImage();
  manager->BGFadeIn(.5f);
  Frames(2);
  EXPECT_TRUE(image->IsRunning());
  EXPECT_EQ(image->color, (Color{.5f, .5f, .5f, 1}));
  manager->BGFadeOut(.5f);
  Frames(3);
  EXPECT_FALSE(manager->isHideBG());
  Frames(1);
  EXPECT_FALSE(image->IsRunning());

  const auto picture = manager->object->Child("QirUICanvas#/QirRT#");
  manager->RTFadeOut(.5f);
  manager->RTFadeIn(0);  // the later one counts
  Frames(5);
  EXPECT_TRUE(picture->IsActive());
  EXPECT_EQ(picture->Get<RawImage>()->color.a, 1);
}

TEST_F(UiSystem, ScriptsManageLayers) {
  Lua(R"(assert(manager:GetLayerById(1).name == 'TopLayer' and not manager:GetLayerById(2))
    assert(not manager:GetLayerByName('None') and manager:AddLayer('Tips') == 2)
    local layer, pooled = manager:GetLayerById(2), ''
    for _, name in ipairs{'a', 'b', 'c'} do SceneObject.Create(name, layer) end
    assert(manager:GetUIObject('b', 'Tips') == manager:GetUIObject('b', 2))
    UI.Core.QirUIAssetLoader.PutPrefabInPoolCustomFunc = function(o) pooled = pooled .. o.name; o:SetParent(nil) end
    manager:ClearLayerChildren('Tips')
    UI.Core.QirUIAssetLoader.PutPrefabInPoolCustomFunc = nil
    assert(pooled == 'abc')
    manager:RemoveLayer(2)
    manager:RemoveLayer('None')
    local names = manager:AddSubFloatingLayer('Names', true)
    assert(manager:AddSubFloatingLayer('Names', true) == names and manager:GetSubFloatingLayer(0, true) == names)
    SceneObject.Create('plate', names)
    manager:ClearSubFloatingLayer(names, false)
    assert(names:ChildCount() == 0 and not manager:GetSubFloatingLayer('Names', false))
    manager:RemoveSubFloatingLayer('Names', true)
    manager:AddSubFloatingLayer('Names', true))");
  Frames(1);
  EXPECT_TRUE(manager->GetSubFloatingLayer("Names", true));
  EXPECT_EQ(manager->Stage()->ChildCount(), 2);
  EXPECT_EQ(TakeLog(),
            "*** Error : QirUIManager.GetLayerById Error :: invalid layerID = 2\n"
            "*** Error : QirUIManager.RemoveLayer Error :: invalid layerName = None\n");
}

TEST_F(UiSystem, CanRaycastSwitchesAllLayers) {
  for (const auto layer : {manager->GetLayerById(0), manager->GetLayerById(manager->AddLayer("More")),
                           manager->FloatingLayerT()}) {
    Builder::CreatePrefab_Image(layer, Builder::kStretched);
  }
  for (const bool on : {true, false, true}) {
    manager->SetCanRaycast(on);
    Frames(1);
    EXPECT_EQ(EventSystem::Current()->RaycastAll({480, 320}).size(), on ? 3u : 0u);
  }
}

TEST_F(UiSystem, BuildersGiveTheNamesThatComponentsLookFor) {
  Lua(R"(local Builder = UI.Core.QirUiRuntimeUtility
    for builder, path in pairs{BloodBar = 'TColorL#', ProgressBar = 'pgb_bg#/pgb_fillArea#/pgb_fill#', TipBox = 'bg#/echo#',
        DialoguesSystem = 'SkipButton#/Text', GridPanel = 'Panel#/GridViewItem[CreatePrefabOrDontDelete]/Text'} do
      local made = Builder['CreatePrefab_' .. builder](nil, 1, 2, 30, 40, 0, 0, 0, 0, 0.5, 0.5)
      assert(made:Child(path).layer == 5 and made:IsActive() and not made:Parent(), builder)
      assert(made:Size().x == 30 and made:LocalPosition().y == 2, builder)
    end
    for _, builder in ipairs{'UIBase', 'Text', 'Image', 'Button', 'ScrollRect', 'ImageMapping', 'NumFollow'} do
      assert(Builder['CreatePrefab_' .. builder](manager.Stage, 0, 0, 9, 9, 0, 0, 0, 0, 0, 0), builder)
    end)");
}

TEST_F(UiSystem, AFloatingItemFollowsWhileItsTargetIsInSight) {
  const auto camera = SceneObject::Create("Eye")->Add<Camera>();
  camera->object->SetPosition({0, 0, -50});
  const auto target = SceneObject::Create("Town"), item = Builder::CreatePrefab_UIBase({}, {});
  target->SetPosition({0, 0, 150});
  const auto handler =
      manager->AddFloatingUiItem(target, item, camera, {3, 4}, {}, true, 100, false, widthBase, false);
  handler->onVisible = Note("seen");
  handler->onInvisible = Note("hidden");
  EXPECT_EQ(item->Parent(), manager->UIBackLayer()->Child(0));
  Frames(3);
  EXPECT_EQ(TakeDiary(), "hidden");  // too far; then nothing changes
  EXPECT_FALSE(item->Get<CanvasGroup>()->blocksRaycasts);

  const auto atOrigin = SceneObject::Create("Camp");
  EXPECT_EQ(manager->AddFloatingUiItem(atOrigin, item, "Names", camera, {3, 4}, {9, 9, 9}, true, 100, true),
            handler);
  Frames(2);
  EXPECT_EQ(TakeDiary(), "seen");
  EXPECT_EQ(item->LocalScale(), (Vec3{2, 2, 0}));
  EXPECT_EQ(item->GetRect()->position, (Vec2{486, 328}));

  camera->object->SetRotation(FromEuler({0, 10, 0}));
  Frames(2);
  EXPECT_LT(item->GetRect()->position.x, 400);
  camera->fieldOfView = 30;
  Frames(2);
  camera->object->SetRotation(FromEuler({0, 180, 0}));
  Frames(2);
  EXPECT_EQ(TakeDiary(), "seen seen hidden");
}
