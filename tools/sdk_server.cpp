// The SDK's server, the account service and the payment back end for one machine.
#include <CLI/CLI.hpp>
#include <chrono>
#include <iostream>
#include <thread>

#include "base/files.h"
#include "base/json_tree.h"
#include "platform/device/packaged_files.h"
#include "standins/account_service.h"
#include "standins/sdk_service.h"

// The services read these files when they are asked. Without them, each answer would be an error.
static void CheckGame(const std::string& game) try {
  for (const char* folder : {"settings", "server"})
    platform::PackagedFiles(folder).Read("sdk.json", platform::ParseJsonTree);
} catch (const std::exception& error) {
  throw std::runtime_error(game + ": " + error.what());
}

static void Serve(int port, const SdkService::Rules& rules) {
  HttpServer server(port);
  SdkService service(server);
  const AccountService accounts(server);
  service.SetRules(rules);
  std::cout << "serving; try ./run --sdk-server " << server.Url() << std::endl;
  for (;; std::this_thread::sleep_for(std::chrono::milliseconds(50)))
    for (const HttpServer::Request& request : service.TakeRequests())
      std::cout << request.method << " " << request.path << std::endl;
}

int main(int count, char** arguments) {
  int port = 9001;
  SdkService::Rules rules;
  std::string& game = platform::GetFolders().packaged = "demo";
  CLI::App line("The SDK's server, the account service and the payment back end for one machine.");
  line.option_defaults()->always_capture_default();
  line.add_option("--port", port, "Where it listens; 0 for any free port")->check(CLI::Range(0, 65535));
  line.add_option("--game", game, "Holds settings/sdk.json and server/sdk.json")
      ->check(CLI::ExistingDirectory);
  line.add_option("--real-name", rules.demandsRealName, "Whether players must give their real name");
  line.add_option("--pending", rules.pendingChecks, "How often a real name is still being checked");
  line.add_flag("--block", rules.blocksPlay, "Send every player away, as a minor after hours");
  CLI11_PARSE(line, count, arguments);
  try {
    CheckGame(game);
    Serve(port, rules);
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
