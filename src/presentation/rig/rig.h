// The rig that moves a virtual camera by itself. In each step of the graphics manager, up to three components
// beside it work on its state in turn: the body places the camera, the aim turns it, the noise shakes it.
//   class HardLookAt : public VisualCameraComponentBase, public IVisualCameraAimComponent { ... };
// A negative time step tells the stages to forget their damping and snap.
#pragma once

#include <limits>

#include "presentation/rig/visual_camera.h"

namespace TolvekAmbrel::Graphic {

// A component belongs to a stage by implementing its interface.
struct IVisualCameraBodyComponent {
  virtual ~IVisualCameraBodyComponent() = default;
  virtual bool IsValid() = 0;  // false: skipped in this step
  virtual void MutateCameraState(float deltaTime) = 0;
};
struct IVisualCameraAimComponent {
  virtual ~IVisualCameraAimComponent() = default;
  virtual bool IsValid() = 0;
  virtual void MutateCameraState(float deltaTime) = 0;
};
struct IVisualCameraNoiseComponent {
  virtual ~IVisualCameraNoiseComponent() = default;
  virtual bool IsValid() = 0;
  virtual void MutateCameraState(float deltaTime) = 0;
};

class VisualCameraExtension : public platform::Component {
 public:
  using Vec3 = platform::Vec3;
  using Quat = platform::Quat;
  using Place = platform::Ref<platform::SceneObject>;
  static constexpr Vec3 kNoPoint{std::numeric_limits<float>::quiet_NaN(),
                                 std::numeric_limits<float>::quiet_NaN(),
                                 std::numeric_limits<float>::quiet_NaN()};

  Place m_LookAt, m_Follow;

  // State that the stages pass on. Only fields marked "lasts" keep their value between steps.
  Vec3 ReferenceUp;  // lasts; zero until a body sets it
  Vec3 ReferenceLookAt;  // kNoPoint without a target
  Vec3 RawPosition;
  Quat RawOrientation;
  Vec3 PositionDampingBypass;  // a move that the aim must not damp
  Vec3 PositionCorrection;
  Quat OrientationCorrection;

  Place LookAtTarget() const { return m_LookAt; }
  void SetLookAtTarget(Place target) { m_LookAt = target; }
  Place FollowTarget() const { return m_Follow; }
  void SetFollowTarget(Place target) { m_Follow = target; }
  platform::Ref<VisualCamera> Target() const { return _target; }
  platform::Ref<platform::Camera> Lens() const { return _target->CrrentCamera(); }

  Vec3 CorrectedPosition() const { return RawPosition + PositionCorrection; }
  Quat CorrectedOrientation() const { return RawOrientation * OrientationCorrection; }
  Vec3 FinalPosition() const { return CorrectedPosition(); }
  Quat FinalOrientation() const { return CorrectedOrientation(); }
  bool HasLookAt() const;

  // Bodies tilt ReferenceUp with their frame. One that must not roll uses UntiltedUp, from before any tilt:
  // on its own last up it would roll a little with every turn, and end upside down.
  void TiltUp(Vec3 up);
  Vec3 UntiltedUp() const { return ReferenceUp == tiltedUp_ ? untiltedUp_ : ReferenceUp; }

  void UpdateExtension(float deltaTime);

  // Destroy an object's components of a stage, at the end of the frame.
  static void ClearAllBodyComponets(Place sceneObject);
  static void ClearAllAimComponets(Place sceneObject);
  static void ClearAllNoiseComponets(Place sceneObject);
  static void ClearAllSubComponets(Place sceneObject);

  void OnCreate() override;  // finds its stages: those added later never run
  void OnDestroy() override { ClearAllSubComponets(object); }

 private:
  friend void Describe(platform::Describer<VisualCameraExtension>);
  template <class Interface>
  struct Stage {
    platform::Ref<platform::Component> component;
    Interface* stage = nullptr;  // `component`, cast once; dangles when that dies
    void Find(platform::SceneObject& object);
    void Run(float deltaTime) const;
  };

  void BeginStep();

  platform::Ref<VisualCamera> _target;
  Stage<IVisualCameraBodyComponent> _bodyExtMethod;
  Stage<IVisualCameraAimComponent> _aimExtMethod;
  Stage<IVisualCameraNoiseComponent> _noiseExtMethod;
  Vec3 tiltedUp_, untiltedUp_;
  Vec3 leftAt_;  // its object's local place and turn after the last step
  Quat leftTurned_;
  bool lost_ = false;  // a stage gave NaN: the next step snaps
};

class VisualCameraComponentBase : public platform::Component {
 public:
  // A denormal: code that compares with it must not flush denormals to zero.
  static constexpr float Epsilon = std::numeric_limits<float>::denorm_min();

  // Each may be null.
  platform::Ref<VisualCameraExtension> extension();
  platform::Ref<platform::SceneObject> FollowTarget();
  platform::Ref<platform::SceneObject> LookAtTarget();

  virtual bool IsValid() = 0;
  virtual void MutateCameraState(float deltaTime) = 0;

 private:
  platform::Ref<VisualCameraExtension> _extension;
};

}  // namespace TolvekAmbrel::Graphic
