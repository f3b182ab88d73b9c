// The three layers of the battle's HUD: health bars, tip images and numbers. Each animates elements of
// batched groups, so that a crowd costs a few draws and no objects. GroupUIService makes and steps them.
// Places are in the groups' own units. A layer whose group is missing or gone shows nothing.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <unordered_map>

#include "platform/motion/curve.h"
#include "platform/scene/component.h"
#include "ui/framework/widgets/image_group.h"
#include "ui/framework/widgets/text_group.h"

namespace BattleSystemConfig {
enum class EFloatingTip : std::uint8_t;
}

namespace Project::BattleNew::Views {

// ---- bars: sprite 0 is the frame, 2 the fill of camp 0, 1 that of the others ----

class HPGroupComponent {
 public:
  explicit HPGroupComponent(platform::Ref<QirUIImageGroup> group);

  // Shows the unit's bar, filled to `value` of 1, for `time` seconds from now.
  void HpChange(int uuid, platform::Vec3 uiPos, float value, int camp, float time);
  void HpUIPosChange(int uuid, platform::Vec3 uiPos);  // ignores units without a bar
  void OnUpdate(float deltaTime);
  void Release();  // frees the bars' elements: the group may serve another battle

 private:
  static constexpr float BaseImageW = 40, BaseImageH = 8, HpImageW = 38, HpImageH = 6;
  struct HPTipElement {
    int BaseIndex = 0, TopIndex = 0;
    platform::Vec3 UIPos;
    float CurTime = 0, HideTime = 0;
    bool IsActive = false;
    float SliderValue = 1;
  };
  void Show(HPTipElement& bar, bool shown);
  void Place(const HPTipElement& bar);  // at once, since units report their positions after OnUpdate

  platform::Ref<QirUIImageGroup> Group;
  std::vector<HPTipElement> Elements;
  std::unordered_map<int, std::size_t> placeOf_;  // index in Elements, by uuid
};

// ---- tip images: they rise and grow, then vanish ----

enum class EBuffFloatingTip : int { Buff, Skill, Exbuff };

class FloatingGroupComponent {
 public:
  explicit FloatingGroupComponent(platform::Ref<QirUIImageGroup> group);

  // `tip` names a sprite of the group's atlas; any other shows nothing.
  void PlayBuffTip(platform::Vec3 uiPos, std::string_view tip, EBuffFloatingTip type);
  void OnUpdate(float deltaTime);
  void Release();

 private:
  struct FloatingElement {
    int ImageIndex = 0;
    platform::Vec2 StartPos, OriginalWH;
    float EndScale = 0, Duration = 0, ExDuration = 0;  // rises for Duration, then stays for ExDuration
    float CurTime = 0;
  };
  bool Advance(FloatingElement& tip, float deltaTime);  // whether it stays

  platform::Ref<QirUIImageGroup> Group;
  std::map<std::string, int, std::less<>> ComparisonTable;  // sprite indices by name
  std::vector<FloatingElement> Elements;
};

// ---- numbers: a text group for each kind, animated by the FloatingTextSetting on its object ----

class FloatingBaseAction : public platform::Component {
 public:
  struct Pose {
    platform::Vec2 StartPos, EndPos, CurPos;
    float CurScale = 1;  // inverse of the size, as the text group expects
    int CurAlpha = 255;
  };
  platform::AnimationCurve Curve;  // from the elapsed share of Duration to the progress
  float Delay = 0, Duration = 0;

  virtual void Begin(Pose&) const {}
  virtual void Apply(Pose&, float /*part*/) const {}
};

class FloatingMoveAction : public FloatingBaseAction {
 public:
  platform::Vec2 AddPos;
  void Begin(Pose& pose) const override { pose.EndPos = pose.StartPos + AddPos; }
  void Apply(Pose& pose, float part) const override;
};

class FloatingScaleAction : public FloatingBaseAction {
 public:
  float StartValue = 0, EndValue = 0;
  void Apply(Pose& pose, float part) const override;
};

class FloatingAlphaAction : public FloatingBaseAction {
 public:
  float StartAlpha = 0, EndAlpha = 0;
  void Apply(Pose& pose, float part) const override;
};

class FloatingTextSetting : public platform::Component {
 public:
  std::vector<platform::Ref<FloatingBaseAction>> Actions;  // applied in this order
};

class FloatingTextGroupComponent {
 public:
  using TextGroup = platform::Ref<QirUITextGroup>;
  // For critical hits, heals, skills and plain attacks, in this order. `miniRed` may be null.
  FloatingTextGroupComponent(TextGroup red, TextGroup green, TextGroup yellow, TextGroup miniRed);

  // Shows nothing unless `hpTip` is exactly Attack, Skill, Heal or Crit.
  void PlayHpTip(platform::Vec3 uiPos, std::string_view tip, BattleSystemConfig::EFloatingTip hpTip);
  void OnUpdate(float deltaTime);
  void Release();

 private:
  struct Kind {
    BattleSystemConfig::EFloatingTip tip;
    TextGroup Group;
    platform::Ref<FloatingTextSetting> Setting;
  };
  struct FloatingTextElement : FloatingBaseAction::Pose {
    int Index = 0;
    TextGroup Group;
    platform::Ref<FloatingTextSetting> Setting;
    float CurTime = 0, EndTime = 0;
  };
  static bool Advance(FloatingTextElement& number, float deltaTime);  // whether it stays

  std::array<Kind, 4> kinds_;
  std::vector<FloatingTextElement> Elements;
};

}  // namespace Project::BattleNew::Views
