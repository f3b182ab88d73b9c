// An effect is every change that a battle makes to a unit. The factory makes it from a row, Init sets its
// caster, and the unit's AddEffects queues it; BattleRole::SpawnEffect does all three. The unit's next update
// starts the effect, and every update ticks it until it ends. A kind of effect:
//   class DispelEffect : public EffectOf<DispelEffectConfig> {
//     void OnEffectStart(BattleRole& target) override { Base::OnEffectStart(target); ... Row() ... }
//   };
//   BATTLE_EFFECT(DispelEffect, DispelEffectConfig);
// Kinds that wait for events derive from ListeningEffect: listening.h.
#pragma once

#include "battle/config/effects.h"
#include "battle/effects/effect_manager.h"
#include "battle/sim/creater.h"
#include "battle/sim/process_data.h"

namespace BattleSystem {

class Effect : public BattleObject, public BattleTimer {
  // The fields that every tick reads lie first.
  friend EffectList;
  friend RoleEffectManager;
  Effect* next_ = nullptr;  // the next older effect of this id; kept when this one leaves the list
  bool stored_ = false;
  friend BattleCreater::BattleCreaterFactory;
  bool onlyAges_ = false;  // the kind doesn't override OnEffectUpdate: Update saves the virtual call

 public:
  bool m_isEnd = false;
  bool Disperse = false;  // set from outside, it ends the effect at its next tick
  bool isBaning = false;  // switched off by a ban
  bool Cover = true;  // true: replaces the unit's newest effect of this id; false: joins it
  double Duration = 0;  // seconds; 0: until something ends it
  double Interval = 0;  // seconds between ticks, for kinds that use RunTicks

  std::int64_t ID = 0;  // of its row
  std::int64_t LogicUniqueID = 0;  // of this one effect, in the battle's records
  std::uint32_t EffectStatusMask = 0;  // ERoleStatus bits that its unit has meanwhile
  std::uint32_t EffectTypeMask = 0;  // EEffectType marks
  ZRBattle* Battle = nullptr;
  BattleRole* Caster = nullptr;
  Effect* CasterEffect = nullptr;  // the effect that made it, or null
  BattleSystem::ProcessData* ProcessData = nullptr;

  virtual void SetData(const BattleEffectConfig& config, const LevelVaryingExtension& ex,
                       ZRBattle& battle) = 0;
  // If `caster` is a dummy, its real unit becomes the caster.
  void Init(BattleRole* caster, BattleSystem::ProcessData* processData, Effect* casterEffect = nullptr);
  void SetCaster(BattleRole* caster) { Caster = caster; }

  // For RoleEffectManager. Start throws without a caster; Update returns whether the effect is over.
  void Start(BattleRole& target, EffectStore& effects);
  bool Update(BattleRole& target) {
    if (!(onlyAges_ ? Effect::OnEffectUpdate(target) : OnEffectUpdate(target))) return m_isEnd;
    OnEffectEnd(target);
    return true;
  }

  virtual void OnEffectStart(BattleRole& target);
  virtual void OnEffectEnd(BattleRole& target);  // may be called twice: nobody checks m_isEnd first
  // Whether it ends now. Kinds do their own work, then return this.
  virtual bool OnEffectUpdate(BattleRole& /*target*/) {
    if (!(Duration > 0)) return Disperse;
    TimePassed += BattleDefine::FRAME_DELTA;
    return Disperse || Duration < TimePassed;
  }
  virtual bool OnEffectCover(Effect& /*incomingEffect*/) { return true; }  // false drops the newcomer
  virtual void OnEffectTrigger(BattleRole& /*target*/) {}
  virtual bool NeedShortDuration() const { return false; }  // false: lasts at least a second

  // For OnEffectUpdate: calls `tick` once for each Interval that is due. Stops and returns false if `tick`
  // does.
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
  static constexpr int kMaxTicks = RoleEffectManager::kMaxStarts;  // per update: no unit takes more

  // Units and their managers call these, and so need not know the kinds.
  virtual BattleEffect* AsBattleEffect() { return nullptr; }
  virtual bool IsReplaceable() const { return true; }  // by its caster's ReplaceEffectsConfigs
  virtual bool ActOnArrival(BattleRole& /*target*/) { return false; }  // true: its work is done, don't add it
  virtual ESkillTriggerType Support() const { return ESkillTriggerType::None; }  // the help that it gives
  virtual bool OutlivesDeath() const { return false; }  // a unit accepts only one such effect, ever
  virtual bool SwitchPassive(bool /*isEnable*/) { return false; }  // false: it is no passive
};

// An effect that a row describes.
class BattleEffect : public Effect {
 public:
  const BattleEffectConfig* Config = nullptr;
  LevelVaryingExtension LvExtension;
  std::int32_t StartEffect = 0, ContinuedEffect = 0, EndEffect = 0;  // ids of view effects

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

// An effect that may be a passive: BanEffect undoes its change for a ban, RecoverEffect redoes it.
class SpecialEffect : public BattleEffect {
 public:
  bool isPassive = false;

  virtual void BanEffect() {}
  virtual void RecoverEffect() {}
  bool SwitchPassive(bool isEnable) override;
};

// Raises events for an icon, if it has an EProperty.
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
