/*
 * Plays the game server and the shop's side of a purchase around the game. With no host given, a
 * local server answers from packaged data, and each login it receives sets whose purchases are
 * asked for. Update first polls the SDK's server for that player's gold and then runs the game
 * server; with a host given, it does nothing.
 */
#include "standins/surroundings.h"

#include <utility>

#include "base/files.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "net/game_net_base.h"
#include "platform/device/packaged_files.h"

Surroundings::Surroundings(const std::string& host, int port) {
  if (host.empty()) {
    server.emplace().SetAnswers(platform::PackagedFiles("server").Load("answers.json").value_or("{}"));
    server->onRequest = [this](const ErlKVMessage& request) {
      if (request.receiveState() != "login") return;
      const ErlType token = request.getValue("token");
      player_ = token ? token.ValueString().View() : std::string_view();
      // Drops a request still under way for the previous login, so that its answer isn't credited
      // to this one.
      purchases_ = nullptr;
      askAgainAt_ = 0;
    };
  }
  GameNetBase::Ip = server ? "127.0.0.1" : host;
  GameNetBase::Port = server ? server->Port() : port;
  sdk.service.SetGameServer(GameNetBase::Ip, GameNetBase::Port);
  sdk.service.KeepAccounts(platform::GetFolders().persistent + "/sdk_server/accounts.json");
}

void Surroundings::Update() {
  if (!server) return;
  platform::Guarded([&] { GrantPurchases(); }, "purchases");
  platform::Guarded([&] { server->Update(); }, "game server");
}

// Asks the SDK's server now and then, as a game server: nobody else reports a purchase to it.
void Surroundings::GrantPurchases() {
  constexpr double kBetween = .2, kPatience = 5;  // seconds
  if (purchases_ && purchases_->IsDone()) {
    const platform::HttpAnswer answer = std::exchange(purchases_, nullptr)->Answer();
    // A failed request becomes an empty object, which neither grants gold nor forgets the player,
    // so he is asked about again. Only a null answer ends the asking until the next login.
    const platform::JsonTree data = answer.Error().empty() ? platform::ParseJsonTree(answer.body).at("data")
                                                           : platform::JsonTree::object();
    if (data.contains("gold")) Grant(data.at("gold"));
    if (data.is_null()) player_.clear();  // the SDK's server knows no such login
  }
  if (purchases_ || player_.empty() || platform::SteadySeconds() < askAgainAt_) return;
  askAgainAt_ = platform::SteadySeconds() + kBetween;
  purchases_ =
      platform::SendHttp({.url = sdk.java.domain + "/partners/gold?" + player_, .timeout = kPatience});
}

void Surroundings::Grant(std::int64_t gold) {
  // The gold reported is a total, so just the difference is added: after 60, a report of 100 adds
  // 40, and a repeated 100 adds nothing.
  const std::int64_t more = gold - std::exchange(grantedGold_, gold);
  const platform::JsonTree::json_pointer goods("/login/msg/2");
  if (more == 0 || !server->Answers().contains(goods)) return;
  for (platform::JsonTree& good : server->Answers()[goods]) {
    if (good[0] != "gold") continue;
    good[1] = good[1].get<std::int32_t>() + more;
    server->Push("stock", ErlArray::Of(ErlArray::Of(ErlString("gold"), ErlInt(good[1].get<std::int32_t>()))));
  }
}
