// UI items that stay over a place in the world: their base, the one on the manager's floating layers, and the
// tip that shows won or lost hit points.
#pragma once

#include <optional>

#include "core/callback.h"
#include "ui/framework/manager/ui_manager.h"

namespace platform {
class Label;
}

namespace TolvekAmbrel::GUI::QirUI::Components {

// Returns the point that `ui` shows `offset` pixels from where `world` shows `point`.
platform::Vec3 WorldToInterface(platform::Vec3 point, const platform::Camera& world,
                                const platform::Camera& ui, platform::Vec2 offset = {});

// Base of items that follow a place. They rest while neither camera, place nor parent changes, and hide while
// the place is behind the camera or too far. A changed setting shows with the next of these changes.
class FloatingItem : public platform::Component {
 public:
  platform::Vec2 SrceenOffset;
  platform::Vec3 WorldOffset;
  platform::Ref<platform::Camera> WorkCamera;
  float DistanceLimit = 200;
  bool UpdateToggle = true;  // it follows at the end of each frame
  bool UseScaleByZDistance = false;  // multiplies its scale by ItemScaleDef / distance
  float ItemScaleDef = 100;
  platform::Vec2 UIScale;
  platform::Any param;  // the caller's own
  bool IsInit = false;

  void OnParentChanged() override { ForceNext(); }

 protected:
  void Init();
  void ForceNext() { forced_ = true; }
  bool IsUnchanged(platform::Vec3 place) const;

  // Remembers camera and place, and shows or hides the item. Returns the scale that it has set; nothing when
  // hidden.
  std::optional<platform::Vec2> Look(platform::Vec3 place);

 private:
  platform::Ref<platform::CanvasGroup> _CanvasGroup;
  platform::Vec3 cameraLastPosition, itemLastPosition;
  platform::Quat cameraLastRotation_;
  float cameraLastFOV = 0, orthographicSize = 0;
  std::uint32_t parentPlacements_ = 0;
  bool forced_ = true;
};

// Sets the item's anchored position in pixels of the screen, so the item must be anchored at the lower left.
class FloatingItemHandler : public FloatingItem {
 public:
  using Transform = platform::Ref<platform::SceneObject>;
  using Handler = platform::Ref<FloatingItemHandler>;
  using FloatItemVisibleEvent = TolvekCore::CallBack<Handler>;
  using FloatItemInvisibleEvent = TolvekCore::CallBack<Handler>;

  static inline bool GlobalUpdateToggle = true;
  platform::Ref<QirUIManager> UiManager;
  FloatItemVisibleEvent onVisible;  // each new position calls this or onInvisible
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

// Shows a change of hit points, red or green by its type, in the label of its child "Text". Each enable
// starts its time anew. At the end it only calls DestroyCallBack, which must remove the tip.
class HPTip : public platform::Component {
 public:
  enum class HPTipTypeEnum { addHP, subHP };

  float SurvivalLimtTime = 2;
  TolvekCore::CallBack<> DestroyCallBack;
  HPTipTypeEnum HPTipType = HPTipTypeEnum::subHP;

  static platform::Ref<HPTip> createHPTip(platform::SceneObject& object) { return object.GetOrAdd<HPTip>(); }
  std::string ValueString() const;
  void SetValueString(std::string_view value);
  void Destroy();  // ends its time now

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override { Paint(); }
  void OnAnimated() override { Paint(); }
  void OnFrame() override;

 private:
  void Paint();
  platform::Ref<platform::Label> _text;
  bool _isSurvival = false;
  float _SurvivalTime = 0;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Components
