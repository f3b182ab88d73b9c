/*
 * Checks the numbering and contents of the events a battle logs. Some are recorded by direct
 * calls, the last three come from an effect that runs on a unit, and Told flattens them all to
 * text for one comparison.
 */
#include "battle/sim/records/logic_events.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "battle/arena.h"

using namespace BattleSystem;

namespace {

// Turns an event into its type name followed by its field values, dropping the field names.
std::vector<std::string> Told(const std::vector<LogicEvent>& events) {
  std::vector<std::string> lines;
  for (const LogicEvent& event : events) {
    const std::string fields =
        std::visit([](const auto& record) { return platform::ToJson(record); }, event.record);
    std::string values(platform::NameOf(event.EventType()));
    // Takes the text from each colon to the next comma or brace, so {"a":1,"b":0} adds " 1 0".
    // This suits flat records whose values contain none of these signs.
    for (std::size_t at = 0; (at = fields.find(':', at)) != fields.npos; ++at)
      values += " " + fields.substr(at + 1, fields.find_first_of(",}", at) - at - 1);
    lines.push_back(values);
  }
  return lines;
}

TEST(LogicEvents, CountOnButForMarkersAndNarrowTheIdsOfUnits) {
  Arena arena;
  ZRBattle& battle = arena.Build();
  // 300 does not fit in one byte: death and effect events show it as 44, which is 300 - 256, while
  // skill and resurrection events keep 300.
  arena.A().UUID = 300, arena.D().UUID = 7;
  BattleLogicEventManager& records = battle.BattleLogicEventManager;
  records.RoundStart(2);
  records.RecordBattleFrame();
  records.DeathStart(300);
  records.HeroSkillCast(300, 55);
  records.CooperationSkillCast(300, 56, 1);
  records.RoleResurrect(300, 40, 90);
  // Taking a logic id must not disturb the count of records, which goes on from 5 to 6.
  battle.GetLogicUniqueID();
  arena.Give(arena.D(), 1, arena.A());
  arena.D().EffectManager.Update();
  EXPECT_EQ(Told(battle.logicEventList),
            (std::vector<std::string>{"OnRoundStart 1 0 2", "BattleFrame 0 0 0", "OnDeathStart 2 0 44",
                                      "OnHeroSkillCast 3 0 300 55", "OnCooperationSkillCast 4 0 300 56 1",
                                      "OnRoleResurrect 5 0 300 40 90", "OnEffectStart 6 0 2 44 7 null 1 0",
                                      "OnDamageEffectCauseDamage 7 0 0 0 0 null 0 0 7 44 101 899",
                                      "OnEffectEnd 8 0 2 44 7 null 1 0"}));
  // Nine events but a last number of 8, because BattleFrame is a marker that stays at 0 and uses
  // up no number.
  EXPECT_EQ(battle.logicEventList.back().Base().DataLogicId, 8);
}

}  // namespace
