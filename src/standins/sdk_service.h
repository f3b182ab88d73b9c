// Plays the SDK's server on the loopback HTTP server, from when it is made: addresses, login, real names,
// game servers, roles, products, orders and patches. It checks tokens, signatures and prices as a real one
// would. What it offers is the packaged server/sdk.json and server/patches. A test that wants another answer
// routes that one path itself.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "standins/http_server.h"

class SdkService {
 public:
  struct Rules {
    bool demandsRealName = true;
    int pendingChecks = 0;  // how many answers on a real name say that it is still being checked
    bool blocksPlay = false;  // the protection of minors
  };

  explicit SdkService(HttpServer& server);
  ~SdkService();

  void Start();
  void Stop();  // its requests fail until the next Start

  // The JSON object that the channel's operator has set. The game looks for the text "HotResCfg" in it.
  void SetExtraData(std::string json);
  void SetGameServer(std::string_view host, int port);  // where the login to any server sends the game
  void SetRules(const Rules& rules);

  std::vector<HttpServer::Request> TakeRequests();  // the latest
  std::vector<std::string> PaidOrders();  // the products' ids, as the stand-alone channel has confirmed them

 private:
  class Desk;
  HttpServer& server_;
  const std::unique_ptr<Desk> desk_;
};
