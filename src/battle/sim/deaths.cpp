// How ZRBattle keeps track of who has died, was revived or summoned.
#include <algorithm>

#include "battle/sim/minds/ai.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/skill.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

template <class T>
using ByMaster = FastIterationDictionary<BattleRole*, List<T*>>;

template <class T>
void Bind(ByMaster<T>& book, BattleRole& master, T& role) {
  role.summonMaster = &master;
  List<T*>& bound = book.GetOrAdd(&master);
  if (std::ranges::count(bound, &role) == 0) bound.push_back(&role);
}

template <class T>
void Release(ByMaster<T>& book, T& role) {
  List<T*>* bound = book.TryGetValue(role.summonMaster);
  if (!bound) return;
  role.summonMaster = nullptr;
  std::erase(*bound, &role);
}

void Restore(BattleRoleData& data, std::span<const ERoleProperty> properties,
             std::span<const double> values) {
  using enum ERoleProperty;
  for (std::size_t i = 0; i < std::min(properties.size(), values.size()); ++i) {
    if (properties[i] != Hp) continue;
    data.SetInitValue(MaxHp, data[OriginMaxHp]);
    data.RealMaxHp = data[OriginRealMaxHp];
    data.Set(Hp, data.RealMaxHp * values[i]);
  }
  if (data[Hp] > data.RealMaxHp) data.Set(Hp, data.RealMaxHp);
  data.Set(Rage, 0);
}

QNVector2d NextPlaceBehind(const BattleRole& caster) {
  return BattleUtils::PositionOffsetAdd(caster.Direction.Inversed(), BattleUtils::SummonBirthPoint());
}

}  // namespace

void ZRBattle::OnBattleRoleDead(BattleRole& role) {
  if (const auto* chief = role.As<BattleChief>())
    for (BattleSummonHero* summon : chief->Summons) summon->Data->Set(ERoleProperty::Hp, 0);
}

void ZRBattle::AddDeathHero(BattleRole& role) {
  if (!role.Is<BattleHero>() || std::ranges::count(DeathHeros, &role)) return;
  BattleLogicEventManager.DeathStart(role.UUID);
  if (role.StatusCheck(ERoleStatus::PassiveSelfDeadEffect)) return;
  Trigger.WaitForTime(0.5, [this, &role] {
    if (IsEnd) return;
    role.SetEnable(false);
    DeathHeros.push_back(&role);
  });
}

void ZRBattle::RemoveDeathRole(BattleRole& role) {
  const auto found = std::ranges::find(DeathHeros, &role);
  if (found != DeathHeros.end()) DeathHeros.erase(found);
}

void ZRBattle::ReBirthRole(EffectSkill& effect, BattleRole& caster, BattleRole& target,
                           std::span<const ERoleProperty> Properties,
                           std::span<const double> PropertyValues) {
  Restore(*target.Data, Properties, PropertyValues);
  target.SetEnable(true);
  target.ResetDefaultState();
  if (effect.RelationType != ERoleRelationType::Self)
    target.Position = caster.Position + NextPlaceBehind(caster);
  if (target.AI) {
    target.AI->SetDestination((caster.AI ? caster.AI->Destination : caster.Position) +
                              NextPlaceBehind(caster));
  }
  for (const BattleEffectConfig* row : effect.SkillEffects)
    target.SpawnEffect(row, effect.LvExtension, caster);
  AddReBirthRole(caster, target);

  using TolvekCore::QNMath::ToInteger;
  BattleLogicEventManager.RoleResurrect(target.UUID, ToInteger<std::int64_t>(target.Get(ERoleProperty::Hp)),
                                        ToInteger<std::int64_t>(target.Get(ERoleProperty::MaxHp)));
  Scene->Raise(EBattleEvent::ReBirthRoleView, &effect, &target, &caster);
}

void ZRBattle::AddReBirthRole(BattleRole& caster, BattleRole& role) {
  if (!IsEnd && caster.Is<BattleHero>()) Bind(ResurrectHeros, caster, role);
}

void ZRBattle::RemoveReBirthRole(BattleRole& role) { Release(ResurrectHeros, role); }

void ZRBattle::AddSummonHero(BattleChief& caster, BattleSummonHero& role) {
  if (!IsEnd) Bind(SummonHeroDic, caster, role);
}

void ZRBattle::RemoveSummonHero(BattleSummonHero& role) { Release(SummonHeroDic, role); }

}  // namespace BattleSystem
