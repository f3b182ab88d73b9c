// The plan of what to preload for demo/battles/bench.json: 50 units with 20 passive skills each.
#include "battle/sim/records/input_records.h"
#include "battleview/preload/preload_plan.h"
#include "battleview/runtime/battle_manager.h"
#include "benches/bench.h"
#include "platform/scene/app.h"
#include "presentation/pool/pool_manager.h"
#include "tests/support/demo_battles.h"

FIGURE("battleview.preload", "µs") {
  platform::App app;
  RegisterDemoRows(*TolvekCore::ConfigManager2::Impl);
  PoolManager::Instance().Create("Battle");
  const auto manager = platform::Make<BattleNew::BattleManager>();

  const auto record = DemoBattle("bench.json")->fight_data;
  // Maps from a skill id to the number of its uses. A skill that all 50 units carry once ends at
  // 50.
  BattleNew::PreloadPlan::RowUses behaviors, effects;
  // Gathered once before the timing, so only Collect is measured. The attack and normal skills may
  // be null and are left out; the passive ones are read without such a test.
  for (const auto& side : {record->fightRole, record->fightEnemy[0]}) {
    for (const auto& unit : side->attackRoles1) {
      const SkillInfos& skills = *unit->allSkillInfo;
      for (const auto& skill : {skills.attackInfo, skills.normalInfo})
        if (skill) ++behaviors[skill->skillId];
      for (const auto& passive : skills.skillInfo) ++effects[passive->skillId];
    }
  }
  const double time =
      Nanoseconds([&] { manager->PreloadPlan->Collect("Battle/Field/field", behaviors, effects, {}); });
  // The pools are destroyed after the last use of the plan, while the manager and the app still
  // exist.
  PoolManager::Instance().DestroySelf();
  return time / 1e3;
}
