// The view of one hero or boss of a live battle. It listens to its role and keeps the chief's model on the
// role's place, with animations, effects, bar, numbers and tips; it never changes the role. The role
// controller service calls Initalize, then OnUpdate each frame, BattleResult and Release; all else follows
// from the role's events, inside the battle's step. What it shows of behaviours, effects and statuses:
// army_views.cpp.
#pragma once

#include <span>

#include "battle/sim/region.h"
#include "battleview/runtime/hooks.h"
#include "battleview/scene/effect_rows.h"
#include "battleview/scene/objects/battle_physics.h"
#include "battleview/scene/objects/unit_object.h"
#include "battleview/scene/units/delayed_calls.h"
#include "core/event.h"

struct BattleStatusEffectConfig;

namespace BattleSystem {
class BattleBehavior;
class BattleEffect;
class BattleHero;
class BattleRole;
class FloatingEffect;
}  // namespace BattleSystem
namespace BattleSystemConfig {
enum class EFloatingTip : std::uint8_t;
}

namespace BattleNew::Views::Units::Armys {

class ArmyController : public platform::SharedObject {
 public:
  using UnitObject = SceneObjects::UnitObject;
  using Vec3 = platform::Vec3;

  platform::Ref<UnitObject> Chief;
  BattleSystem::Held<BattleSystem::BattleRole> BattleRole;
  platform::Shared<SceneObjects::BattlePhysics> Physics;
  platform::Ref<Services::RoleControllerService> RoleControllerService;
  platform::Ref<Services::EffectService> EffectService;
  Vec3 UIPostion;  // above the chief, in the manager's FloatingUIRoot
  bool PositionChangeFlag = false;  // set by OnPositionChange, cleared by RefreshUIPos

  explicit ArmyController(BattleManager& battleManager);

  virtual void Initalize(UnitObject& chief, BattleSystem::BattleRole& role);
  virtual void OnUpdate();
  void Rebirth();
  virtual void BattleResult(int v_camp);  // `v_camp`: the victors'; stops listening to the role
  virtual void Release();  // lets go of the role, and leaves the models as they are; may be repeated

  BattleSystem::BattleRole* Role() const { return BattleRole.Get(); }
  virtual platform::Ref<UnitObject> GetAggroUnitObject() const { return Chief; }
  virtual int GetModelNum() const { return 1; }
  void PlayExBuffTip(std::string_view imgName);
  void OnPositionChange() { PositionChangeFlag = true; }

 protected:
  using EventArgs = TolvekCore::EventArgs;
  using EFloatingTip = BattleSystemConfig::EFloatingTip;
  static constexpr float kLyingSeconds = 2;  // how long the dead lie before they vanish

  bool IsInBattle() const;
  void StandOnRole();
  virtual void ShowDead();
  virtual void SetRoleDie();  // hides the models

  // The heads-up display
  Services::GroupUIService& Hud() const;
  virtual void RefreshUIPos();
  void UpdateHpUI();
  void ShowHp(int uuid, Vec3 uiPos, const BattleSystem::BattleRole& whose);
  void PlayBuffTip(std::string_view type, Vec3 uiPos);
  void PlayFloatingHpTip(Vec3 uiPos, std::string_view tip, EFloatingTip hpTip);
  bool ShowsNumber(EventArgs damaged) const;
  static EFloatingTip KindOfNumber(EventArgs damaged);
  virtual void OnDamaged(EventArgs args);
  virtual void OnHealed(EventArgs args);

  // Behaviours, effects and statuses
  virtual void OnBehaviorStart(EventArgs args);
  virtual void OnBehaviorEnd(EventArgs /*args*/) {}
  virtual void OnStatusChanged(EventArgs args);
  virtual void PlayStatusEffectByCfg(const BattleStatusEffectConfig& row);
  virtual void StopStatusEffectByCfg(const BattleStatusEffectConfig& row);
  virtual void PlayRolePetrifyEffect();
  virtual void PauseRolePetrifyEffect();
  virtual void SetRoleRepal(std::span<BattleSystem::BattleRole* const> allies,
                            const BattleSystem::BattleRole& center,
                            const BattleSystem::FloatingEffect& effect);
  bool StartStatusEffect(const BattleStatusEffectConfig& row);  // false: no effect, or it is running already
  bool IsRigid() const;  // frozen or turned to stone

  const platform::Ref<BattleManager> battleManager;
  Vec3 NumberFloatingOffset, HpUIOffset, BuffFloatingOffset;  // from UIPostion
  bool following_ = false;  // from Initalize to Release
  DelayedCalls delays_;

 private:
  struct Listener;
  static std::span<const Listener> Listeners();
  void StopListening();
  void TellHp();  // reports health to the scripts and the bar
  void OnRoleDodge(EventArgs args);

  void ShowAction(BattleSystem::BattleBehavior& behavior);
  Actions::ClipHandle PlayOnChief(const BattleEffectViewConfig* row,
                                  const Actions::PlayEffectExtendData* extendData = nullptr);
  void PlayStartEffect(BattleSystem::BattleEffect& effect, const BattleEffectViewConfig& row);
  void ShowKindOfEffect(EventArgs started);
  void ShowThrow(const BattleSystem::FloatingEffect& effect, const BattleSystem::BattleHero& target);
  void OnEffectStart(EventArgs args);
  void OnEffectEnd(EventArgs args);
  void OnSkillChooseTarget(EventArgs args);
  void OnRoleSkillCast(EventArgs args);
  void OnAudioEffectStart(EventArgs args);

  const platform::Ref<Services::CameraService> cameraService;
  LastingEffects statusEffects, continuedEffects;  // by status; by the effect's LogicUniqueID
  bool IsDeadFlag = false, IsDeadActionDone = false;  // its death was shown; its models are hidden

  Hooks hooks_;
};

}  // namespace BattleNew::Views::Units::Armys
