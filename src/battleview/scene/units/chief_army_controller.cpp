#include "battleview/scene/units/chief_army_controller.h"

#include <fmt/core.h>

#include "base/methods.h"
#include "base/random.h"
#include "battle/altconfig/enums.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/aggro.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/scene/hud/group_ui_service.h"
#include "battleview/scene/hud/ui_projection.h"
#include "battleview/scene/services/role_controller_service.h"
#include "config/game_rows.h"
#include "platform/scene/time.h"
#include "presentation/qn_uitls.h"

using namespace BattleSystem;
using platform::Random, platform::Vec3, platform::WrapMode;
using TolvekAmbrel::Misc::QNUitls::ToVector2U, TolvekAmbrel::Misc::QNUitls::ToVector3U;
using TolvekCore::ConfigManager2;

namespace BattleNew::Views::Units::Armys {
namespace {

constexpr std::size_t kAll = 1, kEverySecond = 2;  // strides; numbers over every second soldier are enough

}  // namespace

template <class Visit>
void ChiefArmyController::ForLiving(std::size_t stride, Visit visit) {
  for (std::size_t i = 0; i < soldiers.size() && following_; i += stride)
    if (!soldiers[i]->IsDead) visit(*soldiers[i]);
}

// ---- its life ----

ChiefArmyController::ChiefArmyController(BattleManager& manager,
                                         const std::vector<platform::Ref<UnitObject>>& unitObjects)
    : ArmyController(manager) {
  if (unitObjects.empty()) return;
  const auto* roleView = ConfigManager2::GetConfigFromDic<RoleViewConfig>(unitObjects[0]->Sid);
  const auto* soldierView = ConfigManager2::GetConfigFromDic<DummySoldierViewConfig>(unitObjects[0]->Sid);
  if (soldierView) {
    Parameter = ParameterOf(*soldierView);
    getCloseDistance = soldierView->GetCloseDistance;
  }
  for (const platform::Ref<UnitObject> model : unitObjects)
    soldiers.emplace_back(platform::Make<SoldierController>(manager, model, roleView))->parameter = Parameter;
  GroupAI = SoldierGroupAI(soldiers, soldierView);
  AIActive = true;
}

static const BattleSystem::BattleRoleConfig& RowOf(const BattleSystem::BattleRole& unit) {
  static const BattleSystem::BattleRoleConfig kNone;  // for bullets and the like, which have no row
  return unit.RoleConfig ? *unit.RoleConfig : kNone;
}

void ChiefArmyController::Initalize(UnitObject& chief, BattleSystem::BattleRole& role) {
  ArmyController::Initalize(chief, role);
  if (!following_) return;
  StandOnRole();
  LastPos = Chief->Position();
  for (std::uint32_t i = 0; i < soldiers.size(); ++i) {
    soldiers[i]->UUID = std::int32_t(std::uint32_t(role.UUID) * 10000 + i);
    soldiers[i]->Initialize();
    soldiers[i]->OnSoldierAttack = {this, &ChiefArmyController::OnSoldierAttack};
  }
  if (AIActive) {
    GroupAI.SetAttackRange(float(RowOf(role).AttackMaxRange));
    role.AddEvent(EBattleRoleEvent::AggroTargetChange, {this, &ChiefArmyController::OnAggroTargetChange});
  }
  RefreshAggroTargets();
}

void ChiefArmyController::BattleResult(int v_camp) {
  ArmyController::BattleResult(v_camp);
  if (!following_ || BattleRole->CheckDeath()) return;
  for (const auto& soldier : soldiers) {
    soldier->PlayAnim("Idle", WrapMode::Loop, 1, 0);
    soldier->BattleResult();
  }
  if (v_camp != 0 || !Chief || Chief->Camp != 0) return;
  for (const auto& soldier : soldiers) soldier->PlayAnim("Win", WrapMode::Loop, 1, Random::Between(0, 0.5f));
}

void ChiefArmyController::Release() {
  ArmyController::Release();
  for (const auto& soldier : soldiers) soldier->Release();
  if (BattleRole)
    BattleRole->RemoveEvent(EBattleRoleEvent::AggroTargetChange,
                            {this, &ChiefArmyController::OnAggroTargetChange});
}

// ---- leading the crowd ----

void ChiefArmyController::OnUpdate() {
  ArmyController::OnUpdate();
  if (!IsInBattle() || BattleRole->CheckDeath() || !BattleRole->GetAiEnable()) return;
  if (AIActive) {
    Command();
    if (!following_) return;
    GroupAI.OnUpdate(platform::Time::Delta());
  }
  LastPos = Chief->Position();
  RefreshAggroTargets();
}

void ChiefArmyController::Command() {
  const BattleSystem::BattleRole& role = *BattleRole;
  const BattleSystem::BattleRole* target = AggroTargetOf(role);
  if (AIPause || (!target && idles_)) return GroupAI.IdleAction();
  if (!target) return GroupMove();
  if (role.ChargeTarget) return GroupGetClose(*role.ChargeTarget);
  const double reach = RowOf(*target).CollisionRadius + RowOf(role).AttackMaxRange + getCloseDistance;
  role.Position.Distance(target->Position) > reach ? GroupMove() : GroupGetClose(*target);
}

void ChiefArmyController::GroupMove() {
  const Vec3 delta = Chief->Position() - LastPos;
  if (Dot(delta, delta) >= 1e-10f) GroupAI.MoveAction({delta});
}

void ChiefArmyController::GroupGetClose(const BattleSystem::BattleRole& target) {
  if (!GroupAI.MayDecide()) return;
  const auto enemy = RoleControllerService->GetDrellUnitCtrl(target.UUID);
  if (const auto* crowd = dynamic_cast<const ChiefArmyController*>(enemy.Get())) {
    assault_.Targets = crowd->AggroTargets;
  } else {
    const UnitObject::Node hitPoint = enemy && enemy->Chief ? enemy->Chief->HitPoint : nullptr;
    const float height = hitPoint ? hitPoint->Position().y : Chief->Position().y;
    assault_.Targets = {{enemy ? target.UUID : 0, 0, ToVector3U(target.Position, height)}};
  }
  assault_.ChiefPos = ToVector2U(BattleRole->Position);
  assault_.Speed =
      float(BattleRole->Get(ERoleProperty::MoveSpeed) * BattleRole->Get(ERoleProperty::ChargeSpeedFactor));
  GroupAI.GetCloseAction(assault_);
}

void ChiefArmyController::RefreshAggroTargets() {
  const std::uint64_t uuid = BattleRole->UUID;
  AggroTargets.clear();
  for (std::size_t i = 0; i < soldiers.size(); ++i)
    if (!soldiers[i]->IsDead) AggroTargets.push_back({uuid, int(i), soldiers[i]->UnitObject->AimPoint()});
  AggroTargets.push_back({uuid, int(soldiers.size()), Chief->Position()});
}

void ChiefArmyController::OnAggroTargetChange(EventArgs args) {
  const auto* target = ObjectAs<BattleSystem::BattleRole>(args[0]);
  if (AIActive) GroupAI.SetAttackOffset(target ? float(target->Data->CollisionRadius) : 0);
}

void ChiefArmyController::RefreshAIPauseState(EventArgs args) {
  const auto* behavior = ObjectAs<Behavior>(args[1]);
  AIPause = behavior && behavior->Is<UncontrollableBehavior>();
  idles_ = behavior && behavior->Is<IdleBehavior>();
}

void ChiefArmyController::OnBehaviorStart(EventArgs args) {
  ArmyController::OnBehaviorStart(args);
  RefreshAIPauseState(args);
}

// ---- falling ----

void ChiefArmyController::OnSoldierAttack(std::uint64_t targetUUID, int targetIndex) {
  const auto enemy = RoleControllerService->GetDrellUnitCtrl(targetUUID);
  auto* crowd = dynamic_cast<ChiefArmyController*>(enemy.Get());
  if (!crowd) return;
  crowd->SoldierBeHit(targetIndex);
  RefreshAggroTargets();
}

void ChiefArmyController::SoldierBeHit(int index) {
  if (!following_ || std::size_t(index) >= soldiers.size() || soldiers[std::size_t(index)]->IsDead) return;
  if (BattleRole->Get(ERoleProperty::Hp) / BattleRole->Get(ERoleProperty::MaxHp) >= 0.5) return;
  // The larger the crowd, the sooner one falls: so all thin out in about the same time.
  if (Random::Below(0, 100) <= 3 * int(soldiers.size()) + 26) SoldierDead(*soldiers[std::size_t(index)]);
}

void ChiefArmyController::Fell(SoldierController& soldier) {
  Hud().UpdateHpByUIPos(soldier.UUID, soldier.UIPostion + HpUIOffset, 0, 1, BattleRole->Camp);
  soldier.Dead();
}

void ChiefArmyController::SoldierDead(SoldierController& soldier) {
  delays_.After(*battleManager->Timer, kLyingSeconds, [model = soldier.UnitObject] {
    if (model) model->SetActive(false);
  });
  Fell(soldier);
}

void ChiefArmyController::AllSoldierDead() {
  if (!following_ || !std::exchange(AIActive, false)) return;
  Hud().UpdateHpByUIPos(int(BattleRole->UUID), UIPostion + HpUIOffset, 0, 1, BattleRole->Camp);
  ForLiving(kAll, [this](SoldierController& soldier) { Fell(soldier); });
}

void ChiefArmyController::ShowDead() {
  ArmyController::ShowDead();
  AllSoldierDead();
}

void ChiefArmyController::SetRoleDie() {
  ArmyController::SetRoleDie();
  for (const auto& soldier : soldiers)
    if (soldier->UnitObject) soldier->UnitObject->SetActive(false);
}

// ---- bars and numbers ----

void ChiefArmyController::RefreshUIPos() {
  ArmyController::RefreshUIPos();
  const auto project = UiProjection::Onto(battleManager->FloatingUIRoot, battleManager->UICamera);
  ForLiving(kAll, [&, &hud = Hud()](SoldierController& soldier) { soldier.RefreshUIPos(project, hud); });
}

void ChiefArmyController::ShowShare(SoldierController& soldier, std::int64_t share, EFloatingTip kind) {
  delays_.After(*battleManager->Timer, Random::Between(0.1f, 1), [this, &soldier, share, kind] {
    PlayFloatingHpTip(soldier.UIPostion + NumberFloatingOffset, fmt::format("{:.7G}", float(share)), kind);
  });
}

void ChiefArmyController::OnDamaged(EventArgs args) {
  const auto damage = args[2].Get<std::int64_t>();
  if (damage == 0) return;
  ShowHp(int(BattleRole->UUID), UIPostion, *BattleRole);
  const bool showsNumbers = ShowsNumber(args);
  ForLiving(kEverySecond, [&](SoldierController& soldier) {
    const std::int64_t quotient = damage / std::ssize(soldiers);
    // One more than his share, on purpose: so a small hit never shows 0.
    if (showsNumbers) ShowShare(soldier, quotient + (quotient < INT64_MAX), KindOfNumber(args));
    ShowHp(soldier.UUID, UIPostion, *BattleRole);  // RefreshUIPos moves the bar to the soldier
  });
}

void ChiefArmyController::OnHealed(EventArgs args) {
  const auto heal = args[2].Get<std::int64_t>();
  if (heal == 0) return;
  bool anyLives = false;
  ForLiving(kAll, [&](SoldierController& soldier) {
    ShowHp(soldier.UUID, UIPostion, *BattleRole);
    anyLives = true;
  });
  if (anyLives) PlayFloatingHpTip(UIPostion, std::to_string(heal), EFloatingTip::Heal);
  ForLiving(kEverySecond, [&](SoldierController& soldier) {
    ShowShare(soldier, heal / std::ssize(soldiers), EFloatingTip::Heal);
  });
}

// ---- statuses ----

void ChiefArmyController::OnStatusChanged(EventArgs args) {
  ArmyController::OnStatusChanged(args);
  ForLiving(kAll, [this](SoldierController& soldier) {  // resumed, the fallen would stand up
    if (const auto model = soldier.UnitObject) IsRigid() ? model->PauseAnim() : model->ResumeAnim();
  });
}

void ChiefArmyController::PlayStatusEffectByCfg(const BattleStatusEffectConfig& row) {
  if (!row.FloatingImageName.empty()) {
    PlayBuffTip(row.FloatingImageName, UIPostion);
    if (row.FIsTroop)
      ForLiving(kEverySecond,
                [&](SoldierController& one) { PlayBuffTip(row.FloatingImageName, one.UIPostion); });
  }
  if (StartStatusEffect(row) && row.EIsTroop)
    ForLiving(kAll, [&](SoldierController& one) {
      one.PlayContinueEffect(row.EffectID, std::int64_t(row.StatusEnum));
    });
}

void ChiefArmyController::StopStatusEffectByCfg(const BattleStatusEffectConfig& row) {
  ArmyController::StopStatusEffectByCfg(row);
  if (!row.EIsTroop || row.EffectID < 1) return;
  for (const auto& soldier : soldiers) soldier->StopContinueEffect(std::int64_t(row.StatusEnum));
}

void ChiefArmyController::PlayRolePetrifyEffect() {
  ArmyController::PlayRolePetrifyEffect();
  ForLiving(kAll, [](SoldierController& soldier) {
    if (soldier.UnitObject) soldier.UnitObject->SetPetrified(true);
  });
}

void ChiefArmyController::PauseRolePetrifyEffect() {
  ArmyController::PauseRolePetrifyEffect();
  for (const auto& soldier : soldiers)
    if (soldier->UnitObject) soldier->UnitObject->SetPetrified(false);
}

void OrdnanceArmyController::OnChiefPlayAnim(std::string_view animName, float speed) {
  const bool attacks = animName == "attack";
  for (const auto& soldier : Soldiers(soldiers))
    soldier->PlayAnim(attacks ? "attack" : "idle", attacks ? WrapMode::Once : WrapMode::Loop, speed, 0);
}

DESCRIBE(ChiefArmyController, ArmyController) {
  READ_ONLY_LOCALS(AggroTargets, Parameter);
  CONSTRUCTORS((BattleManager&, const std::vector<platform::Ref<SceneObjects::UnitObject>>&));
  METHODS(GetCenterPosition, SoldierBeHit, Compare);
}

DESCRIBE(OrdnanceArmyController, ArmyController) {
  LOCALS(modelPath);
  CONSTRUCTORS((BattleManager&, platform::Text));
  METHODS(OnChiefPlayAnim);
}

}  // namespace BattleNew::Views::Units::Armys
