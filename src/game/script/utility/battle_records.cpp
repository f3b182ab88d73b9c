/*
 * Fetches stored battles and hands them to scripts, either as Lua text or as a battle environment.
 * Both public fetchers fill a Fetch and differ in the reader given to Answering and in whether
 * times are logged. Fetch::Start downloads the record or goes to the game server, and both ways
 * end in `fetched`, where the reader runs and the script's callback is called. ShowNewBeeBattle
 * skips Fetch and feeds a local asset to the same Answering.
 */
#include "game/script/utility/battle_records.h"

#include <fmt/format.h>

#include "application/utility/game_utility.h"
#include "application/utility/http_requests.h"
#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "battleview/runtime/records/net_simulator.h"
#include "battleview/runtime/records/reports.h"
#include "core/log.h"
#include "net/game_net_base.h"
#include "platform/assets/data_assets.h"

namespace GameUtility {
namespace {

using Engine::Ambrel::Asseter;
using platform::Any, platform::Shared, platform::Text, platform::TextAsset, TolvekCore::Log;
using RecordCallBack = platform::Delegate<void(Text record, int state)>;  // absent: no record

constexpr int kFailed = 1;

// Decodes the whole record, from 0 to its size. A failure gives a null Text, which Answering
// reports as failed.
Text LuaTextOf(std::string_view record) {
  std::string text;
  const bool decoded =
      BattleViewHelper::DecBytesToLuaTable("BattleViewNetData", record, 0, int(record.size()), text);
  return decoded ? Text(text) : Text();
}

// The simulator is needed only to build the environment from the record; just its Env is passed
// on.
Shared<BattleNew::BattleEnv> EnvironmentOf(std::string_view record) {
  return platform::Make<BattleNew::NetBattleSimulator>(record, true)->Env;
}

// Hands the script what `read` makes of a record, and never leaves it waiting.
template <class Result, class CallBack>
RecordCallBack Answering(CallBack callBack, Result (*read)(std::string_view)) {
  // The result starts out null and stays so when there is no record or when read throws. The state
  // is passed on only with a result: an unreadable record that came with state 0 reaches the
  // script as null and 1.
  return [callBack, read](Text record, int state) {
    Result result;
    try {
      if (record) result = read(record);
    } catch (const std::exception& error) {
      Log::LogFatal("TextBattleHelper--->", error.what());
    }
    if (callBack) callBack(result, result ? state : kFailed);
  };
}

// One request with its continuation. The callers use it as a temporary, so the callbacks below
// capture a copy of *this and not the pointer.
struct Fetch {
  BattleNew::Reports::Request request;
  RecordCallBack fetched;
  bool logsTimes;

  void Start(const Text& netFileUrl) const {
    const Stopwatch watch;
    // The running watch is handed over here, so the time logged is that of the server's whole
    // answer.
    if (request.re_fight == 1) return AskServer([watch] { return watch.ElapsedMilliseconds(); });
    const std::string url(netFileUrl.View());
    HttpBytesRequest(url, [*this, url, watch](std::string_view error, Text data) {
      const std::int64_t taken = watch.ElapsedMilliseconds();  // also logged as the server's time
      if (logsTimes) Log::Info(fmt::format("战报回放FileUrl: {0}, 耗时:{1}ms", Secrets::Mask(url), taken));
      // An empty error means that the download worked, and its data goes on with state 0.
      // Otherwise the server is asked, and its answer is final.
      error.empty() ? fetched(data, 0) : AskServer([taken] { return taken; });
    });
  }

  // `milliseconds` is called when the answer arrives, not when the request is sent. It either
  // reads the running watch or returns the time already measured for the download.
  void AskServer(platform::Delegate<std::int64_t()> milliseconds) const {
    GameNetBase::SendSocket(
        request.Message(), [*this, milliseconds](std::string_view cmd, const Any& content, int state) {
          if (logsTimes)
            Log::Info(fmt::format("重新请求战斗Tcp/Ip请求  协议:{0}, 耗时:{1}ms", cmd, milliseconds()));
          const Text record = BattleNew::Reports::BytesIn(content);
          // Empty bytes become a null Text, so that Answering doesn't try to read them.
          fetched(record.empty() ? Text() : record, state);
        });
  }
};

}  // namespace

void ShowBattleReplay(const Text& netFileUrl, std::int64_t ruid, std::int64_t uid, std::int64_t guid,
                      std::int32_t type, std::string_view log_type, std::int32_t re_fight,
                      BattleTextCallBack callBack, bool showAttacker) {
  HOTFIX(netFileUrl, ruid, uid, guid, type, log_type, re_fight, callBack, showAttacker);
  // The request is filled by position, and guid comes first there, unlike in the parameter list.
  Fetch{{guid, ruid, uid, type, std::string(log_type), re_fight}, Answering(callBack, LuaTextOf), true}.Start(
      netFileUrl);
}

void GetBattleStatisticsData(const Text& netFileUrl, std::int64_t ruid, std::int64_t uid, std::int64_t guid,
                             std::int32_t type, std::string_view log_type, std::int32_t re_fight,
                             BattleEnvCallBack callBack, bool showAttacker) {
  HOTFIX(netFileUrl, ruid, uid, guid, type, log_type, re_fight, callBack, showAttacker);
  Fetch{{guid, ruid, uid, type, std::string(log_type), re_fight}, Answering(callBack, EnvironmentOf), false}
      .Start(netFileUrl);
}

void ShowNewBeeBattle(std::string_view path, BattleTextCallBack callBack) {
  HOTFIX(path, callBack);
  if (const auto asset = Asseter::LoadAsset<TextAsset>(path, nullptr))
    Answering(callBack, LuaTextOf)(asset->bytes, 0);
}

std::int32_t GetBattleReportSoldierType(std::int32_t soliderType) {
  HOTFIX(soliderType);
  // 1 to 4 give 0; 5 and 7 to 12 give 1; 6 and all numbers outside 1 to 12 give 2.
  if (soliderType < 1 || soliderType > 12 || soliderType == 6) return 2;
  return soliderType <= 4 ? 0 : 1;
}

DESCRIBE_NAMESPACE(GameUtility) {
  FUNCTIONS(ShowBattleReplay, GetBattleStatisticsData, ShowNewBeeBattle, GetBattleReportSoldierType);
}

}  // namespace GameUtility
