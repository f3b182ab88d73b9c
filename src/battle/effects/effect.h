// An effect is every change that a battle makes to a unit. The factory makes it from a row, Init gives it its
// caster, the unit's AddEffects queues it; the unit's next update starts it and ticks it, and so does every
// later one until it ends. BattleRole::SpawnEffect goes the first three steps at once. A kind:
//   class DispelEffect : public EffectOf<DispelEffectConfig> {
//     void OnEffectStart(BattleRole& target) override { Base::OnEffectStart(target); ... Row() ... }
//   };
//   BATTLE_EFFECT(DispelEffect, DispelEffectConfig);
// One that waits for events begins with listening.h.
#pragma once

#include "battle/config/effects.h"
#include "battle/effects/effect_manager.h"
#include "battle/sim/creater.h"
#include "battle/sim/process_data.h"

namespace BattleSystem {

class Effect : public BattleObject, public BattleTimer {
  // What every tick reads lies first.
  friend EffectList;
  friend RoleEffectManager;
  Effect* next_ = nullptr;  // the next older one of its id; stays when it leaves the list
  bool stored_ = false;
  friend BattleCreater::BattleCreaterFactory;
  bool onlyAges_ = false;  // its kind has no OnEffectUpdate of its own, which saves the call

 public:
  bool m_isEnd = false;
  bool Disperse = false;  // set from outside, it ends the effect at its next tick
  bool isBaning = false;  // its unit's passives are banned
  bool Cover = true;  // it asks for the place of the newest one of its id, rather than standing beside it
  double Duration = 0;  // seconds; 0: until something ends it
  double Interval = 0;  // seconds between the ticks of kinds that have some

  std::int64_t ID = 0;  // of its row
  std::int64_t LogicUniqueID = 0;  // of this one effect, in the battle's records
  std::uint32_t EffectStatusMask = 0;  // what its unit is while it is stored
  std::uint32_t EffectTypeMask = 0;  // EEffectType marks
  ZRBattle* Battle = nullptr;
  BattleRole* Caster = nullptr;
  Effect* CasterEffect = nullptr;  // the one that made it
  BattleSystem::ProcessData* ProcessData = nullptr;

  virtual void SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex,
                       ZRBattle& battle) = 0;
  // What a dummy casts counts as its real unit's.
  void Init(BattleRole* caster, BattleSystem::ProcessData* processData, Effect* casterEffect = nullptr);
  void SetCaster(BattleRole* caster) { Caster = caster; }

  // The manager's two calls. Start throws without a caster; Update says whether it is over.
  void Start(BattleRole& target, EffectStore& effects);
  bool Update(BattleRole& target) {
    if (!(onlyAges_ ? Effect::OnEffectUpdate(target) : OnEffectUpdate(target))) return m_isEnd;
    OnEffectEnd(target);
    return true;
  }

  virtual void OnEffectStart(BattleRole& target);
  virtual void OnEffectEnd(BattleRole& target);  // may come twice: cover, death and time don't ask m_isEnd
  // Kinds do their own work, then answer this: whether it ends now.
  virtual bool OnEffectUpdate(BattleRole& /*target*/) {
    if (!(Duration > 0)) return Disperse;
    TimePassed += BattleDefine::FRAME_DELTA;
    return Disperse || Duration < TimePassed;
  }
  virtual bool OnEffectCover(Effect& /*incomingEffect*/) { return true; }  // false drops the newcomer
  virtual void OnEffectTrigger(BattleRole& /*target*/) {}
  virtual bool NeedShortDuration() const { return false; }  // else it lasts at least a second

  // For OnEffectUpdate: calls `tick()` once for each Interval that is due. False when one answered false.
  template <class Tick>
  bool RunTicks(Tick tick) {
    const double waited = TimePassed - LastTriggerPassed;
    if (!(waited >= Interval && Interval > 0)) [[likely]]
      return true;
    for (int due = int(TolvekCore::Smaller(waited / Interval, double(kMaxTicks))); due > 0; --due) {
      LastTriggerPassed += Interval;
      if (!tick()) return false;
    }
    return true;
  }
  static constexpr int kMaxTicks = RoleEffectManager::kMaxStarts;  // at once: no unit would take more

  // What units and their managers ask, so that they need know no kind.
  virtual BattleEffect* AsBattleEffect() { return nullptr; }
  virtual bool IsReplaceable() const { return true; }  // by its caster's ReplaceEffectsConfigs
  virtual bool ActOnArrival(BattleRole& /*target*/) { return false; }  // true: that was all, it is not added
  virtual ESkillTriggerType Support() const { return ESkillTriggerType::None; }  // what skills report of it
  virtual bool OutlivesDeath() const { return false; }  // a unit takes one such effect in its life
  virtual bool SwitchPassive(bool /*isEnable*/) { return false; }  // false: it is no passive
};

// An effect that a row describes.
class BattleEffect : public Effect {
 public:
  const BattleEffectConfig* Config = nullptr;
  LevelVaryingExtension LvExtension;
  std::int32_t StartEffect = 0, ContinuedEffect = 0, EndEffect = 0;  // what views show

  void SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) override;
  virtual void SetConfig(const BattleEffectConfig& config) { Config = &config; }
  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
  BattleEffect* AsBattleEffect() final { return this; }

  Array<ERoleStatus> EffectStatus() const { return Config ? Config->EffectStatus : Array<ERoleStatus>(); }
  double Value(const IVaryingNumber& number) const { return number.GetValue(&LvExtension); }  // at its level
  double ValueOr(const IVaryingNumber& number, double absent) const {
    return number ? Value(number) : absent;
  }
  std::int32_t UseLevel() const;  // of the skills that it makes

  // An effect of each row, at its level. Without `processData` each is a cast of its own.
  void Give(const EffectRows& rows, BattleRole& target, BattleRole& caster,
            BattleSystem::ProcessData* processData = nullptr, Effect* casterEffect = nullptr);
  void Fire(const EffectRows& rows, BattleRole& target) { Give(rows, target, *Caster, ProcessData); }
  void MakeSkills(const SkillRows& rows, List<BattleSkill*>& skills);  // appends them, at its level
  void Cast(const List<BattleSkill*>& skills, BattleRole& unit);  // as part of its own cast
};

// Can count as a passive, which a ban switches off: the kind undoes its change, and redoes it.
class SpecialEffect : public BattleEffect {
 public:
  bool isPassive = false;

  virtual void BanEffect() {}
  virtual void RecoverEffect() {}
  bool SwitchPassive(bool isEnable) override;
};

// Shown as an icon, once it names a property.
class UIBuff : public BattleEffect {
 public:
  bool IsGain = false;
  ERoleSpecialProperty EProperty = ERoleSpecialProperty::None;

  void OnEffectStart(BattleRole& target) override;
  void OnEffectEnd(BattleRole& target) override;
};

// The base of a kind that reads its own class of row.
template <class TRow, class TBase = BattleEffect>
class EffectOf : public TBase {
 public:
  const TRow& Row() const { return static_cast<const TRow&>(*this->Config); }
  void SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex, ZRBattle& battle) final {
    TBase::SetData(config, ex, battle);
    ReadRow();
  }
  virtual void ReadRow() {}  // what must be settled when it is made; all else is read when it is needed

 protected:
  using Base = TBase;
};

template <class Visit>
void EffectList::ForEach(Visit visit) const {
  for (Effect* effect = first_; effect; effect = effect->next_)
    if (effect->stored_) visit(*effect);
}

template <class Visit>
void RoleEffectManager::ForEach(Visit visit) const {
  for (int i = 0; i < effects.Count(); ++i) EffectList(effects.Values()[i]).ForEach(visit);
}

}  // namespace BattleSystem
