#include "game/game.h"

#include "application/duties.h"
#include "application/script/lumo_manager.h"
#include "assets/asseter.h"
#include "base/log.h"
#include "config/registry.h"
#include "game/load_register.h"
#include "game/main_object.h"
#include "game/start_up.h"
#include "platform/assets/scenes.h"
#include "platform/device/device.h"
#include "platform/device/http.h"
#include "platform/device/preferences.h"
#include "platform/input/input.h"

using platform::Guarded;

Game::Game() {
  platform::Requests() = {};
  platform::LoadScene("Launcher");
}

Game::~Game() {
  static constexpr struct {
    const char* name;
    void (*run)(Game&);
  } kSteps[] = {
      {"quitting", [](Game& game) { game.world.Quit(); }},
      {"preferences", [](Game&) { platform::Preferences::Save(); }},
      {"scripts", [](Game&) { DestroyManager<LumoManager>(); }},
      {"sheets", [](Game&) { TolvekCore::ConfigManager2::Reset(); }},
      {"managers", [](Game&) { Duty::RunAll(Occasion::ManagersEnd); }},
      {"assets", [](Game&) { Engine::Ambrel::Asseter::Release(); }},
      {"loads", [](Game&) { LoadRegister::instance->Release(); }},
  };
  for (const auto& step : kSteps) Guarded([&] { step.run(*this); }, step.name);  // the next ones still matter
}

void Game::Step(double seconds) {
  platform::Input::NewFrame();
  world.Step(seconds);
  Guarded(platform::PumpHttp, "HTTP");
  platform::PumpLog();
}

bool Game::ScriptsAreReady() const {
  return Main::Exists() && Main::Instance()->LuaLoginSceneLoadindCompleted;
}

bool Game::IsRunning() const { return AppStartUp::Exists() && AppStartUp::Instance()->GameIsRunning(); }
bool Game::HasGivenUp() const { return AppStartUp::Exists() && AppStartUp::Instance()->HasGivenUp(); }
