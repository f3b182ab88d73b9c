// The base of BattleRole (role.h) alone: a unit's numbers, its effects, and the one behaviour that it runs at
// a time.
#pragma once

#include <span>

#include "battle/effects/effect_manager.h"
#include "battle/sim/scene.h"
#include "battle/sim/units/role_data.h"

namespace BattleSystem {

class Avatar : public SceneObject {
 public:
  using BattleTimer = BattleSystem::BattleTimer;
  struct CDInfo {
    double cd = 0;
  };
  static constexpr float DEFAULT_ATK_SPEED = 1.0f, MIN_ATK_SPEED = 0.2f;

  Behavior* CurrentBehavior = nullptr;  // changed by the functions below
  Behavior* defaultBehavior = nullptr;  // takes over when another ends
  BattleRoleData* Data = nullptr;
  std::int32_t Camp = 0;  // beside the status mask, as searches for targets read both
  RoleEffectManager EffectManager;
  // How fast attacks and skills run; read when one starts.
  float currentAttack_SPEED = DEFAULT_ATK_SPEED, currentSkill_SPEED = DEFAULT_ATK_SPEED;

  virtual void Init(Behavior* defaultBehavior, BattleRoleData* data);
  void SetEnable(bool value) override;  // a change sends it to idle
  void Update() override;

  // False when `newBehavior` is null or may not start, or when the unit is in its death. True also when the
  // current behaviour can't be interrupted and so stays.
  virtual bool DoBehavior(Behavior* newBehavior);
  void DoStartBehavior(Behavior& newBehavior);  // checks nothing, and doesn't end the current one
  void DoDefaultBehavior();
  void UpdateBehavior();

  double Get(ERoleProperty property) const { return Data->Get(property); }
  std::uint32_t StatusMask() const { return EffectManager.RoleStatusMask(); }
  bool StatusCheck(std::uint32_t statusMask) const { return !(statusMask & ~StatusMask()); }  // all bits set
  bool StatusCheck(ERoleStatus status) const { return StatusCheck(Bits(status)); }
  const EffectStore& GetEffects() const { return EffectManager.Effects(); }

  // The effects start at the unit's next update.
  virtual void AddEffects(std::span<Effect* const> effects);

 private:
  friend BattleRole;
  Avatar(BattleRole& role, ZRBattle* battle);
  BattleRole& Role();
  void EndBehavior();
  void BeginBehavior(Behavior& behavior, double timePassed);
};

}  // namespace BattleSystem
