#include "ui/components/small_behaviours.h"

#include "platform/assets/object_archive.h"
#include "platform/canvas/stage.h"
#include "platform/gpu/particles.h"
#include "support/asset_files.h"
#include "support/caught_log.h"

using namespace platform;

TEST_F(Stage, SmallBehavioursActAtTheirCreation) {
  const auto shown = Show(R"({"name": "effect", "components": [{"class": "RealParticleSystem"}], "children": [
    {"name": "sparks", "components": [{"class": "ParticleSystem"}]},
    {"name": "sketch", "components": [{"class": "RunTimeDestory"}]}]})");
  Frame();
  EXPECT_TRUE(shown->Child("sparks")->Get<ParticleSystem>()->unscaledTime);
  EXPECT_FALSE(shown->Child("sketch"));
}

TEST_F(Stage, AMissingSheetIsLoggedOnlyWhileABindingIsEnabled) {
  const auto binding = SceneObject::Create("binding")->Add<SpriteAtlasBinding>();
  for (const bool enabled : {true, false}) {
    CaughtLog log;
    binding->SetEnabled(enabled);
    ArchiveWith(
        {{"icon.template.json", R"({"components": [{"class": "Image", "sprite": "Lost/sheet:gold"}]})"}})
        ->Load("icon");
    EXPECT_EQ(log.Text().starts_with("Lost/sheet\n"), enabled) << log.Text();
  }
}
