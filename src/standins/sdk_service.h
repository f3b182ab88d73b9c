// Plays the SDK's server on the loopback HTTP server: addresses, login, real names, game servers, roles,
// products, orders, patches and analytics, whose events it logs. It checks tokens, signatures and prices as a
// real one would. What it offers is the packaged server/sdk.json and server/patches. A test that wants
// another answer routes that one path itself. Two paths are for other servers:
//   /partners/paid?order=..&token=..   the channel reports a payment; the token is ChannelToken(order)
//   /partners/gold?LOGIN   the game server asks how much gold a player has bought; LOGIN is the query of his
//                          login address
#pragma once

#include <memory>
#include <string>
#include <string_view>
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
  void Stop();  // requests to it fail until the next Start

  // The JSON object that the channel's operator has set. The game looks for the text "HotResCfg" in it.
  void SetExtraData(std::string json);
  void SetGameServer(std::string_view host, int port);  // where the login to any server sends the game
  void SetRules(const Rules& rules);

  // From now on it remembers in this file which accounts are verified, their servers and roles, and the gold
  // that they have bought; no name, number or password. A file that can't be read is set aside.
  void KeepAccounts(std::string file);

  std::vector<std::string> PaidOrders();  // the products' ids

  std::vector<HttpServer::Request> TakeRequests();  // the latest from the SDK, without patches and analytics
  std::vector<std::string> TakeEvents();  // of analytics, as JSON

 private:
  class Desk;
  HttpServer& server_;
  const std::unique_ptr<Desk> desk_;
};
