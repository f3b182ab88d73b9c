#include "battle/data/report_records.h"

namespace BattleSystem::TextBattle {

TagTable& ReportTags() {
  static TagTable tags = [] {
    TagTable all({}, TagTable::ClassesOf<NetTextBattleData, NetFightRoleData, NetParseData, NetDeathStartData,
                                         NetEffectParseData, NetEffectStartData, NetEffectEndData,
                                         NetDamageEffectCauseDamageData, NetBattleBehaviorStartData,
                                         NetBattleBehaviorTriggerData>());
    all.NumberFrom(27);
    return all;
  }();
  return tags;
}

DESCRIBE(NetTextBattleData, Record) { FIELDS(RunTime, AtkFightRolesData, DefFightRolesData, ALLParseDatas); }
DESCRIBE(NetFightRoleData, Record) { FIELDS(UID, SID, Camp, Name); }
DESCRIBE(NetParseData, Record) {
  FIELDS(EventType, SenderUUID, ReciverUUID, DataLogicId, ParentDataLogicId, StatisticsFrame, TextId,
         StatisticType);
}
DESCRIBE(NetDeathStartData, NetParseData) {}
DESCRIBE(NetEffectParseData, NetParseData) { FIELDS(effectId); }
DESCRIBE(NetEffectStartData, NetEffectParseData) {}
DESCRIBE(NetEffectEndData, NetEffectParseData) {}
DESCRIBE(NetDamageEffectCauseDamageData, NetEffectParseData) {
  FIELDS(TargetUUID, SourceUUID, RemoveHp, SurplusHp);
}
DESCRIBE(NetBattleBehaviorStartData, NetParseData) { FIELDS(BehaviorID, Targets, Success); }
DESCRIBE(NetBattleBehaviorTriggerData, NetParseData) { FIELDS(BehaviorID, Success, Targets); }

}  // namespace BattleSystem::TextBattle
