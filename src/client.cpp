// The program: opens the game in demo/ and runs it until the player leaves, or for `--frames N`.
#include <algorithm>
#include <charconv>
#include <iostream>
#include <optional>
#include <thread>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "core/log.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"
#include "net/server/game_server.h"
#include "platform/audio/audio.h"
#include "platform/device/http.h"
#include "platform/device/packaged_files.h"
#include "platform/gpu/frame.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/packaged.h"
#include "platform/gpu/screen.h"
#include "platform/input/input.h"
#include "platform/input/window_events.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "platform/video/video_player.h"

namespace {

struct Options {
  int frames = -1;  // without end; for a picture 60
  std::string picture;  // file for what the last frame shows
  std::string server;  // "host:port"
};

Options ReadOptions(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string_view name = arguments[i];
    const std::string_view value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--frames" &&
        std::from_chars(value.data(), value.data() + value.size(), options.frames).ec == std::errc()) {
      ++i;
    } else if (name == "--game" && !value.empty()) {
      platform::GetFolders().packaged = value;
      ++i;
    } else if (name == "--picture" && !value.empty()) {
      options.picture = value;
      ++i;
    } else if (name == "--server" && value.find(':') != value.npos) {
      options.server = value;
      ++i;
    } else {
      throw std::invalid_argument(
          "usage: run [--frames N] [--picture FILE.png] [--game FOLDER] [--server HOST:PORT]");
    }
  }
  if (!options.picture.empty() && options.frames < 0) options.frames = 60;
  return options;
}

// The link to the server that was named, or else to a small one of our own.
class ServerLink {
 public:
  explicit ServerLink(const std::string& named) {
    ConnectFactory::isSocketParseThread = false;
    ConnectManager::manager().init();
    if (const std::size_t colon = named.rfind(':'); colon != named.npos) {
      GameNetBase::Ip = named.substr(0, colon);
      GameNetBase::Port = std::stoi(named.substr(colon + 1));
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

void CallScript(const char* path) {
  if (const auto function = platform::FindScript<void()>(path)) function();
}

void SavePicture(const std::string& path) {
  const platform::Vec2 size = platform::ScreenSize();
  const auto target =
      platform::Make<platform::Texture>(int(size.x), int(size.y), platform::Format::Rgba8, true);
  platform::DrawFrame(target);
  platform::ReplaceFile(path, platform::EncodePng(platform::ReadImage(*target), false));
}

void Run(const Options& options) {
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
  ServerLink link(options.server);
  platform::ProvidePackagedPictures();
  platform::ProvidePackagedSounds();
  platform::ProvidePackagedVideos();
  platform::OpenScripts(
      [scripts = platform::PackagedFiles("scripts")](std::string_view path) { return scripts.Load(path); });
  platform::Guarded([] {
    platform::RunScript("GameMain = require 'GameMain'", "start");
    CallScript("GameMain.Start");
  });
  double last = platform::SteadySeconds();
  for (int frame = 0; frame != options.frames && platform::PumpWindowEvents(app); ++frame) {
    platform::Input::NewFrame();
    const double now = platform::SteadySeconds();
    // For a picture each frame is equally long, so that it shows the same on every machine.
    const double seconds = options.picture.empty() ? std::min(now - last, kLongest) : kFrame;
    app.Step(seconds);
    audio.Update(seconds);
    link.Update();
    platform::PumpHttp();
    platform::PumpLog();
    last = now;
    const double rest = kFrame - (platform::SteadySeconds() - now);
    if (rest > 0) std::this_thread::sleep_for(std::chrono::duration<double>(rest));
  }
  if (!options.picture.empty()) SavePicture(options.picture);
  app.Quit();
  platform::CloseScripts();
  platform::EndBackground();
}

}  // namespace

int main(int count, char** arguments) {
  try {
    Run(ReadOptions(count, arguments));
    return 0;
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
