#include "standins/surroundings.h"

#include "base/log.h"
#include "net/game_net_base.h"
#include "platform/device/packaged_files.h"

Surroundings::Surroundings(const std::string& host, int port) {
  if (host.empty())
    server.emplace().SetAnswers(platform::PackagedFiles("server").Load("answers.json").value_or("{}"));
  GameNetBase::Ip = server ? "127.0.0.1" : host;
  GameNetBase::Port = server ? server->Port() : port;
  sdk.service.SetGameServer(GameNetBase::Ip, GameNetBase::Port);
}

void Surroundings::Update() {
  if (server) platform::Guarded([&] { server->Update(); }, "game server");
}
