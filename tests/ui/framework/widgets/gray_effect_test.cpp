#include "ui/framework/widgets/gray_effect.h"

#include "platform/gpu/shader_bridge.h"
#include "support/caught_log.h"
#include "ui/framework/widgets/qir_image.h"
#include "ui/framework/widgets/qir_shadow.h"
#include "ui/framework/widgets/qir_text.h"
#include "ui/framework/widgets/widget_stage.h"

namespace {

using namespace platform;
using Helper = QirGrayEffectHelper;
constexpr Color kRed{1, 0, 0, .5f};

class Gray : public WidgetStage {
 protected:
  Gray() { Deliver(gray); }
  static void Deliver(Shared<Material> material) {
    using TolvekBridge::ShaderBridge;
    ShaderBridge::CustomGetMaterialFunc = [material](auto, auto, auto done) { done(material); };
    QirGrayEffect::LoadDefGrayMaterial();
    ShaderBridge::CustomGetMaterialFunc = nullptr;
  }
  Ref<QirText> RedText() {
    const auto text = Put<QirText>({}, panel->object);
    text->color = kRed;
    return text;
  }
  Shared<Material> gray = Make<Material>("UI/Default"), own = Make<Material>("UI/Default");
  Ref<QirImage> panel = Put<QirImage>();
};

TEST_F(Gray, EachKindTurnsGrayItsOwnWayAndComesBack) {
  const auto text = RedText();
  const auto outline = text->object->Add<Outline>();
  const auto shadow = text->object->Add<QirShadow>();
  const auto special = Put<QirImage>({}, panel->object);
  special->material = panel->material = own;
  const auto chooser = special->object->Add<QirGrayGraphicMaterial>();
  chooser->ReUpdateGraphic();
  chooser->SetGrayMaterial(DefaultUiMaterial());
  panel->SetGray(false);
  EXPECT_FALSE(Helper::GetQirGrayEffect(panel));

  panel->SetGray(true);
  EXPECT_EQ(panel->material, gray);
  EXPECT_EQ(special->material, DefaultUiMaterial());
  EXPECT_EQ(text->color, QirGrayEffect::DefaultGrayColor);
  EXPECT_EQ(outline->effectColor, (Color{.02f, .02f, .02f, .5f}));
  EXPECT_EQ(shadow->EffectColor(), (Color{0, 0, 0, .5f}));
  panel->SetGray(false);
  EXPECT_FALSE(panel->material);
  EXPECT_EQ(special->material, own);
  EXPECT_EQ(text->color, kRed);
  EXPECT_EQ(outline->effectColor, (Color{0, 0, 0, .5f}));
}

TEST_F(Gray, CollectingAgainWhileGrayLosesNoColour) {
  const auto stays = RedText(), leaves = RedText();
  panel->SetGray(true);
  const auto late = RedText();
  Helper::DontSetGray(leaves);
  EXPECT_EQ(leaves->color, kRed);
  EXPECT_EQ(stays->color, QirGrayEffect::DefaultGrayColor);
  panel->SetGray(false);
  EXPECT_EQ(stays->color, kRed);
  EXPECT_EQ(late->color, kRed);
  panel->SetGray(true);
  EXPECT_EQ(leaves->color, kRed);
  EXPECT_EQ(late->color, QirGrayEffect::DefaultGrayColor);
}

TEST_F(Gray, FollowersCatchUpWhenEnabledAndLetGoWhenMoved) {
  const auto text = RedText();
  const auto follower = Helper::ToQirGrayEffect(text), ended = Helper::ToQirGrayEffect(RedText());
  const auto leader = Helper::ToQirGrayEffect(panel);
  EXPECT_FALSE(leader->SetEffectParent(follower));  // no circles
  DestroyNow(ended);
  text->object->SetActive(false);
  panel->SetGray(true);
  EXPECT_EQ(text->color, kRed);
  text->object->SetActive(true);
  EXPECT_EQ(text->color, QirGrayEffect::DefaultGrayColor);
  EXPECT_FALSE(follower->IsSelfGray());
  text->object->SetParent(canvas->object);
  EXPECT_EQ(text->color, kRed);
}

TEST_F(Gray, AFollowerMayBeTakenOutWhileItIsGray) {
  const auto text = RedText();
  Helper::ToQirGrayEffect(text);
  panel->SetGray(true);
  EXPECT_EQ(text->color, QirGrayEffect::DefaultGrayColor);
  Helper::DontSetGray(text);
  EXPECT_EQ(text->color, kRed);
}

TEST_F(Gray, WhatIsHiddenShowsAsItWasAskedTo) {
  const auto grayed = RedText(), spared = RedText(), late = RedText();
  for (const auto& text : {grayed, spared, late}) text->object->SetActive(false);
  panel->SetGray(true);
  Helper::DontSetGray(spared);
  Helper::ToQirGrayEffect(late);
  Helper::SetGray(RedText(), true);  // the panel collects again
  for (const auto& text : {spared, late}) text->object->SetActive(true);
  EXPECT_EQ(spared->color, kRed);
  EXPECT_EQ(late->color, QirGrayEffect::DefaultGrayColor);
  Helper::SetGray(late, false);
  EXPECT_EQ(late->color, kRed);

  panel->SetGray(false);
  Helper::SetGray(grayed, true);
  const auto added = Put<QirText>({}, grayed->object);
  grayed->object->SetActive(true);
  for (const auto& text : {grayed, added}) EXPECT_EQ(text->color, QirGrayEffect::DefaultGrayColor);
}

TEST_F(Gray, WhatIsHiddenAndSparedKeepsANewColour) {
  const auto text = RedText();
  text->object->SetActive(false);
  Helper::DontSetGray(text);
  panel->SetGray(true);
  text->SetColor({0, 0, 1, 1});
  text->object->SetActive(true);
  EXPECT_EQ(text->color, (Color{0, 0, 1, 1}));
}

TEST_F(Gray, PicturesCatchUpWithAMaterialThatComesLate) {
  Deliver(nullptr);
  panel->SetGray(true);
  EXPECT_FALSE(panel->material);
  Deliver(gray);
  EXPECT_EQ(panel->material, gray);
}

TEST_F(Gray, WhatIsNoObjectIsLogged) {
  CaughtLog log;
  Helper::SetGray(7, true);
  EXPECT_EQ(log.Text(), "无法转化类型7\n");
}

}  // namespace
