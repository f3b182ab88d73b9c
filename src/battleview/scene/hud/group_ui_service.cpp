#include "battleview/scene/hud/group_ui_service.h"

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "battle/altconfig/enums.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/preload_names.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/hud/ui_projection.h"
#include "battleview/scene/services/global_assets_service.h"
#include "platform/gpu/camera.h"
#include "platform/scene/time.h"

using namespace platform;
using Project::BattleNew::Views::EBuffFloatingTip;

namespace BattleNew::Views::Services {

template <class Group>
static Ref<Group> FindGroup(Ref<SceneObject> root, std::string_view name) {
  const Ref<SceneObject> child = root ? root->Child(name) : nullptr;
  return child ? child->Get<Group>() : nullptr;
}

// ---- stages ----

void GroupUIService::BattlePrepare() {
  if (IsBattlePrepared) Bind();  // a restart doesn't call BattlePrepared
}

void GroupUIService::BattlePrepared() {
  SceneService::BattlePrepared();
  Bind();
}

void GroupUIService::BattleStart() { HookUpdate({this, &GroupUIService::OnUpdate}); }

void GroupUIService::BattleResult() {
  HOTFIX(this);
  Unbind();
}

void GroupUIService::Reset() { Unbind(); }

void GroupUIService::Release() {
  Unbind();
  SceneService::Release();
}

void GroupUIService::Bind() {
  Unbind();
  const Ref<SceneObject> root = BattleManager->UIRoot;
  if (const auto bars = FindGroup<QirUIImageGroup>(root, "@_trans_ImageGroup")) {
    mHpGroupComponent.emplace(bars);
    barLayer_ = bars->object;
  }

  const auto tips = FindGroup<QirUIImageGroup>(root, "@_trans_TipImageGroup");
  const auto atlas =
      SceneManager->GlobalAssetsService->GetUObjAsset<QirUIImageAtlas>(PreloadNames::QirBattleAtlas);
  if (!atlas) LogError("QirBattleAtlas 资源不存在");
  if (tips && atlas) {
    tips->imageAtlas = atlas;
    tips->SetAllDirty();
    mFloatingGroupComponent.emplace(tips);
  }

  const auto red = FindGroup<QirUITextGroup>(root, "@_trans_RedTextGroup");
  const auto green = FindGroup<QirUITextGroup>(root, "@_trans_GreenTextGroup");
  const auto yellow = FindGroup<QirUITextGroup>(root, "@_trans_YellowTextGroup");
  const auto miniRed = FindGroup<QirUITextGroup>(root, "@_trans_MiniRedTextGroup");
  if (red && green && yellow) mFloatingTextGroupComponent.emplace(red, green, yellow, miniRed);
}

void GroupUIService::Unbind() {
  hooks.Clear();
  if (mHpGroupComponent) mHpGroupComponent->Release();
  if (mFloatingGroupComponent) mFloatingGroupComponent->Release();
  if (mFloatingTextGroupComponent) mFloatingTextGroupComponent->Release();
  mHpGroupComponent.reset();
  mFloatingGroupComponent.reset();
  mFloatingTextGroupComponent.reset();
  barLayer_ = nullptr;
}

void GroupUIService::OnUpdate() {
  HOTFIX(this);
  const float deltaTime = Time::Delta();
  if (mHpGroupComponent) mHpGroupComponent->OnUpdate(deltaTime);
  if (mFloatingGroupComponent) mFloatingGroupComponent->OnUpdate(deltaTime);
  if (mFloatingTextGroupComponent) mFloatingTextGroupComponent->OnUpdate(deltaTime);
}

// ---- at a point of the UI ----

void GroupUIService::UpdateHpByUIPos(int UUID, Vec3 uiPos, double hp, double maxHp, int camp) {
  HOTFIX(this, UUID, uiPos, hp, maxHp, camp);
  if (!mHpGroupComponent) return;
  mHpGroupComponent->HpChange(UUID, uiPos, maxHp != 0 ? float(hp / maxHp) : 0, camp, hp > 0 ? 2 : .3f);
}

void GroupUIService::UpdateHpUIPos(int UUID, Vec3 uiPos) {
  HOTFIX(this, UUID, uiPos);
  if (mHpGroupComponent) mHpGroupComponent->HpUIPosChange(UUID, uiPos);
}

void GroupUIService::PlayFloatingHpTipByUIPos(Vec3 uiPos, std::string_view tip, EFloatingTip hpTip) {
  HOTFIX(this, uiPos, tip, hpTip);
  if (mFloatingTextGroupComponent) mFloatingTextGroupComponent->PlayHpTip(uiPos, tip, hpTip);
}

void GroupUIService::PlayTip(Vec3 uiPos, std::string_view tip, EBuffFloatingTip type) {
  if (mFloatingGroupComponent) mFloatingGroupComponent->PlayBuffTip(uiPos, tip, type);
}

void GroupUIService::PlayBuffTipByUIPos(Vec3 uiPos, std::string_view tip) {
  HOTFIX(this, uiPos, tip);
  PlayTip(uiPos, tip, EBuffFloatingTip::Buff);
}

void GroupUIService::PlayExBuffTipByUIPos(Vec3 uiPos, std::string_view tip) {
  HOTFIX(this, uiPos, tip);
  PlayTip(uiPos, tip, EBuffFloatingTip::Exbuff);
}

void GroupUIService::PlaySkillTipByUIPos(Vec3 uiPos, std::string_view tip) {
  HOTFIX(this, uiPos, tip);
  PlayTip(uiPos, tip, EBuffFloatingTip::Skill);
}

// ---- over a point of the scene ----

Vec3 GroupUIService::GetUIPostionByWorldPos(Ref<SceneObject> trans, Vec3 worldPos) {
  HOTFIX(this, trans, worldPos);
  return trans ? UiProjection::Onto(trans, BattleManager->UICamera)(worldPos) : Vec3{};
}

void GroupUIService::UpdateHp(int UUID, Vec3 targetPos, double hp, double maxHp, int camp) {
  HOTFIX(this, UUID, targetPos, hp, maxHp, camp);
  UpdateHpByUIPos(UUID, Over(targetPos), hp, maxHp, camp);
}

void GroupUIService::PlayFloatingHpTip(Vec3 targetPos, std::string_view tip, EFloatingTip hpTip) {
  HOTFIX(this, targetPos, tip, hpTip);
  if (barLayer_) PlayFloatingHpTipByUIPos(Over(targetPos), tip, hpTip);
}

void GroupUIService::PlayBuffTip(Vec3 targetPos, std::string_view tip) {
  HOTFIX(this, targetPos, tip);
  if (barLayer_) PlayBuffTipByUIPos(Over(targetPos), tip);
}

void GroupUIService::PlaySkillTip(Vec3 targetPos, std::string_view tip) {
  HOTFIX(this, targetPos, tip);
  if (barLayer_) PlaySkillTipByUIPos(Over(targetPos), tip);
}

DESCRIBE(GroupUIService, SceneService) {
  HIDDEN(mHpGroupComponent, mFloatingGroupComponent, mFloatingTextGroupComponent, barLayer_);
  CONSTRUCTORS(());
  METHODS(UpdateHpByUIPos, UpdateHpUIPos, PlayFloatingHpTipByUIPos, PlayBuffTipByUIPos, PlayExBuffTipByUIPos,
          PlaySkillTipByUIPos, UpdateHp, PlayFloatingHpTip, PlayBuffTip, PlaySkillTip, GetUIPostionByWorldPos,
          OnUpdate, BattleResult);
}

}  // namespace BattleNew::Views::Services
