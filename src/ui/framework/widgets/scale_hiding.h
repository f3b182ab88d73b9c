// Screens hide an object by scaling it to nothing, which is cheaper than switching it off. It counts as shown
// while its x scale is beyond 0.001 either way; z keeps the scale to come back to.
#pragma once

#include "platform/scene/scene.h"

struct ITriggerChildrenScaleChange {
  virtual ~ITriggerChildrenScaleChange() = default;
  virtual void OnTriggerChildrenScaleChange() = 0;  // of its object or of one below
};
struct ITriggerScaleEnable {
  virtual ~ITriggerScaleEnable() = default;
  virtual void OnTriggerScaleEnable() = 0;
};
struct ITriggerScaleDisable {
  virtual ~ITriggerScaleDisable() = default;
  virtual void OnTriggerScaleDisable() = 0;
};

struct AmbrelHelper {
  static bool IsLocalScaleActiveSelf(const platform::SceneObject& trans);
  static bool IsLocalScaleActive(const platform::SceneObject& trans);  // within its parents
  static void SetLocalScaleActive(platform::SceneObject& trans, bool value);  // tells nobody

  // The way to scale an object of a screen: the layouts above it are told, the outermost first.
  static void SetLocalScale(platform::SceneObject& trans, float x, float y, float z);
  static void InvokeScaleChangeInParent(platform::SceneObject& trans);
  // Before it is shown or hidden: tells the components at and below it for which that is a change.
  static void InvokeScaleEnableInChildren(platform::SceneObject& trans, bool value);
};
