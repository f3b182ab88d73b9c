#include "battleview/scene/hud/floating_service.h"

#include <algorithm>

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "battle/altconfig/enums.h"
#include "battleview/runtime/preload_names.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/hud/follow_ui.h"
#include "battleview/scene/objects/object_map.h"
#include "battleview/scene/services/global_assets_service.h"
#include "core/text.h"
#include "platform/canvas/label.h"
#include "platform/scene/time.h"
#include "ui/framework/widgets/qir_image.h"
#include "ui/framework/widgets/qir_raw_image.h"

using namespace platform;
using BattleSystemConfig::EFloatingTip;
using Engine::Ambrel::Asseter;
using Floating::FloatingExtension, Floating::FloatingManager;

namespace BattleNew::Views::Services {

using Components::UObjectMap;

static bool Has(EFloatingTip tip, EFloatingTip bit) { return std::uint8_t(tip) & std::uint8_t(bit); }

static void Call(const Action& callback) {
  if (callback) callback();
}

// ---- stages ----

void FloatingService::BattlePrepare() {
  DropManager();
  floatingManager = Make<FloatingManager>();
  FloatingExtension::AddFloating += {floatingManager.Get(), &FloatingManager::AddFloating};
  FloatingExtension::RemoveFloating += {floatingManager.Get(), &FloatingManager::RemoveFloating};
  if (IsBattlePrepared) Drive();  // a restart doesn't call BattlePrepared
}

void FloatingService::BattlePrepared() {
  SceneService::BattlePrepared();
  const Ref<GlobalAssetsService> assets = SceneManager->GlobalAssetsService;
  cirtFont = assets->GetUObjAsset<Font>(PreloadNames::RedNumberFont);
  healFont = assets->GetUObjAsset<Font>(PreloadNames::GreenNumberFont);
  skillFont = assets->GetUObjAsset<Font>(PreloadNames::YellowNumberFont);
  Drive();
}

void FloatingService::Drive() {
  if (floatingManager) HookFixedUpdate({floatingManager.Get(), &FloatingManager::OnFixedUpdate});
}

void FloatingService::Reset() {
  hooks.Clear();
  RemoveAllFloating();
  skillPerformDic.clear();
}

void FloatingService::Release() {
  Reset();
  DropManager();
  SceneService::Release();
}

void FloatingService::DropManager() {
  hooks.Clear();
  const Shared<FloatingManager> old = std::exchange(floatingManager, nullptr);
  if (!old) return;
  FloatingExtension::AddFloating -= {old.Get(), &FloatingManager::AddFloating};
  FloatingExtension::RemoveFloating -= {old.Get(), &FloatingManager::RemoveFloating};
}

// ---- the three kinds of tips ----

void FloatingService::PlayHpTip(Chief chiefFollowUI, int camp, EFloatingTip hpTip, double value,
                                Action overCallBack) {
  HOTFIX(this, chiefFollowUI, camp, hpTip, value, overCallBack);
  using enum EFloatingTip;
  const bool plain = hpTip == EFloatingTip{} || Has(hpTip, Attack);
  const bool ofSkill = Has(hpTip, Skill) || Has(hpTip, Heal);
  if ((plain && !IsShowNormalAttack) || (ofSkill && !IsShowSkill)) return Call(overCallBack);

  const Shared<Font> font = Has(hpTip, Crit) ? cirtFont : Has(hpTip, Skill) ? skillFont : healFont;
  const std::string text = ofSkill || Has(hpTip, Crit) ? TolvekCore::ToText(value) : "";
  Play(PreloadNames::HpTip, chiefFollowUI->hpTipRoot, overCallBack,
       [=, this, uuid = chiefFollowUI->UUID()](UObjectMap& parts) -> std::optional<float> {
         const Ref<Label> content = parts.Find<Label>("Content");
         if (!content) return {};
         if (font) content->SetFont(font);  // a label whose font is null keeps showing its last number
         content->SetText(text);
         return GetHpTipSpeed(uuid);
       });
}

void FloatingService::PlayBuffTip(Chief chiefFollowUI, const Text& textName, const Text& iconName,
                                  Action overCallBack) {
  HOTFIX(this, chiefFollowUI, textName, iconName, overCallBack);
  if (!IsShowBuff) return Call(overCallBack);
  Play(PreloadNames::BuffTip, chiefFollowUI->buffRoot, overCallBack,
       [this, textName, uuid = chiefFollowUI->UUID()](UObjectMap& parts) -> std::optional<float> {
         const Ref<QirImage> desc = parts.Find<QirImage>("Desc");
         if (!desc) return {};
         if (textName.empty()) {
           desc->ForgetRequest();
           desc->SetSprite(nullptr);
         } else {
           desc->LoadImage(Atlas_BuffDesc, textName);
         }
         return GetBuffTipSpeed(uuid);
       });
}

void FloatingService::PlaySkillTip(Chief chiefFollowUI, const Text& skillTipPath, Action overCallBack) {
  HOTFIX(this, chiefFollowUI, skillTipPath, overCallBack);
  Play(PreloadNames::SkillTip, chiefFollowUI->skillRoot, overCallBack,
       [this, skillTipPath, uuid = chiefFollowUI->UUID()](UObjectMap& parts) -> std::optional<float> {
         const Ref<QirRawImage> icon = parts.Find<QirRawImage>("Icon");
         if (!icon) return {};
         icon->LoadImage(skillTipPath);
         return GetHpTipSpeed(uuid);
       });
}

// ---- a tip's life ----

void FloatingService::Play(std::string_view templateName, Node root, Action overCallBack, Filler fill) {
  const Text path = SceneManager->GlobalAssetsService->GetAsset(templateName);
  coming_.Spawn(*SceneManager->PoolService, path, root, [=, this](Node instance) {
    if (instance && Start(instance, overCallBack, fill)) return;
    if (instance) SceneManager->PoolService->BattlePoolDespawn(instance);
    Call(overCallBack);
  });
}

bool FloatingService::Start(Node instance, const Action& overCallBack, const Filler& fill) {
  const Ref<UObjectMap> parts = instance->Get<UObjectMap>();
  const Container container = parts ? parts->Find<Floating::FloatingContainer>("FloatingContainer") : nullptr;
  if (!container || !floatingManager) return false;
  if (!container->CurrentFloatingController && !container->FloatingControllers.empty())
    container->CurrentFloatingController = container->FloatingControllers[0];
  if (!container->CurrentFloatingController) return false;
  instance->SetLocalScale({1, 1, 1});
  const std::optional<float> speed = fill(*parts);
  if (!speed || !container) return false;
  container->SetSpeed(*speed);
  container->AddOverCallBack({this, &FloatingService::OnTimelineEnd});
  delayRecycleFloating.push_back({instance, container, overCallBack});
  container->Play();
  return true;
}

// `controller` may lie anywhere below the tip's root.
void FloatingService::OnTimelineEnd(SceneObject& controller) {
  for (Node node = &controller; node; node = node->Parent())
    if (std::ranges::count(delayRecycleFloating, node, &Tip::node)) return RecycleFloatingEffect(node);
}

void FloatingService::RecycleFloatingEffect(Node transform) {
  HOTFIX(this, transform);
  if (!transform) return;
  Tip tip{transform, {}, {}};
  const auto found = std::ranges::find(delayRecycleFloating, transform, &Tip::node);
  if (found != delayRecycleFloating.end()) {
    tip = *found;
    delayRecycleFloating.erase(found);
  }
  TakeDown(tip);
  Call(tip.overCallBack);
}

void FloatingService::DeleteFloatingEffect(Node transform) {
  HOTFIX(this, transform);
  if (transform) Asseter::Destroy(transform);
}

// Stops and rewinds the timeline, even one that has ended, so that its next use starts afresh.
void FloatingService::TakeDown(const Tip& tip) {
  if (tip.container) {
    tip.container->RemoveOverCallBack({this, &FloatingService::OnTimelineEnd});
    tip.container->Stop();
  }
  if (tip.node) SceneManager->PoolService->BattlePoolDespawn(tip.node);
}

void FloatingService::RemoveAllFloating() {
  HOTFIX(this);
  coming_.CallOff();
  floatingInfoMap.clear();
  if (floatingManager) floatingManager->RemoveAllFloating();
  for (const Tip& tip : std::exchange(delayRecycleFloating, {})) TakeDown(tip);
}

// ---- for each unit ----

int FloatingService::Burst::Add() {
  constexpr int kFrames = 10;
  if (count == 0 || Time::Frame() - firstFrame >= kFrames) *this = {0, Time::Frame()};
  return ++count;
}

float FloatingService::GetHpTipSpeed(std::uint64_t uuid) {
  HOTFIX(this, uuid);
  return float(floatingInfoMap[uuid].hpTips.Add());
}

float FloatingService::GetBuffTipSpeed(std::uint64_t uuid) {
  HOTFIX(this, uuid);
  return float(floatingInfoMap[uuid].buffTips.Add()) * .5f;
}

void FloatingService::EnqueueEventTip(std::uint64_t uuid, Container floatingContainer) {
  HOTFIX(this, uuid, floatingContainer);
  std::vector<Container>& queue = floatingInfoMap[uuid].floatingContainers;
  std::erase(queue, nullptr);
  for (const Container& waiting : queue) waiting->SetSpeed(waiting->GetSpeed() + 1);
  queue.push_back(floatingContainer);
  if (queue.size() == 1) floatingContainer->Play();
}

void FloatingService::DequeueEventTip(std::uint64_t uuid, Container floatingContainer) {
  HOTFIX(this, uuid, floatingContainer);
  std::vector<Container>& queue = floatingInfoMap[uuid].floatingContainers;
  if (const auto found = std::ranges::find(queue, floatingContainer); found != queue.end())
    queue.erase(found);
  std::erase(queue, nullptr);
  if (queue.empty()) return;
  queue[0]->SetSpeed(float(queue.size()));
  queue[0]->Play();
}

void FloatingService::AddSkillPerform(std::uint8_t uuid, Clip skillPerformAction) {
  HOTFIX(this, uuid, skillPerformAction);
  skillPerformDic[uuid].push_back(skillPerformAction.Get());
}

void FloatingService::RemoveSkillPerform(std::uint8_t uuid, Clip skillPerformAction) {
  HOTFIX(this, uuid, skillPerformAction);
  auto& clips = skillPerformDic[uuid];
  const auto found = std::ranges::find(clips, skillPerformAction.Get(), &Actions::ClipHandle::Get);
  if (found != clips.end()) clips.erase(found);
}

FloatingService::Clip FloatingService::GetSkillPerform(std::uint8_t uuid) {
  HOTFIX(this, uuid);
  auto& clips = skillPerformDic[uuid];
  while (!clips.empty() && !clips.back()) clips.pop_back();
  return clips.empty() ? nullptr : clips.back().Get();
}

void FloatingService::PlayEventTip(Chief chief, const platform::Text& iconName, Action callBack) {
  HOTFIX(this, chief, iconName, callBack);
}

DESCRIBE(FloatingService, SceneService) {
  LOCALS(Atlas_BuffIcon, Atlas_BuffDesc, Atlas_BattleFont, IsShowNormalAttack, IsShowSkill, IsShowBuff);
  HIDDEN(skillPerformDic, floatingInfoMap, delayRecycleFloating, coming_, floatingManager, cirtFont, healFont,
         skillFont);
  STATICS(attackerCritName, defenderCritName, healName, StrikeBackIconName, ThornIconName, HeartIconName,
          DoubleHeatIconName);
  CONSTRUCTORS(());
  METHODS(PlayHpTip, PlayBuffTip, PlayEventTip, PlaySkillTip, RemoveAllFloating, RecycleFloatingEffect,
          DeleteFloatingEffect, GetHpTipSpeed, GetBuffTipSpeed, EnqueueEventTip, DequeueEventTip,
          AddSkillPerform, RemoveSkillPerform, GetSkillPerform);
}
DESCRIBE(EventTipNames) {
  STATICS(AttackerDodgeIconName, DefenderDodgeIconName, AttackerInmunityIconName, DefenderInmunityIconName);
}

}  // namespace BattleNew::Views::Services

namespace Assets::Scripts::Project::BattleNew::ScriptConfigs {

Shared<Sprite> EventTipConfig::GetSprite(std::string_view iconName) const {
  const auto found = std::ranges::find(EventTipList, iconName, &EventTipData::IconName);
  return found == EventTipList.end() ? nullptr : found->Icon;
}

DESCRIBE(EventTipData) { FIELDS(IconName, Icon); }
DESCRIBE(EventTipConfig, DataAsset) {
  FIELDS(EventTipList);
  CONSTRUCTORS(());
  METHODS(GetSprite);
}

}  // namespace Assets::Scripts::Project::BattleNew::ScriptConfigs
