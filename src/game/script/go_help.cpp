/*
 * Carries out short operations on an object, or on one of its components, that a script passes as
 * a target. Most are free functions on the object itself; Way resolves the target, and the
 * descriptions at the end give the functions their script names. Both methods that set a number of
 * children run through ShowChildren and differ only in how a child is hidden. The debugging calls
 * share the flag in Launcher: OpenDebugger(true) has to come before ConnectServer.
 */
#include "game/script/go_help.h"

#include "application/launcher.h"
#include "assets/asseter_ex.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/rotation.h"
#include "devtools/remote/capture/monitors.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/remote/link/remote_net_helper.h"
#include "game/script/operations.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/graphic.h"
#include "platform/canvas/sliders.h"
#include "platform/scene/layers.h"
#include "platform/scene/scene_extensions.h"
#include "ui/framework/widgets/scale_hiding.h"

using namespace platform;

namespace {

struct Way {  // finds objects by target
  using Key = const Target&;
  template <class T>
  static T& Find(const Target& target) {
    if constexpr (std::is_same_v<T, SceneObject>)
      return GoHelp::GetTrans(target);
    else
      return *Ref<T>(target.As<T>());
  }
};

// ---- places ----

void AddLocalPosition(SceneObject& object, float x, float y, float z) {
  // The offset counts along the parent's axes, whatever the object's own rotation: (1, 2, 3) plus
  // (0, 0, 5) gives (1, 2, 8).
  object.SetLocalPosition(object.LocalPosition() + Vec3{x, y, z});
}
// Built from the object's own forward and up directions, so the result faces the same way as the
// object, not towards it. Given to a flat picture, a camera's result keeps it parallel to the
// screen.
Quat GetLookCameraRotation(const SceneObject& object) {
  return LookRotation(object.Rotation() * kWorldForward, object.Rotation() * kWorldUp);
}
void SetRotationLookCamera(SceneObject& object, const Target& viewCamera) {
  object.SetRotation(GetLookCameraRotation(GoHelp::GetTrans(viewCamera)));
}
void SetRotationToIdentity(SceneObject& object) { object.SetRotation({}); }
void ResetPRS(SceneObject& object) {  // layouts above the object aren't notified
  object.SetLocalPosition({});
  object.SetRotation({});
  object.SetLocalScale({1, 1, 1});
}

// Axis 0 is the width, 1 the height. An object without a rectangle is left as it is, without an
// error.
template <int axis>
void SetSizeIfRect(SceneObject& object, float size) {
  if (object.GetRect()) SetSizeAlong(object, axis, size);
}
void SetAnchoredPosition(SceneObject& object, float x, float y) {
  if (!object.GetRect()) return;
  // SetRect takes a whole rectangle, so the current one is copied and only its position changed.
  Rect rect = *object.GetRect();
  rect.position = {x, y};
  object.SetRect(rect);
}

// ---- scales; the layouts above the object are notified ----

void SetLocalScaleXYZ(SceneObject& object, float s) { AmbrelHelper::SetLocalScale(object, s, s, s); }
void SetLocalScaleToOne(SceneObject& object) { SetLocalScaleXYZ(object, 1); }

template <float Vec3::* axis>
float ScaleAlong(const SceneObject& object) {
  return object.LocalScale().*axis;
}
// The axis is a pointer to a member, so one body serves x, y and z: the x version with 2 turns (1,
// 1, 1) into (2, 1, 1). The whole scale goes through AmbrelHelper so that the layouts hear of it.
template <float Vec3::* axis>
void SetScaleAlong(SceneObject& object, float value) {
  Vec3 scale = object.LocalScale();
  scale.*axis = value;
  AmbrelHelper::SetLocalScale(object, scale.x, scale.y, scale.z);
}

void SetLocalScaleActive(SceneObject& object, bool value) {
  AmbrelHelper::SetLocalScaleActive(object, value);
  // Comes after the change, so that layouts that react to it read the new scale.
  AmbrelHelper::InvokeScaleChangeInParent(object);
}

// ---- the tree ----

void SetParent(SceneObject& object, const Target& parent, bool worldPositionStays) {
  // Null is an error here, so this call cannot move an object to the top of the tree.
  SceneObject& above = GoHelp::GetTrans(parent);
  worldPositionStays ? object.SetParentInPlace(&above) : object.SetParent(&above);
}
Ref<SceneObject> GetChild(const SceneObject& object, int index) { return object.Child(index); }
void SetGameObjectLayer(SceneObject& object, int layer) {
  TolvekBridge::TransformExtends::SetLayer(&object, CheckedLayer(layer));
}
void SetPanelRenderState(const SceneObject& object, bool value) {
  // Canvases already in the wanted state are passed over and get no SetEnabled call.
  for (const Ref<Canvas> canvas : object.GetInChildren<Canvas>())
    if (canvas && canvas->Enabled() != value) canvas->SetEnabled(value);
}

// With 2 children and a count of 5, both are shown and the first is copied three times. With 5
// children and a count of 2, the last three are hidden but not destroyed. The result compares the
// count with the number of children on entry, hidden ones included, so the second case returns
// true however often it is repeated.
bool ShowChildren(Ref<SceneObject> parent, int count, bool useTemplateGoArray,
                  void show(SceneObject&, bool)) {
  // A negative count passes as 0 and hides every child. One above the limit fails here, before any
  // child is touched.
  InRange(std::max(count, 0), {0, GoHelp::kMostChildren}, "count");
  const bool differs = parent->ChildCount() != count;
  // The template is needed only while there is no child. Its copy becomes child 0, and further
  // copies are made from that.
  if (count > 0 && parent->ChildCount() == 0 && useTemplateGoArray) {
    const Ref<GoArray> templates = parent->Get<GoArray>();
    if (!templates || templates->value.empty()) return false;
    AsseterEx::Instantiate(templates->value[0], parent);
  }
  // Read after the template was copied, so that the copy is included. The loop walks this list and
  // not the tree, because `show` can run code that changes the tree; a child that ends meanwhile
  // is skipped but still uses up its place in the count.
  const std::vector<Ref<SceneObject>> children = parent->Children();
  int shown = 0;
  for (const Ref<SceneObject> child : children) {
    const bool wanted = shown++ < count;
    if (child) show(*child, wanted);
  }
  // Must follow the loop: child 0 has been shown by then, and `show` is not called for the copies.
  for (; shown < count; ++shown) AsseterEx::Instantiate(parent->Child(0), parent);
  return differs;
}

// ---- controls and colours ----

void SetSliderMaxValue(Ref<Slider> slider, float value) {
  // A null slider is ignored, unlike a null target elsewhere.
  if (!slider) return;
  slider->maxValue = value;
  // Writing maxValue changes nothing else, so the old value is set again to let the slider apply
  // the new limit.
  slider->SetValue(slider->value);
}

void SetColor(Graphic& target, float r, float g, float b, float a) { target.SetColor({r, g, b, a}); }
void SetColorA(Graphic& target, float a) {
  SetColor(target, target.color.r, target.color.g, target.color.b, a);
}
void SetColorToWhite(Graphic& target) { SetColor(target, 1, 1, 1, 1); }

}  // namespace

bool GoHelp::SetChildrenActiveNumber(const Target& target, int count, bool useTemplateGoArray) {
  HOTFIX(target, count, useTemplateGoArray);
  return ShowChildren(&GetTrans(target), count, useTemplateGoArray, Operations::SetActive);
}

bool GoHelp::SetChildrenScaleNumber(const Target& target, int count, bool useTemplateGoArray) {
  HOTFIX(target, count, useTemplateGoArray);
  // Each existing child reports its scale change, so 8 children notify the layouts above 8 times.
  return ShowChildren(&GetTrans(target), count, useTemplateGoArray, SetLocalScaleActive);
}

// ---- the developers' switches ----

using RemoteNetDebug::NetRemoteConnect;

// Closing sets only the flag and the log level. It makes no call to stop the monitors or to close
// a client; CloseClient does the latter.
void GoHelp::OpenDebugger(bool isOpen) {
  HOTFIX(isOpen);
  Launcher& launcher = *Launcher::Instance();
  launcher.isOpenDebugger = isOpen;
  launcher.LogLevel = isOpen ? Launcher::LogLevelShow::All : Launcher::LogLevelShow::Off;
  if (isOpen) RemoteNetDebug::StartMonitors();
}

void GoHelp::ConnectServer(std::string_view ip, ConnectAction action) {
  HOTFIX(ip, action);
  // On this path `action` is not called, so the caller must not wait for it.
  if (!Launcher::Instance()->isOpenDebugger) return LogError("isOpenDebugger is false");
  // The previous client is closed first, so a new connection replaces the old one.
  CloseClient();
  NetRemoteConnect::StartClient(ip, RemoteNetDebug::RemoteNetHelper::NetMonitorPort, action);
}

bool GoHelp::IsConnectServer() {
  HOTFIX();
  return NetRemoteConnect::HasClient();
}

void GoHelp::CloseClient() {
  HOTFIX();
  NetRemoteConnect::CloseClient(false);
}

DESCRIBE(GoArray, Component) { FIELDS(value); }

DESCRIBE(GoHelp) {
  METHODS(GetTrans, GetGo, SetChildrenActiveNumber, SetChildrenScaleNumber, OpenDebugger, ConnectServer,
          IsConnectServer, CloseClient);
  METHOD("SetSliderMaxValue", &SetSliderMaxValue);

  Operations::DescribeCommon<Way>(d);
  OPERATIONS(AddLocalPosition, GetLookCameraRotation, SetRotationLookCamera, SetRotationToIdentity, ResetPRS,
             SetAnchoredPosition, SetParent, GetChild, SetGameObjectLayer, SetPanelRenderState);
  // The string is what scripts call, letter for letter, so it has to stay as it is.
  OPERATION("SetWdithWithCurrentAnchors", &SetSizeIfRect<0>);
  OPERATION("SetHeightWithCurrentAnchors", &SetSizeIfRect<1>);

  OPERATIONS(SetLocalScaleXYZ, SetLocalScaleToOne, SetLocalScaleActive);
  // GoApi has an operation of the same name that writes the scale directly, without going through
  // AmbrelHelper.
  OPERATION("SetLocalScale", &AmbrelHelper::SetLocalScale);
  OPERATION("SetLocalScaleX", &SetScaleAlong<&Vec3::x>);
  OPERATION("SetLocalScaleY", &SetScaleAlong<&Vec3::y>);
  OPERATION("SetLocalScaleZ", &SetScaleAlong<&Vec3::z>);
  OPERATION("GetLocalScaleX", &ScaleAlong<&Vec3::x>);
  OPERATION("GetLocalScaleY", &ScaleAlong<&Vec3::y>);
  OPERATION("GetLocalScaleZ", &ScaleAlong<&Vec3::z>);
  OPERATION("IsLocalScaleActiveSelf", &AmbrelHelper::IsLocalScaleActiveSelf);
  OPERATION("IsLocalScaleActive", &AmbrelHelper::IsLocalScaleActive);
}

// These take the Graphic itself, so no target is resolved for them.
DESCRIBE_NAMESPACE(GraphicHelp) { FUNCTIONS(SetColor, SetColorA, SetColorToWhite); }
