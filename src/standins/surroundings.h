// Everything outside the game that it talks to, played inside the program: the phone's Java side, the
// services on the loopback HTTP server, and the game server. Make it before the game, and update it each
// frame.
#pragma once

#include <optional>
#include <string>

#include "platform/device/http.h"
#include "standins/game_server.h"
#include "standins/http_server.h"
#include "standins/sdk_stand_in.h"

class Surroundings {
 public:
  // With a host, the game connects to the game server there in place of our own.
  explicit Surroundings(const std::string& host = {}, int port = 0);
  void Update();

  HttpServer http;
  SdkStandIn sdk{http};
  std::optional<GameServer> server;  // answers from the packaged server/answers.json

 private:
  void GrantPurchases();
  void Grant(std::int64_t gold);

  std::string player_;  // his login token, which the SDK's server gave him; empty for a guest
  platform::Shared<platform::HttpCall> purchases_;  // asks what he has bought; null between requests
  double askAgainAt_ = 0;
  std::int64_t grantedGold_ = 0;
};
