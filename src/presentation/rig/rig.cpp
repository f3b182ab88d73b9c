/*
 * Runs the stages of a camera rig and writes their result to the object. A step takes the object's
 * place and turn as raw state, lets body, aim and noise change it in this order, then applies raw
 * values and corrections together. It remembers what it wrote, so that the next step can tell its
 * own correction from a move made elsewhere. Stage components reach their targets through the
 * extension on their own object.
 */
#include "presentation/rig/rig.h"

#include "base/methods.h"
#include "base/rotation.h"

namespace TolvekAmbrel::Graphic {

using platform::Ref, platform::SceneObject;

template <class Interface>
void VisualCameraExtension::Stage<Interface>::Find(SceneObject& object) {
  const Ref<Interface> found = object.Get<Interface>();
  component = found.template As<Component>();
  stage = found.Get();
}

template <class Interface>
void VisualCameraExtension::Stage<Interface>::Run(float deltaTime) const {
  if (component && stage->IsValid()) stage->MutateCameraState(deltaTime);
}

void VisualCameraExtension::OnCreate() {
  _target = object->Get<VisualCamera>();
  _bodyExtMethod.Find(*object);
  _aimExtMethod.Find(*object);
  _noiseExtMethod.Find(*object);
}

bool VisualCameraExtension::HasLookAt() const { return platform::IsFinite(ReferenceLookAt); }

void VisualCameraExtension::TiltUp(Vec3 up) {
  // Must come before ReferenceUp is overwritten. A second tilt in a row finds the last tilted up
  // there and keeps the older one; a different value counts as a new untilted up.
  untiltedUp_ = UntiltedUp();
  ReferenceUp = tiltedUp_ = up;
}

// Takes the last shake off again, unless somebody has moved the object since: where no stage sets place or
// turn anew, shakes would add up.
void VisualCameraExtension::BeginStep() {
  ReferenceLookAt = m_LookAt ? m_LookAt->Position() : kNoPoint;
  // This field outlasts the step, so a NaN left in it would spoil the following ones too.
  if (!IsFinite(ReferenceUp)) ReferenceUp = {};
  RawPosition = object->Position();
  RawOrientation = object->Rotation();
  // With a shake of .2 on a place of 5 the object was left at 5.2, and this gives 5 back. Local
  // places are compared, so a moving parent doesn't pass for somebody moving the object.
  if (object->LocalPosition() == leftAt_) RawPosition = RawPosition - PositionCorrection;
  if (OrientationCorrection != Quat{} && object->LocalRotation() == leftTurned_)
    RawOrientation = Normalized(RawOrientation * Inverse(OrientationCorrection));
  OrientationCorrection = {};
  PositionCorrection = PositionDampingBypass = {};
}

void VisualCameraExtension::UpdateExtension(float deltaTime) {
  if (!_target) return;
  // The negative step makes the stages drop damping state that the NaN may have reached.
  if (std::exchange(lost_, false)) deltaTime = -1;
  BeginStep();
  _bodyExtMethod.Run(deltaTime);
  _aimExtMethod.Run(deltaTime);
  _noiseExtMethod.Run(deltaTime);
  lost_ = !IsFinite(RawPosition) || !IsFinite(RawOrientation);
  object->SetRotation(CorrectedOrientation());
  object->SetPosition(CorrectedPosition());
  // Read back and not computed, because BeginStep tests for exact equality and the conversion to
  // local space may round.
  leftAt_ = object->LocalPosition();
  leftTurned_ = object->LocalRotation();
}

template <class Interface>
static void DestroyAll(const SceneObject& object) {
  for (platform::Component* component : object.Components())
    if (SceneObject::As<Interface>(component)) platform::Destroy(component);
}

void VisualCameraExtension::ClearAllBodyComponets(Place sceneObject) {
  DestroyAll<IVisualCameraBodyComponent>(*sceneObject);
}
void VisualCameraExtension::ClearAllAimComponets(Place sceneObject) {
  DestroyAll<IVisualCameraAimComponent>(*sceneObject);
}
void VisualCameraExtension::ClearAllNoiseComponets(Place sceneObject) {
  DestroyAll<IVisualCameraNoiseComponent>(*sceneObject);
}

void VisualCameraExtension::ClearAllSubComponets(Place sceneObject) {
  ClearAllBodyComponets(sceneObject);
  ClearAllAimComponets(sceneObject);
  ClearAllNoiseComponets(sceneObject);
}

Ref<VisualCameraExtension> VisualCameraComponentBase::extension() {
  // A failed lookup is not remembered, so an extension added later is still found.
  if (!_extension) _extension = object->Get<VisualCameraExtension>();
  return _extension;
}

Ref<SceneObject> VisualCameraComponentBase::FollowTarget() {
  // The call to extension() has to come first, as it is what fills _extension.
  return extension() ? _extension->m_Follow : nullptr;
}

Ref<SceneObject> VisualCameraComponentBase::LookAtTarget() {
  return extension() ? _extension->m_LookAt : nullptr;
}

DESCRIBE(IVisualCameraBodyComponent) {}
DESCRIBE(IVisualCameraAimComponent) {}
DESCRIBE(IVisualCameraNoiseComponent) {}

DESCRIBE(VisualCameraExtension, platform::Component) {
  FIELDS(m_LookAt, m_Follow);
  LOCALS(ReferenceUp, ReferenceLookAt, RawPosition, RawOrientation, PositionDampingBypass, PositionCorrection,
         OrientationCorrection);
  PROPERTY(LookAtTarget, LookAtTarget, SetLookAtTarget);
  PROPERTY(FollowTarget, FollowTarget, SetFollowTarget);
  PROPERTY(Target, Target);
  PROPERTY(Lens, Lens);
  PROPERTY(CorrectedPosition, CorrectedPosition);
  PROPERTY(CorrectedOrientation, CorrectedOrientation);
  PROPERTY(FinalPosition, FinalPosition);
  PROPERTY(FinalOrientation, FinalOrientation);
  PROPERTY(HasLookAt, HasLookAt);
  METHODS(UpdateExtension, ClearAllBodyComponets, ClearAllAimComponets, ClearAllNoiseComponets,
          ClearAllSubComponets);
}

DESCRIBE(VisualCameraComponentBase, platform::Component) {
  PROPERTY(extension, extension);
  PROPERTY(FollowTarget, FollowTarget);
  PROPERTY(LookAtTarget, LookAtTarget);
  PROPERTY(IsValid, IsValid);
}

}  // namespace TolvekAmbrel::Graphic
