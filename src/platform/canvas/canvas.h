// A canvas shows the graphics below its object, in the order of the tree: later siblings lie above earlier
// ones. The outermost canvas lays itself over the screen, lets layouts settle, rebuilds what is dirty once a
// frame and joins all into few draws; while nothing changes it only repeats those. A canvas within another
// one matters only when it sorts for itself, or is disabled: then what is below it is hidden.
#pragma once

#include <memory>

#include "platform/canvas/rects.h"
#include "platform/gpu/frame.h"

namespace platform {

class CanvasContent;

enum class CanvasMode : int {
  Overlay,  // over everything
  Camera,  // stands `planeDistance` before `camera` and fills its view; like Overlay while `camera` is null
  World  // where its object stands
};

class Canvas : public Visible {
 public:
  Canvas();
  ~Canvas() override;

  CanvasMode mode = CanvasMode::Overlay;
  Ref<Camera> camera;  // shows the canvas; for World it only finds what pointers touch
  float planeDistance = 100;
  int sortingOrder = 0;  // among canvases and renderers
  bool overrideSorting = false;  // a canvas within another one uses its own `sortingOrder`
  bool pixelPerfect = false;  // edges lie on whole pixels

  Ref<Canvas> Root();  // the outermost one above, or itself
  Vec2 PixelSize();  // of the part of the screen that the root fills
  float ScaleFactor();  // pixels per unit; for a World canvas, the resolution of its texts
  float PixelsPerUnit();  // sprites of this density take one unit per texel
  Ref<Camera> EventCamera();  // through which pointers see the canvas; null: world units are pixels

  CanvasContent& Content();  // for roots only
  void Prepare() override;
  void Draw(DrawList& draws) override;
  void OnStart() override;

 private:
  friend class CanvasContent;
  bool IsOverlay() const { return mode == CanvasMode::Overlay || (mode == CanvasMode::Camera && !camera); }
  void Fit();
  Showing ShowingOf(const Canvas& part) const;  // this root, or a canvas within it that sorts for itself
  Ref<Canvas> root_;
  std::uint32_t rootSince_ = 0;  // SceneObject::Arrangements() when `root_` was found
  float builtFactor_ = 0;  // ScaleFactor() that the root's texts are drawn for
  std::unique_ptr<CanvasContent> content_;
};

// How to show things over the whole screen, where a unit is a pixel and the lower left corner the origin.
Showing OverlayShowing(int order);

enum class ScaleMode : int { ConstantPixelSize, ScaleWithScreenSize };
enum class ScreenMatch : int {
  WidthOrHeight,  // a mix of both: see `match`
  Expand,  // the canvas is never smaller than the reference
  Shrink  // the canvas is never larger
};

// Beside a root canvas: decides how many pixels a unit has.
class CanvasScaler : public Component {
 public:
  ScaleMode scaleMode = ScaleMode::ConstantPixelSize;
  float scaleFactor = 1;  // pixels per unit for ConstantPixelSize
  Vec2 referenceResolution{800, 600};  // the size for which the screen was designed
  ScreenMatch screenMatch = ScreenMatch::WidthOrHeight;
  float match = 0;  // 0: the width decides, 1: the height
  float referencePixelsPerUnit = 100;

  float FactorFor(Vec2 pixels) const;
};

// Fades or disables its object and everything below it.
class CanvasGroup : public Component {
 public:
  float alpha = 1;
  bool interactable = true;  // controls react
  bool blocksRaycasts = true;  // pointers hit its graphics
  bool ignoreParentGroups = false;  // groups above it do not matter here

  static bool AllowInteraction(const SceneObject& object);  // false if a group on or above it forbids it
  void OnEnable() override { TellListeners(); }
  void OnDisable() override { TellListeners(); }

 private:
  friend class CanvasContent;
  void TellListeners() const;
  bool told_ = true;  // `interactable` as last told to listeners
};

// For components that react when groups above allow or forbid interaction.
struct GroupListener {
  virtual ~GroupListener() = default;
  virtual void OnInteractionChanged() = 0;
};

}  // namespace platform
