#include "battle/sim/records/logic_events.h"

#include "battle/effects/effect.h"
#include "battle/sim/battle.h"
#include "battle/sim/units/avatar.h"

namespace BattleSystem {
namespace {

std::uint64_t IdOf(const Avatar* unit) { return unit ? unit->UUID : 0; }

}  // namespace

ELogicEventsType LogicEvent::EventType() const {
  return std::visit([](const auto& data) { return data.EventType; }, record);
}

const BaseData& LogicEvent::Base() const {
  return std::visit([](const BaseData& data) -> const BaseData& { return data; }, record);
}

template <class Record>
Record& BattleLogicEventManager::Append() {
  static constinit Record unread{};
  if (battle->IsUnheard()) return unread;
  return std::get<Record>(battle->logicEventList.emplace_back(std::in_place_type<Record>).record);
}

template <class Record>
std::int64_t BattleLogicEventManager::Report(Record record) {
  return (Append<Record>() = std::move(record)).DataLogicId = battle->GetDataLogicId();
}

void BattleLogicEventManager::RecordBattleFrame() { Append<BattleFrameData>().Frame = battle->Frame; }

std::int64_t BattleLogicEventManager::OpeningProcessStart() { return Report(OpeningProcessStartData()); }

std::int64_t BattleLogicEventManager::RoundStart(std::int32_t round) {
  return Report(RoundStartData{{}, round});
}

std::int64_t BattleLogicEventManager::BattleCompleted() { return Report(BattleCompletedData()); }

std::int64_t BattleLogicEventManager::Effect_Start(const Effect* effect, const Avatar* sender,
                                                   const Avatar* reciver, std::int64_t parentDataLogicId) {
  return SetEffectData(Append<EffectStartData>(), effect, parentDataLogicId, IdOf(sender), IdOf(reciver));
}

std::int64_t BattleLogicEventManager::Effect_End(const Effect* effect, const Avatar* sender,
                                                 const Avatar* reciver, std::int64_t parentDataLogicId) {
  return SetEffectData(Append<EffectEndData>(), effect, parentDataLogicId, IdOf(sender), IdOf(reciver));
}

std::int64_t BattleLogicEventManager::DamageEffectCauseDamage(std::uint64_t targetUUID,
                                                              std::uint64_t sourceUUID, double removeHp,
                                                              double surplusHp) {
  return Report(DamageEffectCauseDamageData{
      {}, std::uint8_t(targetUUID), std::uint8_t(sourceUUID), removeHp, surplusHp});
}

std::int64_t BattleLogicEventManager::BossInfoChange(std::int64_t damage, float rage, float maxRage) {
  return Report(BossInfoChangeData{{}, damage, rage, maxRage});
}

std::int64_t BattleLogicEventManager::HeroRageChange(std::uint64_t uuid, float rage, float maxRage) {
  return Report(HeroRageChangeData{{}, std::int32_t(uuid), rage, maxRage});
}

std::int64_t BattleLogicEventManager::HeroSkillCast(std::uint64_t uuid, std::int32_t skillID) {
  return Report(HeroSkillCastData{{}, std::int32_t(uuid), skillID});
}

std::int64_t BattleLogicEventManager::CooperationSkillCast(std::uint64_t uuid, std::int32_t skillID,
                                                           std::int32_t Camp) {
  return Report(CooperationSkillCastData{{}, std::int32_t(uuid), skillID, Camp});
}

std::int64_t BattleLogicEventManager::CooperationSkillCharge(std::uint64_t uuid, std::int32_t energy,
                                                             std::int32_t cost) {
  return Report(CooperationSkillChargeData{{}, std::int32_t(uuid), energy, cost});
}

std::int64_t BattleLogicEventManager::RoleResurrect(std::uint64_t uuid, std::int64_t hp, std::int64_t maxHp) {
  return Report(RoleResurrectData{{}, std::int32_t(uuid), hp, maxHp});
}

std::int64_t BattleLogicEventManager::DeathStart(std::uint64_t uuid) {
  return Report(DeathStartData{{}, std::uint8_t(uuid)});
}

std::int64_t BattleLogicEventManager::SetEffectData(BaseEffectData& data, const Effect* effect,
                                                    std::int64_t parentDataLogicId) {
  data.ParentDataLogicId = parentDataLogicId;
  data.LogicUniqueId = effect->LogicUniqueID;
  data.EffectId = effect->ID;
  data.StatisticType = EStatisticType::None;
  return data.DataLogicId = battle->GetDataLogicId();
}

std::int64_t BattleLogicEventManager::SetEffectData(BaseEffectData& data, const Effect* effect,
                                                    std::int64_t parentDataLogicId, std::uint64_t senderUUID,
                                                    std::uint64_t reciverUUID) {
  data.SenderUUID = std::uint8_t(senderUUID);
  data.ReciverUUID = std::uint8_t(reciverUUID);
  return SetEffectData(data, effect, parentDataLogicId);
}

std::int64_t BattleLogicEventManager::SetEffectData(BaseEffectData& data, const Effect* effect,
                                                    std::int64_t parentDataLogicId, std::uint64_t senderUUID,
                                                    platform::Array<std::uint8_t> reciverUUIDs) {
  data.SenderUUID = std::uint8_t(senderUUID);
  data.ReciverUUIDs = std::move(reciverUUIDs);
  return SetEffectData(data, effect, parentDataLogicId);
}

DESCRIBE_ENUM(ELogicEventsType, BattleFrame, OnOpeningProcessStart, OnOpeningProcessEnd, OnRoundStart,
              OnHeroRageChange, OnHeroSkillCast, OnCooperationSkillCast, OnCooperationSkillCharge,
              OnPassiveEffectStart, OnPassiveEffectEnd, OnOpenSkillStart, OnOpenSkillEnd, OnBattleCompleted,
              OnDeathStart, OnEffectStart, OnEffectEnd, OnDamageEffectCauseDamage, OnBossInfoChange,
              OnRoleResurrect, Count)
DESCRIBE_ENUM(EStatisticType, None, AttackSkill, SkillFromBehaviorConfig, SkillFromEffectConfig)

DESCRIBE(BaseData) { FIELDS(DataLogicId, ParentDataLogicId); }
DESCRIBE(LogicUniqueData, BaseData) { FIELDS(LogicUniqueId); }
DESCRIBE(BaseEffectData, LogicUniqueData) {
  FIELDS(SenderUUID, ReciverUUID, ReciverUUIDs, EffectId, StatisticType);
}
DESCRIBE(BattleFrameData, BaseData) { FIELDS(Frame); }
DESCRIBE(OpeningProcessStartData, BaseData) {}
DESCRIBE(RoundStartData, BaseData) { FIELDS(Round); }
DESCRIBE(HeroRageChangeData, BaseData) { FIELDS(SenderUUID, Rage, MaxRage); }
DESCRIBE(HeroSkillCastData, BaseData) { FIELDS(SenderUUID, SkillID); }
DESCRIBE(CooperationSkillCastData, BaseData) { FIELDS(SenderUUID, SkillID, Camp); }
DESCRIBE(CooperationSkillChargeData, BaseData) { FIELDS(SenderUUID, Energy, Cost); }
DESCRIBE(BattleCompletedData, BaseData) {}
DESCRIBE(DeathStartData, BaseData) { FIELDS(UUID); }
DESCRIBE(EffectStartData, BaseEffectData) {}
DESCRIBE(EffectEndData, BaseEffectData) {}
DESCRIBE(DamageEffectCauseDamageData, BaseEffectData) { FIELDS(TargetUUID, SourceUUID, RemoveHp, SurplusHp); }
DESCRIBE(BossInfoChangeData, BaseData) { FIELDS(HitDamage, Rage, MaxRage); }
DESCRIBE(RoleResurrectData, BaseData) { FIELDS(SenderUUID, Hp, MaxHp); }

}  // namespace BattleSystem
