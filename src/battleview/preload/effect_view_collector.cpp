#include "battleview/preload/effect_view_collector.h"

#include <algorithm>
#include <typeindex>
#include <unordered_map>

#include "battle/config/bullets.h"
#include "battle/config/check_effects.h"
#include "battle/config/control_effects.h"
#include "battle/config/damage_effects.h"
#include "battle/config/life_effects.h"
#include "battle/config/passive_effects.h"
#include "battle/config/skills.h"
#include "battle/config/status_effects.h"
#include "battle/config/units.h"
#include "config/registry.h"

using namespace BattleSystem;

namespace {

// Goes from a row to those it refers to, depth first and once for each path; never to a row that is already
// on the path.
class RowWalk {
 public:
  virtual ~RowWalk() = default;
  template <class Row>
  void Follow(const Array<const Row*>& rows) {
    for (const Row* row : rows) Follow(row);
  }
  template <class Row>
  void Follow(const Row* row) {
    if (!row || std::ranges::count(path_, row)) return;
    path_.push_back(row);
    Visit(*row);
    path_.pop_back();
  }

 protected:
  virtual void Visit(const BattleBehaviorConfig& row) = 0;
  virtual void Visit(const BattleSkillConfig& row) = 0;
  virtual void Visit(const BattleEffectConfig& row) = 0;
  virtual void Visit(const BulletConfig& row) = 0;

  // What all kinds of a family refer to.
  void FollowFamily(const EffectSkillConfig& skill) {
    Follow(skill.Effects);
    Follow(skill.Bullets);
  }
  void FollowFamily(const BulletConfig& bullet) {
    Follow(bullet.HitArray);
    Follow(bullet.TriggerArray);
    Follow(bullet.EndArray);
  }

 private:
  std::vector<const Config*> path_;
};

// The classes that the collector knows, each with the references that it has beyond its family's.
using Visitor = void (*)(const Config&, RowWalk&);
const Visitor* VisitorOf(const Config& row) {
#define FOLLOW(field) walk.Follow(own.field);
#define FOLLOWS(Row, ...)                                 \
  {typeid(Row), [](const Config& config, RowWalk& walk) { \
     const auto& own = static_cast<const Row&>(config);   \
     PX_EACH(FOLLOW, __VA_ARGS__)                         \
   }}
#define PLAIN(Row) {typeid(Row), nullptr},
  static const std::unordered_map<std::type_index, Visitor> visitors{
      FOLLOWS(BlinkEffectConfig, BlinkEndEffects, BlinkEndTargetEffects),
      FOLLOWS(ChargeEffectConfig, BeHitEffects, ChargeEndEffects, BeChargeEndEffects),
      FOLLOWS(CheckCareerTypeEffectConfig, WorkingEffects, LoseEffects),
      FOLLOWS(CheckLevelEffectConfig, WorkingEffects, LoseEffects),
      FOLLOWS(CheckProbabilityEffectConfig, WorkingEffects, LoseEffects),
      FOLLOWS(CheckPropertyEffectConfig, WorkingEffects, LoseEffects),
      FOLLOWS(CheckStatusEffectConfig, WorkingEffects, LoseEffects),
      FOLLOWS(CheckTypeEffectConfig, WorkingEffects, LoseEffects),
      FOLLOWS(ConditionActiveEffectConfig, WorkingEffects, LoseEffects),
      FOLLOWS(ConditionSwitchEffectConfig, WorkingEffects, LoseEffects),
      FOLLOWS(DelayEffectConfig, DelayEffects),
      FOLLOWS(DelayUseSkillEffectConfig, CasterSkills),
      FOLLOWS(IntervalTriggerEffectConfig, IntervalEffects),
      FOLLOWS(PassiveAttackEffectConfig, BeHurtEffects, AttackerEffects),
      FOLLOWS(PassiveBeHurtEffectConfig, BeHurtEffects, AttackerEffects),
      FOLLOWS(PassiveBehaviorSelectedEffectConfig, AttackerEffects, DefenderEffects),
      FOLLOWS(PassiveCastSkillEffectConfig, CastSkillRoleEffects, SelfEffects),
      FOLLOWS(PassiveDeadEffectConfig, DeadRoleEffects, SelfEffects),
      FOLLOWS(PassiveSelfDeadEffectConfig, SelfEffects),
      FOLLOWS(PassiveSkillTriggerEffectConfig, TriggerEffects),
      FOLLOWS(PencentDamageEffectConfig, BaseDamage),
      FOLLOWS(RandomTriggerEffectConfig, WorkingEffects),
      FOLLOWS(RepeatTriggerEffectConfig, WorkingEffects),
      FOLLOWS(SceneEventEffectConfig, WorkingEffects, CasterWorkingEffects, AggroWorkingEffects, SelfEffects),
      FOLLOWS(ShareFilterEffectConfig, ShareEffects),
      FOLLOWS(ShieldEffectConfig, TriggerSkills),
      FOLLOWS(SkillCastEffectConfig, CasterSkills, CasterBehaviorConfig),
      FOLLOWS(StacksEffectConfig, StartEffects, EndEffects, ContinueEffects),
      FOLLOWS(StatusSwitchEffectConfig, PassedEffects, FailedEffects),
      FOLLOWS(SummonEffectConfig, EndEffects, EndSkills),
      FOLLOWS(SwitchSkillEffectConfig, SwitchBehavior),
      FOLLOWS(FrozenOrbBulletConfig, SubBullet),
      FOLLOWS(SplitSkillConfig, ExEffects, ExBullets),
      PX_EACH(PLAIN, AOECastEffectConfig, AttackInmunityEffectConfig, AudioEffectConfig,
              BanPassiveEffectConfig, BattleBehaviorChangeEffectConfig, BuffEffectConfig,
              BulletEffectChangeConfig, CameraShakeEffectConfig, CheckStatusDamageEffectConfig,
              ConditionDamageEffectConfig, DamageEffectConfig, DispelEffectConfig, DisplaceDamageEffectConfig,
              DragingEffectConfig, EdgeColorConfig, EffectPropertyChangeEffectConfig, ExtandEffectConfig,
              ExtandTypeEffectConfig, FixDamageEffectConfig, FixSpeedBuffConfig, FloatingEffectConfig,
              HealEffectConfig, IgnoreDefenceEffectConfig, InmunityEffectConfig, InvincibleEffectConfig,
              LockTargetEffectConfig, PassiveSpurtEffectConfig, PetrifyEffectConfig, RageEffectConfig,
              RangeVampireEffectConfig, ResurrectEffectConfig, RoleDisappearEffectConfig,
              SceneEventListenConfig, ShareDamageEffectConfig, SkillPropertyChangeEffectConfig,
              StiffEffectConfig, TauntEffectConfig, TearEffectConfig, ThornsEffectConfig, TroopEffectConfig,
              VampireEffectConfig, ChainBulletConfig, PointBulletConfig, PunctureBulletConfig,
              ShadowBulletConfig, TrackBulletConfig, AggroSkillConfig, CircleSkillConfig,
              ConditionFilterSkillConfig, RaySkillConfig, ResurrectSkillConfig, SectorSkillConfig,
              SummonSkillConfig, TargetLockSkillConfig)};
  const auto found = visitors.find(typeid(row));
  return found == visitors.end() ? nullptr : &found->second;
}

class Counting final : public RowWalk {
 public:
  EffectViewCollector::Counts counts;

 private:
  void Visit(const BattleBehaviorConfig& row) override {
    for (const int id : row.BehaviorEffect) Add(id);
    Follow(row.battleSkills);
  }
  void Visit(const BattleSkillConfig& row) override {
    if (VisitOwn(row, {})) FollowFamily(static_cast<const EffectSkillConfig&>(row));
  }
  void Visit(const BattleEffectConfig& row) override {
    VisitOwn(row, {row.StartEffect, row.ContinueEffect, row.EndEffect});
  }
  void Visit(const BulletConfig& row) override {
    if (VisitOwn(row, {row.StartEffect, row.ContinueEffect, row.EndEffect})) FollowFamily(row);
  }

  bool VisitOwn(const Config& row, std::initializer_list<int> ids) {  // false for a class without visitor
    const Visitor* visitor = VisitorOf(row);
    if (!visitor) return false;
    for (const int id : ids) {
      if (id >= 1) Add(id);
    }
    if (*visitor) (*visitor)(row, *this);
    return true;
  }
  void Add(int id) {
    const auto met = std::ranges::find(counts, id, &EffectViewCollector::Count::id);
    ++(met == counts.end() ? counts.emplace_back(id, 0) : *met).count;
  }
};

class Listing final : public RowWalk {
 public:
  explicit Listing(std::vector<int>& ids) : ids_(ids) {}

 private:
  void Visit(const BattleBehaviorConfig& row) override {
    Follow(row.battleSkills);
    ids_.insert(ids_.end(), row.BehaviorEffect.begin(), row.BehaviorEffect.end());
  }
  void Visit(const BattleSkillConfig& row) override {
    if (const auto* skill = dynamic_cast<const EffectSkillConfig*>(&row)) FollowFamily(*skill);
  }
  void Visit(const BattleEffectConfig& row) override {
    ids_.insert(ids_.end(), {row.StartEffect, row.ContinueEffect, row.EndEffect});
    if (const auto* cast = dynamic_cast<const SkillCastEffectConfig*>(&row)) Follow(cast->CasterSkills);
  }
  void Visit(const BulletConfig& row) override { FollowFamily(row); }

  std::vector<int>& ids_;
};

template <class Row>
EffectViewCollector::Counts CountFrom(const Row* row) {
  Counting walk;
  walk.Follow(row);
  return std::move(walk.counts);
}

}  // namespace

EffectViewCollector::Counts EffectViewCollector::CollectionByBattleBehaviorConfig(
    const BattleBehaviorConfig* config) {
  return CountFrom(config);
}

EffectViewCollector::Counts EffectViewCollector::CollectionByBattleEffectConfig(
    const BattleEffectConfig* effectConfig) {
  return CountFrom(effectConfig);
}

EffectViewCollector::Counts EffectViewCollector::CollectionByCooperationSkill(
    TolvekCore::ConfigManagerImpl* configManagerImpl, const CooperationSkillConfig* config) {
  if (!configManagerImpl || !config) return {};
  Counting walk;
  for (const std::int64_t id : config->Effects)
    walk.Follow(configManagerImpl->GetConfigFromDic<BattleEffectConfig>(id));
  return std::move(walk.counts);
}

void ListViewEffects(const BattleBehaviorConfig* row, std::vector<int>& ids) { Listing(ids).Follow(row); }
void ListViewEffects(const BattleSkillConfig* row, std::vector<int>& ids) { Listing(ids).Follow(row); }
void ListViewEffects(const BattleEffectConfig* row, std::vector<int>& ids) { Listing(ids).Follow(row); }
void ListViewEffects(const BulletConfig* row, std::vector<int>& ids) { Listing(ids).Follow(row); }
