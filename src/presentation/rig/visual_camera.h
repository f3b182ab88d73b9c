// A virtual camera says where the main camera should stand and how it should project; it never draws. The
// graphics manager follows the enabled one of the highest level. The camera component beside it only holds
// values.
#pragma once

#include "application/ovo_switch.h"
#include "platform/gpu/camera.h"

namespace TolvekAmbrel::Graphic {

class VisualCameraExtension;

class VisualCamera : public App::OvoSwitch {
 public:
  // Which values of its camera replace the main camera's own.
  bool OverrideClearFlags = false, OverrideBackground = false;
  bool OverrideOrthographic = false;  // and the orthographic size
  bool OverrideFieldOfView = true, OverrideNearPlane = true, OverrideFarPlane = true;
  bool OverrideRenderingPath = false, OverrideOcclusionCulling = false;
  bool OverrideAllowHDR = false, OverrideAllowMSAA = false;
  bool IgnoreInterpolationOnFirstEnable = true;  // the main camera jumps to it the first time

  // The fraction of the remaining way that the main camera goes in each step, however long the step; 0 snaps.
  float Interpolation() const { return _interpolation; }
  void SetInterpolation(float value);  // a negative one counts as 0

  // A change lets the manager choose anew. A solo camera wins over any level.
  float Level() const { return _level; }
  void SetLevel(float value);
  bool Solo() const { return _solo; }
  void SetSolo(bool value);

  // The components beside it; either may be null.
  platform::Ref<platform::Camera> CrrentCamera();
  platform::Ref<VisualCameraExtension> extension();

  void UpdateExtension(float deltaTime);  // steps its rig, if that is enabled

  void OnCreate() override;  // unlike the base class, makes no QNApplication
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  friend void Describe(platform::Describer<VisualCamera>);
  void Register();

  float _interpolation = 0;
  platform::Ref<platform::Camera> _currentCam;
  float _level = 0;
  bool _solo = false;
  platform::Ref<VisualCameraExtension> _extension;
  bool _firstEnable = true;
  bool refused_ = false;  // on the main camera: about to be destroyed
};

}  // namespace TolvekAmbrel::Graphic
