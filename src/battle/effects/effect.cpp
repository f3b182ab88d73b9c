/*
 * Runs the life of an effect on a unit. SetData fills it from its row, Init gives it a caster, and
 * Start, which needs that caster, files it in the unit's store and calls OnEffectStart.
 * OnEffectEnd marks it as ended. Start and end are both announced to the battle's log, the target
 * and the caster, and BattleEffect also tells the unit behind a dummy caster. Derived effects
 * extend these two methods and call the base version.
 */
#include "battle/effects/effect.h"

#include "base/methods.h"
#include "battle/sim/skills/skill.h"
#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"
#include "core/qn_utils.h"

namespace BattleSystem {
namespace {

// Only SetCaster leaves an effect with a dummy for its caster.
void TellRealCaster(Effect& effect, EAvatarEvent event, BattleRole& target) {
  // The dummy has already had this event from Effect's own method, so this adds only the unit
  // behind it.
  if (!effect.Caster || !effect.Caster->Is<DummyRole>()) return;
  if (BattleRole* root = effect.Caster->RealUnit()) root->Raise(event, &target, &effect);
}

}  // namespace

// Stores the unit behind the given caster. With a null caster the effect can be built, but Start
// throws.
void Effect::Init(BattleRole* caster, BattleSystem::ProcessData* processData, Effect* casterEffect) {
  Caster = caster ? caster->RealUnit() : nullptr;
  ProcessData = processData;
  CasterEffect = casterEffect;
}

void Effect::Start(BattleRole& target, EffectStore& effects) {
  // Checked before the store is touched, so a failure leaves no trace there.
  if (!Caster) {
    throw std::logic_error("Uninitialized effect:" + std::to_string(ID) +
                           " added to Role :" + target.ToString() + "!");
  }
  TimePassed = 0;
  LastTriggerPassed = -Interval;  // so the first tick is due at once
  const auto index = std::size_t(effects.IndexOrAdd(ID));
  const auto list = [&]() -> EffectList& { return effects.Values()[index]; };  // listeners may move it
  // Only a covering effect looks for one to replace, and only at the first of its ID. Others pile
  // up in the same list.
  if (Effect* covered = Cover ? list().First() : nullptr) {
    // The old effect may refuse. The new one is then neither stored nor started.
    if (!covered->OnEffectCover(*this)) return;
    // The old effect ends while it is still in the list, and the new one takes its place
    // afterwards.
    covered->OnEffectEnd(target);
    list().Replace(*covered, *this);
  } else {
    list().AddFirst(*this);
  }
  // Comes last, as a one-time effect such as a hit may already end in here.
  OnEffectStart(target);
}

void Effect::OnEffectStart(BattleRole& target) {
  // A duration of 0.4 becomes 1 unless the effect asks for short ones. Zero and negative values
  // stay as they are.
  if (Duration > 0 && Duration < 1 && !NeedShortDuration()) Duration = 1;
  if (Battle) Battle->BattleLogicEventManager.Effect_Start(this, Caster, &target);
  target.Raise(EAvatarEvent::EffectStart, &target, this);
  if (Caster) Caster->Raise(EAvatarEvent::CasterEffectStart, &target, this);
}

void Effect::OnEffectEnd(BattleRole& target) {
  // Set first, so that listeners to the end already see the effect as ended.
  m_isEnd = true;
  target.Raise(EAvatarEvent::EffectEnd, &target, this);
  if (Battle) Battle->BattleLogicEventManager.Effect_End(this, Caster, &target);
  if (Caster) Caster->Raise(EAvatarEvent::CasterEffectEnd, &target, this);
}

void BattleEffect::SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex,
                           ZRBattle& battle) {
  Config = &config;
  // Level and battle are stored before the first call of Value, which is handed nothing but the
  // cell to read.
  LvExtension = ex;
  Battle = &battle;
  // Tells apart effects made from the same row, which share their ID.
  LogicUniqueID = battle.GetLogicUniqueID();
  ID = config.id;
  Duration = Value(config.Duration);
  Interval = config.Interval ? Value(config.Interval) : 0;
  StartEffect = config.StartEffect;
  ContinuedEffect = config.ContinueEffect;
  EndEffect = config.EndEffect;
  Cover = config.IsCover;
  EffectStatusMask = TolvekCore::QNUtils::CombineMask(config.EffectStatus);
  EffectTypeMask = TolvekCore::QNUtils::CombineMask(config.EffectTypes);
}

void BattleEffect::OnEffectStart(BattleRole& target) {
  Effect::OnEffectStart(target);
  TellRealCaster(*this, EAvatarEvent::CasterEffectStart, target);
}

void BattleEffect::OnEffectEnd(BattleRole& target) {
  Effect::OnEffectEnd(target);
  TellRealCaster(*this, EAvatarEvent::CasterEffectEnd, target);
}

std::int32_t BattleEffect::UseLevel() const {
  // Rounds to the nearest whole number, by default with halves going to the even one: 2.5 gives 2
  // and 3.5 gives 4.
  return TolvekCore::QNMath::ToInteger<std::int32_t>(std::nearbyint(Value(Config->Uselevel)));
}

void BattleEffect::Give(const EffectRows& rows, BattleRole& target, BattleRole& caster,
                        BattleSystem::ProcessData* processData, Effect* casterEffect) {
  // The new effects take over this one's level.
  for (const BattleEffectConfig* row : rows)
    target.SpawnEffect(row, LvExtension, caster, processData, casterEffect);
}

void BattleEffect::MakeSkills(const SkillRows& rows, List<BattleSkill*>& skills) {
  // Appends to the list without clearing it, and leaves out rows for which no skill was made.
  for (const BattleSkillConfig* row : rows)
    if (BattleSkill* skill = Battle->BattleCreater.CreateSkill(row, LvExtension)) skills.push_back(skill);
}

void BattleEffect::Cast(const List<BattleSkill*>& skills, BattleRole& unit) {
  for (BattleSkill* skill : skills) skill->OnEvent(unit, ProcessData);
}

// False means that the effect isn't passive and nothing was switched.
bool SpecialEffect::SwitchPassive(bool isEnable) {
  if (!isPassive) return false;
  isEnable ? RecoverEffect() : BanEffect();
  return true;
}

void UIBuff::OnEffectStart(BattleRole& target) {
  BattleEffect::OnEffectStart(target);
  // Here the effect comes before the unit, the reverse of EffectStart, so listeners must read the
  // arguments in that order.
  if (EProperty != ERoleSpecialProperty::None) target.Raise(EBattleRoleEvent::RoleStartUIBuff, this, &target);
}

void UIBuff::OnEffectEnd(BattleRole& target) {
  BattleEffect::OnEffectEnd(target);
  if (EProperty != ERoleSpecialProperty::None) target.Raise(EBattleRoleEvent::RoleEndUIBuff, this, &target);
}

DESCRIBE(Effect, BattleObject) {
  READ_ONLY_LOCALS(ID, LogicUniqueID, Caster, CasterEffect, Duration, Interval, TimePassed, Cover,
                   EffectStatusMask, EffectTypeMask, m_isEnd);
}
DESCRIBE(BattleEffect, Effect) { READ_ONLY_LOCALS(Config, StartEffect, ContinuedEffect, EndEffect); }
DESCRIBE(SpecialEffect, BattleEffect) { READ_ONLY_LOCALS(isPassive); }
DESCRIBE(UIBuff, BattleEffect) { READ_ONLY_LOCALS(IsGain, EProperty); }

}  // namespace BattleSystem
