#include "game/code_modules.h"

#include <gtest/gtest.h>

#include "application/game_system_config.h"
#include "assets/bundle/processors.h"
#include "platform/device/signature.h"
#include "platform/script/scripts.h"
#include "support/asset_files.h"
#include "support/caught_log.h"

using namespace platform;

static const std::string key(64, '7');

static void AcceptOurModules() {
  const auto settings = std::exchange(GameSystemConfig::Config, Make<GameSystemConfig>());
  GameSystemConfig::Config->codeSigningKey = PublicKeyOf(key);
  AcceptCodeModules();
  GameSystemConfig::Config = settings;
}

TEST(CodeModules, ThoseThatComeBeforeTheScriptsWaitForThem) {
  AcceptOurModules();
  const CaughtLog log;
  const auto bundle =
      ArchiveWith({{"a.lua", Sign("error('fails')", key)}, {"b.lua", Sign("runs = (runs or 0) + 1", key)}});
  Make<Engine::Bundle::BundleAssembliesProcessor>()->ProcessBundle(*bundle);
  OpenScripts();
  RunEarlyCodeModules();
  RunEarlyCodeModules();
  EXPECT_NO_THROW(RunScript("assert(runs == 1)"));
  EXPECT_EQ(log.entries.size(), 4u) << log.Text();  // two loaded, the bundle done, one failed
  CloseScripts();
}

TEST(CodeModules, WhatIsNoLuaIsPassedOverAndWhatFailsEndsTheBundle) {
  AcceptOurModules();
  const CaughtLog log;
  const auto bundle = ArchiveWith({{"a.lua", Sign("not lua at all", key)},
                                   {"b.lua", Sign("ran = 'b'", key)},
                                   {"c.lua", Sign("error('fails')", key)},
                                   {"d.lua", Sign("ran = 'd'", key)}});
  OpenScripts();
  EXPECT_THROW(Make<Engine::Bundle::BundleAssembliesProcessor>()->ProcessBundle(*bundle), ScriptError);
  EXPECT_NO_THROW(RunScript("assert(ran == 'b')"));
  EXPECT_EQ(log.Count(LogKind::Error), 1) << log.Text();
  CloseScripts();
}
