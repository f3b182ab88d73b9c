#include "platform/canvas/canvas.h"

#include <cmath>

#include "base/methods.h"
#include "platform/canvas/canvas_content.h"
#include "platform/gpu/screen.h"

namespace platform {
namespace {

// The overlay camera sees only overlay canvases; they have a layer of their own, which no other camera needs
// to see. A unit is a pixel, the lower left corner is the origin.
constexpr int kOverlayLayer = 31;
constexpr float kOverlayDistance = 1000;

Ref<Camera> OverlayCamera() {
  static Ref<Camera> camera;
  if (!camera) {
    const Ref<SceneObject> object = SceneObject::Create("Overlay camera");
    object->KeepAcrossLoads();
    camera = object->Add<Camera>();
    camera->depth = 1e6f;
    camera->clearFlags = ClearFlags::Nothing;
    camera->cullingMask = int(1u << kOverlayLayer);
    camera->orthographic = true;
    camera->farClipPlane = 2 * kOverlayDistance;
  }
  const Vec2 half = ScreenSize() * .5f;
  if (camera->orthographicSize != half.y || camera->object->LocalPosition().x != half.x) {
    camera->orthographicSize = half.y;
    camera->object->SetLocalPosition({half.x, half.y, -kOverlayDistance});
  }
  return camera;
}

}  // namespace

Showing OverlayShowing(int order) { return {order, kOverlayLayer, OverlayCamera()}; }

Canvas::Canvas() { NeedRect(*object); }
Canvas::~Canvas() = default;

Ref<Canvas> Canvas::Root() {
  if (rootSince_ == SceneObject::Arrangements() && root_) return root_;
  rootSince_ = SceneObject::Arrangements();
  root_ = this;
  for (Ref<SceneObject> above = object->Parent(); above; above = above->Parent())
    if (const Ref<Canvas> canvas = above->Get<Canvas>()) root_ = canvas;
  return root_;
}

Vec2 Canvas::PixelSize() {
  const Canvas& root = *Root();
  if (root.mode != CanvasMode::Camera || !root.camera) return ScreenSize();
  return root.camera->TargetSize() * root.camera->viewport.Size();
}

float Canvas::ScaleFactor() {
  const Ref<Canvas> root = Root();
  const Ref<CanvasScaler> scaler = root->object->Get<CanvasScaler>();
  return scaler && scaler->IsRunning() ? scaler->FactorFor(PixelSize()) : 1;
}

float Canvas::PixelsPerUnit() {
  const Ref<CanvasScaler> scaler = Root()->object->Get<CanvasScaler>();
  return scaler ? scaler->referencePixelsPerUnit : 100;
}

Ref<Camera> Canvas::EventCamera() {
  const Canvas& root = *Root();
  if (root.IsOverlay()) return {};  // even if it has a camera, which doesn't show it
  return root.camera ? root.camera : Camera::Main();
}

// Lays the root over the screen, or over the view of its camera.
void Canvas::Fit() {
  if (mode == CanvasMode::World) return;
  const Vec2 pixels = PixelSize();
  const float factor = ScaleFactor();
  Vec3 place{pixels.x / 2, pixels.y / 2, 0};
  Quat turn;
  float unit = factor;  // size of a canvas unit in the world
  if (!IsOverlay()) {
    const Vec3 low = camera->ViewportToWorld({.5f, 0, planeDistance}),
               high = camera->ViewportToWorld({.5f, 1, planeDistance});
    place = (low + high) * .5f;
    turn = camera->object->Rotation();
    unit *= Length(high - low) / pixels.y;
  }

  const Vec2 size = pixels * (1 / factor);
  const Vec3 above = object->Parent() ? object->Parent()->Scale() : Vec3{1, 1, 1};
  const auto part = [&](float outer) { return outer == 0 ? 0 : unit / outer; };
  const Vec3 scale{part(above.x), part(above.y), part(above.z)};
  if (object->GetRect()->sizeDelta != size || builtFactor_ != factor) {
    object->SetRect({.sizeDelta = size});
    builtFactor_ = factor;
    Content().RebuildAll();  // texts are rasterised for one scale factor
  }
  if (object->LocalScale() != scale) object->SetLocalScale(scale);
  if (Length(object->Position() - place) > 1e-4f * unit) object->SetPosition(place);
  if (object->Rotation() != turn) object->SetRotation(turn);
}

CanvasContent& Canvas::Content() {
  if (!content_) content_ = std::make_unique<CanvasContent>(*this);
  return *content_;
}

void Canvas::OnStart() {  // `mode` is chosen by now, and others may need the size
  if (Root().Get() == this) Fit();
}

void Canvas::Prepare() {
  if (Root().Get() != this) return;
  Fit();
  Content().Prepare();
}

void Canvas::Draw(DrawList& draws) {
  if (Root().Get() == this) Content().Draw(draws);
}

Showing Canvas::ShowingOf(const Canvas& part) const {
  if (IsOverlay()) return OverlayShowing(part.sortingOrder);
  return {part.sortingOrder, object->layer, mode == CanvasMode::Camera ? camera : nullptr};
}

// ---- scaler and group ----

float CanvasScaler::FactorFor(Vec2 pixels) const {
  if (scaleMode == ScaleMode::ConstantPixelSize) return scaleFactor;
  const float width = pixels.x / referenceResolution.x, height = pixels.y / referenceResolution.y;
  switch (screenMatch) {
    case ScreenMatch::Expand:
      return std::min(width, height);
    case ScreenMatch::Shrink:
      return std::max(width, height);
    case ScreenMatch::WidthOrHeight:
      break;
  }
  return std::exp2(std::log2(width) * (1 - match) + std::log2(height) * match);
}

bool CanvasGroup::AllowInteraction(const SceneObject& object) {
  for (const SceneObject* above = &object; above; above = above->Parent().Get()) {
    const Ref<CanvasGroup> group = above->Get<CanvasGroup>();
    if (!group || !group->IsRunning()) continue;
    if (!group->interactable) return false;
    if (group->ignoreParentGroups) break;
  }
  return true;
}

void CanvasGroup::TellListeners() const {
  for (const Ref<GroupListener>& listener : object->GetInChildren<GroupListener>())
    if (listener) listener->OnInteractionChanged();
}

DESCRIBE_ENUM(CanvasMode, Overlay, Camera, World)
DESCRIBE_ENUM(ScaleMode, ConstantPixelSize, ScaleWithScreenSize)
DESCRIBE_ENUM(ScreenMatch, WidthOrHeight, Expand, Shrink)
DESCRIBE(Canvas, Visible) {
  FIELDS(mode, camera, planeDistance, sortingOrder, overrideSorting, pixelPerfect);
  RANGE(sortingOrder, -32768, 32767);
  METHODS(Root, PixelSize, ScaleFactor, EventCamera);
}
DESCRIBE(CanvasScaler, Component) {
  FIELDS(scaleMode, scaleFactor, referenceResolution, screenMatch, match, referencePixelsPerUnit);
}
DESCRIBE(CanvasGroup, Component) { FIELDS(alpha, interactable, blocksRaycasts, ignoreParentGroups); }
DESCRIBE(GroupListener) {}

}  // namespace platform
