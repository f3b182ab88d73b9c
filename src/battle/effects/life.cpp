#include "battle/effects/life.h"

#include "base/methods.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

void SummonEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  EffectStatusMask |= Bits(ERoleStatus::Summon);
}

void SummonEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  target.Data->Set(ERoleProperty::Hp, 0);
  auto* summon = target.As<BattleSummonHero>();  // on any other unit there is no master
  if (summon && summon->Master) Give(Row().EndEffects, *summon->Master, *summon->Master);
  Cast(EndSkills, target);
  if (summon) Battle->RemoveSummonHero(*summon);
  target.Scene->Raise(EBattleRoleEvent::SummonDead, &target);
}

void ResurrectEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  EffectStatusMask |= Bits(ERoleStatus::Summon);
  target.isSummon = true;
}

void ResurrectEffect::OnEffectEnd(BattleRole& target) {
  Base::OnEffectEnd(target);
  target.Data->Set(ERoleProperty::Hp, 0);
  Battle->RemoveReBirthRole(target);
}

void DeathEffect::OnEffectStart(BattleRole& target) {
  Effect::OnEffectStart(target);
  target.Data->Set(ERoleProperty::Hp, 0);
  OnEffectEnd(target);
}

void AudioEffect::ReadRow() {
  AudioId = Row().AudioId;
  AudioDelayTime = Row().AudioDelayTime;
}

void AudioEffect::OnEffectStart(BattleRole& target) {
  Base::OnEffectStart(target);
  target.Raise(EAvatarEvent::AudioEffectStart, this);
  OnEffectEnd(target);
}

void CameraShakeEffect::ReadRow() {
  Amplitude = {ValueOr(Row().AmplitudeX, 1), ValueOr(Row().AmplitudeY, 1)};
  ShakeInterval = Row().ShakeInterval;
}

void EdgeColorEffect::ReadRow() {
  const auto read = [this](float& field, const IVaryingNumber& number) {
    if (const auto value = float(ValueOr(number, 0)); value != 0) field = value;
  };
  HexColor = Row().HexColor;
  read(Lighting, Row().Lighting);
  read(BacklightPower, Row().BacklightPower);
  read(BacklightRange, Row().BacklightRange);
  read(Emission, Row().Emission);
}

DESCRIBE(SummonEffect, BattleEffect) {}
DESCRIBE(ResurrectEffect, BattleEffect) {}
DESCRIBE(DeathEffect, Effect) {}
DESCRIBE(AudioEffect, BattleEffect) { READ_ONLY_LOCALS(AudioId, AudioDelayTime); }
DESCRIBE(CameraShakeEffect, BattleEffect) { READ_ONLY_LOCALS(Amplitude, ShakeInterval); }
DESCRIBE(EdgeColorEffect, BattleEffect) {
  READ_ONLY_LOCALS(HexColor, Lighting, BacklightPower, BacklightRange, Emission);
}

BATTLE_EFFECT(SummonEffect, SummonEffectConfig);
BATTLE_EFFECT(ResurrectEffect, ResurrectEffectConfig);
BATTLE_EFFECT(AudioEffect, AudioEffectConfig);
BATTLE_EFFECT(CameraShakeEffect, CameraShakeEffectConfig);
BATTLE_EFFECT(EdgeColorEffect, EdgeColorConfig);

}  // namespace BattleSystem
