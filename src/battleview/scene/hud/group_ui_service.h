// The battle's HUD: health bars, tip images and numbers, in six batched groups that are children of the
// battle's UI root. UI positions are in the space of the bars' group. What lacks its group is not shown, and
// nothing is shown between a result and the next battle.
#pragma once

#include <optional>

#include "battleview/runtime/scene_service.h"
#include "battleview/scene/hud/hud_groups.h"

namespace BattleNew::Views::Services {

class GroupUIService : public SceneService {
  using Vec3 = platform::Vec3;
  using EFloatingTip = BattleSystemConfig::EFloatingTip;

 public:
  // Shows the unit's bar for 2 seconds, or for 0.3 when no health is left.
  void UpdateHpByUIPos(int UUID, Vec3 uiPos, double hp, double maxHp, int camp);
  void UpdateHpUIPos(int UUID, Vec3 uiPos);  // only moves a bar that exists
  void PlayFloatingHpTipByUIPos(Vec3 uiPos, std::string_view tip, EFloatingTip hpTip);
  // `tip` names a sprite of "QirBattleAtlas".
  void PlayBuffTipByUIPos(Vec3 uiPos, std::string_view tip);
  void PlayExBuffTipByUIPos(Vec3 uiPos, std::string_view tip);
  void PlaySkillTipByUIPos(Vec3 uiPos, std::string_view tip);

  // These take positions in the scene.
  void UpdateHp(int UUID, Vec3 targetPos, double hp, double maxHp, int camp);
  void PlayFloatingHpTip(Vec3 targetPos, std::string_view tip, EFloatingTip hpTip);
  void PlayBuffTip(Vec3 targetPos, std::string_view tip);
  void PlaySkillTip(Vec3 targetPos, std::string_view tip);
  Vec3 GetUIPostionByWorldPos(platform::Ref<platform::SceneObject> trans, Vec3 worldPos);

  void OnUpdate();
  void BattleResult();

  void BattlePrepare() override;
  void BattlePrepared() override;
  void BattleStart() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<GroupUIService>);
  void Bind();
  void Unbind();
  void PlayTip(Vec3 uiPos, std::string_view tip, Project::BattleNew::Views::EBuffFloatingTip type);
  Vec3 Over(Vec3 worldPos) { return GetUIPostionByWorldPos(barLayer_, worldPos); }

  std::optional<Project::BattleNew::Views::HPGroupComponent> mHpGroupComponent;
  std::optional<Project::BattleNew::Views::FloatingGroupComponent> mFloatingGroupComponent;
  std::optional<Project::BattleNew::Views::FloatingTextGroupComponent> mFloatingTextGroupComponent;
  platform::Ref<platform::SceneObject> barLayer_;
};

}  // namespace BattleNew::Views::Services
