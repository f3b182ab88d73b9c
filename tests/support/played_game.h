// Plays the whole demo, as the build has packed it for players, on a new phone with its stand-ins, without
// window or sleep.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <thread>

#include "application/launcher.h"
#include "application/script/lumo_manager.h"
#include "base/clock.h"
#include "game/game.h"
#include "game/start/start_up.h"
#include "platform/canvas/canvas.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/frame.h"
#include "standins/finger.h"
#include "standins/surroundings.h"
#include "support/caught_log.h"
#include "support/new_phone.h"

class PlayedGame {
 public:
  PlayedGame() {
    platform::GetFolders().packaged =
        std::filesystem::read_symlink("/proc/self/exe").replace_filename("game");
    outside.emplace().sdk.java.intentExtras["guest"] = "1";  // goes straight to the town
  }
  void ComeByTheEntrance() { outside->sdk.java.intentExtras.erase("guest"); }

  // Opens the first scene, without the splash; the start begins with the next frame.
  Launcher& Launch() {
    game.emplace();
    Launcher::Instance()->ShowSplash = false;
    return *Launcher::Instance();
  }
  void Boot() {
    Launch();
    RunUntilStarted();
  }
  void Restart(bool withUpdate = false) {
    AppStartUp::Instance()->ResetApp(withUpdate);
    RunUntilStarted();
  }

  void Step(int frames, double seconds = 1 / 60.0) {
    while (frames--) {
      game->Step(seconds);
      outside->Update();
    }
  }
  // Steps frames until `holds` returns true. After 30 seconds throws an error that contains the log.
  void RunUntil(const std::function<bool()>& holds) {
    for (const double end = platform::SteadySeconds() + 30; !holds(); std::this_thread::yield()) {
      if (platform::SteadySeconds() > end)
        throw std::runtime_error("waited in vain after\n" + log.Text().substr(0, 9000));
      Step(1);
    }
  }
  void RunUntilStarted() {
    RunUntil([&] { return game->IsRunning(); });
  }
  void RunUntilLogged(std::string_view part) {
    RunUntil([&] { return Logged(part); });
  }

  void Tap(Finger::Thing object) {  // at once, whatever covers it
    platform::CollectDraws();  // lays the canvases out
    platform::FrameDraws().Reset();
    finger.TapAt(Finger::PlaceOf(*object));
  }

  void Lua(std::string_view chunk) { LumoManager::Instance()->GetLuaEnv()->DoString(chunk); }
  bool Logged(std::string_view part) const {
    return std::ranges::any_of(log.entries,
                               [&](const auto& entry) { return entry.message.find(part) != part.npos; });
  }

  NewPhone phone;
  CaughtLog log;
  std::optional<Surroundings> outside;
  std::optional<Game> game;
  Finger finger{[this](double seconds) { Step(1, seconds); }};
};
