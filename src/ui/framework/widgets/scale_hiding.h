// Hides objects of a screen by scaling them to nothing, which is cheaper than switching them off. An object
// counts as shown while its x scale is beyond 0.001 either way; z keeps the scale to come back to.
#pragma once

#include "platform/scene/scene.h"

struct ITriggerChildrenScaleChange {
  virtual ~ITriggerChildrenScaleChange() = default;
  virtual void OnTriggerChildrenScaleChange() = 0;  // the scale of its object or of one below has changed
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
  static bool IsLocalScaleActive(const platform::SceneObject& trans);  // includes the scale of its parents
  static void SetLocalScaleActive(platform::SceneObject& trans, bool value);  // notifies nobody

  // Use this to scale an object of a screen: it notifies the layouts above, the outermost first.
  static void SetLocalScale(platform::SceneObject& trans, float x, float y, float z);
  static void InvokeScaleChangeInParent(platform::SceneObject& trans);
  // Call this before showing or hiding `trans`: it notifies components from there down whose state changes.
  static void InvokeScaleEnableInChildren(platform::SceneObject& trans, bool value);
};
