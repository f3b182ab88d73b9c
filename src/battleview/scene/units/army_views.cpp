// What an army controller shows of its role's behaviours, and of the effects and statuses that act on it.
#include <fmt/core.h>

#include "base/log.h"
#include "base/random.h"
#include "battle/effects/buff.h"
#include "battle/effects/control.h"
#include "battle/effects/life.h"
#include "battle/effects/statuses.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/skill_shapes.h"
#include "battle/sim/units/chiefs.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/hud/group_ui_service.h"
#include "battleview/scene/services/role_controller_service.h"
#include "config/game_rows.h"
#include "platform/scene/facing.h"
#include "presentation/qn_uitls.h"

using namespace BattleSystem;
using platform::Vec3, platform::WrapMode;
using TolvekAmbrel::Misc::QNUitls::ToVector3U;

namespace BattleNew::Views::Units::Armys {
namespace {

// Empty for a buff that changes nothing.
std::string_view TipOf(const BuffEffect& buff) {
  std::string_view tip;
  for (const auto* values : {&buff.Row().PropertyValues, &buff.Row().CasterPropertyValues}) {
    for (const TolvekCore::IVaryingNumber& number : *values) {
      const double value = buff.ValueOr(number, 0);
      if (value > 0) return "Buff";
      if (value < 0) tip = "Debuff";
    }
  }
  return tip;
}

int GetAnimIndex(const platform::Array<std::string>& anims) {
  return platform::Random::Below(0, anims.size());
}

QNVector2d CenterOf(const TargetList* hit, const BattleRole& caster) {
  return hit && !hit->Targets.empty() ? BattleUtils::CenterOf(hit->Targets) : caster.Position;
}

}  // namespace

Actions::ClipHandle ArmyController::PlayOnChief(const BattleEffectViewConfig* row,
                                                const Actions::PlayEffectExtendData* extendData) {
  if (!row || !following_) return {};
  const auto* roleView = TolvekCore::ConfigManager2::GetConfigFromDic<RoleViewConfig>(BattleRole->Data->Sid);
  return PlayEffectRow(*battleManager, row, Chief->EffectParent(), roleView, extendData);
}

// ---- behaviours ----

void ArmyController::OnBehaviorStart(EventArgs args) {
  auto* behavior = ObjectAs<Behavior>(args[1]);
  if (!behavior) return;
  if (const auto* idle = behavior->As<IdleBehavior>()) {
    const bool onGuard = idle->CheckIsAttackIdle() && !Chief->AtkIdleAnim.empty();
    Chief->PlayAnimation(onGuard ? Chief->AtkIdleAnim : "Idle", WrapMode::Loop, 1, 0);
  }
  if (behavior->Is<UncontrollableBehavior>()) Chief->PlayAnimation("Idle", WrapMode::Loop, 1, 0);
  if (behavior->Is<DeathBehavior>()) Chief->PlayAnimation("Dead", WrapMode::Once, 1, 0);
  if (auto* action = behavior->As<BattleBehavior>()) ShowAction(*action);
  if (behavior->Is<MoveBehavior>()) Chief->PlayAnimation("Move", WrapMode::Loop, 1, 0);
}

void ArmyController::ShowAction(BattleBehavior& behavior) {
  if (!behavior.Config) return;
  const auto& anims = behavior.Config->BehaviorAnim;
  const int index = anims.size() > 1 ? GetAnimIndex(anims) : 0;
  if (index >= anims.size()) {
    platform::LogError(fmt::format("错误行为动画,检查配置 : {}", behavior.ID));
  } else if (!anims[index].empty()) {
    const float speed = behavior.Is<AttackBehavior>()  ? BattleRole->currentAttack_SPEED
                        : behavior.Is<SkillBehavior>() ? BattleRole->currentSkill_SPEED
                                                       : 1;
    Chief->PlayAnimation(anims[index], WrapMode::Once, speed, 0);
  }

  const auto& times = behavior.Config->EffectTimes;
  for (int i = 0; i < int(behavior.BehaviorEffect.size()) && following_; ++i) {
    // The effect's id is read when it is due: another effect may have swapped it by then.
    delays_.After(*battleManager->Timer, i < times.size() ? times[i] : 0,
                  [this, action = Held(&behavior), i] {
                    if (!BattleRole->CheckDeath())
                      PlayOnChief(FindEffectRow(action->BehaviorEffect.at(std::size_t(i))));
                  });
  }
}

void ArmyController::OnSkillChooseTarget(EventArgs args) {
  const auto* skill = ObjectAs<CircleSkill>(args[0]);
  if (!skill || skill->AoeEffectId < 1) return;
  const Vec3 center = ToVector3U(CenterOf(ObjectAs<TargetList>(args[2]), *BattleRole), 0);
  delays_.After(*battleManager->Timer, skill->EffectDelayTime, [this, center, id = skill->AoeEffectId] {
    const Actions::PlayEffectExtendData place{center, {}, platform::Forward(*Chief->EffectParent())};
    PlayOnChief(FindEffectRow(id), &place);
  });
}

void ArmyController::OnRoleSkillCast(EventArgs args) {
  const auto* skill = ObjectAs<BattleBehavior>(args[1]);
  if (skill && skill->Config && !skill->Config->icon.empty())
    Hud().PlaySkillTipByUIPos(UIPostion + BuffFloatingOffset, skill->Config->icon);
  cameraService->Shake(0.5f, {1, 1, 1});
}

void ArmyController::OnAudioEffectStart(EventArgs args) {
  const auto* audio = args.size() > 0 ? ObjectAs<AudioEffect>(args[0]) : nullptr;
  if (audio && BattleAmbrelCallLua::OnPlayAudio) BattleAmbrelCallLua::OnPlayAudio(audio->AudioId);
}

// ---- statuses ----

bool ArmyController::IsRigid() const {
  return BattleRole->StatusMask() & Bits(ERoleStatus::Freeze, ERoleStatus::Petrify);
}

void ArmyController::OnStatusChanged(EventArgs) {
  const auto& rows = battleManager->StatusEffectConfig;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const BattleStatusEffectConfig& row = *rows[i];
    BattleRole->StatusCheck(row.StatusEnum) ? PlayStatusEffectByCfg(row) : StopStatusEffectByCfg(row);
    if (!following_) return;  // playing clips can run scripts that end the battle
  }
  IsRigid() ? Chief->PauseAnim() : Chief->ResumeAnim();
  if (!IsDeadFlag || BattleRole->StatusCheck(ERoleStatus::PassiveSelfDeadEffect)) return;
  UpdateHpUI();
  SetRoleDie();
}

void ArmyController::PlayStatusEffectByCfg(const BattleStatusEffectConfig& row) {
  if (!row.FloatingImageName.empty()) PlayBuffTip(row.FloatingImageName, UIPostion);
  StartStatusEffect(row);
}

bool ArmyController::StartStatusEffect(const BattleStatusEffectConfig& row) {
  const auto status = std::int64_t(row.StatusEnum);
  if (row.EffectID < 1 || row.StatusEnum == ERoleStatus::Normal || statusEffects.Has(status)) return false;
  statusEffects.Keep(status, PlayOnChief(FindEffectRow(row.EffectID)));
  return true;
}

void ArmyController::StopStatusEffectByCfg(const BattleStatusEffectConfig& row) {
  if (row.EffectID >= 1) statusEffects.Stop(std::int64_t(row.StatusEnum));
}

void ArmyController::PlayRolePetrifyEffect() {
  if (Chief) Chief->SetPetrified(true);
}

void ArmyController::PauseRolePetrifyEffect() {
  if (Chief) Chief->SetPetrified(false);
}

// ---- effects: an id without a row ends the handler ----

void ArmyController::OnEffectStart(EventArgs args) {
  auto* effect = ObjectAs<BattleEffect>(args[1]);
  if (!effect) return;
  if (effect->StartEffect > 0) {
    const BattleEffectViewConfig* row = FindEffectRow(effect->StartEffect);
    if (!row) return;
    PlayStartEffect(*effect, *row);
  }
  if (effect->ContinuedEffect > 0) {
    const BattleEffectViewConfig* row = FindEffectRow(effect->ContinuedEffect);
    if (!row) return;
    continuedEffects.Keep(effect->LogicUniqueID, PlayOnChief(row));
  }
  if (following_) ShowKindOfEffect(args);
}

void ArmyController::PlayStartEffect(BattleEffect& effect, const BattleEffectViewConfig& row) {
  const auto* area = dynamic_cast<AOECastEffect*>(&effect);
  if (!area) return void(PlayOnChief(&row));
  const auto& offset = area->EffectOffset;
  const Actions::PlayEffectExtendData place{
      ToVector3U(area->AoePos, 0), offset.size() > 2 ? Vec3{offset[0], offset[1], offset[2]} : Vec3{},
      platform::Forward(*Chief->EffectParent())};
  PlayEffectRow(*battleManager, &row, Chief->EffectParent(), nullptr, &place);
}

void ArmyController::ShowKindOfEffect(EventArgs started) {
  const platform::Any& effect = started[1];
  if (const auto* floating = ObjectAs<FloatingEffect>(effect)) {
    if (const auto* target = ObjectAs<BattleHero>(started[0])) ShowThrow(*floating, *target);
  } else if (ObjectAs<TauntEffect>(effect)) {
    PlayBuffTip("Taunt", UIPostion);
  } else if (ObjectAs<PetrifyEffect>(effect)) {
    PlayBuffTip("Petrify", UIPostion);
    PlayRolePetrifyEffect();
  } else if (const auto* dispel = ObjectAs<DispelEffect>(effect)) {
    if (dispel->IsShowFloating) PlayBuffTip("Dispel_2", UIPostion);
  } else if (const auto* buff = ObjectAs<BuffEffect>(effect); buff && buff->isShowFloating) {
    if (const std::string_view tip = TipOf(*buff); !tip.empty()) PlayBuffTip(tip, UIPostion);
  }
}

void ArmyController::ShowThrow(const FloatingEffect& effect, const BattleHero& target) {
  std::vector<BattleSystem::BattleRole*> allies;
  const auto isAlly = [&](const BattleSystem::BattleRole& role) {
    return role.Is<BattleHero>() && role.Camp == target.Camp;
  };
  target.Scene->Query(allies, isAlly, 1, true);
  SetRoleRepal(allies, target, effect);
  PlayBuffTip("Floating_1", UIPostion);
}

void ArmyController::SetRoleRepal(std::span<BattleSystem::BattleRole* const> allies,
                                  const BattleSystem::BattleRole& center, const FloatingEffect& effect) {
  for (const BattleSystem::BattleRole* ally : allies) {
    if (!(ally->Position.DistanceSquared(center.Position) < effect.AffectRadius * effect.AffectRadius))
      continue;
    const auto controller = RoleControllerService->GetDrellUnitCtrl(ally->UUID);
    if (controller && controller->Physics) controller->Physics->SetVerticalSpeed(effect.VerticalSpeed);
  }
}

void ArmyController::OnEffectEnd(EventArgs args) {
  auto* effect = ObjectAs<Effect>(args[1]);
  if (!effect) return;
  if (const BattleEffect* described = effect->AsBattleEffect(); described && described->EndEffect > 0) {
    const BattleEffectViewConfig* row = FindEffectRow(described->EndEffect);
    if (!row) return;
    PlayOnChief(row);
  }
  if (following_ && ObjectAs<PetrifyEffect>(args[1])) PauseRolePetrifyEffect();
  continuedEffects.Stop(effect->LogicUniqueID);
}

}  // namespace BattleNew::Views::Units::Armys
