#include "game/game.h"

#include "application/script/lumo_manager.h"
#include "base/files.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "game/lifetime.h"
#include "game/main_object.h"
#include "game/start/start_up.h"
#include "net/game_net_base.h"
#include "platform/assets/scenes.h"
#include "platform/device/background.h"
#include "platform/device/delete_folder.h"
#include "platform/device/device.h"
#include "platform/device/http.h"
#include "platform/device/preferences.h"
#include "platform/input/input.h"

using platform::Guarded;

Game::Game() {
  platform::Requests() = {};
  GameNetBase::isLogin = false;  // an earlier game of this process may have logged in
  ConnectFloors();
  platform::AddBackgroundWork([folder = platform::GetFolders().persistent] {
    platform::DeleteLeftovers(folder);
    platform::SweepDrafts(folder, platform::BackgroundEnds());
  });
  platform::LoadScene("Launcher");
}

static void EndScripts() {
  platform::ClearHotfixes();  // a broken hot fix could keep the scripts open while the managers end
  if (LumoManager::Exists()) LumoManager::Instance()->DestroySelf();
}

Game::~Game() {  // what fails is logged, and the next steps still matter
  Guarded([&] { world.Quit(); }, "quitting");
  Guarded(platform::Preferences::Save, "preferences");
  Guarded(EndScripts, "scripts");
  EndManagers();
  ReleaseAssets();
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
