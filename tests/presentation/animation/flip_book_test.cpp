#include <gtest/gtest.h>

#include <cmath>

#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "presentation/animation/role_direction.h"
#include "support/caught_log.h"
#include "support/demo_assets.h"

namespace RazavOvudodaze2V {
namespace {

using namespace platform;

Shared<UVClipData> ClipOf(std::string_view name, WrapMode wrap = WrapMode::Clamp, bool loop = true) {
  const auto clip = Make<UVClipData>();
  clip->SetName(name);
  clip->WrapMode = wrap, clip->LoopMode = loop, clip->FPS = 8;
  clip->Texture = Make<Texture>(200, 100);
  clip->Frames = {{{.25f, .5f}, {.25f, .5f}}, {{.5f, .5f}, {.25f, .5f}}, {{.75f, .5f}, {.25f, .5f}}};
  return clip;
}

class FlipBooks : public testing::Test {
 protected:
  FlipBooks() {
    player->OnFrameSync = [this](Clip, int frame) { story += std::to_string(frame); };
  }
  std::string Shown(int steps, double seconds = .125) {
    app.Run(steps, seconds);
    return std::exchange(story, "");
  }
  App app;
  CaughtLog log;
  std::string story;
  const Ref<SceneObject> object = SceneObject::Create("Unit");
  const Ref<Animation2D> player = object->Add<Animation2D>();
};

TEST_F(FlipBooks, FramesComeInTheOrderOfTheWrapMode) {
  const std::tuple<WrapMode, bool, const char*> cases[] = {
      {WrapMode::Clamp, false, "012"},      {WrapMode::Clamp, true, "0120120"},
      {WrapMode::Reverse, false, "210"},    {WrapMode::Reverse, true, "2102102"},
      {WrapMode::PingPong, false, "01210"}, {WrapMode::PingPong, true, "0121012"}};
  for (const auto& [wrap, loop, frames] : cases) {
    player->Play(ClipOf("walk", wrap, loop));
    EXPECT_EQ(Shown(6), frames);
    EXPECT_EQ(player->IsPlaying(), loop) << frames;
  }
}

TEST_F(FlipBooks, APingPongThatIsPutAtAnEndTurnsThere) {
  player->Play(ClipOf("walk", WrapMode::PingPong));
  player->SetCurrentFrameIndex(2);
  EXPECT_EQ(Shown(1), "021");
  player->SetCurrentFrameIndex(0);
  EXPECT_EQ(Shown(2), "012");
}

TEST_F(FlipBooks, SpeedPausesAndLongFrames) {
  player->Play(ClipOf("walk"));
  EXPECT_EQ(Shown(1, .3), "01");
  player->SetSpeed(.5f);
  EXPECT_EQ(Shown(3), "2");
  player->Pause();
  object->SetActive(false);
  object->SetActive(true);
  EXPECT_EQ(Shown(5), "");
  player->Resume();
  EXPECT_EQ(Shown(1), "0");  // its half frame was kept
  player->SetIgnoreScale(true);
  EXPECT_EQ(Shown(3), "1");
}

TEST_F(FlipBooks, HandlersMayPlayThrowAndDestroy) {
  const auto attack = ClipOf("attack"), idle = ClipOf("idle");
  attack->Events = {{1, "swing", "", {}, {}}, {1, "hit", "", {}, {}}};
  idle->Events = {{0, "rest", "", {}, {}}};
  const auto other = SceneObject::Create("Other")->Add<Animation2D>();
  player->OnEvent = [&](const AnimationClipEventData& event) {
    story += " " + event.Name + " ";
    if (event.Name == "swing") player->Play(idle);
    if (event.Name == "rest") throw std::runtime_error("clumsy");
    if (event.Name == "hit") DestroyNow(other->object);
  };
  player->Play(attack);
  other->Play(idle);
  other->OnFrameSync = player->OnFrameSync;
  EXPECT_EQ(Shown(2), "01 swing 0 rest  hit 1");
  EXPECT_EQ(log.entries.size(), 1u);
}

TEST_F(FlipBooks, EachMaterialGetsTextureAndFrameFromAPooledSyncer) {
  const auto clip = ClipOf("walk");
  for (const auto& material : {Make<Material>("Sprites/Default"), Make<Material>("Sprites/Default")}) {
    player->target = material.Get();
    player->SetFlip(FilpDirection::Disable);
    player->Play(clip);
    player->SetFlip(FilpDirection::Horizontal);
    EXPECT_EQ(material->Picture("_MainTex"), clip->Texture);
    EXPECT_EQ(material->Vector("_MainTex_ST"), (Vec4{-.25f, .5f, .5f, .5f}));
    player->Stop();
  }
}

TEST_F(FlipBooks, RenderersTakeTheFramesSize) {
  player->AdjustBorder = true;
  const auto shared = Make<Material>("Sprites/Default");
  const auto mesh = object->Add<MeshRenderer>();
  mesh->materials = {shared};
  player->target = mesh;
  player->Play(ClipOf("walk"));
  EXPECT_EQ(object->LocalScale(), (Vec3{.5f, .5f, 1}));
  EXPECT_TRUE(mesh->materials[0]->Picture("_MainTex") && !shared->Picture("_MainTex"));

  const auto sprite = SceneObject::Create("Sprite")->Add<SpriteRenderer>();
  player->target = sprite;
  for (const auto& [mode, size] : {std::pair{SpriteDrawMode::Simple, 1.f}, {SpriteDrawMode::Sliced, .5f}}) {
    sprite->drawMode = mode;
    player->Stop();
    player->Play(ClipOf("walk"));
    EXPECT_EQ(sprite->size.x, size);
  }
}

TEST_F(FlipBooks, WhatCannotBePlayedIsLogged) {
  player->Play("dance");
  player->target = player;
  player->Play(ClipOf("walk"));
  EXPECT_EQ(Shown(1), "01");
  EXPECT_TRUE(log.Text().starts_with(
      "未找到动画:dance\n未找到属性同步器，类型为:RazavOvudodaze2V::Animation2D\n当前剩余类型:"));
  EXPECT_THROW(player->Play(Clip()), std::invalid_argument);
}

TEST_F(FlipBooks, DirectionsRoundToTheNearestAndHalvesToEven) {
  using enum eDirectionType;
  const std::tuple<eDirectionType, Vec3, char, bool, float> cases[] = {
      {five, {1, 0}, 'c', false, 0},     {end, {-1, 0}, 'c', true, 0},      {five, {0, 1}, 'e', false, 0},
      {five, {0, 0}, 'a', false, 0},     {three, {-1, -1}, 'a', true, -45}, {three, {1, 1}, 'c', false, -45},
      {thirty, {0, 1}, 'i', false, -12}, {thirty, {-1, 0}, 'l', false, 6},  {nine, {NAN, 1}, 'a', false, 0}};
  for (const auto& [type, way, letter, flipped, rest] : cases) {
    const auto unit = SceneObject::Create("Unit", TemplateRoot());
    const auto role = unit->Add<RoleDirectionAnim>();
    role->_directionType = type;
    unit->SetParent(nullptr);
    bool isFlip;
    float zAngle;
    EXPECT_EQ(role->CalculateSpriteDir(way, {}, isFlip, zAngle).dirChar, letter);
    EXPECT_EQ(isFlip, flipped) << letter;
    EXPECT_NEAR(zAngle, rest, 1e-3) << letter;
  }
}

TEST_F(FlipBooks, AUnitCreatedBeforeItsPlayerCanChangeItsPackage) {
  const auto walk = Make<ClipPackage>(), attack = Make<ClipPackage>();
  walk->AddClip(ClipOf("walk"));
  attack->AddClip(ClipOf("attack"));
  const auto unit = SceneObject::Create("Unit", TemplateRoot());
  const auto role = unit->Add<RoleDirectionAnim>();
  role->animation2D = SceneObject::Create("Body", unit)->Add<Animation2D>();
  role->defaultPackage = walk;
  unit->SetParent(nullptr);
  role->InitDirection(attack);
  role->PlayForPos(0, -1, 0, 0);
  EXPECT_EQ(role->animation2D->animation->ClipName, "attack");
}

TEST_F(FlipBooks, AScriptTurnsTheScoutAlsoUnderANewManager) {
  const auto scout = Instantiate(DemoAsset<SceneObject>("Units/scout"));
  AnimationManager::Instance()->DestroySelf();
  OpenScripts();
  RunScript(R"lua(scout = CS.platform.SceneObject.Find("scout(Clone)")
                  scout:GetComponent("RoleDirectionAnim"):PlayForPos(-1, 1, 0, 0)
                  book = scout:GetComponent("RazavOvudodaze2V::Animation2D")
                  assert(book.Count == 5 and book.animation.name == "scout_d" and book[3] == book.animation)
                  book.CurrentFrameIndex = 0
                  book.Speed = 0.5)lua");
  app.Run(4, .125);
  EXPECT_EQ(scout->Get<SpriteRenderer>()->sprite->name, "d2");
  EXPECT_TRUE(scout->Get<SpriteRenderer>()->flipX);
  RunScript(R"(book:RemoveClip("scout_d") assert(not book.IsPlaying and book.Count == 4)
               book:RemoveAllPackage() assert(book.Count == 0))");
  CloseScripts();
}

}  // namespace
}  // namespace RazavOvudodaze2V
