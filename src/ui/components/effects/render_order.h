// Puts effects among the nodes of a screen. Renderers are drawn by their sorting order and nodes by that of
// their canvas: a node can get a canvas a step above its parent's, and an effect below it the same order, so
// that it lies above that node and below later ones.
#pragma once

#include "platform/canvas/canvas.h"
#include "platform/gpu/renderer.h"
#include "presentation/effects/effect_runtime.h"

class UIEffectRenderer;

class UIConstDepth : public platform::Component {
 public:
  bool isUI = false;  // the node gets a canvas of its own
  bool isGraphicRaycaster = false;  // pointers can hit that canvas
  int sortOrder = 1;  // steps above `tagerCanvas`
  platform::Ref<platform::Canvas> tagerCanvas;  // the nearest canvas above

  void Init();  // called in the first frame at the latest; a second call raises its canvas by another step
  void DoUISorting();
  void DoEffectSorting(UIEffectRenderer& effect);

  void OnStart() override;

 private:
  bool is_init = false;
};

// Sorts the renderers below it by the nearest UIConstDepth, whenever it is enabled or resumed.
class UIEffectRenderer : public platform::Component, public IComponentRuntimeExpandImpl {
 public:
  using Renderers = std::vector<platform::Ref<platform::Renderer>>;
  Renderers renders;  // if empty at creation, all below it
  bool enableAutoDepth = true;

  void TrySortDepth();  // adds a UIConstDepth to the canvas above if there is none on the way
  void Save();  // collects the renderers anew, inactive ones too

  static void SortRenderersInChildren(platform::SceneObject& transform, int sortingOrder);
  static void SortSortingOrderAll(const Renderers& renderers, int sortingOrder);
  static void SortCanvas(platform::SceneObject& transform, int sortingOrder);  // adds one when missing

  // Returns the nearest T from `start` up to `end`, both included, or null.
  template <class T>
  static platform::Ref<T> GetComponentInParentRange(platform::Ref<platform::SceneObject> start,
                                                    platform::Ref<platform::SceneObject> end) {
    for (; start; start = start == end ? nullptr : start->Parent())
      if (const platform::Ref<T> found = start->Get<T>()) return found;
    return nullptr;
  }

  bool Enabled() override { return Component::Enabled(); }
  void Pause() override {}
  void Resume() override { TrySortDepth(); }

  void OnCreate() override;
  void OnEnable() override { TrySortDepth(); }
};

class UIRendererDepth : public platform::Component {  // at its start, sorts `_renderer` above `_canvas`
 public:
  platform::Ref<platform::Renderer> _renderer;  // null: the one beside it
  platform::Ref<platform::Canvas> _canvas;  // null: the nearest above
  int _addSortingOrder = 0;

  void OnStart() override;
};

class RendererDepth : public platform::Component {  // only stores a number
 public:
  int sortingOrder = 0;
};
