// A behaviour is what a unit does right now. A unit runs one at a time, advances its clock every frame and
// fires the events of its timeline when their times come (avatar.h); it uses the same object for every run. A
// new behaviour replaces the running one if its StartConditionCheck and the other's IsCanbeInterrupt agree.
// The kinds lie in behaviors.h.
#pragma once

#include <string>

#include "battle/config/units.h"
#include "battle/sim/define.h"
#include "battle/sim/process_data.h"

namespace BattleSystem {

class Behavior : public BattleObject, public BattleTimer {
 public:
  template <class T>
  bool Is() const {  // true also for a subclass of T
    return kinds_ & T::kKind;
  }
  template <class T>
  T* As() {
    return Is<T>() ? static_cast<T*>(this) : nullptr;
  }

  // Events of one time fire in adding order, those at 0 never. A null event only adds the time.
  void AddActionEvent(double time, IActionEvent* eEvent);
  void RemoveActionEvent(double time);

  virtual void OnBehaviorStart(BattleRole& role);
  virtual void OnBehaviorActivity(BattleRole& role, double time);  // at `time`, an entry of Old_AwakeTimes
  virtual bool OnBehaviorUpdate(BattleRole& /*role*/) { return true; }  // false: it is over
  virtual void OnBehaviorEnd(BattleRole& role);
  virtual void OnBehaviorRefresh(BattleRole& /*role*/, Behavior* /*incomingBehavior*/) {}
  virtual bool IsCanbeInterrupt(const Behavior* /*newBehavior*/) const { return false; }
  virtual bool StartConditionCheck(const BattleRole& /*role*/) const { return true; }

  static void RefreshAICheck(BattleRole& role);  // its AI decides again at its next tick
  std::string ToString() const;  // "BattleSystem.IdleBehavior"

  double Duration = 0;  // seconds; 0: no limit
  List<double> AwakeTimes;  // when the events fire in this run, which a speed may have scaled
  List<double> Old_AwakeTimes;  // the same entries unscaled and ascending: the keys of the events
  // Shared by all that this run fires, which may keep it longer. Null between runs and without events.
  BattleSystem::ProcessData* ProcessData = nullptr;

 protected:
  enum Kind : std::uint32_t {
    kIdle = 1 << 0,
    kMove = 1 << 1,
    kAdvance = 1 << 2,
    kFollow = 1 << 3,
    kGetClose = 1 << 4,
    kCharge = 1 << 5,
    kStiff = 1 << 6,
    kDeath = 1 << 7,
    kUncontrollable = 1 << 8,
    kBattle = 1 << 9,
    kAttack = 1 << 10,
    kSkill = 1 << 11,
    kHeroSkill = 1 << 12,
    kBossSkill = 1 << 13,
    kPetSkill = 1 << 14,
  };
  explicit Behavior(std::uint32_t kinds = 0) : kinds_(kinds) {}

  struct TimedEvent {
    double time;
    IActionEvent* event;
  };
  List<TimedEvent> _actionEvents;  // those of one time lie together; times are in adding order

 private:
  const std::uint32_t kinds_;
};

// A behaviour made from a row: its skills fire at the row's times.
class BattleBehavior : public Behavior {
 public:
  static constexpr Kind kKind = kBattle;
  explicit BattleBehavior(std::uint32_t kinds = 0) : Behavior(kKind | kinds) {}

  // Both throw when lists that go in pairs differ in length. A clone fires the skills of its original.
  void SetData(const BattleBehaviorConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle);
  void Clone(const BattleBehavior& original, ZRBattle& battle);
  virtual void SetConfig(const BattleBehaviorConfig& config) { Config = &config; }

  bool IsCanbeInterrupt(const Behavior* newBehavior) const override;
  bool StartConditionCheck(const BattleRole& role) const override;

  // Appends the units that its skills would hit now. The battle's random seed stays as it was.
  void PreGetTargets(BattleRole& role, Roles& targetObjects);
  BattleSkill* GetSkillById(std::int64_t id) const;
  const BattleEffectConfig* GetEffectById(std::int64_t id) const;
  int GetSkillMaxHitCount() const;  // of the first EffectSkill; 1 without one

  // Views read animations, sounds, icon and camera from this row, but for the next two members.
  const BattleBehaviorConfig* Config = nullptr;
  List<std::int32_t> BehaviorEffect;  // its own copy: effects swap the first entry
  float FocusTime = 0;  // the row's, or else the duration

  std::int64_t ID = 0;  // of the row; the key of its cooldown
  double Cd = 0;
  bool IsNeedCountDown = false;  // a super skill that waits for its cooldown as well as for rage
  bool Enable = true;
  // The level at which Rescale reads the row. No battle sets it, so runs have the times of the first level.
  const TolvekCore::VaryingExtension* VaryingExtension = nullptr;

 protected:
  void Rescale(float speed);  // duration and times of the run that begins

  ZRBattle* battle = nullptr;

 private:
  void Adopt(const BattleBehaviorConfig& config, std::int64_t id, ZRBattle& battle);
  template <class Wanted>
  BattleSkill* FindSkill(Wanted wanted) const;
};

}  // namespace BattleSystem
