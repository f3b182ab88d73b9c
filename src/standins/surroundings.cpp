#include "standins/surroundings.h"

#include <utility>

#include "base/files.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "net/game_net_base.h"
#include "platform/device/packaged_files.h"

Surroundings::Surroundings(const std::string& host, int port) {
  if (host.empty())
    server.emplace().SetAnswers(platform::PackagedFiles("server").Load("answers.json").value_or("{}"));
  GameNetBase::Ip = server ? "127.0.0.1" : host;
  GameNetBase::Port = server ? server->Port() : port;
  sdk.service.SetGameServer(GameNetBase::Ip, GameNetBase::Port);
  sdk.service.KeepAccounts(platform::GetFolders().persistent + "/sdk_server/accounts.json");
}

void Surroundings::Update() {
  if (!server) return;
  GrantPurchases();
  platform::Guarded([&] { server->Update(); }, "game server");
}

// The game server's player has the gold that was bought at the SDK's.
void Surroundings::GrantPurchases() {
  const std::int64_t bought = sdk.service.BoughtGold(), more = bought - std::exchange(grantedGold_, bought);
  const platform::JsonTree::json_pointer goods("/login/msg/2");
  if (more == 0 || !server->Answers().contains(goods)) return;
  for (platform::JsonTree& good : server->Answers()[goods]) {
    if (good[0] != "gold") continue;
    good[1] = good[1].get<std::int32_t>() + more;
    server->Push("stock", ErlArray::Of(ErlArray::Of(ErlString("gold"), ErlInt(good[1].get<std::int32_t>()))));
  }
}
