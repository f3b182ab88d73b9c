// A game server for one machine: prints each request that it gets and answers it from a table.
#include <CLI/CLI.hpp>
#include <chrono>
#include <iostream>
#include <thread>

#include "base/files.h"
#include "standins/game_server.h"

static void Serve(int port, const std::string& answers, double falsePercent) {
  const auto table = platform::ReadFile(answers);
  if (!table) throw std::invalid_argument("no such file: " + answers);

  GameServer server("127.0.0.1", port);
  server.SetAnswers(*table);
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
  std::string answers = "demo/server/answers.json";
  double falsePercent = 0;
  CLI::App line("A game server for one machine: tells each request it gets and answers from a table.");
  line.option_defaults()->always_capture_default();
  line.add_option("--port", port, "Where it listens; 0 for any free port")->check(CLI::Range(0, 65535));
  line.add_option("--answers", answers, "The table")->check(CLI::ExistingFile);
  line.add_option("--false", falsePercent, "Percent of frames sent with a wrong byte")
      ->check(CLI::Range(0.0, 100.0));
  CLI11_PARSE(line, count, arguments);
  try {
    Serve(port, answers, falsePercent);
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
