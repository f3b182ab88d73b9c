// The program: opens the game in demo/ and runs it until the player leaves, or for `--frames N`.
#include <charconv>
#include <cstring>
#include <iostream>
#include <thread>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"

namespace {

struct Options {
  int frames = -1;  // without end
};

Options ReadOptions(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string_view name = arguments[i];
    const std::string_view value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--frames" &&
        std::from_chars(value.data(), value.data() + value.size(), options.frames).ec == std::errc()) {
      ++i;
    } else {
      throw std::invalid_argument("usage: run [--frames N]");
    }
  }
  return options;
}

std::optional<std::string> FindModule(std::string_view module) {
  std::string name(module);
  for (char& c : name) {
    if (c == '.') c = '/';
  }
  const auto path = platform::ConfinedPath(platform::GetFolders().packaged + "/scripts", name + ".lua");
  return path ? platform::ReadFile(*path) : std::nullopt;
}

void CallScript(const char* path) {
  if (const auto function = platform::FindScript<void()>(path)) function();
}

void Run(const Options& options) {
  constexpr double kFrame = 1 / 60.0, kLongest = 0.1;  // a longer frame slows the game instead of jumping
  platform::App app;
  platform::OpenScripts(FindModule);
  platform::Guarded([] {
    platform::RunScript("GameMain = require 'GameMain'", "start");
    CallScript("GameMain.Start");
  });
  double last = platform::SteadySeconds();
  for (int frame = 0; frame != options.frames; ++frame) {
    const double now = platform::SteadySeconds();
    app.Step(std::min(now - last, kLongest));
    platform::PumpLog();
    last = now;
    const double rest = kFrame - (platform::SteadySeconds() - now);
    if (rest > 0) std::this_thread::sleep_for(std::chrono::duration<double>(rest));
  }
  app.Quit();
  platform::CloseScripts();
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
