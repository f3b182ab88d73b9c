// A hero with soldiers. The simulation knows only the hero; the crowd marches with him, runs at his target
// and strikes, falls man by man once he has lost half his health, and shares his numbers, statuses and fate.
// Its random numbers are the view's own.
#pragma once

#include "battleview/scene/units/army_controller.h"
#include "battleview/scene/units/soldier_ai.h"

namespace BattleNew::Views::Units::Armys {

class ChiefArmyController : public ArmyController {
 public:
  std::vector<TargetInfo> AggroTargets;  // what enemies aim at: its living soldiers, then its chief
  SoldierAttackParameter Parameter;

  ChiefArmyController(BattleManager& battleManager,
                      const std::vector<platform::Ref<UnitObject>>& unitObjects);

  void Initalize(UnitObject& chief, BattleSystem::BattleRole& role) override;
  void OnUpdate() override;
  void BattleResult(int v_camp) override;
  void Release() override;

  int GetModelNum() const override { return int(soldiers.size()) + 1; }  // the fallen too
  Vec3 GetCenterPosition() const { return Chief->Position(); }
  const Soldiers& GetSoldiers() const { return soldiers; }
  void SoldierBeHit(int index);  // may kill the soldier
  int Compare(double x, double y) const { return (y > x) - (y < x); }  // for a descending order

 private:
  void Command();
  void GroupMove();
  void GroupGetClose(const BattleSystem::BattleRole& target);
  void RefreshAggroTargets();
  void OnSoldierAttack(std::uint64_t targetUUID, int targetIndex);
  void OnAggroTargetChange(EventArgs args);

  void Fell(SoldierController& soldier);
  void SoldierDead(SoldierController& soldier);
  void AllSoldierDead();
  void ShowDead() override;
  void SetRoleDie() override;

  template <class Visit>
  void ForLiving(std::size_t stride, Visit visit);
  void ShowShare(SoldierController& soldier, std::int64_t share, EFloatingTip kind);
  void RefreshUIPos() override;
  void OnDamaged(EventArgs args) override;
  void OnHealed(EventArgs args) override;

  void RefreshAIPauseState(EventArgs args);
  void OnBehaviorStart(EventArgs args) override;
  void OnBehaviorEnd(EventArgs args) override { RefreshAIPauseState(args); }
  void OnStatusChanged(EventArgs args) override;
  void PlayStatusEffectByCfg(const BattleStatusEffectConfig& row) override;
  void StopStatusEffectByCfg(const BattleStatusEffectConfig& row) override;
  void PlayRolePetrifyEffect() override;
  void PauseRolePetrifyEffect() override;

  Soldiers soldiers;  // never changes after construction
  SoldierGroupAI GroupAI;
  bool AIActive = false;  // true until the role's death; false without soldiers
  bool AIPause = false, idles_ = false;  // the role is not in control of itself; it idles
  Vec3 LastPos;  // of the chief, a frame ago
  float getCloseDistance = 0;  // how far beyond the role's reach soldiers begin to run at the target
  Units::GetCloseAction assault_;  // a member, to reuse its memory
};

// An engine of war, whose crew copies its chief's animation. Made by scripts only.
class OrdnanceArmyController : public ArmyController {
 public:
  Soldiers soldiers;
  platform::Text modelPath;

  OrdnanceArmyController(BattleManager& battleManager, platform::Text modelPath)
      : ArmyController(battleManager), modelPath(std::move(modelPath)) {}
  void OnChiefPlayAnim(std::string_view animName, float speed);
};

}  // namespace BattleNew::Views::Units::Armys
