// The program: opens the packed game beside it and runs it until the player leaves, or for `--frames N`.
#include <CLI/CLI.hpp>
#include <algorithm>
#include <filesystem>
#include <functional>
#include <iostream>
#include <thread>

#include "app/battle_command.h"
#include "app/game.h"
#include "app/script/go_help.h"
#include "app/watch_command.h"
#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "platform/audio/audio.h"
#include "platform/device/background.h"
#include "platform/device/device.h"
#include "platform/gpu/frame.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/screen.h"
#include "platform/input/window_events.h"
#include "sdk/client/config.h"
#include "shell/launcher.h"
#include "shell/script/lumo_manager.h"
#include "standins/battle/battle_archive.h"
#include "standins/file_server.h"
#include "standins/surroundings.h"

namespace {

constexpr int kToTheResult = INT_MAX;  // frames

struct Options {
  int frames = -1;  // without end
  std::string picture;  // file for what the last frame shows
  std::string host;  // of the game server; empty for our own
  int port = 0;
  std::string remote;  // the version to play from its package server; empty: the bundles are shipped
  std::string sdkServer;  // empty for our own
  bool standAlone = false, debug = false;
  bool update = false;
  std::string updateServer;  // empty for our own
  std::string debugger;  // host of the desktop tool; empty for none
  std::string battle, summary;  // files: a record to fight in place of playing, and for its trace
  std::string record;  // folder for that battle's view stream and text report
  std::string watch, replay;  // files: a record to be shown in place of the town

  const std::string& Shown() const { return watch.empty() ? replay : watch; }
  bool IsUnseenBattle() const { return !picture.empty() && !Shown().empty(); }
};

std::filesystem::path BesideProgram(std::string_view name) {
  return std::filesystem::read_symlink("/proc/self/exe").replace_filename(name);
}

void ReadServer(Options& options, const std::string& address) {
  const std::size_t colon = address.rfind(':');
  if (colon == address.npos || !colon ||
      !CLI::detail::lexical_cast(address.substr(colon + 1), options.port) || options.port < 1 ||
      options.port > 65535)
    throw CLI::ValidationError("--server", address + " is not HOST:PORT");
  options.host = address.substr(0, colon);
}

void DescribeOptions(CLI::App& line, Options& options) {
  line.add_option("--frames", options.frames,
                  "End so many frames after the start; fail on an exception or a script error")
      ->check(CLI::Range(1, INT_MAX).description(""));
  line.add_option("--picture", options.picture, "Play without a window and save the last frame as a PNG")
      ->type_name("FILE");
  platform::Folders& folders = platform::GetFolders();
  folders.packaged = BesideProgram("game");
  line.add_option("--game", folders.packaged, "The packed game to play in place of the demo")
      ->check(CLI::ExistingDirectory);
  CLI::Option* saved =
      line.add_option("--saved", folders.persistent, "The player's files and downloads")->type_name("DIR");
  CLI::Option* update = line.add_flag("--update", options.update,
                                      "Update to the next version first; without --saved, as a new player");
  line.add_option("--update-server", options.updateServer,
                  "Another server of a folder like build/update_server")
      ->type_name("URL")
      ->needs(update);
  line.add_flag("--remote{1.0.0}", options.remote,
                "Ship no bundle: fetch each from a package server; without --saved, as a new player. "
                "--remote=1.0.1 is the next version")
      ->excludes(update);
  line.add_option_function<std::string>(
          "--server", [&](const std::string& address) { ReadServer(options, address); },
          "The game server; without it, a small one inside the program answers")
      ->type_name("HOST:PORT");
  line.add_option("--sdk-server", options.sdkServer, "The SDK's server, such as build/sdk_server")
      ->type_name("URL");
  line.add_flag("--stand-alone", options.standAlone,
                "Play without the SDK's native half; log in as 13800000000 with demo123");
  line.add_flag("--debug", options.debug,
                "Draw a large Z with the mouse, then click the frame rate: the debug window");
  line.add_option("--debugger", options.debugger, "Connect to build/debugger, which must be waiting there")
      ->type_name("HOST");
  CLI::Option* battle = line.add_option("--battle", options.battle,
                                        "Fight a record (JSON or a term) without a window; try demo/battles")
                            ->check(CLI::ExistingFile);
  line.add_option("--summary", options.summary, "Write that battle's synchronisation summary")
      ->type_name("FILE")
      ->needs(battle);
  line.add_option("--record", options.record,
                  "Write that battle's frames and report, which build/records prints")
      ->type_name("DIR")
      ->needs(battle);
  CLI::Option* watch =
      line.add_option("--watch", options.watch, "Show a record's battle live; a picture is of its result")
          ->check(CLI::ExistingFile)
          ->excludes(battle);
  line.add_option("--replay", options.replay, "Show that battle as the server has stored it")
      ->check(CLI::ExistingFile)
      ->excludes(battle, watch);
  line.callback([&, saved] {
    // Downloads fit only the game that they were made for, and the next build changes that.
    if (options.update && !*saved) std::filesystem::remove_all(folders.persistent = BesideProgram("updated"));
    if (!options.remote.empty()) {
      folders.packaged = BesideProgram("remote") / options.remote / "game";
      if (!*saved) std::filesystem::remove_all(folders.persistent = BesideProgram("fetched"));
    }
    if (options.picture.empty() || options.frames > 0) return;
    options.frames = options.Shown().empty() ? 60 : kToTheResult;
  });
}

void PointSdk(Surroundings& outside, const Options& options) {
  JavaSide& java = outside.sdk.java;
  if (!options.sdkServer.empty()) java.domain = options.sdkServer;
  if (options.standAlone) java.RemoveNativeHalf();
  VandSpace::SdkSettings::Get().MoveTo(java.domain);
}

void AskForUpdate(const std::string& server) {
  Launcher::Instance()->OpenHot = true;
  Launcher::Instance()->AssetServer = server;
}

void ConnectDebugger(const std::string& host) {
  GoHelp::OpenDebugger(true);
  GoHelp::ConnectServer(host, {});
}

std::string RecordToShow(const Options& options) { return platform::ReadFile(options.Shown()).value_or(""); }

void AskToShow(const Options& options) {
  WatchCommand::IsLoading = true;
  WatchCommand::Show(RecordToShow(options), !options.replay.empty());
}

// Keeps frames to the rate that the game asks for.
class Pace {
 public:
  static constexpr double kUsual = 1 / 60.0;

  // Sleeps until the next frame is due, and says how long the last one was.
  double Wait() {
    constexpr double kLongest = 0.1;  // a longer frame slows the game instead of jumping
    const int rate = platform::Requests().frameRate;
    const double frame = rate > 0 ? 1.0 / rate : kUsual;
    std::this_thread::sleep_for(std::chrono::duration<double>(last_ + frame - platform::SteadySeconds()));
    const double before = std::exchange(last_, platform::SteadySeconds());
    return std::min(last_ - before, std::max(kLongest, frame));
  }

 private:
  double last_ = platform::SteadySeconds();
};

// False when the game cannot start, or when a run of so many frames met an exception or a script's error.
bool Play(Game& game, Surroundings& outside, platform::AudioDevice& audio, const Options& options,
          const std::function<bool()>& faulty) {
  constexpr double kPatience = 120;  // seconds for the start, when nobody is there to answer a dialog
  constexpr double kGrace =
      5;  // seconds for scripts to get ready in spite of an error: players go on playing
  const bool counted = options.frames > 0;
  Pace pace;
  int frames = 0;  // since the game has started
  bool asked = false;  // for the battle to show
  double stuck = 0;  // seconds since an error, without the scripts getting ready
  while (frames != options.frames && platform::PumpWindowEvents(game.world) && !platform::Requests().quit) {
    // For a picture each frame is equally long, so that it shows the same on every machine; and nobody waits
    // for a battle that only its picture shows.
    const double passed = options.IsUnseenBattle() && frames && !WatchCommand::IsLoading ? 0 : pace.Wait();
    const double seconds = options.picture.empty() ? passed : Pace::kUsual;
    game.Step(seconds);
    outside.Update();
    platform::Guarded([&] { audio.Update(seconds); }, "sound");
    if (frames || game.IsRunning()) {
      if (options.Shown().empty() || !WatchCommand::IsLoading) ++frames;
      if (options.Shown().empty()) continue;
      if (!std::exchange(asked, true)) AskToShow(options);
      if (counted && (faulty() || (options.frames == kToTheResult && WatchCommand::IsOver))) break;
      continue;
    }
    if (faulty() && !game.ScriptsAreReady()) stuck += seconds;
    if (counted ? faulty() || platform::SteadySeconds() > kPatience : stuck > kGrace) {
      std::cerr << "The game cannot start.\n";
      return false;
    }
  }
  return !counted || (frames && !faulty());
}

bool Run(const Options& options) {
  if (!options.battle.empty())
    return bool(std::cout << FightRecord(options.battle, options.summary, options.record));
  if (options.frames < 0 && !platform::HasDisplay())
    throw std::runtime_error("There is no display. `--picture FILE.png` plays without one.");
  if (!options.Shown().empty()) WatchCommand::Read(RecordToShow(options));  // a damaged one ends it here
  bool thrown = false;
  const platform::LogListener watch(
      [&](const platform::LogEntry& entry) { thrown |= entry.kind == platform::LogKind::Exception; });
  constexpr int kWidth = 1280, kHeight = 720;
  platform::Screen screen(kWidth, kHeight, options.picture.empty(), "Game");
  platform::AudioDevice audio(options.picture.empty());
  Surroundings outside(options.host, options.port);
  PointSdk(outside, options);
  BattleArchive archive(outside, *TolvekCore::ConfigManager2::Impl);
  const FileServer updates(outside.http, "/update/", BesideProgram("update_server"));
  const FileServer site(outside.http, "/site/", BesideProgram("remote") / options.remote);
  Game game;
  if (options.debug) Launcher::Instance()->isOpenDebugger = true;
  if (options.update) AskForUpdate(options.updateServer.empty() ? updates.Url() : options.updateServer);
  if (!options.remote.empty()) {
    platform::Device().absoluteUrl = site.Url();
    Launcher::Instance()->DownloadBackgroud = true;
  }
  if (!options.debugger.empty()) ConnectDebugger(options.debugger);
  // Every frame goes into the picture: what scripts submit for a frame is gone once that has been drawn.
  const auto picture = options.picture.empty() ? nullptr
                                               : platform::Make<platform::Texture>(
                                                     kWidth, kHeight, platform::Format::Rgba8, true);
  game.world.render = [&] {
    if (options.IsUnseenBattle()) {  // thousands of frames: laid out, not painted
      platform::CollectDraws();
      return platform::FrameDraws().Reset();
    }
    platform::DrawFrame(picture);
    screen.Present();
  };
  const bool played = Play(game, outside, audio, options, [&] { return thrown || LuaEnv::reported > 0; });
  if (options.IsUnseenBattle()) platform::DrawFrame(picture);
  if (picture)
    platform::ReplaceFile(options.picture, platform::EncodePng(platform::ReadImage(*picture), false));
  return played;
}

}  // namespace

int main(int count, char** arguments) {
  CLI::App line("Plays the game.", "./run");
  Options options;
  DescribeOptions(line, options);
  CLI11_PARSE(line, count, arguments);
  bool played = false;
  try {
    played = Run(options);
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
  }
  platform::EndBackground();
  return played ? 0 : 1;
}
