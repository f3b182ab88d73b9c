// The records of the live view stream: what a running battle reports to its presentation, frame by frame.
// Stored battles hold these records among many more: stored_records.h. record.h describes the bytes.
#pragma once

#include "battle/data/record.h"

namespace BattleSystem {

struct BattleInstanceHelper {
  static const TagTable& Tags();  // tags 13 to 26
};
using SerializeableHelper = SlotCodec<BattleInstanceHelper::Tags>;

// DataType in the live stream. Stored battles use BattleAmbrelView::EViewDataType.
enum class EViewDataType : std::uint8_t {
  OpeningProcessStart,
  RoundStart,
  HeroRageChange,
  HeroSkillCast,
  CooperationSkillCast,
  CooperationSkillCharge,
  BossInfoChange,
  RoleResurrect
};

struct ViewRecord : Record {
 protected:
  ViewRecord() = default;
  const TagTable& Tags() const override;  // those of stored battles, which include the live ones
};

struct DoubleVector2 : ViewRecord {  // on the ground, in thousandths
  std::int32_t X = 0, Z = 0;
};

struct ViewBaseData : ViewRecord {
  std::uint8_t DataType = 0;  // as the producer set it; the tag alone decides the class
};
struct ViewFrameData : ViewRecord {
  std::int32_t Frame = 0;
  platform::Array<platform::Shared<ViewBaseData>> Datas;
};

struct OpeningProcessStart : ViewBaseData {};
struct OpeningProcessEnd : ViewBaseData {};
struct RoundStart : ViewBaseData {
  std::int32_t Round = 0;
};
struct UpdateWalkPos : ViewBaseData {
  std::uint8_t SenderUUID = 0;
  platform::Shared<DoubleVector2> Pos;
};
struct HeroRageChange : ViewBaseData {
  std::int32_t SenderUUID = 0;
  float Rage = 0, MaxRage = 0;
};
struct HeroSkillCast : ViewBaseData {
  std::int32_t SenderUUID = 0, SkillID = 0;
};
struct CooperationSkillCast : ViewBaseData {
  std::int32_t SenderUUID = 0, SkillID = 0, Camp = 0;
};
struct CooperationSkillCharge : ViewBaseData {
  std::int32_t SenderUUID = 0, Energy = 0, Cost = 0;
};
struct BossInfoChange : ViewBaseData {
  std::int64_t HitDamage = 0;
  float Rage = 0, MaxRage = 0;
};
struct RoleResurrect : ViewBaseData {
  std::int32_t SenderUUID = 0;
  std::int64_t Hp = 0, MaxHp = 0;
};

}  // namespace BattleSystem
