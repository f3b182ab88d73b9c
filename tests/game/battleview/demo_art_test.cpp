// The demo's sheets and the art that they name fit each other: a slip there only shows as a missing model,
// effect or sound, in the one battle that wants it.
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "application/languages.h"
#include "base/files.h"
#include "platform/scene/app.h"
#include "presentation/animation/gpu_animation.h"
#include "support/demo_assets.h"

namespace {

using namespace platform;

nlohmann::json Sheet(const std::string& name) {
  return nlohmann::json::parse(ReadFile("demo/sheets/" + name + ".json").value());
}

TEST(DemoArt, WhatTheSheetsNameIsThere) {
  const App app;
  const Shared<ObjectArchive> assets = ObjectArchive::OfPackagedFolder("assets");
  const std::pair<const char*, const char*> kColumns[] = {{"BattleEffectViewConfig", "EffectPath"},
                                                          {"BattlePreloadConfig", "AssetPath"},
                                                          {"AudioConfig", "path"}};
  for (const auto& [sheet, column] : kColumns) {
    for (const auto& row : Sheet(sheet)) {
      for (const char* language : {"Cn", "En"}) {
        const std::string path = row[column];
        EXPECT_NO_THROW(assets->Need(LocalizationUtility::AssetPathReplace(path, {}, language))) << row;
      }
    }
  }
}

TEST(DemoArt, ModelsHaveTheStatesAndPointsThatViewsAskFor) {
  const App app;
  const Shared<ObjectArchive> assets = ObjectArchive::OfPackagedFolder("assets");
  for (const auto& row : Sheet("RoleViewConfig")) {
    for (const std::string path : {row["modelPath"], row["enemyModelPath"]}) {
      SCOPED_TRACE(path);
      const Ref<SceneObject> model = assets->Need(path)[0].As<SceneObject>();
      for (const char* point : {"HitPoint", "ShootingPoint", "Body/ShadowPlan"})
        EXPECT_TRUE(model->Child(point));
      const Ref<Animation> hero = model->Get<Animation>();
      const auto soldier = model->Child("Body")->Get<GPUAnim::GPUAnimation>();
      ASSERT_NE(bool(hero), bool(soldier));
      for (const char* state : {"Idle", "Move", "Guard", "Attack", "Dead", "Win"})
        EXPECT_TRUE(hero ? bool(hero->State(state)) : soldier->animCfg->IndexOf(state) >= 0) << state;
      EXPECT_TRUE(soldier || hero->State("Skill"));
    }
  }
}

}  // namespace
