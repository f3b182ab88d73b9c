// A compact list of 1 MB: from the server's reply to the game's listener, and a look-up in it.
#include <fmt/core.h>

#include "benches/bench.h"
#include "sdk/client/cache.h"
#include "sdk/client/sdk.h"
#include "tests/support/caught_log.h"
#include "tests/support/sdk_world.h"

using namespace VandSpace;

namespace {

struct ListedGame : VandSDKListener {
  ListedGame() {
    reply =
        R"({"status":1,"msg":"ok","data":{"server_header":["server_id","server_name","is_hot","is_new",)"
        R"("is_maintenance","maintenance_notice","open_server_time","is_open","game_server_id"],"server_list":[)";
    // Adds rows until the text reaches 1 MB. Row 25 has the id "25", the opening time 1700000025
    // and the game id "1025".
    while (reply.size() < 1'000'000) {
      ids.push_back(std::to_string(ids.size() + 1));
      reply += fmt::format(R"(["{0}","{0}区 群雄逐鹿",0,0,0,"",{1},1,"10{0}"],)", ids.back(),
                           1700000000 + ids.size());
    }
    // Turns the comma after the last row into the end of the list.
    reply.back() = ']';
    reply += R"(,"rnd_num":7}})";
  }
  // Remembers the size of the data under code 1201; a result with another code sets it back to 0.
  void OnResult(int code, std::string_view data) override { heard = code == 1201 ? data.size() : 0; }

  std::string reply;
  std::vector<std::string> ids;
  std::size_t heard = 0;
};

// Sets the listener before Init and delivers the list once, so the cache is filled for look-ups.
// It throws if the listener heard less than the whole reply, so that a list that was turned away
// is not timed.
std::shared_ptr<ListedGame> StartWithList(SdkWorld& world) {
  const auto game = std::make_shared<ListedGame>();
  const CaughtLog quiet;
  VandSDK::SetListener(game);
  VandSDK::Init(false);
  world.app.Run(1);
  DataSDK::OnServerList({}, game->reply, false);
  if (game->heard < game->reply.size()) throw std::runtime_error("the list did not arrive");
  return game;
}

}  // namespace

FIGURE("sdk.server_list", "MB/s") {
  SdkWorld world;
  const auto game = StartWithList(world);
  // Bytes times 1000 over nanoseconds are MB/s: 1,000,000 bytes in 10,000,000 ns make 100.
  return double(game->reply.size()) * 1e3 /
         Nanoseconds([&] { DataSDK::OnServerList({}, game->reply, false); });
}

FIGURE("sdk.server_lookup", "ns") {
  SdkWorld world;
  const auto game = StartWithList(world);
  const VandSDKCache& cache = VandSDKCache::Get();
  return Nanoseconds(
      [&] {
        // Looks up every id once per run, hence the division by their number.
        for (const std::string& id : game->ids) Keep(cache.GetGameServerId(id));
      },
      double(game->ids.size()));
}
