/*
 * Plays a sound and music and spawns two pooled units in a booted game, restarts it and does the
 * same again. The second pass shows that managers, pools and bundles work after a restart, and the
 * references kept from the first pass show that its objects are gone.
 */
#include <gtest/gtest.h>

#include "application/application.h"
#include "presentation/animation/gpu_animation.h"
#include "presentation/animation/role_direction.h"
#include "presentation/audio/audio_manager.h"
#include "presentation/pool/pool_manager.h"
#include "support/played_game.h"

using namespace platform;
using TolvekAmbrel::Audio::AudioManager;

TEST(WholeGame, SoundsAndPooledUnitsComeFromBundlesBeforeAndAfterARestart) {
  PlayedGame played;
  played.Boot();
  for (const bool again : {true, false}) {
    const Ref<AudioManager> audio = TolvekAmbrel::App::QNApplication::Instance()->GetManager<AudioManager>();
    // A missing sound still yields an id, and the wait below ends only when that id no longer
    // counts as playing.
    const int missing = audio->PlaySound("Sounds/none", 0, 1);
    audio->PlayMusic("Music/town", 1);
    Ref<SceneObject> soldier, scout;
    PoolManager::Instance().Spawn(
        "Units/soldier", nullptr, [&](Ref<SceneObject> made) { soldier = made; }, "Battle");
    PoolManager::Instance().Spawn(
        "Units/scout", nullptr, [&](Ref<SceneObject> made) { scout = made; }, "Battle");
    // Spawned units arrive through callbacks, so nothing may touch them before this wait is over.
    played.RunUntil(
        [&] { return soldier && scout && audio->IsMusicPlaying() && !audio->IsSoundPlaying(missing); });

    soldier->Get<GPUAnim::GPUAnimation>()->Play("run", 2, 1, 0);
    scout->Get<RoleDirectionAnim>()->PlayForPos(1, 0, 0, 0);
    const Shared<Sprite> first = scout->Get<SpriteRenderer>()->sprite;
    played.Step(10);
    EXPECT_TRUE(soldier->Get<GPUAnim::GPUAnimation>()->IsPlaying("run"));
    EXPECT_NE(scout->Get<SpriteRenderer>()->sprite, first);
    if (!again) break;
    played.Restart();
    // A Ref turns false once its object is destroyed, so no object of the first run may be left.
    EXPECT_FALSE(audio || soldier || scout);
  }
}
