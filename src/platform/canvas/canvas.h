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
  Camera,  // fills the view of a camera, at a distance: objects of the world can stand before it. Without
           // one it lies over everything
  World  // where its object stands
};

class Canvas : public Visible {
 public:
  Canvas();
  ~Canvas() override;

  CanvasMode mode = CanvasMode::Overlay;
  Ref<Camera> camera;  // shows the canvas; pointers look through it at one in the world
  float planeDistance = 100;
  int sortingOrder = 0;  // among canvases and renderers
  bool overrideSorting = false;  // of a canvas within another one
  bool pixelPerfect = false;  // edges lie on whole pixels

  Ref<Canvas> Root();  // the outermost one above, or itself
  Vec2 PixelSize();  // of the part of the screen that the root fills
  float ScaleFactor();  // pixels for one unit; in the world, those with which texts are drawn
  float PixelsPerUnit();  // density of sprites that are drawn one pixel a unit
  Ref<Camera> EventCamera();  // through which pointers see it; none: units of the world are pixels

  CanvasContent& Content();  // of a root
  void Prepare() override;
  void Draw(DrawList& draws) override;
  void OnStart() override;

 private:
  friend class CanvasContent;
  bool IsOverlay() const { return mode == CanvasMode::Overlay || (mode == CanvasMode::Camera && !camera); }
  void Fit();
  Showing ShowingOf(const Canvas& part) const;  // this root, or one that sorts for itself within it
  Ref<Canvas> root_;
  std::uint32_t rootSince_ = 0;  // SceneObject::Arrangements() when it was found
  float builtFactor_ = 0;  // ScaleFactor() that the root's texts are drawn for
  std::unique_ptr<CanvasContent> content_;
};

// How to show things over the whole screen, where a unit is a pixel and the lower left corner the origin.
Showing OverlayShowing(int order);

enum class ScaleMode : int { ConstantPixelSize, ScaleWithScreenSize };
enum class ScreenMatch : int {
  WidthOrHeight,  // the width or the height decides, or both: `match`
  Expand,  // the canvas is never smaller than the reference
  Shrink  // never larger
};

// Beside a root canvas: how large a unit is on this screen.
class CanvasScaler : public Component {
 public:
  ScaleMode scaleMode = ScaleMode::ConstantPixelSize;
  float scaleFactor = 1;  // pixels for one unit, for a constant size
  Vec2 referenceResolution{800, 600};  // the size for which the screen was designed
  ScreenMatch screenMatch = ScreenMatch::WidthOrHeight;
  float match = 0;  // 0: width, 1: height
  float referencePixelsPerUnit = 100;

  float FactorFor(Vec2 pixels) const;
};

// Acts on everything below its object.
class CanvasGroup : public Component {
 public:
  float alpha = 1;
  bool interactable = true;  // controls react
  bool blocksRaycasts = true;  // pointers hit
  bool ignoreParentGroups = false;  // groups above it do not matter here

  static bool AllowInteraction(const SceneObject& object);  // by all groups that act on it
  void OnEnable() override { TellListeners(); }
  void OnDisable() override { TellListeners(); }

 private:
  friend class CanvasContent;
  void TellListeners() const;
  bool told_ = true;  // `interactable`, as they know it
};

// Told when groups above let it react again, or no longer.
struct GroupListener {
  virtual ~GroupListener() = default;
  virtual void OnInteractionChanged() = 0;
};

}  // namespace platform
