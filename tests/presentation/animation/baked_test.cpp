#include <gtest/gtest.h>

#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "presentation/animation/gpu_instancing.h"
#include "support/demo_assets.h"
#include "support/pictures.h"

namespace GPUAnim {
namespace {

using namespace platform;

class Baked : public testing::Test {
 protected:
  Baked() {
    camera->orthographic = true;
    camera->orthographicSize = 1.2f;
    camera->background = {.3f, .42f, .25f, 1};
    camera->object->tag = "MainCamera";
    camera->object->SetPosition({3.75f, 1, -10});
    globals.Set("_DirectionalLightDir", Vec4{});  // other tests leave their sun
  }
  Ref<IGPUAnim> Add(float x = 0) { return manager->Instantiate(soldier, {x, 0, 0}, FromEuler({0, 135, 0})); }
  std::string Draws() {
    CommandList list;
    camera->Record(CollectDraws(), list);
    FrameDraws().Reset();
    return list.Text().substr(list.Text().find("depth\n") + 6);
  }
  GPUAnimGroup& Group() { return *manager->GroupDic.at("soldier"); }

  App app;
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  const Ref<GPUAnimManager> manager = GPUAnimManager::Instance();
  const Shared<ObjectArchive> assets = ObjectArchive::OfPackagedFolder("assets");
  const Ref<SceneObject> soldier = assets->Need("Units/soldier")[0].As<SceneObject>();
};

TEST_F(Baked, TheLatestEarlyPlayWinsAndAStartWrapsAtHalfTheClip) {
  const auto unit = Add().As<GPUAnimation>();
  unit->Play("run", 2, 1, 0);
  unit->Play("attack", 1, 2, 0);
  unit->Play(0, 2, 1, 0);
  unit->SetPetrifyEffect(true);
  EXPECT_FALSE(unit->IsPlaying("attack"));
  app.Step(.25);
  const Properties& block = *unit->render()->block;
  const auto values = [&] {
    return std::vector{block.Number("_AnimID"), block.Number("_Once"), block.Number("_Speed"),
                       block.Number("_Basis"), block.Number("_RockifySwitch")};
  };
  EXPECT_EQ(values(), (std::vector<float>{2, 1, 2, .25f, 0}));
  unit->Play(0, 2, 1, 1.5f);
  unit->Play("dance", 1, 3, 0);
  unit->Stop();
  Instantiate(unit->object)->Get<GPUAnimation>()->SetSpeed(9);  // a copy has a block of its own
  EXPECT_EQ(values(), (std::vector<float>{0, 0, 0, -.25f, 0}));
  EXPECT_TRUE(unit->IsPlaying("idle"));
}

TEST_F(Baked, UnitsAreJoinedUnlessABlockHoldsSomethingElse) {
  const Ref<IGPUAnim> units[] = {Add(0), Add(1), Add(2)};
  app.Step(.1);
  units[0]->Play("run", 2, 1, 0);
  units[1]->SetColor({1, 0, 0, 1});
  EXPECT_EQ(std::ranges::count(Draws(), '\n'), 1);
  units[2].As<GPUAnimation>()->block()->Set("_Sun", Vec4{0, 1, 0, 0});
  EXPECT_EQ(std::ranges::count(Draws(), '\n'), 2);
}

TEST_F(Baked, EachUnitOfADrawShowsItsOwnClipAndColour) {
  const Screen screen(64, 64, false);
  const auto picture = Make<Texture>(640, 160, Format::Rgba8, true);
  const Ref<IGPUAnim> idle = Add(0), running = Add(1.5f), striking = Add(3), stone = Add(4.5f);
  manager->supportsInstancing = true;
  const Ref<IGPUAnim> light = Add(6), lighter = Add(7.5f);
  app.Step(0);
  idle->Play("idle", 2, 1, 0);
  running->Play("run", 2, 1, .1f);
  running->SetColor({1, .45f, .4f, 1});
  striking->Play("attack", 1, 1, .25f);
  stone.As<GPUAnimation>()->SetPetrifyEffect(true);
  light->Play("run", 2, 1, -.4f);
  light->SetColor({.45f, .6f, 1, 1});
  lighter->Play("attack", 2, 1, -.4f);
  app.Run(2, .025);
  const long before = deviceCounters.draws;
  DrawFrame(picture);
  EXPECT_EQ(deviceCounters.draws - before, 1);
  ExpectPicture("baked", *picture);
}

TEST_F(Baked, AUnitThatLeavesItsBatchGivesItsLookToNoOther) {
  const Screen screen(64, 64, false);
  const auto picture = Make<Texture>(64, 64, Format::Rgba8, true);
  const auto look = [&] {
    app.Step(0);
    DrawFrame(picture);
    return picture->Read();
  };
  manager->supportsInstancing = true;
  const Ref<IGPUAnim> first = Add(3), last = Add(4);
  last->SetColor({1, 0, 0, 1});
  look();
  first->HideSelf();
  const auto atOnce = look();
  EXPECT_TRUE(atOnce == look());
}

TEST_F(Baked, BatchesKeepTheVisibleInFrontAndMerge) {
  manager->supportsInstancing = true;
  std::vector<Ref<IGPUAnim>> units;
  for (int i = 0; i < 1023 + 600; ++i) units.push_back(Add());
  ASSERT_EQ(Group().batches.size(), 2u);
  const InstancingBatch &first = *Group().batches[0], &second = *Group().batches[1];
  units[0]->HideSelf();
  units[1]->ShowSelf();
  EXPECT_EQ(units[1022]->Index(), 0);
  EXPECT_EQ(first.visibleCount, 1022);

  for (std::size_t i = 0; i < units.size(); ++i)
    if (i < 723 || i >= 1223) units[i]->HideSelf();
  Group().TryCombineBatch();
  EXPECT_EQ(first.visibleCount, 500);
  EXPECT_TRUE(!second.isValid && Group().combineList.empty() &&
              first.objs.size() + second.objs.size() == 1623);
  for (const InstancingBatch* batch : {&first, &second}) {
    for (int i = 0; const auto& obj : batch->objs) {
      ASSERT_TRUE(obj->Index() == i && obj->IsVisible() == (i < batch->visibleCount) &&
                  obj->manager.Get() == batch);
      ++i;
    }
  }
  units[800]->Destory();
  app.Step(0);
  EXPECT_FALSE(units[800]);
  EXPECT_NE(Draws().find(" x499 "), std::string::npos);
}

TEST_F(Baked, CullingGoesByTheLatestScale) {
  manager->supportsInstancing = true;
  const auto unit = Add(20).As<GPUAnimObj>();
  app.Step(0);
  for (const auto& [scale, seen] : {std::pair{5.f, false}, {5.f, false}, {5.f, false}, {50.f, true}}) {
    unit->SetScale({scale, scale, scale});
    Group().Culling();
    EXPECT_EQ(unit->IsVisible(), seen);
  }
}

TEST_F(Baked, FromScripts) {
  const auto unit = Add().As<GPUAnimation>();
  app.Step(0);
  OpenScripts();
  manager->supportsInstancing = true;
  RunScript(
      R"lua(local original = CS.platform.SceneObject.Find("soldier(Clone)")
                  local light = CS.GPUAnim.GPUAnimManager.Instance:Instantiate(
                      original, original:Position(), CS.platform.Quat())
                  light.manager.shadowCastingMode, light.manager.layer = 1, 3)lua");
  RunScript(
      R"lua(local unit = CS.platform.SceneObject.Find("soldier(Clone)"):GetComponent("GPUAnim::GPUAnimation")
                  unit:Play(1, 2, 1, 0)
                  assert(unit:IsPlaying("run") and unit:GetAllAnimClipNmae()[2] == "attack")
                  unit:Play("attack", 1, 1, 0)
                  unit.speed = 3
                  unit:HideSelf())lua");
  app.Step(0);
  const Showing showing = CollectDraws().Items().back().showing;
  EXPECT_TRUE(showing.casting == ShadowCasting::On && showing.layer == 3);
  CloseScripts();
  EXPECT_TRUE(unit->IsPlaying("attack") && unit->block()->Number("_Speed") == 3 && !unit->object->IsActive());
}

}  // namespace
}  // namespace GPUAnim
