// Stored battles for scripts. A record is downloaded from `netFileUrl`; when that fails, or `re_fight` is 1,
// the game server is asked once. Where there is no record, or it can't be read, the callback gets null and
// the state 1. Every callback may be empty.
#pragma once

#include <string>

#include "battleview/runtime/battle_env.h"

namespace GameUtility {

using BattleTextCallBack = platform::Delegate<void(platform::Text luaText, int state)>;
using BattleEnvCallBack = platform::Delegate<void(platform::Shared<BattleNew::BattleEnv> env, int state)>;

void ShowBattleReplay(const platform::Text& netFileUrl, std::int64_t ruid, std::int64_t uid,
                      std::int64_t guid, std::int32_t type, std::string_view log_type, std::int32_t re_fight,
                      BattleTextCallBack callBack, bool showAttacker);
void GetBattleStatisticsData(const platform::Text& netFileUrl, std::int64_t ruid, std::int64_t uid,
                             std::int64_t guid, std::int32_t type, std::string_view log_type,
                             std::int32_t re_fight, BattleEnvCallBack callBack, bool showAttacker);
// Reads the record from a text asset and calls back at once; without such an asset, not at all.
void ShowNewBeeBattle(std::string_view path, BattleTextCallBack callBack);

std::int32_t GetBattleReportSoldierType(std::int32_t soliderType);  // the class that reports show: 0, 1 or 2

}  // namespace GameUtility
