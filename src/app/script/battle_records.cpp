#include "app/script/battle_records.h"

#include <fmt/format.h>

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "battle/data/data_convert.h"
#include "battle/data/record.h"
#include "core/log.h"
#include "net/game_net_base.h"
#include "platform/assets/data_assets.h"
#include "shell/game_utility.h"
#include "shell/languages.h"
#include "shell/launcher.h"
#include "shell/utility/http_requests.h"

namespace GameUtility {
namespace {

using BattleNew::DataConvert;
using Engine::Ambrel::Asseter;
using platform::Any, platform::Text, platform::TextAsset, TolvekCore::Log;
using RecordCallBack = platform::Delegate<void(Text record, int state)>;  // absent: there is none

constexpr int kFailed = 1;

Text LuaTextOf(std::string_view record) {
  const std::string path =
      fmt::format("ByteConfig{0}/BattleViewTypeDefineDatas",
                  LocalizationUtility::GetCountryResExtend(Launcher::Instance()->LocalizationCountry));
  const auto schema = Asseter::LoadAsset<TextAsset>(path, nullptr);
  if (!schema) throw std::runtime_error("there is no schema " + path);
  DataConvert::ConvertData = DataConvert::SchemaOf(schema->bytes);
  std::string room;
  return DataConvert::ToLua("BattleViewNetData", BattleSystem::UnpackRecord(record, room));
}

Any EnvironmentOf(std::string_view record) {
  if (!replayEnvironmentOf) throw std::logic_error("nothing replays recorded battles");
  return replayEnvironmentOf(record);
}

// Hands the script what `read` makes of a record, and never leaves it waiting.
template <class Result, class CallBack>
RecordCallBack Answering(CallBack callBack, Result (*read)(std::string_view)) {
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

ErlKVMessage RecordRequest(std::int64_t ruid, std::int64_t uid, std::int64_t guid, std::int32_t type,
                           std::string_view log_type, std::int32_t re_fight) {
  ErlKVMessage request("/game/report/get_fight_log_ext");
  request.addValue("ruid", ErlLong(ruid));
  request.addValue("uid", ErlLong(uid));
  request.addValue("guid", ErlLong(guid));
  request.addValue("type", ErlInt(type));
  request.addValue("log_type", ErlString(log_type));
  request.addValue("re_fight", ErlInt(re_fight));
  return request;
}

Text RecordIn(const Any& content) {
  const auto* term = content.As<const ErlType>();
  const auto* bytes = term ? term->As<ErlByteArray>() : nullptr;
  return bytes && bytes->Length() > 0 ? Text(bytes->toArray()) : Text();
}

struct Fetch {
  ErlKVMessage request;
  RecordCallBack fetched;
  bool logsTimes;

  void Start(const Text& netFileUrl, std::int32_t re_fight) const {
    const Stopwatch watch;
    if (re_fight == 1) return AskServer([watch] { return watch.ElapsedMilliseconds(); });
    const std::string url(netFileUrl.View());
    HttpBytesRequest(url, [*this, url, watch](std::string_view error, Text data) {
      const std::int64_t taken = watch.ElapsedMilliseconds();  // the watch stops here for good
      if (logsTimes) Log::Info(fmt::format("战报回放FileUrl: {0}, 耗时:{1}ms", Secrets::Mask(url), taken));
      error.empty() ? fetched(data, 0) : AskServer([taken] { return taken; });
    });
  }

  void AskServer(platform::Delegate<std::int64_t()> milliseconds) const {
    GameNetBase::SendSocket(
        request, [*this, milliseconds](std::string_view cmd, const Any& content, int state) {
          if (logsTimes)
            Log::Info(fmt::format("重新请求战斗Tcp/Ip请求  协议:{0}, 耗时:{1}ms", cmd, milliseconds()));
          fetched(RecordIn(content), state);
        });
  }
};

}  // namespace

void ShowBattleReplay(const Text& netFileUrl, std::int64_t ruid, std::int64_t uid, std::int64_t guid,
                      std::int32_t type, std::string_view log_type, std::int32_t re_fight,
                      BattleTextCallBack callBack, bool showAttacker) {
  HOTFIX(netFileUrl, ruid, uid, guid, type, log_type, re_fight, callBack, showAttacker);
  Fetch{RecordRequest(ruid, uid, guid, type, log_type, re_fight), Answering(callBack, LuaTextOf), true}.Start(
      netFileUrl, re_fight);
}

void GetBattleStatisticsData(const Text& netFileUrl, std::int64_t ruid, std::int64_t uid, std::int64_t guid,
                             std::int32_t type, std::string_view log_type, std::int32_t re_fight,
                             BattleEnvCallBack callBack, bool showAttacker) {
  HOTFIX(netFileUrl, ruid, uid, guid, type, log_type, re_fight, callBack, showAttacker);
  Fetch{RecordRequest(ruid, uid, guid, type, log_type, re_fight), Answering(callBack, EnvironmentOf), false}
      .Start(netFileUrl, re_fight);
}

void ShowNewBeeBattle(std::string_view path, BattleTextCallBack callBack) {
  HOTFIX(path, callBack);
  if (const auto asset = Asseter::LoadAsset<TextAsset>(path, nullptr)) {
    Answering(callBack, LuaTextOf)(asset->bytes, 0);
  }
}

std::int32_t GetBattleReportSoldierType(std::int32_t soliderType) {
  HOTFIX(soliderType);
  if (soliderType < 1 || soliderType > 12 || soliderType == 6) return 2;
  return soliderType <= 4 ? 0 : 1;
}

DESCRIBE_NAMESPACE(GameUtility) {
  FUNCTIONS(ShowBattleReplay, GetBattleStatisticsData, ShowNewBeeBattle, GetBattleReportSoldierType);
}

}  // namespace GameUtility
