/*
 * Checks the way of a battle record from server terms or JSON into SCBattleData, and from there
 * into BattleData. Small builders nest into one another: skills and numbers make a unit, units a
 * side, sides a record, and WholeRecord is the sample that several tests share. Read stops at the
 * deserialized record, while DataOf carries on through InitData. The remaining tests feed in gaps
 * and damaged terms, which must be kept or refused by exact path, and drive the same classes from
 * Lua.
 */
#include "battle/sim/records/input_records.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "base/json.h"
#include "battle/sim/records/battle_data.h"
#include "platform/script/scripts.h"

using namespace BattleSystem;
using platform::Make, platform::Shared;

namespace {

// Terms as the server sends them.
ErlArray Skill(int id, int level) { return ErlArray::Of(ErlLong(id), ErlInt(level)); }
// Since value equals position, a number that lands in the wrong field shows at once: Attack must
// be 4 and ed must be 32. Longs run up to 15, which is i_def, and ints start with Hit at 16.
ErlArray Numbers() {  // each number is its own position
  ErlArray numbers = ErlArray::Of(ErlString("attr"));
  for (int i = 1; i <= 32; ++i) i <= 15 ? numbers.Add(ErlLong(i)) : numbers.Add(ErlInt(i));
  return numbers;
}
// Of the four skills in the first list, id 0 becomes an absent NormalAtk, 12 the ActiveSkill, and
// the nested 13 and 14 the PassiveSkills. The separate last list becomes ExtendEffects.
ErlArray Unit(int position, const ErlArray& numbers = Numbers()) {
  return ErlArray::Of(ErlString("unit"), ErlInt(1001), ErlLong(77), ErlString("Ann"), ErlInt(30), ErlInt(4),
                      ErlInt(1), ErlInt(position), ErlInt(900), numbers,
                      ErlArray::Of(Skill(0, 1), Skill(12, 2), ErlArray::Of(Skill(13, 3), Skill(14, 4))),
                      ErlArray::Of(Skill(15, 5)));
}
// The cooperation skill's id carries the camp, 40 for attackers and 41 for defenders, so a mix-up
// of sides is noticed.
ErlArray Side(int camp, const ErlArray& units, const ErlArray& buffs = {}) {
  return ErlArray::Of(ErlString("side"), ErlInt(camp), units, ErlInt(5000), ErlInt(2), ErlString("North"),
                      ErlInt(8), buffs, ErlLong(6), ErlArray::Of(Skill(40 + camp, 1)));
}
ErlArray Record(const ErlArray& attackers, const ErlArray& waves) {
  return ErlArray::Of(ErlString("battle"), ErlInt(123), ErlInt(0), attackers, waves, ErlInt(3), ErlInt(9));
}
// Positions 1 and 26 give the attackers two different unit types, and only the second wave has a
// buff, so the tests can tell the waves apart.
ErlArray WholeRecord() {
  return Record(Side(0, ErlArray::Of(Unit(1), Unit(26))),
                ErlArray::Of(Side(1, ErlArray::Of(Unit(3))),
                             Side(1, ErlArray::Of(Unit(4)), ErlArray::Of(Skill(50, 2)))));
}

Shared<SCBattleData> Read(const ErlType& term) {
  auto record = Make<SCBattleData>();
  record->Deserialize(term);
  return record;
}
Shared<BattleData> DataOf(const ErlType& term) {
  auto data = Make<BattleData>();
  data->InitData(*Read(term));
  return data;
}
// Writes a term out as bytes, so that two nested terms can be compared whole with one string
// comparison.
std::string Bytes(const ErlType& term) {
  TolvekCore::ByteBuffer bytes;
  term.bytesWrite(bytes);
  return std::string(bytes.Unread());
}

TEST(InputRecords, ComeBackTheSameFromTermsAndJson) {
  const auto record = Read(WholeRecord());
  EXPECT_EQ(Bytes(record->ToErlArray()), Bytes(WholeRecord()));
  // The second trip goes through JSON and must still end in the same bytes as the term.
  const auto again = platform::FromJson<Shared<SCBattleData>>(platform::ToJson(record));
  EXPECT_EQ(Bytes(again->ToErlArray()), Bytes(WholeRecord()));

  const ErlKVMessage message = record->ToErlKVMessage();
  std::string keys;
  for (const auto& pair : message.Pairs()) keys += std::string(pair.key) + " ";
  // Fixes the order of the keys as well as their names; the loop adds a space after each, hence
  // the one at the end.
  EXPECT_EQ(keys, "tag randomSeed isCanManual fightRole fightEnemy fightType battleId ");
  // Index 3 is the attackers' side, after the tag, the seed and the manual flag.
  EXPECT_EQ(Bytes(message.getValue("fightRole")), Bytes(WholeRecord()[3]));
}

// What an empty tuple means depends on its place: where a record belongs it reads as null, where
// an array belongs it reads as an array of length 0.
TEST(InputRecords, EmptyTuplesAreAbsentRecordsAndEmptyArrays) {
  const auto bare = Read(Record({}, {}));
  EXPECT_FALSE(bare->fightRole);
  EXPECT_TRUE(bare->fightEnemy && bare->fightEnemy.size() == 0);

  // A gap among units keeps its slot, so the list has size 2 with a null second entry, and it is
  // written back as an empty tuple again.
  const ErlArray term = Record(Side(0, ErlArray::Of(Unit(1), ErlArray())), {});
  const auto gap = Read(term);
  ASSERT_EQ(gap->fightRole->attackRoles1.size(), 2);
  EXPECT_FALSE(gap->fightRole->attackRoles1[1]);
  EXPECT_EQ(Bytes(gap->ToErlArray()), Bytes(term));
}

TEST(InputRecords, KeepWhatCameBeforeABadTerm) {
  SCBattleData record;
  // Fields are read in order. The text "41" is accepted as the seed, then the third element is not
  // there, so the call throws with the seed already stored.
  EXPECT_THROW(record.Deserialize(ErlArray::Of(ErlString("x"), ErlString("41"))), std::out_of_range);
  EXPECT_EQ(record.randomSeed, 41);
  EXPECT_ANY_THROW(record.Deserialize(ErlArray::Of(ErlString("x"), ErlArray())));
  EXPECT_ANY_THROW(record.Deserialize(ErlArray::Of(ErlString("x"), ErlInt(1), ErlInt(0), ErlNullList())));
}

TEST(BattleData, TakesEveryNumberToItsPlace) {
  const auto data = DataOf(WholeRecord());
  // The manual flag is 0 in the term and true here; the script test below sends 2 and gets false.
  EXPECT_EQ(std::tuple(data->RandomSeed, data->IsCanManual, data->FightType, data->BattleId),
            std::tuple(123, true, 3, 9));
  // The first wave has no buffs but still gets an empty list, so index 1 means the second wave
  // here and in DefenseRoles alike.
  EXPECT_EQ(platform::ToJson(data->DefenseBuffList), R"([[],[{"SkillId":50,"Level":2}]])");
  EXPECT_EQ(data->AtkCooperationSkills.at(0)->SkillId, 40);
  EXPECT_EQ(data->DefCooperationSkills.at(1).at(0)->SkillId, 41);
  EXPECT_EQ(data->AttackRoles.at(0)->UnitType(), EFightUnitType::Role);
  EXPECT_EQ(data->AttackRoles.at(1)->UnitType(), EFightUnitType::Unknown);

  const FightRoleData& u = *data->DefenseRoles.at(1).at(0);
  EXPECT_TRUE(u.FightName == "North" && u.Name == "Ann");
  using Row = std::vector<std::int64_t>;
  // The server counts positions from 1 and PositionIndex from 0, so this unit, sent with position
  // 4, has index 3.
  EXPECT_EQ((Row{u.FightLv, u.FightPower, u.Camp, u.Sid, u.Uid, u.Level, u.Stage, u.SoldierType,
                 u.PositionIndex, u.Power}),
            (Row{8, 5000, 1, 1001, 77, 30, 4, 1, 3, 900}));
  int position = 0;
  for (const std::int64_t number :
       Row{u.Hp,    u.MaxHp, u.Anger,    u.Attack, u.Defence, u.f_atk, u.f_def, u.t_atk,
           u.t_def, u.e_atk, u.e_def,    u.tx_atk, u.tx_def,  u.i_atk, u.i_def, u.Hit,
           u.Dodge, u.Crit,  u.Tenacity, u.dr,     u.ms,      u.ra,    u.rhp,   u.sb,
           u.ld,    u.ii,    u.dd,       u.a_ra,   u.s_ra,    u.s_at,  u.cu,    u.ed}) {
    EXPECT_EQ(number, ++position);
  }
  EXPECT_FALSE(u.NormalAtk);  // its id was 0
  EXPECT_EQ((Row{u.ActiveSkill->SkillId, u.PassiveSkills.at(1)->SkillId, u.ExtendEffects.at(0)->Level}),
            (Row{12, 14, 5}));
}

TEST(BattleData, RefusesADamagedRecordAndSaysWhere) {
  const ErlArray good = Side(0, ErlArray::Of(Unit(1)));
  // Pairs a record that has a hole in one place with the path the error must name. Indexes in the
  // path count from 0, so the second wave is fightEnemy[1].
  const std::pair<ErlArray, std::string> cases[] = {
      {Record({}, ErlArray::Of(good)), "fightRole"},
      {Record(good, ErlArray::Of(good, ErlArray())), "fightEnemy[1]"},
      {Record(Side(0, ErlArray::Of(Unit(1), ErlArray())), ErlArray::Of(good)), "fightRole.attackRoles1[1]"},
      {Record(good, ErlArray::Of(Side(1, ErlArray::Of(Unit(1, {}))))),
       "fightEnemy[0].attackRoles1[0].attrInfo"},
      {Record(Side(0, {}, ErlArray::Of(ErlArray())), ErlArray::Of(good)), "fightRole.buffDatas[0]"}};
  for (const auto& [term, where] : cases) {
    BattleData data;
    EXPECT_EQ(ErrorOf([&] { data.InitData(*Read(term)); }),
              "damaged battle record: " + where + " is missing");
    // The term carries seed 123, yet it must still be 0 here: a refused record leaves these fields
    // untouched.
    EXPECT_TRUE(data.RandomSeed == 0 && data.AttackRoles.empty()) << where;
  }

  const auto data = DataOf(WholeRecord());
  data->Validate();
  // Emptied by hand after loading, so the path now uses the field names of BattleData instead of
  // those of the record.
  data->DefenseRoles[1][0]->PassiveSkills[1] = nullptr;
  EXPECT_EQ(ErrorOf([&] { data->Validate(); }),
            "damaged battle record: DefenseRoles[1][0].PassiveSkills[1] is missing");
  // Having no wave at all is refused too, with invalid_argument.
  EXPECT_THROW(DataOf(Record(good, {}))->Validate(), std::invalid_argument);
}

// A table assigned to ordnance_useSkillDic is ordered by key, and later additions go to the end,
// hence -3, 6, 40, 1000 and then 2. A fractional key, a key of 2^32, a text key or a text value
// makes the assignment fail and leaves the old entries in place.
TEST(BattleData, ScriptsBuildItFromTablesAndFields) {
  platform::OpenScripts();
  // ErrorOf yields nullopt when nothing was thrown, so a failed Lua assert shows up with its
  // message. SoldierNum follows health, rounded down: 50000 of 100000 with 9 soldiers is 4.5, so
  // 4, and a MaxHp of 0 gives 0 instead of a division by zero. The attacker's FightOffset of 5 is
  // the largest second number in idle. Extending wave 1, which the data lacks, is allowed; wave -1
  // is refused.
  EXPECT_EQ(ErrorOf([] {
              platform::RunScript(R"(
    local B = CS.BattleSystem
    local function side() return {attackRoles1 = {{sid = 7, PositionIndex = 1, attrInfo = {hp = 50000, max_hp = 100000}}}} end
    local data = B.BattleData()
    data:InitData{randomSeed = 5, isCanManual = 2, fightRole = side(), fightEnemy = {side()}}
    assert(data.RandomSeed == 5 and not data.IsCanManual and data.attackHeadIcon == 1)

    local idle = {{1, 2}, {3, 5}, {4, 1}}
    data:SetAtkRoleExtendData(0, idle)
    data:SetDefRoleExtendData(0, 0, idle)
    data:SetDefRoleExtendData(1, 0, idle)
    assert(not pcall(data.SetDefRoleExtendData, data, -1, 0, idle))
    assert(not pcall(data.SetAtkRoleExtendData, data, 0, {{1}}))
    local unit = data.AttackRoles[0]
    assert(unit.ModelCount == 3 and unit.FightOffset == 5 and unit.ModelPos[2].x == 4)
    assert(data.DefenseRoles[0][0].FightOffset == 1)
    unit.MaxSoldierNum = 9
    assert(unit.SoldierNum == 4)
    unit.MaxHp = 0
    assert(unit.SoldierNum == 0)

    local pet = B.OrdnanceData()
    pet.ordnance_useSkillDic:Add(1, 300)
    assert(pet.ordnance_useSkillDic[1] == 300 and pet.ordnance_useSkillDic[2] == nil)
    pet.ordnance_useSkillDic = {[40] = 212, [-3] = 5, [1000] = 7, [6] = 0}
    pet.ordnance_useSkillDic[2] = 8
    local slots = ''
    for _, entry in pairs(pet.ordnance_useSkillDic.Entries) do slots = slots .. entry.Key .. '=' .. entry.Value .. ' ' end
    assert(slots == '-3=5 6=0 40=212 1000=7 2=8 ', slots)
    for _, wrong in ipairs{{[1.5] = 1}, {[1 << 32] = 1}, {[1] = 'claws'}, {claws = 1}} do
      assert(not pcall(function() pet.ordnance_useSkillDic = wrong end), next(wrong))
    end
    assert(pet.ordnance_useSkillDic[2] == 8)
    pet.NormalAtk = {SkillId = 3, Level = 2}
    assert(pet.NormalAtk:Clone().Level == 2)
    data.AttackRoles = {unit, pet, {Hp = 50000, MaxHp = 100000, MaxSoldierNum = 9, PassivePetSkill = {[3] = 4}}}
    assert(data.AttackRoles[2].SoldierNum == 4 and data.AttackRoles[2].PassivePetSkill[3] == 4)

    local order, again = CS.ActionInfo(), CS.ActionInfo()
    order.frame, order.action = 12, 'AutoFightExternalAction'
    again:Deserialize(order:ToErlArray())
    assert(again.frame == 12 and again.action == order.action and again.args == '' and order:ToErlKVMessage()))");
            }),
            std::nullopt);
  // Reached even when the script fails, because ErrorOf catches the error and EXPECT_EQ does not
  // return.
  platform::CloseScripts();
}

}  // namespace
