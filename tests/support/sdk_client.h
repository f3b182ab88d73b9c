// The SDK client among its stand-ins, with a game that notes each result as "101 Ready;".
#pragma once

#include <fmt/core.h>
#include <gtest/gtest.h>

#include <functional>

#include "sdk/client/cache.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/sdk.h"
#include "standins/sdk_common.h"
#include "support/caught_log.h"
#include "support/sdk_panels.h"
#include "support/sdk_world.h"

struct HearingGame : VandSpace::VandSDKListener {
  void OnResult(int code, std::string_view data) override {
    heard += fmt::format("{} {};", code, data);
    if (then) then(code);
  }
  std::string heard;
  std::function<void(int code)> then;
};

class SdkClient : public testing::Test, public SdkWorld {
 protected:
  SdkClient() { VandSpace::VandSDK::SetListener(game); }

  std::string Heard() { return std::exchange(game->heard, {}); }
  std::string Await(int results = 1) {
    RunUntil([&] { return std::ranges::count(game->heard, ';') >= results; });
    return Heard();
  }
  std::string AwaitTurn() {  // also waits until a request of the same kind may follow
    const std::string heard = Await();
    RunFor(3.1);
    return heard;
  }
  bool Logged(std::string_view text) const { return log.Text().find(text) != std::string::npos; }

  void Start(bool debug = false) {
    VandSpace::VandSDK::Init(debug);
    ASSERT_EQ(Await(), "101 Ready;");
    TakeCalls();
  }
  void StartAndLogIn() {
    Start();
    sdk.service.SetRules({.demandsRealName = false});
    VandSpace::VandSDK::LoginChannel();
    ASSERT_EQ(Await().substr(0, 4), "111 ");
    TakeCalls();
    sdk.service.TakeRequests();
  }

  // What the channel tells of a player who has logged in.
  static std::string LoginOf(std::string_view uid) {
    return fmt::format(R"({{"uid":"{}","token":"{}"}})", uid, SdkCommon::ChannelToken(uid));
  }

  // Replaces the stand-in's answer at `path`, which may be a whole address.
  void Serve(std::string path, std::string body, int status = 200) {
    if (path.starts_with(server.Url())) path.erase(0, server.Url().size());
    server.Route(path, [=](const auto&) { return HttpServer::Reply{.status = status, .body = body}; });
  }
  void ServeData(std::string path, std::string_view data) {
    Serve(std::move(path), fmt::format(R"({{"status":1,"msg":"","data":{}}})", data));
  }

  CaughtLog log;
  std::shared_ptr<HearingGame> game = std::make_shared<HearingGame>();
  VandSpace::VandSDKCache& cache = VandSpace::VandSDKCache::Get();
  VandSpace::VandSDKUrls& urls = VandSpace::VandSDKUrls::Get();
};
