// Logic events: the moments of a battle that viewers and reports need, as small records with ids only. The
// rules report them through BattleLogicEventManager; after every frame the battle hands the frame's list to
// its consumers and empties it. The records lie in the list itself, so reporting allocates nothing: copy one
// to keep it.
//   for (const LogicEvent& event : events) {
//     if (const auto* death = event.As<DeathStartData>()) Fall(death->UUID);
//   }
#pragma once

#include <cstdint>
#include <variant>

#include "base/array.h"

namespace BattleSystem {

class Avatar;
class Battle;
class Effect;

enum class ELogicEventsType : std::int32_t {
  BattleFrame,
  OnOpeningProcessStart,
  OnOpeningProcessEnd,
  OnRoundStart,
  OnHeroRageChange,
  OnHeroSkillCast,
  OnCooperationSkillCast,
  OnCooperationSkillCharge,
  OnPassiveEffectStart,
  OnPassiveEffectEnd,
  OnOpenSkillStart,
  OnOpenSkillEnd,
  OnBattleCompleted,
  OnDeathStart,
  OnEffectStart,
  OnEffectEnd,
  OnDamageEffectCauseDamage,
  OnBossInfoChange,
  OnRoleResurrect,
  Count
};
enum class EStatisticType : std::int32_t {
  None,
  AttackSkill,
  SkillFromBehaviorConfig,
  SkillFromEffectConfig
};

// Units are named by the low 8 or 32 bits of their UUID.
struct BaseData {
  std::int64_t DataLogicId = 0;  // from 1, in the order of making
  std::int64_t ParentDataLogicId = 0;  // the record that caused it; 0: none
};
struct LogicUniqueData : BaseData {
  std::int64_t LogicUniqueId = 0;  // of the effect itself
};
struct BaseEffectData : LogicUniqueData {
  std::uint8_t SenderUUID = 0, ReciverUUID = 0;
  platform::Array<std::uint8_t> ReciverUUIDs;
  std::int64_t EffectId = 0;  // of its row
  EStatisticType StatisticType = EStatisticType::None;
};

// One in every list, without an id. Only what was reported between two frames stands before it.
struct BattleFrameData : BaseData {
  static constexpr auto EventType = ELogicEventsType::BattleFrame;
  std::int32_t Frame = 0;  // the previous frame
};
struct OpeningProcessStartData : BaseData {
  static constexpr auto EventType = ELogicEventsType::OnOpeningProcessStart;
};
struct RoundStartData : BaseData {
  static constexpr auto EventType = ELogicEventsType::OnRoundStart;
  std::int32_t Round = 0;
};
struct HeroRageChangeData : BaseData {
  static constexpr auto EventType = ELogicEventsType::OnHeroRageChange;
  std::int32_t SenderUUID = 0;
  float Rage = 0, MaxRage = 0;
};
struct HeroSkillCastData : BaseData {
  static constexpr auto EventType = ELogicEventsType::OnHeroSkillCast;
  std::int32_t SenderUUID = 0, SkillID = 0;
};
struct CooperationSkillCastData : BaseData {
  static constexpr auto EventType = ELogicEventsType::OnCooperationSkillCast;
  std::int32_t SenderUUID = 0, SkillID = 0, Camp = 0;
};
struct CooperationSkillChargeData : BaseData {
  static constexpr auto EventType = ELogicEventsType::OnCooperationSkillCharge;
  std::int32_t SenderUUID = 0, Energy = 0, Cost = 0;
};
struct BattleCompletedData : BaseData {  // only when the time is up
  static constexpr auto EventType = ELogicEventsType::OnBattleCompleted;
};
struct DeathStartData : BaseData {
  static constexpr auto EventType = ELogicEventsType::OnDeathStart;
  std::uint8_t UUID = 0;
};
struct EffectStartData : BaseEffectData {
  static constexpr auto EventType = ELogicEventsType::OnEffectStart;
};
struct EffectEndData : BaseEffectData {
  static constexpr auto EventType = ELogicEventsType::OnEffectEnd;
};
struct DamageEffectCauseDamageData : BaseEffectData {  // BaseEffectData's fields stay 0
  static constexpr auto EventType = ELogicEventsType::OnDamageEffectCauseDamage;
  std::uint8_t TargetUUID = 0, SourceUUID = 0;
  double RemoveHp = 0, SurplusHp = 0;
};
struct BossInfoChangeData : BaseData {  // either a damage or the boss's rage
  static constexpr auto EventType = ELogicEventsType::OnBossInfoChange;
  std::int64_t HitDamage = 0;
  float Rage = 0, MaxRage = 0;
};
struct RoleResurrectData : BaseData {
  static constexpr auto EventType = ELogicEventsType::OnRoleResurrect;
  std::int32_t SenderUUID = 0;
  std::int64_t Hp = 0, MaxHp = 0;
};

struct LogicEvent {
  std::variant<BattleFrameData, OpeningProcessStartData, RoundStartData, HeroRageChangeData,
               HeroSkillCastData, CooperationSkillCastData, CooperationSkillChargeData, BattleCompletedData,
               DeathStartData, EffectStartData, EffectEndData, DamageEffectCauseDamageData,
               BossInfoChangeData, RoleResurrectData>
      record;

  template <class T>
  explicit LogicEvent(std::in_place_type_t<T> type) : record(type) {}

  ELogicEventsType EventType() const;
  const BaseData& Base() const;
  template <class T>
  const T* As() const {  // null for another type
    return std::get_if<T>(&record);
  }
};

// Each function adds one record to the battle's list and returns its id.
class BattleLogicEventManager {
 public:
  explicit BattleLogicEventManager(Battle* battle) : battle(battle) {}

  void RecordBattleFrame();
  std::int64_t OpeningProcessStart();
  std::int64_t RoundStart(std::int32_t round);
  std::int64_t BattleCompleted();

  std::int64_t Effect_Start(const Effect* effect, const Avatar* sender, const Avatar* reciver,
                            std::int64_t parentDataLogicId = 0);
  std::int64_t Effect_End(const Effect* effect, const Avatar* sender, const Avatar* reciver,
                          std::int64_t parentDataLogicId = 0);
  std::int64_t DamageEffectCauseDamage(std::uint64_t targetUUID, std::uint64_t sourceUUID, double removeHp,
                                       double surplusHp);

  std::int64_t BossInfoChange(std::int64_t damage, float rage, float maxRage);
  std::int64_t HeroRageChange(std::uint64_t uuid, float rage, float maxRage);
  std::int64_t HeroSkillCast(std::uint64_t uuid, std::int32_t skillID);
  std::int64_t CooperationSkillCast(std::uint64_t uuid, std::int32_t skillID, std::int32_t Camp);
  std::int64_t CooperationSkillCharge(std::uint64_t uuid, std::int32_t energy, std::int32_t cost);
  std::int64_t RoleResurrect(std::uint64_t uuid, std::int64_t hp, std::int64_t maxHp);
  std::int64_t DeathStart(std::uint64_t uuid);

  // These give a record its id and the effect's, without adding it to the list.
  std::int64_t SetEffectData(BaseEffectData& data, const Effect* effect, std::int64_t parentDataLogicId);
  std::int64_t SetEffectData(BaseEffectData& data, const Effect* effect, std::int64_t parentDataLogicId,
                             std::uint64_t senderUUID, std::uint64_t reciverUUID);
  std::int64_t SetEffectData(BaseEffectData& data, const Effect* effect, std::int64_t parentDataLogicId,
                             std::uint64_t senderUUID, platform::Array<std::uint8_t> reciverUUIDs);

 private:
  template <class Record>
  Record& Append();
  template <class Record>
  std::int64_t Report(Record record);

  Battle* battle;
};

}  // namespace BattleSystem
