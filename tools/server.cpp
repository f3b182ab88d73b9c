// A game server for one machine: tells each request it gets and answers from a table.
//   build/server [--port 9000] [--answers demo/server/answers.json] [--false PERCENT]
#include <chrono>
#include <iostream>
#include <thread>

#include "base/files.h"
#include "net/server/game_server.h"

static void Serve(int count, char** arguments) {
  std::string port = "9000", answers = platform::GetFolders().packaged + "/server/answers.json", wrong = "0";
  for (int i = 1; i < count; i += 2) {
    const std::string_view name = arguments[i];
    std::string* value = name == "--port"      ? &port
                         : name == "--answers" ? &answers
                         : name == "--false"   ? &wrong
                                               : nullptr;
    if (!value || i + 1 == count)
      throw std::invalid_argument("usage: server [--port N] [--answers FILE] [--false PERCENT]");
    *value = arguments[i + 1];
  }
  const auto table = platform::ReadFile(answers);
  if (!table) throw std::invalid_argument("no such file: " + answers);

  GameServer server("127.0.0.1", std::stoi(port));
  server.SetAnswers(*table);
  server.falseShare = std::stod(wrong) / 100;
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
  try {
    Serve(count, arguments);
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
