#include "platform/canvas/mask.h"
#include "ui/framework/widgets/controls.h"
#include "ui/framework/widgets/gradient.h"
#include "ui/framework/widgets/qir_image.h"
#include "ui/framework/widgets/qir_raw_image.h"
#include "ui/framework/widgets/qir_shadow.h"
#include "ui/framework/widgets/qir_text.h"
#include "ui/framework/widgets/text_grid.h"
#include "ui/framework/widgets/ui_vertex_object.h"
#include "ui/framework/widgets/widget_stage.h"

namespace {

using namespace platform;
using Widgets = WidgetStage;
using TolvekAmbrel::GUI::QirUI::effects::Gradient;

TEST_F(Widgets, AnImageNeedsASpriteAndSomeAlphaAndCutsItsColourOff) {
  const auto image = Put<QirImage>();
  EXPECT_TRUE(Vertices(image).empty());
  image->SetSprite(SpriteOf(8, 8));
  image->SetColor({.5f, 1, 0, .01f});
  EXPECT_TRUE(Vertices(image).empty());
  image->SetAlpha(.011f);
  EXPECT_EQ(Vertices(image).at(0).color, (Color32{127, 255, 0, 2}));
}

TEST_F(Widgets, AFrameKeepsItsEmptyCellsAndIgnoresTheMultiplier) {
  const auto image = Put<QirImage>({60, 100});
  image->sprite = SpriteOf(200, 100, {80, 10, 40, 10});
  image->type = ImageType::Sliced;
  image->pixelsPerUnitMultiplier = 2;
  ASSERT_EQ(Vertices(image).size(), 36u);
  EXPECT_EQ(Vertices(image)[2].position, (Vec3{10, -40}));  // the left border is halved, the lower one whole
  image->fillCenter = false;
  image->sprite->pivot = {.25f, .5f};
  image->SetNativeSize();
  EXPECT_EQ(Vertices(image).size(), 32u);
  EXPECT_EQ(*image->object->GetRect(), (Rect{.pivot = {.25f, .5f}, .sizeDelta = {200, 100}}));
}

TEST_F(Widgets, OnlyANewRequestReachesTheHook) {
  int asked = 0;
  QirImage::LoadQirImage = [&](auto...) { ++asked; };
  const auto image = Put<QirImage>();
  const std::tuple<std::string_view, const char*, int> steps[] = {
      {"a", "x", 1}, {"a", "x", 1}, {"a", "y", 2}, {{}, "y", 3}, {{}, "y", 4}};
  for (const auto& [path, name, count] : steps) {
    image->LoadImage(path, name);
    EXPECT_EQ(asked, count);
  }
  QirImage::LoadQirImage = nullptr;
}

TEST_F(Widgets, MasksLeaveTheMaterialAloneAndTheClipSwitchActsAtCreation) {
  const auto shown = Show(R"({"rect": {}, "components": [{"class": "Image"}, {"class": "Mask"}], "children": [
    {"name": "a", "components": [{"class": "QirText"}]},
    {"name": "b", "components": [{"class": "QirImage", "_use2DMaskClip": false}]}]})");
  Frame();
  const auto text = shown->Child("a")->Get<QirText>();
  EXPECT_EQ(text->MaterialForRendering(), DefaultUiMaterial());
  EXPECT_EQ(text->GetModifiedMaterial(DefaultUiMaterial())->state.stencilValue, 1);
  EXPECT_FALSE(shown->Child("b")->Get<Graphic>()->maskable);
}

TEST_F(Widgets, LetterSpacingFollowsTheAlignmentAndCountsSpacesButNoTags) {
  const std::tuple<const char*, TextAnchor, std::vector<float>> cases[] = {
      {"abc", TextAnchor::UpperLeft, {0, 10, 20}},
      {"abcd", TextAnchor::MiddleCenter, {-15, -5, 5, 15}},
      {"ab\ncde", TextAnchor::LowerRight, {-10, 0, -20, -10, 0}},
      {"a <b>c</b>d", TextAnchor::UpperLeft, {0, 20, 30}}};
  for (const auto& [words, anchor, expected] : cases) {
    const auto text = Put<QirText>();
    text->text = words;
    text->alignment = anchor;
    const UiVertices plain = Vertices(text);
    text->_textSpacing = 10;
    text->SetVerticesDirty();
    const UiVertices spaced = Vertices(text);
    std::vector<float> moved;
    for (std::size_t i = 3; i < plain.size(); i += 4)
      moved.push_back(spaced.at(i).position.x - plain[i].position.x);
    EXPECT_EQ(moved, expected) << words;
  }
}

TEST_F(Widgets, LabelsCanBeDrawnTwice) {
  const auto text = Put<QirText>();
  text->text = "abc";
  QirText::drawNumber = 2;
  const UiVertices all = Vertices(text);
  QirText::drawNumber = 1;
  ASSERT_EQ(all.size(), 24u);
  EXPECT_TRUE(std::equal(all.begin(), all.begin() + 12, all.begin() + 12));
}

TEST_F(Widgets, AGridPlacesItsCells) {
  using enum QirTextGrid::eLayoutDirection;
  const std::tuple<QirTextGrid::eLayoutDirection, int, Vec3> cases[] = {{Horizontal, 2, {100, -50}},
                                                                        {Horizontal, 0, {300, 0}},
                                                                        {Horizontal, -1, {0, 150}},
                                                                        {Vertical, 3, {100, 0}},
                                                                        {None, 2, {}}};
  for (const auto& [direction, columns, fourth] : cases) {
    const auto grid = Put<QirTextGrid>();
    grid->cellSize = {100, -50};
    grid->columnCount = columns;
    grid->layoutDirection = direction;
    grid->SetText("7||7|7|");
    EXPECT_EQ(grid->textList.size(), 5u);
    const UiVertices all = Vertices(grid);
    ASSERT_EQ(all.size(), 12u);
    EXPECT_EQ(all[8].position - all[0].position, fourth);
  }
}

TEST_F(Widgets, ShadowsLieBelowWithTheirColourCutOff) {
  const auto image = Put<QirImage>();
  image->sprite = SpriteOf(8, 8);
  image->color.a = 128.5f / 255;
  const auto outline = image->object->Add<QirOutline>();
  outline->SetEffectColor({.5f, 0, 0, .5f});
  outline->SetEffectDistance({700, -900});
  Frame();
  UiVertices all;
  image->GetMesh().Read(all);
  ASSERT_EQ(all.size(), 30u);
  EXPECT_EQ(all[0].color, (Color32{127, 0, 0, 64}));
  EXPECT_EQ(all[6].position - all[24].position, (Vec3{600, 600}));
  EXPECT_EQ(all[24].color, (Color32{255, 255, 255, 128}));
  outline->SetEnabled(false);
  image->object->Add<QirShadow>();
  EXPECT_EQ(Vertices(image).size(), 8u);
}

TEST_F(Widgets, AGradientRunsAcrossTheMeshUnlessItIsGray) {
  const auto image = Put<QirImage>();
  image->sprite = SpriteOf(8, 8);
  const auto gradient = image->object->Add<Gradient>();
  gradient->GradientColor.keys = {{0, {0, 0, 0, 1}}, {1, {1, 1, 1, 1}}};
  gradient->_offset = .5f;
  ASSERT_EQ(Vertices(image).size(), 4u);  // no outline
  EXPECT_EQ(Vertices(image)[0].color.r, 0);
  EXPECT_EQ(Vertices(image)[1].color.r, 128);
  image->object->SetRect({.sizeDelta = {100, 0}});
  EXPECT_EQ(Vertices(image)[1].color, (Color32{0, 0, 0, 255}));
  image->SetGray(true);
  EXPECT_EQ(Vertices(image)[0].color, Color32{});
}

TEST_F(Widgets, EveryClickSoundsUnlessTheImageLetsItThrough) {
  std::vector<int> sounds;
  int clicks = 0;
  QirButton::SoundPlayEvent = [&](int id) { sounds.push_back(id); };
  const auto image = Put<QirImage>();
  const auto button = image->object->Add<QirButton>();
  button->onClick = [&] { ++clicks; };
  Frame();
  Tap(100, 50);
  button->SetGrayWithInteractable(true);
  EXPECT_TRUE(button->IsGray());
  Tap(100, 50);
  image->CanRaycast = false;
  Tap(100, 50);
  QirButton::Release();
  EXPECT_EQ(sounds, (std::vector{100000, 100000}));
  EXPECT_EQ(clicks, 1);
}

TEST(VertexObject, GrowsWithoutLosingWhatWasWritten) {
  const auto buffer = Make<UIVertexObject>();
  buffer->GetBuffer(1)[3999].position.x = 7;
  const std::span<UiVertex> grown = buffer->GetBuffer(1001);
  ASSERT_EQ(grown.size(), 4004u);
  EXPECT_EQ(grown[3999].position.x, 7);
  EXPECT_EQ(grown[4002], (UiVertex{{}, {1, 1, 1, 1}, {25, 1}, {}}));
  UiMesh mesh;
  for (const int quads : {-1, 2}) {
    buffer->GetBuffer(quads);
    buffer->AddUIVertexStream(mesh);
  }
  EXPECT_EQ(mesh.indices, (UiIndices{0, 1, 2, 2, 3, 0, 4, 5, 6, 6, 7, 4}));
}

TEST_F(Widgets, FromScripts) {
  Lua(R"(
    local image, raw, text, grid = New "QirImage", New "QirRawImage", New "QirText", New "QirTextGrid"
    image.Alpha = 1.5
    raw.Alpha = 0.5
    assert(image.Alpha == 1 and raw.Alpha == 0 and raw.color.a == 0)
    raw.texture = New("QirUIImageGroup").mainTexture
    assert(raw.Alpha == 0.5)
    grid.text = "a|b|c"
    assert(#grid.textList == 3 and grid.text == "a|b|c")
    local create = CS.QirMaterialCreater.CreateMaterial
    assert(create("none", "No/Such") == nil)
    CS.QirText.DistinctUITextMaterial = create("ink", "UI/Default")
    assert(text.materialForRendering.name == "ink")
    CS.QirText.Release()
    assert(text.materialForRendering == image.materialForRendering)
    text:Object():AddComponent("QirOutline").useGraphicAlpha = false
    text:Object():AddComponent("Gradient").Offset = 0.5
    CS.QirGrayEffectHelper.SetGray(text, true)
    assert(text:Object():GetComponent("Gradient").IsGray and not image.IsGray)
    CS.AmbrelHelper.SetLocalScale(text:Object(), 0, 0, 1)
    assert(not CS.AmbrelHelper.IsLocalScaleActive(text:Object()))
  )");
}

}  // namespace
