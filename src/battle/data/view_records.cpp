/*
 * Ties the live view records to the tags that mark them in a stream, and lists their fields.
 * SerializeableHelper works from the table that BattleInstanceHelper::Tags returns, while a record
 * asked for its own tags answers with the wider table of stored battles. A new live record needs a
 * tag in the table as well as a description below.
 */
#include "battle/data/view_records.h"

#include "battle/data/stored_records.h"

namespace BattleSystem {

const TagTable& BattleInstanceHelper::Tags() {
  using platform::TypeOf;
  // Built on the first call and shared by later ones, so the returned reference stays good.
  static const TagTable tags(
      {{13, &TypeOf<platform::Object>()},  // no record: never written, refused when read
       {14, &TypeOf<DoubleVector2>()},
       {15, &TypeOf<ViewFrameData>()},
       {16, &TypeOf<ViewBaseData>()},
       {17, &TypeOf<OpeningProcessStart>()},
       {18, &TypeOf<OpeningProcessEnd>()},
       {19, &TypeOf<RoundStart>()},
       {20, &TypeOf<UpdateWalkPos>()},
       {21, &TypeOf<HeroRageChange>()},
       {22, &TypeOf<HeroSkillCast>()},
       {23, &TypeOf<CooperationSkillCast>()},
       {24, &TypeOf<CooperationSkillCharge>()},
       {25, &TypeOf<BossInfoChange>()},
       {26, &TypeOf<RoleResurrect>()}},
      {});
  return tags;
}

const TagTable& ViewRecord::Tags() const { return BattleAmbrelView::BattleInstanceHelper::Tags(); }

// These values are independent of the tags: RoundStart is 1 here but has tag 19. OpeningProcessEnd
// and UpdateWalkPos have a tag and no value.
DESCRIBE_ENUM(EViewDataType, OpeningProcessStart, RoundStart, HeroRageChange, HeroSkillCast,
              CooperationSkillCast, CooperationSkillCharge, BossInfoChange, RoleResurrect)

DESCRIBE(DoubleVector2, Record) { FIELDS(X, Z); }
DESCRIBE(ViewBaseData, Record) { FIELDS(DataType); }
DESCRIBE(ViewFrameData, Record) { FIELDS(Frame, Datas); }
DESCRIBE(OpeningProcessStart, ViewBaseData) {}
DESCRIBE(OpeningProcessEnd, ViewBaseData) {}
DESCRIBE(RoundStart, ViewBaseData) { FIELDS(Round); }
DESCRIBE(UpdateWalkPos, ViewBaseData) { FIELDS(SenderUUID, Pos); }
DESCRIBE(HeroRageChange, ViewBaseData) { FIELDS(SenderUUID, Rage, MaxRage); }
DESCRIBE(HeroSkillCast, ViewBaseData) { FIELDS(SenderUUID, SkillID); }
DESCRIBE(CooperationSkillCast, ViewBaseData) { FIELDS(SenderUUID, SkillID, Camp); }
DESCRIBE(CooperationSkillCharge, ViewBaseData) { FIELDS(SenderUUID, Energy, Cost); }
DESCRIBE(BossInfoChange, ViewBaseData) { FIELDS(HitDamage, Rage, MaxRage); }
DESCRIBE(RoleResurrect, ViewBaseData) { FIELDS(SenderUUID, Hp, MaxHp); }

}  // namespace BattleSystem
