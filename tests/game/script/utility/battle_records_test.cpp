#include "game/script/utility/battle_records.h"

#include <gtest/gtest.h>

#include "base/base64.h"
#include "base/deflate.h"
#include "support/played_game.h"
#include "support/stored_battle.h"

namespace {

constexpr std::string_view kCommand = "/game/report/get_fight_log_ext";

struct BattleRecords : testing::Test, PlayedGame {
  const std::string record = platform::Deflate(StoredBattle(3, 2), 7);
  std::string asked;  // by requests to the game server

  BattleRecords() {
    Boot();
    RunUntilLogged("Ann (");
    outside->http.Route("/good", [this](auto&) { return HttpServer::Reply{.body = record}; });
    outside->http.Route("/noise", [](auto&) { return HttpServer::Reply{.body = "noise"}; });
    outside->http.Route("/cut", [](auto&) { return HttpServer::Reply{.body = platform::Deflate("\1", 7)}; });
    outside->server->onRequest = [this](const ErlKVMessage& request) {
      if (request.receiveState() != kCommand) return;
      for (const auto& [key, value] : request.Pairs())
        if (!key.empty()) asked += std::string(key) + "=" + std::string(value.ValueString().View()) + " ";
    };
    Lua(R"(function Tell(what, state)
             if type(what) == 'string' then what = load(what, 'record', 't', {})()[7] end
             print(('got %s, %d'):format(what, state))
           end)");
  }

  static std::string Binary(std::string_view bytes) {
    return R"({"msg": {"bytes": ")" + platform::ToBase64(bytes) + "\"}}";
  }

  std::string Fetch(const std::string& operation, const char* path, int reFight, const std::string& answer) {
    outside->server->SetAnswers("{\"" + std::string(kCommand) + "\": " + answer + "}");
    asked.clear();
    log.entries.clear();
    const std::string url = *path ? "'" + outside->http.Url(path) + "'" : "nil";
    Lua("CS.GameUtility." + operation + "(" + url + ", 1, 2, 3, 4, 'pvp', " + std::to_string(reFight) +
        ", Tell, false)");
    RunUntilLogged("got ");
    const std::string text = log.Text();
    const std::size_t start = text.rfind("got ");
    return text.substr(start, text.find('\n', start) - start);
  }
};

TEST_F(BattleRecords, ComeFromAFileOrElseFromTheServer) {
  const std::string request = "ruid=1 uid=2 guid=3 type=4 log_type=pvp re_fight=";
  const struct {
    const char* path;
    int reFight;
    std::string answer, got, asked;
  } cases[] = {{"/good", 0, "{}", "got 77, 0", ""},
               {"/noise", 0, "{}", "got nil, 1", ""},
               {"/cut", 0, "{}", "got nil, 1", ""},
               {"/missing", 0, Binary(record), "got 77, 0", request + "0 "},
               {"/noise", 1, Binary(record), "got 77, 0", request + "1 "},
               {"", 1, Binary(record), "got 77, 0", request + "1 "},
               {"", 0, Binary(record), "got 77, 0", request + "0 "},
               {"/good", 1, Binary("noise"), "got nil, 1", request + "1 "},
               {"/good", 1, Binary(""), "got nil, 1", request + "1 "},
               {"/good", 1, R"({"errFix": ["gone"]})", "got nil, 1", request + "1 "}};
  for (const auto& row : cases) {
    EXPECT_EQ(Fetch("ShowBattleReplay", row.path, row.reFight, row.answer), row.got)
        << row.path << row.answer;
    EXPECT_EQ(asked, row.asked);
  }

  EXPECT_EQ(Fetch("GetBattleStatisticsData", "/noise", 0, "{}"), "got nil, 1");

  Lua(R"(local U, states = CS.GameUtility, ''
         for _, path in ipairs{'Texts/none', 'ByteConfig/BattleTypeDefineDatas'} do
           U.ShowNewBeeBattle(path, function(text, state) states = states .. tostring(text) .. state end)
         end
         assert(states == 'nil1', states)
         local classes = ''
         for type = 0, 13 do classes = classes .. U.GetBattleReportSoldierType(type) end
         assert(classes == '20000121111112', classes))");
}

}  // namespace
