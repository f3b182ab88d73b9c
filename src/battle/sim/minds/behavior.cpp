#include "battle/sim/minds/behavior.h"

#include <algorithm>
#include <stdexcept>

#include "base/methods.h"
#include "battle/config/effects.h"
#include "battle/sim/minds/ai.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/skills/skill.h"
#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"
#include "core/log.h"

namespace BattleSystem {

using TolvekCore::Log;

namespace {

template <class A, class B>
void RequirePairs(const Array<A>& a, const Array<B>& b, const char* complaint, std::int64_t id) {
  if (a.size() != b.size()) throw std::runtime_error(complaint + (" id : " + std::to_string(id)));
}

std::int64_t IdOf(const BattleSkillConfig* row) { return row ? row->id : 0; }

}  // namespace

void Behavior::AddActionEvent(double time, IActionEvent* eEvent) {
  if (std::ranges::find(Old_AwakeTimes, time) == Old_AwakeTimes.end())
    for (List<double>* times : {&AwakeTimes, &Old_AwakeTimes})
      times->insert(std::ranges::find_if(*times, [time](double other) { return !(other < time); }), time);
  if (!eEvent) return;
  const auto last = std::ranges::find(_actionEvents.rbegin(), _actionEvents.rend(), time, &TimedEvent::time);
  _actionEvents.insert(last == _actionEvents.rend() ? _actionEvents.end() : last.base(), {time, eEvent});
}

void Behavior::RemoveActionEvent(double time) {
  std::erase_if(_actionEvents, [time](const TimedEvent& entry) { return entry.time == time; });
  const auto found = std::ranges::find(Old_AwakeTimes, time);
  if (found == Old_AwakeTimes.end()) return;
  AwakeTimes.erase(AwakeTimes.begin() + (found - Old_AwakeTimes.begin()));  // by index, as it may be scaled
  Old_AwakeTimes.erase(found);
}

void Behavior::OnBehaviorStart(BattleRole& role) {
  if (ProcessData)
    ProcessData->Clear();
  else if (!_actionEvents.empty())
    ProcessData = role.Battle->New<BattleSystem::ProcessData>();
  RefreshAICheck(role);
}

void Behavior::OnBehaviorActivity(BattleRole& role, double time) {
  if (!ProcessData)
    ProcessData = role.Battle->New<BattleSystem::ProcessData>();  // the run began without events
  BattleSystem::ProcessData* const shared = ProcessData;  // an event may end the run
  for (std::size_t i = 0; i < _actionEvents.size(); ++i) {
    if (_actionEvents[i].time != time) continue;
    IActionEvent* const event = _actionEvents[i].event;
    event->OnEvent(role, shared);
    role.Raise(EAvatarEvent::BehaviorActivity, &role, this, event);
  }
}

void Behavior::OnBehaviorEnd(BattleRole& role) {
  ProcessData = nullptr;
  RefreshAICheck(role);
}

void Behavior::RefreshAICheck(BattleRole& role) {
  if (role.AI) role.AI->StatusChange = true;
}

std::string Behavior::ToString() const {
  const platform::Type* type = platform::FindType(*this);
  return TolvekCore::Replace((type ? *type : platform::TypeOf<Behavior>()).FullName(), "::", ".");
}

void BattleBehavior::Adopt(const BattleBehaviorConfig& config, std::int64_t id, ZRBattle& battle) {
  RequirePairs(config.EffectTimes, config.BehaviorEffect,
               "特效延迟触发时间数量(EffectTimes)与行为特效数量(BehaviorEffect)不一致！", id);
  RequirePairs(config.ArmyEffect, config.ArmyDelayTime,
               "士兵释放特效动作延迟时间数量(ArmyDelayTime)与士兵释放特效数量(ArmyEffect)不一致！", id);
  this->battle = &battle;
  Config = &config;
  ID = id;
}

void BattleBehavior::SetData(const BattleBehaviorConfig& config, const LevelVaryingExtension& ex,
                             ZRBattle& battle) {
  Adopt(config, config.id, battle);
  BehaviorEffect.assign(config.BehaviorEffect.begin(), config.BehaviorEffect.end());
  Duration = config.Duration.GetValue(&ex);
  FocusTime = config.FocusTime != 0 ? config.FocusTime : float(Duration);
  Cd = config.Cd.GetValue(&ex);
  IsNeedCountDown = config.isCountDown;

  RequirePairs(config.times, config.battleSkills,
               "触发技能时间数量(times)与触发技能数量(battleSkills)不一致！", ID);
  for (int i = 0; i < config.times.size(); ++i) {
    const double time = config.times[i].GetValue(&ex);
    const BattleSkillConfig* skill = config.battleSkills[i];
    if (std::ranges::find(AwakeTimes, time) != AwakeTimes.end()) {
      Log::Warning("BattleBehaviorConfig id:", ID,
                   " 存在触发时间相同的技能，后解析的技能将不会被触发! time：", time, "  skill：",
                   IdOf(skill));
    }
    AddActionEvent(time, battle.BattleCreater.CreateSkill(skill, ex));
    if (time > Duration) {
      Log::Warning("BattleBehaviorConfig id:", ID,
                   " 存在触发技能时间大于持续时间，该时间对应的技能不会被触发。Duration：", Duration,
                   "  time：", time, "  skill：", IdOf(skill));
    }
  }
}

void BattleBehavior::Clone(const BattleBehavior& original, ZRBattle& battle) {
  Adopt(*original.Config, original.ID, battle);
  BehaviorEffect.assign(original.BehaviorEffect.begin(), original.BehaviorEffect.end());
  Duration = original.Duration;
  FocusTime = original.FocusTime != 0 ? original.FocusTime : float(Duration);
  Cd = original.Cd;
  IsNeedCountDown = original.IsNeedCountDown;
  for (const double time : original.Old_AwakeTimes) {
    AddActionEvent(time, nullptr);
    for (const TimedEvent& entry : original._actionEvents)
      if (entry.time == time) AddActionEvent(time, entry.event);
  }
}

// The i-th entry of the sorted timeline takes the row's i-th time: rows list their times ascending.
void BattleBehavior::Rescale(float speed) {
  Duration = Config->Duration.GetValue(VaryingExtension) / speed;
  const int count = std::min(int(AwakeTimes.size()), Config->times.size());
  for (int i = 0; i < count; ++i)
    AwakeTimes[std::size_t(i)] = Config->times[i].GetValue(VaryingExtension) / speed;
}

bool BattleBehavior::IsCanbeInterrupt(const Behavior* newBehavior) const {
  return newBehavior && (newBehavior->Is<DeathBehavior>() || newBehavior->Is<UncontrollableBehavior>());
}

bool BattleBehavior::StartConditionCheck(const BattleRole& role) const {
  return !role.Battle->IsEnd && Enable;
}

void BattleBehavior::PreGetTargets(BattleRole& role, Roles& targetObjects) {
  const std::int32_t seed = battle->Random.getSeed();
  for (const TimedEvent& entry : _actionEvents)
    if (auto* skill = dynamic_cast<BattleSkill*>(entry.event)) skill->GetTargets(role, targetObjects);
  battle->Random.setSeed(seed);
}

template <class Wanted>
BattleSkill* BattleBehavior::FindSkill(Wanted wanted) const {
  for (const double time : Old_AwakeTimes) {
    for (const TimedEvent& entry : _actionEvents) {
      auto* skill = entry.time == time ? dynamic_cast<BattleSkill*>(entry.event) : nullptr;
      if (skill && wanted(*skill)) return skill;
    }
  }
  return nullptr;
}

BattleSkill* BattleBehavior::GetSkillById(std::int64_t id) const {
  return FindSkill([id](BattleSkill& skill) { return skill.Config && skill.Config->id == id; });
}

const BattleEffectConfig* BattleBehavior::GetEffectById(std::int64_t id) const {
  for (const TolvekCore::Config* row : Config->ConfigRef()) {
    const auto* effect = dynamic_cast<const BattleEffectConfig*>(row);
    if (effect && effect->id == id) return effect;
  }
  return nullptr;
}

int BattleBehavior::GetSkillMaxHitCount() const {
  BattleSkill* skill = FindSkill([](BattleSkill& skill) { return dynamic_cast<EffectSkill*>(&skill); });
  return skill ? int(static_cast<EffectSkill*>(skill)->MaxHitCount) : 1;
}

DESCRIBE(Behavior, BattleObject) { READ_ONLY_LOCALS(Duration); }
DESCRIBE(BattleBehavior, Behavior) { READ_ONLY_LOCALS(ID, Cd, Config); }

}  // namespace BattleSystem
