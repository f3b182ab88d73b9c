// The text battle report: both sides' units, and a flat list of events that scripts turn into sentences.
// Servers store it in the same form. Its bytes: record.h.
#pragma once

#include "battle/data/record.h"

namespace BattleSystem::TextBattle {

// Tags from 27 on, as in the demo's schema; a game with another schema must Adopt that.
TagTable& ReportTags();
using SerializeableHelper = SlotCodec<ReportTags>;

struct ReportRecord : Record {
 protected:
  ReportRecord() = default;
  const TagTable& Tags() const override { return ReportTags(); }
};

struct NetFightRoleData : ReportRecord {
  std::uint8_t UID = 0;
  std::int32_t SID = 0;
  std::uint8_t Camp = 0;  // 0 attacks
  platform::Text Name;
};

struct NetParseData : ReportRecord {
  std::uint8_t EventType = 0;  // an ELogicEventsType
  std::uint8_t SenderUUID = 0, ReciverUUID = 0;
  std::int32_t DataLogicId = 0, ParentDataLogicId = 0;  // ids of this event, and of its cause or 0
  std::int32_t StatisticsFrame = 0;
  std::int32_t TextId = 0;  // the kind of sentence
  std::uint8_t StatisticType = 0;  // an EStatisticType
};
struct NetDeathStartData : NetParseData {};
struct NetEffectParseData : NetParseData {
  std::int64_t effectId = 0;  // id of the effect's row
};
struct NetEffectStartData : NetEffectParseData {};
struct NetEffectEndData : NetEffectParseData {};
struct NetDamageEffectCauseDamageData : NetEffectParseData {
  std::uint8_t TargetUUID = 0, SourceUUID = 0;
  float RemoveHp = 0, SurplusHp = 0;
};
struct NetBattleBehaviorStartData : NetParseData {
  std::int64_t BehaviorID = 0;
  platform::Array<std::uint8_t> Targets;
  std::uint8_t Success = 0;
};
struct NetBattleBehaviorTriggerData : NetParseData {  // here Success comes before Targets
  std::int64_t BehaviorID = 0;
  std::uint8_t Success = 0;
  platform::Array<std::uint8_t> Targets;
};

struct NetTextBattleData : ReportRecord {
  std::int16_t RunTime = 0;  // the last frame with an event, cut to 16 bits
  platform::Array<platform::Shared<NetFightRoleData>> AtkFightRolesData, DefFightRolesData;
  platform::Array<platform::Shared<NetParseData>> ALLParseDatas;
};

}  // namespace BattleSystem::TextBattle
