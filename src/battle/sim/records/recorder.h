// The statistics of a battle, for its result screen and the settlement. The recorder listens to every unit
// that joins a side; amounts are whole hit points. The first unit of a row on each side also gets the amounts
// of the others; a unit that is neither hero nor soldier isn't counted.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "battle/sim/define.h"
#include "core/event.h"

namespace BattleSystem {

// What a side has dealt, healed and taken; each total is the sum of its two parts.
struct BattleCampAllRecorder {
  std::int64_t total_damage = 0, total_hero_damage = 0, total_soldier_damage = 0;
  std::int64_t total_curevalue = 0, total_hero_curevalue = 0, total_soldier_curevalue = 0;
  std::int64_t total_hit_damage = 0, total_hero_hit_damage = 0, total_soldier_hit_damage = 0;
};

// Scripts and JSON use the names of the members as keys.
struct BattleRoleResult {
  std::int32_t sid = 0, lv = 0;
  std::int64_t damage = 0, curevalue = 0, hit_damage = 0;
  std::int32_t isdead = 0;
  std::int32_t dead_num = 0;  // 1 for a hero; a soldier unit's level, at most 9
  std::int32_t stage = 0;
  double hp = 0, real_max_hp = 0, max_hp = 0;  // times 10,000, as in the battle's record
  std::int32_t pos = 0;  // in the formation, from 1
  std::int32_t release_skill = 0, skill_kill = 0, hero_kill = 0, soldier_kill = 0;
};

struct BattleResult {
  BattleCampAllRecorder atk_all_recorder, def_all_recorder;
  std::vector<BattleRoleResult> atk_hero_recorder, atk_soldier_recorder, def_hero_recorder,
      def_soldier_recorder;
  std::int32_t winner = 0, frames = 0, maxFrames = 0;
};

struct BattleRoleRecorder : BattleRoleResult {
  BattleRoleResult GetResult() const;  // with the hit points that the unit has now
  BattleRole* role = nullptr;
};

class BattleAllRecorder : public BattleObject {
 public:
  explicit BattleAllRecorder(ZRBattle& battle);
  void AddRoleRecorder(BattleRole& role);  // call once its Camp is set
  BattleResult GetResult() const;  // so far

  BattleRoleRecorder* FindRoleRecorderByBattleRole(const BattleRole& role);
  void DeadRecord(const BattleRole& role);
  void DamageRecord(const BattleRole& role, std::int64_t amount);
  void CureRecord(const BattleRole& role, std::int64_t amount);
  void HitDamageRecord(const BattleRole& role, std::int64_t amount);

  std::int32_t winner = 0, frames = 0, maxFrames = 0;  // the battle writes them at its end

 private:
  struct Measure;
  List<BattleRoleRecorder>* RecordersOf(const BattleRole& role);  // of its side and kind, or null
  BattleRoleRecorder* RecorderOf(const platform::Any& unit);
  void Count(const BattleRole& role, const Measure& measure, std::int64_t amount);

  void OnRoleDead(TolvekCore::EventArgs args);
  void OnRoleDamage(TolvekCore::EventArgs args);
  void OnRoleHealed(TolvekCore::EventArgs args);
  void OnRoleSkillCast(TolvekCore::EventArgs args);
  void OnRoleKill(TolvekCore::EventArgs args);
  void OnRoleSkillBeKill(TolvekCore::EventArgs args);

  BattleCampAllRecorder atk_all_recorder, def_all_recorder;
  List<BattleRoleRecorder> atk_hero_recorder, atk_soldier_recorder, def_hero_recorder, def_soldier_recorder;
};

// ---- in battles made for the editor: whom each skill of each hero has hit ----

struct EditorSkillRecorder {
  std::string Type;  // the skill's class: "BattleSystem.CircleSkill"
  std::int32_t Frame = 0;
  std::int64_t SkillId = 0;
  std::int32_t HitNum = 0, HitSoldierNum = 0;  // HitNum is without soldiers
};

class EditorRoleRecorder : public BattleObject {
 public:
  explicit EditorRoleRecorder(BattleRole& role) : Role(&role) {}
  void OnSkillCast(TolvekCore::EventArgs args);
  void SkillCastRecord(std::string_view type, int frame, std::int64_t skillID, int hitNum, int hitSoldierNum);

  BattleRole* Role;
  std::vector<EditorSkillRecorder> SkillCasterRecords;
};

class EditorBattleRecorder : public BattleObject {
 public:
  void AddRoleRecorder(BattleRole& role);  // heroes only

  std::vector<EditorRoleRecorder*> RoleRecorders;
};

}  // namespace BattleSystem
