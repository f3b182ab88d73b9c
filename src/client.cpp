// The program: opens the packed game beside it and runs it until the player leaves, or for `--frames N`.
#include <CLI/CLI.hpp>
#include <algorithm>
#include <filesystem>
#include <iostream>
#include <optional>
#include <thread>

#include "assets/asseter.h"
#include "assets/bundle/game_loader.h"
#include "assets/bundle/recycle_strategy.h"
#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "core/log.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"
#include "platform/assets/data_assets.h"
#include "platform/audio/audio.h"
#include "platform/device/http.h"
#include "platform/device/packaged_files.h"
#include "platform/gpu/frame.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/screen.h"
#include "platform/input/input.h"
#include "platform/input/window_events.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "standins/game_server.h"

namespace {

using Engine::Ambrel::Asseter;

struct Options {
  int frames = -1;  // without end
  std::string picture;  // file for what the last frame shows
  std::string host;  // of the game server; empty for our own
  int port = 0;
};

void ReadServer(Options& options, const std::string& address) {
  const std::size_t colon = address.rfind(':');
  if (colon == address.npos || !colon ||
      !CLI::detail::lexical_cast(address.substr(colon + 1), options.port) || options.port < 1 ||
      options.port > 65535)
    throw CLI::ValidationError("--server", address + " is not HOST:PORT");
  options.host = address.substr(0, colon);
}

void DescribeOptions(CLI::App& line, Options& options) {
  line.add_option("--frames", options.frames, "End after so many frames; fail when an exception was logged")
      ->check(CLI::Range(1, INT_MAX).description(""));
  line.add_option("--picture", options.picture, "Play without a window and save the last frame as a PNG")
      ->type_name("FILE");
  platform::Folders& folders = platform::GetFolders();
  folders.packaged = std::filesystem::read_symlink("/proc/self/exe").replace_filename("game");
  line.add_option("--game", folders.packaged, "The packed game to play in place of the demo")
      ->check(CLI::ExistingDirectory);
  line.add_option("--saved", folders.persistent, "The player's files and downloads; try build/downloaded")
      ->type_name("DIR");
  line.add_option_function<std::string>(
          "--server", [&](const std::string& address) { ReadServer(options, address); },
          "The game server; without it, a small one inside the program answers")
      ->type_name("HOST:PORT");
  line.callback([&] {
    if (!options.picture.empty() && options.frames < 0) options.frames = 60;
  });
}

// The link to the server that was named, or else to a small one of our own.
class ServerLink {
 public:
  explicit ServerLink(const Options& options) {
    ConnectFactory::isSocketParseThread = false;
    ConnectManager::manager().init();
    if (!options.host.empty()) {
      GameNetBase::Ip = options.host;
      GameNetBase::Port = options.port;
      return;
    }
    own_.emplace();
    own_->SetAnswers(platform::PackagedFiles("server").Load("answers.json").value_or("{}"));
    GameNetBase::Ip = "127.0.0.1";
    GameNetBase::Port = own_->Port();
  }
  ~ServerLink() { ConnectManager::manager().release(); }

  void Update() {
    if (own_) own_->Update();
    ConnectManager::manager().Update(float(platform::SteadySeconds()));
  }

 private:
  std::optional<GameServer> own_;
};

std::optional<std::string> FindModule(std::string_view file) {
  const std::string path = "LuaScripts/" + std::string(platform::ReadAssetFileName(file).path);
  const auto script = Asseter::LoadAsset<platform::TextAsset>(path, nullptr);
  return script ? std::optional<std::string>(script->bytes.View()) : std::nullopt;
}

void StartScripts() {
  Asseter::Initialize(platform::Make<Engine::Bundle::AssetBundleLoaderEx>(
      platform::Make<Engine::Bundle::FixedTimeCheckRecycleStrategy>(2, 60, 50), nullptr, false));
  platform::OpenScripts(FindModule);
  platform::RunScript("GameMain = require 'GameMain'", "start");
  const auto start = platform::FindScript<void()>("GameMain.Start");
  if (!start) throw std::runtime_error("the scripts have no GameMain.Start");
  start();
}

void SavePicture(const std::string& path) {
  const platform::Vec2 size = platform::ScreenSize();
  const auto target =
      platform::Make<platform::Texture>(int(size.x), int(size.y), platform::Format::Rgba8, true);
  platform::DrawFrame(target);
  platform::ReplaceFile(path, platform::EncodePng(platform::ReadImage(*target), false));
}

// False when the game never started, or when a run of so many frames met an exception.
bool Run(const Options& options) {
  if (options.frames < 0 && !platform::HasDisplay())
    throw std::runtime_error("There is no display. `--picture FILE.png` plays without one.");
  bool failed = false;
  const platform::LogListener watch([&](const platform::LogEntry& entry) {
    failed |= entry.kind == platform::LogKind::Exception && options.frames > 0;
  });
  constexpr double kFrame = 1 / 60.0, kLongest = 0.1;  // a longer frame slows the game instead of jumping
  platform::Screen screen(1280, 720, options.picture.empty(), "Game");
  platform::AudioDevice audio(options.picture.empty());
  platform::App app;
  app.render = [&] {
    platform::DrawFrame();
    screen.Present();
  };
  TolvekCore::ConsoleLogger logger;
  TolvekCore::Log::Init(&logger);
  ServerLink link(options);
  const bool started = platform::Guarded(StartScripts, "the game cannot start");
  double last = platform::SteadySeconds();
  for (int frame = 0; started && frame != options.frames && platform::PumpWindowEvents(app); ++frame) {
    platform::Input::NewFrame();
    const double now = platform::SteadySeconds();
    // For a picture each frame is equally long, so that it shows the same on every machine.
    const double seconds = options.picture.empty() ? std::min(now - last, kLongest) : kFrame;
    app.Step(seconds);
    platform::Guarded([&] { audio.Update(seconds); }, "sound");
    platform::Guarded([&] { link.Update(); }, "server link");
    platform::Guarded(platform::PumpHttp, "HTTP");
    platform::PumpLog();
    last = now;
    const double rest = kFrame - (platform::SteadySeconds() - now);
    if (rest > 0) std::this_thread::sleep_for(std::chrono::duration<double>(rest));
  }
  if (!options.picture.empty()) SavePicture(options.picture);
  app.Quit();
  platform::CloseScripts();
  Asseter::Release();
  platform::EndBackground();
  return started && !failed;
}

}  // namespace

int main(int count, char** arguments) {
  CLI::App line("Plays the game.", "./run");
  Options options;
  DescribeOptions(line, options);
  CLI11_PARSE(line, count, arguments);
  try {
    return Run(options) ? 0 : 1;
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
