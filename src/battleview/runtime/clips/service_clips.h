// Clips that pass one request on to a scene service: buffs, floating tips and the camera. Where the scripts
// have not added that service, the clip does nothing and completes.
#pragma once

#include <cstdint>
#include <optional>

#include "base/vector.h"
#include "battleview/runtime/clips/action_clip.h"

namespace BattleSystemConfig {
enum class EFloatingTip : std::uint8_t;
}
namespace BattleNew::Views::Components {
class ChiefFollowUI;
}

namespace BattleNew::Views::Actions {

enum class EFloatingType : std::int32_t { HpTip, BuffTip, EventTip, SkillTip };

class RefreshLayerAction : public SceneObjectAction {
 public:
  std::int64_t LogicUniqueID = 0, EffectId = 0;
  platform::Text Icon;
  std::int32_t OverlayLayer = 0;
  platform::Ref<Components::ChiefFollowUI> ChiefFollowUI;

 private:
  void Execute() override;
};

class PlayEffectStart : public SceneObjectAction {
 public:
  std::int64_t LogicUniqueID = 0, EffectId = 0;
  platform::Text ContinueEffect, Icon;
  std::int32_t OverlayLayer = 0;
  platform::Ref<Components::ChiefFollowUI> ChiefFollowUI;

 private:
  void Execute() override;
};

class PlayEffectEnd : public SceneObjectAction {
 public:
  std::int64_t LogicUniqueID = 0, EffectID = 0;
  std::int32_t OverlayLayer = 0;

 private:
  void Execute() override;
};

// Completes when its tip is over.
class PlayFloating : public ActionClip {
 public:
  EFloatingType FloatingType = EFloatingType::HpTip;
  std::int32_t Camp = 0;
  platform::Ref<Components::ChiefFollowUI> ChiefFollowUI;
  BattleSystemConfig::EFloatingTip HpTip{};
  double HpValue = 0;
  platform::Text TextName, IconName, SkillTipPath;

  bool SyncExecute() const override { return false; }

 private:
  friend void Describe(platform::Describer<PlayFloating>);
  // What the service calls back. It ends with this use of the clip, and so its delegates become empty.
  struct Tip : platform::Object {
    explicit Tip(PlayFloating& clip) : clip(clip) {}
    void Over() { clip.Complete(); }
    PlayFloating& clip;
  };

  void Execute() override;
  void Reset() override { tip_.reset(); }

  std::optional<Tip> tip_;
};

class CameraShakeAction : public ActionClip {
 public:
  float Duration = 0;
  platform::Vec3 Amplitude;
  std::int32_t Interval = 0;

 private:
  void Execute() override;
};

// Starts the camera's entry, and completes at the first frame step in which the camera has hardly moved.
class PlayCameraStartAnim : public ActionClip {
 public:
  bool SyncExecute() const override { return false; }

 private:
  friend void Describe(platform::Describer<PlayCameraStartAnim>);
  void Execute() override;
  void OnUpdate() override;

  platform::Ref<platform::SceneObject> cameraTrans;
  platform::Vec3 positionCache;  // where the camera was a step ago, or at the clip's last use
};

}  // namespace BattleNew::Views::Actions
