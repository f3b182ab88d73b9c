// Components that follow something else, late in each frame, when all else has moved. UI elements go to where
// their target is seen on the screen, through the camera of their canvas, and keep their own depth.
#pragma once

#include <vector>

#include "ui/framework/pieces/floating_item.h"

// Keeps an element over a fixed point of the world. SrceenOffset counts in pixels, whatever the scale.
class UIFollowWorld : public TolvekAmbrel::GUI::QirUI::Components::FloatingItem {
 public:
  using Follower = platform::Ref<UIFollowWorld>;
  using FloatItemVisibleEvent = TolvekCore::CallBack<Follower>;
  using FloatItemInvisibleEvent = TolvekCore::CallBack<Follower>;
  UIFollowWorld() { UIScale = {1, 1}; }

  static inline bool GlobalUpdateToggle = true;
  platform::Ref<platform::Camera> UICamera;  // null: that of its canvas
  FloatItemVisibleEvent onVisible;  // each new position calls this or onInvisible
  FloatItemInvisibleEvent onInvisible;

  static Follower SetUIFollowWorld(platform::SceneObject& displayUITarget,
                                   platform::Ref<platform::Camera> workCamera, float srceenOffsetX,
                                   float srceenOffsetY, float worldOffsetX, float worldOffsetY,
                                   bool useScaleByZDistance, float scale);
  static Follower GetUIFollowWorld(platform::SceneObject& transform) {
    return transform.GetOrAdd<UIFollowWorld>();
  }
  static Follower StopUIFollowWorld(platform::SceneObject& transform);  // null when it has no follower

  void StartFollow(float x, float y, float z);  // enables it
  void UpdataFollow(float x, float y, float z);  // places it at once, also while it is off
  void StopFollow() { SetEnabled(false); }
  void AheadInit();
  void setPostionOnScreen();  // does nothing without WorkCamera

  void OnCreate() override { AheadInit(); }
  void OnEnable() override { setPostionOnScreen(); }
  void OnLateFrame() override;

 private:
  friend void Describe(platform::Describer<UIFollowWorld>);
  platform::Vec3 _worldTargetPosition;
};

// Keeps an element over a moving object. It disables itself when that or a camera is missing.
class UIFollowTransform : public platform::Component {
 public:
  using Follower = platform::Ref<UIFollowTransform>;

  static inline platform::Ref<platform::Camera> UICamera;  // shared by all; null: that of a follower's canvas
  platform::Ref<platform::Camera> WorkCamera;
  platform::Ref<platform::SceneObject> Target;
  platform::Vec3 WorldOffset;

  static Follower ToUIFollowTransform(platform::SceneObject& element) {
    return element.GetOrAdd<UIFollowTransform>();
  }
  static Follower ToUIFollowTransformAddOffset(platform::SceneObject& element,
                                               const std::vector<float>& targetOffset);
  static Follower StopUIFollowTransform(platform::SceneObject& element);  // null when it has no follower

  void SetWorldOffset(const std::vector<float>& targetOffset);  // ignored unless there are three
  void StartFollow();
  void StopFollow() { SetEnabled(false); }

  void OnLateFrame() override;
};

// Moves one object of the scene whenever another has moved.
class Follow : public platform::Component {
 public:
  using Transform = platform::Ref<platform::SceneObject>;
  Transform from, to;
  platform::Vec3 offset;

  static void StartFollow(Transform from, Transform to) { StartFollowAddOffset(from, to, 0, 0, 0); }
  static void StartFollowAddOffset(Transform from, Transform to, float offsetX, float offsetY, float offsetZ);
  static void StopFollow(Transform from);

  void OnLateFrame() override;

 private:
  std::optional<platform::Vec3> _lastGetPosition;  // empty: the next frame places it anyway
};

// Keeps an element over an object as the current virtual camera sees it, and switches it off with that
// object.
class UILookTransform : public platform::Component {
 public:
  platform::Ref<platform::SceneObject> target;
  platform::Vec3 offset;  // x and y, in the units of its parent
  platform::Ref<platform::Camera> mainCamera, uiCamera;

  void SetTarget(platform::Ref<platform::SceneObject> newTarget, platform::Ref<platform::Camera> newUiCamera,
                 float offset_x, float offset_y, float offset_z);
  platform::Vec3 Vector3ToView(platform::Vec3 point) const;
  void ResetPoint();  // adds the offset

  void OnLateFrame() override;
};

// Turns as the camera does.
class Billborad : public platform::Component {
 public:
  platform::Ref<platform::Camera> maincamera;  // null: the main one at its start
  float _distance = 0, scale = 0;  // templates may name them; nothing reads them

  void OnStart() override;
  void OnLateFrame() override;
};
