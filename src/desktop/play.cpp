#include "desktop/play.h"

#include <algorithm>
#include <iostream>
#include <thread>
#include <utility>

#include "application/script/lumo_manager.h"
#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "desktop/picture.h"
#include "desktop/session.h"
#include "desktop/stop_signals.h"
#include "game/watch_command.h"
#include "platform/audio/audio.h"
#include "platform/device/device.h"
#include "platform/gpu/screen.h"
#include "platform/input/window_events.h"
#include "platform/scene/time.h"

namespace {

// Keeps frames to the rate that the game asks for.
class Pace {
 public:
  static constexpr double kUsual = 1 / 60.0;

  // Sleeps until the next frame is due. Returns the seconds since the last one, the phone's sleep included.
  double Wait() {
    constexpr double kLongest = 0.1;  // a longer frame slows the picture instead of letting it jump
    const int rate = platform::Requests().frameRate;
    const double frame = rate > 0 ? 1.0 / rate : kUsual;
    platform::Time::SetLongestDelta(std::max(kLongest, frame));
    std::this_thread::sleep_for(std::chrono::duration<double>(last_ + frame - platform::BootSeconds()));
    const double before = std::exchange(last_, platform::BootSeconds());
    return last_ - before;
  }

 private:
  double last_ = platform::BootSeconds();
};

class FrameLoop {
 public:
  explicit FrameLoop(const Options& options) : options_(options) {
    if (!options.picture.empty()) picture_.emplace();
    session_.game.world.render = [this] { Render(); };
  }

  bool Run() {
    const bool played = Start() && Continue();
    if (IsUnseenBattle()) picture_->Paint();
    if (picture_) picture_->Save(options_.picture);
    return played;
  }

 private:
  bool IsCounted() const { return options_.frames > 0; }
  bool IsFaulty() const { return thrown_ || LuaEnv::reported > 0; }
  bool IsUnseenBattle() const { return picture_ && !options_.Shown().empty(); }  // paints only its last frame
  bool PlayerStays() {
    return platform::PumpWindowEvents(session_.game.world) && !platform::Requests().quit && !IsToldToStop();
  }

  void Render() {
    if (IsUnseenBattle()) return Picture::Skip();
    picture_ ? picture_->Paint() : platform::DrawFrame();
    screen_.Present();
  }

  // For a picture each frame is equally long, so that it shows the same on every machine.
  void Frame(bool paced) {
    const double passed = paced ? pace_.Wait() : 0;
    session_.Frame(picture_ ? Pace::kUsual : passed);
    platform::Guarded([&] { audio_.Update(platform::Time::UnscaledDelta()); }, "sound");
  }

  // Plays until the loading screen or the player has gone.
  bool Start() {
    constexpr double kPatience = 120;  // seconds, when nobody is there to answer a dialog
    while (PlayerStays()) {
      Frame(true);
      if (session_.game.IsRunning()) return true;
      const bool hasGivenUp = session_.game.HasGivenUp();
      if (IsCounted() && (hasGivenUp || platform::SteadySeconds() > kPatience)) {
        std::cerr << (hasGivenUp ? "The game cannot start.\n" : "The game has not started in two minutes.\n");
        return false;
      }
    }
    left_ = true;
    return !IsCounted();
  }

  bool Continue() {
    if (left_) return true;
    const bool shows = !options_.Shown().empty();
    if (shows) {
      WatchCommand::IsLoading = true;
      WatchCommand::Show(platform::ReadFile(options_.Shown()).value_or(""), !options_.replay.empty());
    }
    for (int frames = 1; frames != options_.frames && PlayerStays();) {
      Frame(!IsUnseenBattle() || WatchCommand::IsLoading);
      if (!shows || !WatchCommand::IsLoading) ++frames;
      const bool over = options_.frames == Options::kToTheResult && WatchCommand::IsOver;
      if (shows && IsCounted() && (IsFaulty() || over)) break;
    }
    return !IsCounted() || !IsFaulty();
  }

  const Options& options_;
  bool thrown_ = false, left_ = false;
  // What a script throws is logged by whoever has called it, such as a socket, and holds the script's stack.
  // A script may also print one that it has caught.
  const platform::LogListener listener_{[this](const platform::LogEntry& entry) {
    thrown_ |= entry.kind == platform::LogKind::Exception ||
               (entry.kind != platform::LogKind::Log &&
                entry.message.find("\nstack traceback:") != entry.message.npos);
  }};
  platform::Screen screen_{Session::kWidth, Session::kHeight, options_.picture.empty(), "Game"};
  platform::AudioDevice audio_{options_.picture.empty()};
  Session session_{options_};
  std::optional<Picture> picture_;
  Pace pace_;
};

}  // namespace

bool Play(const Options& options) {
  if (options.frames < 0 && !platform::HasDisplay())
    throw std::runtime_error(
        "No display can be reached. `--picture FILE.png` and `--tour DIR` play without one.");
  if (!options.Shown().empty())  // throws for a damaged record
    WatchCommand::Read(platform::ReadFile(options.Shown()).value_or(""));
  return FrameLoop(options).Run();
}
