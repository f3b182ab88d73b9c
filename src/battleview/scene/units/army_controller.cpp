#include "battleview/scene/units/army_controller.h"

#include "base/methods.h"
#include "battle/altconfig/enums.h"
#include "battle/effects/damage.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/chiefs.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/script_events.h"
#include "battleview/runtime/view_tools.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/hud/group_ui_service.h"
#include "battleview/scene/hud/ui_projection.h"
#include "config/game_rows.h"
#include "presentation/qn_uitls.h"

using namespace BattleSystem;
using platform::Vec3, platform::WrapMode;
using TolvekAmbrel::Misc::QNUitls::ToVector3U;

namespace BattleNew::Views::Units::Armys {

static Vec3 OffsetOnScreen(const platform::Array<float>& numbers) {
  return numbers.size() > 1 ? Vec3{numbers[0], numbers[1], 0} : Vec3{};
}

struct ArmyController::Listener {
  TolvekCore::EventKey event;
  void (ArmyController::*handler)(EventArgs);
};

std::span<const ArmyController::Listener> ArmyController::Listeners() {
  static const Listener all[] = {{EAvatarEvent::BehaviorStart, &ArmyController::OnBehaviorStart},
                                 {EAvatarEvent::BehaviorEnd, &ArmyController::OnBehaviorEnd},
                                 {EAvatarEvent::StatusChanged, &ArmyController::OnStatusChanged},
                                 {EAvatarEvent::AudioEffectStart, &ArmyController::OnAudioEffectStart},
                                 {EBattleRoleEvent::RoleSkillCast, &ArmyController::OnRoleSkillCast},
                                 {EAvatarEvent::EffectStart, &ArmyController::OnEffectStart},
                                 {EAvatarEvent::EffectEnd, &ArmyController::OnEffectEnd},
                                 {EActionEvent::SkillChooseTarget, &ArmyController::OnSkillChooseTarget},
                                 {EBattleRoleEvent::RoleHealed, &ArmyController::OnHealed},
                                 {EBattleRoleEvent::RoleDamaged, &ArmyController::OnDamaged},
                                 {EBattleRoleEvent::RoleDodge, &ArmyController::OnRoleDodge}};
  return all;
}

// ---- its life ----

ArmyController::ArmyController(BattleManager& manager)
    : RoleControllerService(manager.SceneManager->RoleControllerService),
      EffectService(manager.SceneManager->EffectService),
      battleManager(&manager),
      cameraService(manager.SceneManager->CameraService) {}

void ArmyController::Initalize(UnitObject& chief, BattleSystem::BattleRole& role) {
  if (!role.Data) throw platform::NullReference("null reference: the role's data");
  StopListening();
  Chief = &chief;
  chief.UUID = role.UUID;
  BattleRole = &role;
  Physics = platform::Make<SceneObjects::BattlePhysics>(Chief);
  following_ = true;
  if (const auto* row = TolvekCore::ConfigManager2::GetConfigFromDic<RoleViewConfig>(chief.Sid)) {
    NumberFloatingOffset = OffsetOnScreen(row->NumberFloatingOffset);
    HpUIOffset = OffsetOnScreen(row->HpUIOffset);
    BuffFloatingOffset = OffsetOnScreen(row->BuffFlotingOffset);
  }
  for (const auto& [event, handler] : Listeners()) role.AddEvent(event, {this, handler});
  hooks_.Add(*cameraService, cameraService->OnCameraMoved, {this, &ArmyController::RefreshUIPos});

  Behavior* doing = role.CurrentBehavior;
  if (!doing || !doing->Is<IdleBehavior>()) OnBehaviorStart({&role, doing});
}

void ArmyController::StopListening() {
  if (!BattleRole) return;
  for (const auto& [event, handler] : Listeners()) BattleRole->RemoveEvent(event, {this, handler});
}

bool ArmyController::IsInBattle() const {
  return following_ && BattleRole && BattleRole->Enable() && battleManager && battleManager->Battle;
}

void ArmyController::OnUpdate() {
  if (!IsInBattle()) return;
  BattleRole->CheckDeath() ? ShowDead() : StandOnRole();
  if (!following_) return;  // a script has ended the battle meanwhile
  Physics->Update();
  RefreshUIPos();
  if (BattleRole->Data->ArmsType == EArmsType::Hero && !BattleRole->CheckDeath()) UpdateHpUI();
}

void ArmyController::StandOnRole() {
  const Vec3 here = Chief->Position(), there = ToVector3U(BattleRole->Position, here.y);
  if (Dot(there - here, there - here) >= 1e-10f) Chief->SetPosition(there);
  Chief->SetForward(ToVector3U(BattleRole->Direction, 0));
}

void ArmyController::ShowDead() {
  if (std::exchange(IsDeadFlag, true)) return;
  if (const auto& tell = BattleAmbrelCallLua::OnRoleDeath; tell && BattleRole->Is<BattleChief>())
    tell(Chief->UUID, int(BattleRole->Data->Sid));
  if (!following_) return;
  UpdateHpUI();
  if (BattleRole->StatusCheck(ERoleStatus::PassiveSelfDeadEffect)) return;  // lies until the status ends
  delays_.After(*battleManager->Timer, kLyingSeconds, [this] {
    if (BattleRole->CheckDeath()) SetRoleDie();
  });
}

void ArmyController::SetRoleDie() {
  if (!std::exchange(IsDeadActionDone, true)) Chief->SetActive(false);
}

void ArmyController::Rebirth() {
  if (!following_) return;
  IsDeadFlag = IsDeadActionDone = false;
  Chief->SetActive(true);  // before PlayAnimation: a model that is switched on begins its own
  Chief->PlayAnimation("Idle", WrapMode::Loop, 1, 0);
  StandOnRole();
  PlayBuffTip("Resurrect", UIPostion);
}

void ArmyController::BattleResult(int v_camp) {
  StopListening();
  if (!following_ || !Chief || BattleRole->CheckDeath()) return;
  Chief->PlayAnimation("Idle", WrapMode::Loop, 1, 0);
  if (v_camp == 0 && BattleRole->Camp == 0 && BattleRole->Data->ArmsType != EArmsType::Hero)
    Chief->PlayAnimation("Win", WrapMode::Loop, 1, 0);
}

void ArmyController::Release() {
  if (!std::exchange(following_, false)) return;  // its models may already serve another army
  StopListening();
  delays_.CallOff();
  hooks_.Clear();
  PauseRolePetrifyEffect();
  continuedEffects.StopAll();
  statusEffects.StopAll();
}

// ---- the heads-up display ----

Services::GroupUIService& ArmyController::Hud() const { return *battleManager->SceneManager->GroupUIService; }

void ArmyController::RefreshUIPos() {
  const auto project = UiProjection::Onto(battleManager->FloatingUIRoot, battleManager->UICamera);
  UIPostion = project(Chief->Position() + BattleNewUtils::UIFollowOffset);
  Hud().UpdateHpUIPos(int(BattleRole->UUID), UIPostion + HpUIOffset);
  PositionChangeFlag = false;
}

void ArmyController::ShowHp(int uuid, Vec3 uiPos, const BattleSystem::BattleRole& whose) {
  Hud().UpdateHpByUIPos(uuid, uiPos + HpUIOffset, whose.Get(ERoleProperty::Hp),
                        whose.Get(ERoleProperty::MaxHp), whose.Camp);
}

void ArmyController::UpdateHpUI() {  // a boss's bar is left to the scripts
  if (!BattleRole->Is<BattleBoss>()) ShowHp(int(BattleRole->UUID), UIPostion, *BattleRole);
}

void ArmyController::PlayBuffTip(std::string_view type, Vec3 uiPos) {
  Hud().PlayBuffTipByUIPos(uiPos + BuffFloatingOffset, type);
}

void ArmyController::PlayExBuffTip(std::string_view imgName) {
  Hud().PlayExBuffTipByUIPos(UIPostion + BuffFloatingOffset, imgName);
}

void ArmyController::PlayFloatingHpTip(Vec3 uiPos, std::string_view tip, EFloatingTip hpTip) {
  Hud().PlayFloatingHpTipByUIPos(uiPos, tip, hpTip);
}

void ArmyController::TellHp() {
  if (const auto& tell = BattleAmbrelCallLua::OnRoleHpChange)
    tell(Chief->UUID, BattleRole->Get(ERoleProperty::Hp), BattleRole->Get(ERoleProperty::MaxHp));
  if (following_) UpdateHpUI();
}

bool ArmyController::ShowsNumber(EventArgs damaged) const {
  const auto* effect = ObjectAs<DamageEffect>(damaged[1]);
  return effect && effect->AttackType == EAttackType::Attack &&
         (damaged[4].Get<bool>() || battleManager->IsShowNormalDamageFloating);
}

ArmyController::EFloatingTip ArmyController::KindOfNumber(EventArgs damaged) {
  return damaged[4].Get<bool>() ? EFloatingTip::Crit : EFloatingTip::Attack;
}

void ArmyController::OnDamaged(EventArgs args) {
  const auto damage = args[2].Get<std::int64_t>();
  if (damage == 0) return;
  TellHp();
  if (following_ && ShowsNumber(args))
    PlayFloatingHpTip(UIPostion + NumberFloatingOffset, std::to_string(damage), KindOfNumber(args));
}

void ArmyController::OnHealed(EventArgs args) {
  const auto heal = args[2].Get<std::int64_t>();
  if (heal == 0) return;
  TellHp();
  if (following_) PlayFloatingHpTip(UIPostion, std::to_string(heal), EFloatingTip::Heal);
}

void ArmyController::OnRoleDodge(EventArgs) { PlayBuffTip("Dodge", UIPostion); }

DESCRIBE(ArmyController, platform::SharedObject) {
  READ_ONLY_LOCALS(Chief, Physics, RoleControllerService, EffectService, UIPostion, PositionChangeFlag);
  PROPERTY(BattleRole, Role);
  CONSTRUCTORS((BattleManager&));
  METHODS(Initalize, OnUpdate, Rebirth, BattleResult, Release, GetAggroUnitObject, GetModelNum, PlayExBuffTip,
          OnPositionChange);
}

}  // namespace BattleNew::Views::Units::Armys
