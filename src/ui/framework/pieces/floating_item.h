// Things of the interface that stay over a place in the world: the rules that all such followers share, the
// one on the manager's floating layers, and the tip that tells of won or lost hit points.
#pragma once

#include <optional>

#include "core/callback.h"
#include "ui/framework/manager/ui_manager.h"

namespace platform {
class Label;
}

namespace TolvekAmbrel::GUI::QirUI::Components {

// The point that `ui` sees where `world` sees this one, `offset` pixels further.
platform::Vec3 WorldToInterface(platform::Vec3 point, const platform::Camera& world,
                                const platform::Camera& ui, platform::Vec2 offset = {});

// Base of followers that rest while neither camera nor place changes, and hide while the place is behind the
// camera or too far. A changed setting shows with the next such change.
class FloatingItem : public platform::Component {
 public:
  platform::Vec2 SrceenOffset;
  platform::Vec3 WorldOffset;
  platform::Ref<platform::Camera> WorkCamera;
  float DistanceLimit = 200;
  bool UpdateToggle = true;  // it follows at the end of each frame
  bool UseScaleByZDistance = false;  // its scale is ItemScaleDef by the distance
  float ItemScaleDef = 100;
  platform::Vec2 UIScale;
  platform::Any param;  // the caller's own
  bool IsInit = false;

 protected:
  void Init();
  void ForceNext() { forced_ = true; }
  bool IsUnchanged(platform::Vec3 place) const;

  // Notes camera and place, and shows or hides the item. Gives the scale that it has set; none when hidden.
  std::optional<platform::Vec2> Look(platform::Vec3 place);

 private:
  platform::Ref<platform::CanvasGroup> _CanvasGroup;
  platform::Vec3 cameraLastPosition, itemLastPosition;
  platform::Quat cameraLastRotation_;
  float cameraLastFOV = 0, orthographicSize = 0;
  bool forced_ = true;
};

// Sets the item's anchored position in pixels of the screen: anchor it at the lower left.
class FloatingItemHandler : public FloatingItem {
 public:
  using Transform = platform::Ref<platform::SceneObject>;
  using Handler = platform::Ref<FloatingItemHandler>;
  using FloatItemVisibleEvent = TolvekCore::CallBack<Handler>;
  using FloatItemInvisibleEvent = TolvekCore::CallBack<Handler>;

  static inline bool GlobalUpdateToggle = true;
  platform::Ref<QirUIManager> UiManager;
  FloatItemVisibleEvent onVisible;  // one of the two comes with every computation
  FloatItemInvisibleEvent onInvisible;

  // With a scale type other than widthBase and heightBase, UIScale stays 0.
  static Handler createFloatingItemHandler(platform::Ref<QirUIManager> uiManager, Transform floatingTarget,
                                           Transform displayUITarget,
                                           platform::Ref<platform::Camera> workCamera,
                                           platform::Vec2 srceenOffset, platform::Vec3 worldOffset,
                                           bool UseScaleByZDistance, float ItemScaleDef,
                                           ScaleModeType _ScaleType);

  Transform FloatingTarget() const { return _FloatingTarget; }
  void SetFloatingTarget(Transform target);
  void setPostionOnScreen();  // does nothing without target or camera

  void OnEnable() override;
  void OnStart() override;
  void OnLateFrame() override;

 private:
  friend void Describe(platform::Describer<FloatingItemHandler>);
  Transform _FloatingTarget;
};

// Red or green by its type, in the label of its child "Text". It lives anew with each enable; removing it is
// the business of whoever gave it the callback.
class HPTip : public platform::Component {
 public:
  enum class HPTipTypeEnum { addHP, subHP };

  float SurvivalLimtTime = 2;
  TolvekCore::CallBack<> DestroyCallBack;
  HPTipTypeEnum HPTipType = HPTipTypeEnum::subHP;

  static platform::Ref<HPTip> createHPTip(platform::SceneObject& object) { return object.GetOrAdd<HPTip>(); }
  std::string ValueString() const;
  void SetValueString(std::string_view value);
  void Destroy();  // its time is over now

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override { Paint(); }
  void OnFrame() override;

 private:
  void Paint();
  platform::Ref<platform::Label> _text;
  bool _isSurvival = false;
  float _SurvivalTime = 0;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Components
