// The fixture of the tests of `application`: a new phone without saved settings, and assets that the test
// writes.
#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "application/script/lumo_manager.h"
#include "assets/asseter.h"
#include "assets/resources_loader.h"
#include "platform/scene/app.h"
#include "support/asset_files.h"
#include "support/caught_log.h"
#include "support/new_phone.h"

class ApplicationTest : public testing::Test {
 protected:
  void TearDown() override {
    Engine::Ambrel::Asseter::Release();
    app.reset();  // before the members that its callbacks use
  }

  void Assets(std::vector<std::pair<std::string, std::string>> files) {
    using namespace Engine::Ambrel;
    Asseter::Release();
    Asseter::Initialize(platform::Make<ResourcesLoader>(ArchiveWith(std::move(files))));
  }
  void Lua(std::string_view chunk) { LumoManager::Instance()->GetLuaEnv()->DoString(chunk); }
  bool Logged(std::string_view part) const { return log.Text().find(part) != std::string::npos; }

  NewPhone phone;
  CaughtLog log;
  std::optional<platform::App> app{std::in_place};
};
