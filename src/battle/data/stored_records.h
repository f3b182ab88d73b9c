// A whole fought battle as servers store it for the presentation: BattleViewNetData and all that it holds.
// The records that the live stream also has are the same classes. Their bytes: record.h.
//   BattleInstanceHelper::Tags().Adopt(schema);  // only the live stream's tags are known without it
//   battle->Deserialize(reader);
#pragma once

#include "battle/data/view_records.h"

namespace BattleAmbrelView {

using BattleSystem::BossInfoChange, BattleSystem::CooperationSkillCast, BattleSystem::CooperationSkillCharge,
    BattleSystem::HeroRageChange, BattleSystem::HeroSkillCast, BattleSystem::OpeningProcessEnd,
    BattleSystem::OpeningProcessStart, BattleSystem::RoleResurrect, BattleSystem::RoundStart,
    BattleSystem::UpdateWalkPos;
using BattleSystem::ViewRecord, BattleSystem::DoubleVector2, BattleSystem::ViewFrameData,
    BattleSystem::ViewBaseData;
using platform::Array, platform::Shared;

// SerializeableHelper takes Tags as a template argument, so the table is fixed by type: code that
// uses this alias reads and writes with the tags of this table and no other.
struct BattleInstanceHelper {
  static BattleSystem::TagTable& Tags();
};
using SerializeableHelper = BattleSystem::SlotCodec<BattleInstanceHelper::Tags>;

struct SourceRoleData : ViewRecord {  // events name it by its UUID; the two behaviour lists are parallel
  std::int64_t Sid = 0, Uid = 0;
  std::int32_t SoliderSid = 0, SoliderType = 0;
  // UUID is as wide as the SenderUUID and ReciverUUID of the events, so the two can be compared
  // without a cast. One battle can therefore tell at most 256 roles apart.
  std::uint8_t Camp = 0, UUID = 0;
  std::int32_t Hp = 0, MaxHp = 0;
  std::uint8_t Stage = 0;
  std::int64_t MountId = 0;
  Shared<DoubleVector2> Pos, Dir;
  float InitSpeed = 0, MaxSpeed = 0, CloseFactor = 0;
  std::uint8_t UnLockSecondTactical = 0;
  std::int32_t ImageSkinSid = 0, BgSkinSid = 0;
  std::int64_t FrameSkinSid = 0;
  // The count for BattleBehaviorKeys[i] is BattleBehaviorCounts[i]: with keys {4, 7} and counts
  // {2, 1}, the count of key 7 is 1. Whoever adds, drops or sorts entries must do the same to both
  // lists.
  Array<std::uint8_t> BattleBehaviorKeys, BattleBehaviorCounts;
};
struct PreloadBaseData : ViewRecord {
  // ConfigKey is resolved through the ConfigByteDatas of the same battle, as it is in the events.
  std::uint8_t PreloadType = 0, ConfigKey = 0, Count = 0;
};
struct RecordData : ViewRecord {  // one role's statistics
  std::uint8_t UUID = 0, IsChief = 0;
  std::int32_t SimpleDamage = 0, SkillDamage = 0, BearDamage = 0, Heal = 0, InjuredSolider = 0,
               DeathSolider = 0, BreakDamage = 0, BearBreakDamage = 0;
};
// A RecordData has no camp of its own. Within this record, only the list in which it stands tells
// its side, so merging the lists would lose that.
struct RecordDatas : ViewRecord {
  Array<Shared<RecordData>> AttackerRecordDatas, DefenderRecordDatas;
};
struct ConfigByteData : ViewRecord {  // ids of rows: the ConfigKey k stands for Values[k - 1]
  // Key 3 reads Values[2]. Key 0 would fall before the start, so test for it before subtracting.
  // Keys are one byte wide, so 255 is the highest and Values[254] the last row that a key can
  // name.
  Array<std::int64_t> Values;
};
struct ByteArray : ViewRecord {
  Array<std::uint8_t> bytes;
};
struct BattleViewNetData : ViewRecord {  // the whole battle
  Array<Shared<SourceRoleData>> SourceRoleDatas;
  Array<Shared<PreloadBaseData>> PreloadBaseDatas;
  // The ConfigKeys inside these frames mean something only together with ConfigByteDatas below. A
  // frame moved to another battle would name that battle's rows.
  Array<Shared<ViewFrameData>> ViewFrameDatas;
  std::uint8_t VictorCamp = 0;
  // The type is written with its namespace because the member has the same name. Unqualified,
  // RecordDatas would change its meaning inside the struct, which C++ does not allow.
  Shared<BattleAmbrelView::RecordDatas> RecordDatas;
  std::int64_t BattleId = 0;
  Shared<ConfigByteData> ConfigByteDatas;
  platform::Text AttackerName, DefenderName;
};

// ---- events; a LogicUniqueId names one effect from its start to its end ----

enum class EViewDataType : std::uint8_t {
  // The values follow from the position, counted from 0: EffectStart is 10 and Walk is 40. A kind
  // put in or taken out anywhere but at the end shifts those behind it, and numbers that were
  // stored before would then stand for other kinds.
  AggroTargetChanged,
  AttackStart,
  AttackWaitStart,
  BattleBehaviorStart,
  CameraShakeEffectTrigger,
  ChargeEffectResult,
  CounterEffectTrigger,
  DamageEffectCauseDamage,
  DeathStart,
  EffectEnd,
  EffectStart,
  EffectLayerRefresh,
  EndWalk,
  HealEffectTrigger,
  IdleStart,
  InmunityEffectTrigger,
  OpeningProcessEnd,
  OpeningProcessStart,
  OpenSkillEnd,
  OpenSkillStart,
  // The records for this and the next two are SpawnEffect, MoveEffect and DespawnEffect, without
  // the On. Code that builds the enumerator and the record from one name, as a macro may, has to
  // treat these three apart.
  OnSpawnEffect,
  OnMoveEffect,
  OnDespawnEffect,
  PassiveEffectEnd,
  PassiveEffectStart,
  PropertyChanged,
  QuickAttackEffectDoubleHit,
  QuickAttackEffectStrikeBack,
  SalvoEffectTrigger,
  SkillManagerLosePerform,
  SkipOpenSkill,
  StartWalk,
  TauntEffectTrigger,
  ThornsEffectTrigger,
  TimeBombTrigger,
  TransmitDamageEffectChoiseRole,
  TransmitDamageOver,
  TransmitDamageRoleChanged,
  UpdateWalkDir,
  UpdateWalkPos,
  Walk
};

struct AggroTargetChanged : ViewBaseData {
  std::uint8_t SenderUUID = 0, TargetUUID = 0;
};
struct AttackStart : ViewBaseData {
  std::uint8_t SenderUUID = 0;
  Shared<DoubleVector2> Pos, Dir;
};
struct AttackWaitStart : ViewBaseData {
  std::uint8_t SenderUUID = 0;
};
struct BattleBehaviorStart : ViewBaseData {
  std::uint8_t SenderUUID = 0, ConfigKey = 0;
  Array<std::uint8_t> Targets;
  std::uint8_t Success = 0;
};
struct BuffEffectRefresh : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  std::uint8_t ReciverUUID = 0, ConfigKey = 0, addLayer = 0;
};
struct CameraShakeEffectTrigger : ViewBaseData {
  std::uint8_t ConfigKey = 0;
};
struct ChargeEffectResult : ViewBaseData {
  std::uint8_t SenderUUID = 0, ReciverUUID = 0, ConfigKey = 0, Success = 0;
};
struct CounterEffectTrigger : ViewBaseData {
  std::uint8_t SenderUUID = 0, ReciverUUID = 0, ConfigKey = 0, Success = 0;
};
struct DamageEffectCauseDamage : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  std::uint8_t SenderUUID = 0, ReciverUUID = 0, ConfigKey = 0;
  std::int32_t RemoveHp = 0;
  std::uint8_t FloatingTip = 0;
};
struct DamageTearingLinkEffectRefresh : ViewBaseData {
  // This id has 16 bits, while the LogicUniqueId of the other events has 32. Code shared between
  // them must take the type from the field.
  std::int16_t LogicUniqueId = 0;
  std::uint8_t ReciverUUID = 0, ConfigKey = 0, addLayer = 0;
};
struct DeathStart : ViewBaseData {
  std::uint8_t SenderUUID = 0;
};
// Only the id comes with this event. A reader that needs the role, the EffectId or the place must
// have kept them from the SpawnEffect with the same LogicUniqueId.
struct DespawnEffect : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
};
// The receiver and the ConfigKey are repeated next to the id, so the end can be shown without
// going back to the EffectStart.
struct EffectEnd : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  std::uint8_t ReciverUUID = 0, ConfigKey = 0, EffectLayer = 0, OverlayLayer = 0;
};
struct EffectLayerRefresh : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  // ChangeLayer is unsigned, so a loss of layers cannot appear in it as a negative number.
  std::uint8_t ReciverUUID = 0, ConfigKey = 0, Symbol = 0, ChangeLayer = 0;
};
struct EffectStart : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  std::uint8_t ReciverUUID = 0, ConfigKey = 0, EffectLayer = 0;
};
struct EndWalk : ViewBaseData {
  std::uint8_t SenderUUID = 0;
};
struct HealEffectTrigger : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  std::uint8_t SenderUUID = 0, ReciverUUID = 0, ConfigKey = 0;
  std::int32_t AddHp = 0;
};
struct IdleStart : ViewBaseData {
  std::uint8_t SenderUUID = 0;
};
struct InmunityEffectTrigger : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  std::uint8_t ReciverUUID = 0;
};
struct MoveEffect : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  // EffectId is a 64-bit id and not a ConfigKey, so the k - 1 rule of ConfigByteData must not be
  // applied to it.
  std::int64_t EffectId = 0;
  Shared<DoubleVector2> Pos;
};
// The kind is the whole message here. Events without fields still need a struct each, because tags
// are given out by type.
struct OpenSkillEnd : ViewBaseData {};
struct OpenSkillStart : ViewBaseData {
  std::uint8_t RealPlay = 0;
};
struct PassiveEffectEnd : ViewBaseData {};
struct PassiveEffectStart : ViewBaseData {};
struct PropertyChanged : ViewBaseData {
  std::uint8_t SenderUUID = 0, PropertyType = 0;
  std::int32_t Value = 0;
};
struct QuickAttackEffectDoubleHit : ViewBaseData {
  std::uint8_t SenderUUID = 0, IsFloating = 0;
};
struct QuickAttackEffectStrikeBack : ViewBaseData {
  std::uint8_t SenderUUID = 0;
};
struct SalvoEffectTrigger : ViewBaseData {
  std::uint8_t SenderUUID = 0, ConfigKey = 0;
};
struct SetPosAndDir : ViewBaseData {
  std::uint8_t SenderUUID = 0;
  Shared<DoubleVector2> Pos, Dir;
};
struct SkillManagerLosePerform : ViewBaseData {};
struct SkipOpenSkill : ViewBaseData {};
struct SpawnEffect : ViewBaseData {
  std::uint8_t SenderUUID = 0;
  std::int32_t LogicUniqueId = 0;
  std::int64_t EffectId = 0;
  Shared<DoubleVector2> Pos;
};
struct StartWalk : ViewBaseData {
  std::uint8_t SenderUUID = 0;
};
struct TauntEffectTrigger : ViewBaseData {
  std::uint8_t SenderUUID = 0, ReciverUUID = 0, ConfigKey = 0, Success = 0;
};
struct ThornsEffectTrigger : ViewBaseData {
  std::uint8_t SenderUUID = 0;
};
// No role is named, so the place can come only from Pos.
struct TimeBombTrigger : ViewBaseData {
  std::uint8_t ConfigKey = 0;
  Shared<DoubleVector2> Pos;
};
struct TransmitDamageEffectChoiseRole : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  std::uint8_t SenderUUID = 0, ReciverUUID = 0;
  // This list stands beside the single ReciverUUID and does not replace it: a reader has to take
  // in both fields.
  Array<std::uint8_t> ReciverUUIDs;
  std::uint8_t ConfigKey = 0;
};
struct TransmitDamageOver : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
};
// Neither the sender nor the ConfigKey is repeated. They have to be found through the
// LogicUniqueId, in the TransmitDamageEffectChoiseRole that carries the same one.
struct TransmitDamageRoleChanged : ViewBaseData {
  std::int32_t LogicUniqueId = 0;
  Array<std::uint8_t> ReciverUUIDs;
};
// This gives a direction without a position, so the place of the role must be known from
// elsewhere, such as the Pos of a Walk.
struct UpdateWalkDir : ViewBaseData {
  std::uint8_t SenderUUID = 0;
  Shared<DoubleVector2> MoveDir;
};
struct Walk : ViewBaseData {
  std::uint8_t SenderUUID = 0;
  Shared<DoubleVector2> Pos, Dir;
};

}  // namespace BattleAmbrelView
