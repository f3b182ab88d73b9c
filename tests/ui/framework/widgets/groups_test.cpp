#include "ui/framework/widgets/element_template.h"
#include "ui/framework/widgets/widget_stage.h"

namespace {

using namespace platform;

class Groups : public WidgetStage {
 protected:
  Ref<QirUIImageGroup> NewImages() {
    const auto group = Put<QirUIImageGroup>();
    group->imageAtlas = Make<QirUIImageAtlas>();
    group->imageAtlas->sprites = {SpriteOf(200, 100), SpriteOf(64, 64, {20, 20, 20, 20}), nullptr};
    return group;
  }
};

TEST_F(Groups, SizesFollowTheirRule) {
  using enum QirUIImageGroup::eElementSizeType;
  const std::pair<QirUIImageGroup::eElementSizeType, Vec3> cases[] = {
      {None, {35, 45}}, {PreserveAspect, {35, 32.5f}}, {NativeSize, {60, 45}}};
  for (const auto& [rule, upperRight] : cases) {
    const auto group = NewImages();
    group->elementSizeType = rule;
    group->elementScale = .5f;
    group->AddDrawElement(0, 10, 20, 100, 100);
    EXPECT_EQ(Vertices(group).at(2).position, upperRight);
  }
}

TEST_F(Groups, WhatIsHiddenOrHasNoSpriteIsLeftOutAndFramesShrink) {
  const auto group = NewImages();
  group->type = QirUIImageGroup::Type::Sliced;
  for (const int sprite : {1, 0, 2, 3, -1}) group->AddDrawElement(sprite, 0, 0, 20, 20);
  ASSERT_EQ(Vertices(group).size(), 40u);
  EXPECT_EQ(Vertices(group)[2].position, Vec3{});
  group->SetElementOfActive(1, false);
  group->CopyDrawElement(1);
  EXPECT_EQ(Vertices(group).size(), 4u);
  group->SetColor({1, 1, 1, .005f});
  EXPECT_TRUE(Vertices(group).empty());
  EXPECT_THROW(group->SetElementOfSize(16, 1, 1), std::out_of_range);
}

TEST_F(Groups, TheLastTakesThePlaceOfARemovedOneAndCopiesSurviveGrowth) {
  const auto group = NewImages();
  for (int i = 1; i <= 15; ++i) group->AddDrawElement(0, float(i), 0, 0, 0);
  EXPECT_EQ(group->CopyDrawElement(7), 16);
  EXPECT_EQ(group->elementArray.size(), 32u);
  Frame();
  group->RemoveDrawElement(1);
  EXPECT_EQ(Vertices(group).at(0).position.x, 7);
}

TEST_F(Groups, StoredElementsAreDrawnAndCanBeRemoved) {
  const auto group = NewImages();
  for (int i = 1; i <= 3; ++i) group->AddDrawElement(0, float(i), 0, 0, 0);
  const auto copy = Instantiate(group->object, canvas->object)->Get<QirUIImageGroup>();
  copy->RemoveDrawElement(1);
  ASSERT_EQ(Vertices(copy).size(), 8u);
  EXPECT_EQ(Vertices(copy)[0].position.x, 3);
}

TEST_F(Groups, TextsMoveAndFadeAndFollowEveryChangeOfTheirLooks) {
  const auto group = Put<QirUITextGroup>();
  group->color.a = .2f;
  const int number = group->AddDrawElement("12", 0, 0);
  const UiVertex first = Vertices(group).at(0);
  EXPECT_EQ(first.color.a, 51);
  group->SetElement(number, 5, 6, 0, 256 + 128);
  EXPECT_EQ(Vertices(group)[0].position - first.position, (Vec3{5, 6}));
  EXPECT_EQ(Vertices(group)[0].color.a, 128);
  group->SetElement(number, 0, 0, 2, 0);  // drawn finer, not larger
  EXPECT_NE(Vertices(group)[0].uv, first.uv);
  EXPECT_LT(Length(Vertices(group)[0].position - first.position), 2);
  group->SetColor({1, 0, 0, 1});
  EXPECT_EQ(Vertices(group)[0].color, (Color32{255, 0, 0, 255}));
  group->SetElementOfText(number, "345");
  EXPECT_EQ(Vertices(group).size(), 12u);
  group->ClearDrawElement();
  EXPECT_TRUE(Vertices(group).empty());
}

TEST_F(Groups, ScriptsStampOutElements) {
  Lua(R"(
    local stamp = New "QirUIElementTemplate"
    assert(stamp:GetImageIndexCount() == 0 and stamp:CopyTextIndex(1) == 0)
    stamp.sourceImageGroup, stamp.destImageGroup = New "QirUIImageGroup", New "QirUIImageGroup"
    stamp.sourceTextGroup, stamp.destTextGroup = New "QirUITextGroup", New "QirUITextGroup"
    stamp.sourceImageGroup:SetElementOfActive(stamp.sourceImageGroup:AddDrawElement(4, 1, 2, 3, 4), false)
    assert(stamp:CopyImageIndex(1) == 1 and stamp:CopyImageIndex(1) == 2 and stamp:CopyImageIndex(2) == 0)
    local image = stamp.destImageGroup.elementArray[2]
    assert(image.active and image.spriteIndex == 4)
    stamp.sourceTextGroup:AddDrawElement("a", 0, 0)
    stamp.sourceTextGroup:AddDrawElement("b", 1, 2, 3, 200)
    local text = stamp:CopyTextIndex(stamp:GetTextIndexCount())
    text = stamp.destTextGroup.elementArray[text]
    assert(text.text == "b" and text.y == 2 and text.scale == 0 and text.alpha == 0)
    assert(not pcall(stamp.destTextGroup.SetElementOfPosition, stamp.destTextGroup, -1, 0, 0))
  )");
}

}  // namespace
