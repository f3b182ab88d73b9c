// For kinds of effect that wait for events. What they Listen to at their start is let go at their end, after
// the end itself has been announced.
//   class TearEffect : public ListeningEffect<TearEffectConfig, PassiveEffect> {
//     void OnEffectStart(BattleRole& target) override {
//       Base::OnEffectStart(target);
//       Listen(target, HeardAs(Row().conditionType), &TearEffect::OnEffect);
//     }
#pragma once

#include "battle/effects/damage.h"
#include "battle/effects/passive_effect.h"
#include "battle/sim/units/role.h"

namespace BattleSystem {

// An object that the event must carry. Throws without it, as scripts can raise any event with anything.
template <class T>
T& Carried(EventArgs args, int index) {
  T* object = ObjectAs<T>(args[index]);
  if (!object) platform::ThrowNull(typeid(T));
  return *object;
}

class Subscriptions {
 public:
  void Add(TolvekCore::QNEvent& source, TolvekCore::EventKey event, TolvekCore::EventCallBack handler,
           bool isOnce);
  void RemoveAll();

 private:
  struct Entry {
    TolvekCore::QNEvent* source;
    TolvekCore::EventKey event;
    TolvekCore::EventCallBack handler;
  };
  List<Entry> entries_;
};

template <class TRow, class TBase = BattleEffect>
class ListeningEffect : public EffectOf<TRow, TBase> {
 public:
  BattleRole* self = nullptr;  // its holder, from its start

  void OnEffectStart(BattleRole& target) override {
    TBase::OnEffectStart(target);
    self = &target;
  }
  void OnEffectEnd(BattleRole& target) override {
    TBase::OnEffectEnd(target);
    subscriptions_.RemoveAll();
  }

 protected:
  using Base = ListeningEffect;

  template <class Kind>
  void Listen(TolvekCore::QNEvent& source, TolvekCore::EventKey event, void (Kind::*handler)(EventArgs),
              bool isOnce = false) {
    subscriptions_.Add(source, event, {static_cast<Kind*>(this), handler}, isOnce);
  }

 private:
  Subscriptions subscriptions_;
};

// Sees effects as they are added, before they start: with the row's IsForSelf those that its holder gets,
// else those that its holder casts.
template <class TRow, class TBase = BattleEffect>
class EffectWatcher : public ListeningEffect<TRow, TBase> {
 public:
  void OnEffectStart(BattleRole& target) override {
    ListeningEffect<TRow, TBase>::OnEffectStart(target);
    this->Listen(target, this->Row().IsForSelf ? EAvatarEvent::EffectBeAdd : EAvatarEvent::EffectAdd,
                 &EffectWatcher::OnAdded);
  }
  virtual void OnEffect(BattleRole& receiver, Effect& effect) = 0;

 private:
  void OnAdded(EventArgs args) { OnEffect(Carried<BattleRole>(args, 0), Carried<Effect>(args, 1)); }
};

// What an EActionEvent tells of a hit. Some name only one unit (a dodged attack, a stratagem, a duel): then
// there is no hit, and the attacker is whoever hears it.
struct HitEvent {
  BattleRole *target, *attacker;
  DamageEffect* hit = nullptr;
  std::int64_t damage = 0;

  HitEvent(EventArgs args, BattleRole& hearer);
  bool IsPassive() const { return hit && hit->IsPassive(); }
  bool Is(EAttackType type) const { return hit && hit->AttackType == type; }
};

// The event with the name of a row's condition; if there is none, the one with its number.
EActionEvent HeardAs(std::string_view name, std::int32_t number);
template <class Condition>
EActionEvent HeardAs(Condition condition) {
  return HeardAs(platform::NameOf(condition), std::int32_t(condition));
}
bool IsSuffered(EVampireConditionType condition);  // raised on the unit that is hit, not on the attacker

// Whether `mask` has all of these flags, or any. True if `flags` is 0.
bool HasFlags(std::uint32_t mask, std::uint32_t flags, bool all);

// `share` times `amount`, rounded up.
template <class T = std::int64_t>
T ShareOf(double share, std::int64_t amount) {
  return TolvekCore::QNMath::ToInteger<T>(std::ceil(share * double(amount)));
}

}  // namespace BattleSystem
