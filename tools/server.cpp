// A game server for one machine: prints each request that it gets and answers it from a table.
#include <CLI/CLI.hpp>
#include <chrono>
#include <iostream>
#include <thread>

#include "base/files.h"
#include "net/link_settings.h"
#include "platform/device/packaged_files.h"
#include "standins/game_server.h"

// Clients can only be served with their game's own settings. Without them, the first would end the server.
static void CheckGame(const std::string& game) try {
  LinkSettings::Get();
} catch (const std::exception& error) {
  throw std::runtime_error(game + ": " + error.what());
}

static std::string ReadAnswers(const std::string& file) {  // the game's own when `file` is empty
  const auto answers =
      file.empty() ? platform::PackagedFiles("server").Load("answers.json") : platform::ReadFile(file);
  if (!answers) throw std::invalid_argument("cannot read " + (file.empty() ? "server/answers.json" : file));
  return *answers;
}

static void Serve(int port, const std::string& answers, double falsePercent) {
  GameServer server("127.0.0.1", port);
  server.SetAnswers(answers);
  server.falseShare = falsePercent / 100;
  server.onRequest = [](const ErlKVMessage& request) {
    std::cout << request.receiveState() << " " << request.toJsonString() << std::endl;
  };
  std::cout << "serving at 127.0.0.1:" << server.Port() << std::endl;
  for (;;) {
    server.Update();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

int main(int count, char** arguments) {
  int port = 9000;
  std::string& game = platform::GetFolders().packaged = "demo";
  std::string answers;
  double falsePercent = 0;
  CLI::App line(
      "A game server for one machine: tells each request it gets and answers from a table. "
      "It hears of no purchases.");
  line.option_defaults()->always_capture_default();
  line.add_option("--port", port, "Where it listens; 0 for any free port")->check(CLI::Range(0, 65535));
  line.add_option("--game", game, "Holds server/link.json and server/answers.json")
      ->check(CLI::ExistingDirectory);
  line.add_option("--answers", answers, "Another table than the game's")->check(CLI::ExistingFile);
  line.add_option("--false", falsePercent, "Percent of frames sent with a wrong byte")
      ->check(CLI::Range(0.0, 100.0));
  CLI11_PARSE(line, count, arguments);
  try {
    CheckGame(game);
    Serve(port, ReadAnswers(answers), falsePercent);
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
