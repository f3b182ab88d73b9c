#include "platform/gpu/skinned_renderer.h"

#include <gtest/gtest.h>

#include "platform/gpu/camera.h"
#include "platform/gpu/screen.h"
#include "platform/motion/animation.h"
#include "platform/scene/app.h"
#include "support/demo_assets.h"
#include "support/pictures.h"

namespace platform {
namespace {

TEST(SkinnedRenderer, EachCopyFollowsItsOwnBones) {
  App app;
  const Screen screen(64, 64, false);
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = 1.6f;
  camera->background = {.3f, .42f, .25f, 1};
  camera->object->SetPosition({4.5f, 1.3f, -10});

  const Shared<ObjectArchive> assets = ObjectArchive::OfPackagedFolder("assets");
  const auto hero = [&](float x, const char* state) {
    const Ref<SceneObject> copy = Instantiate(assets->Need("Battle/Units/General/blue")[0].As<SceneObject>());
    copy->SetPosition({x, 0, 0});
    copy->SetRotation(FromEuler({0, 120, 0}));
    EXPECT_TRUE(copy->Get<Animation>()->Play(state));
    return copy->Child("Body")->Get<SkinnedMeshRenderer>();
  };
  hero(0, "Idle");
  hero(3, "Attack");
  hero(6, "Win")->OwnMaterial()->Set("_RockifySwitch", 1);
  const Ref<SkinnedMeshRenderer> boneless = hero(9, "Attack");  // stands at rest
  for (SkinBone& bone : boneless->bones) bone.object = nullptr;
  app.Step(.3);

  const auto picture = Make<Texture>(640, 160, Format::Rgba8, true);
  DrawFrame(picture);
  ExpectPicture("skinned", *picture);
}

}  // namespace
}  // namespace platform
