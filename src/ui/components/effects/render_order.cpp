/*
 * Computes sorting orders from the nearest canvas and writes them to canvases and renderers. An
 * effect looks upward for a UIConstDepth, no further than its canvas, and lets it choose the
 * order, so that nodes and effects below it are counted from the same base. Orders are written
 * when a component starts, is enabled or is resumed, or when a method is called; a later change of
 * the canvas's order does not reach them by itself.
 */
#include "ui/components/effects/render_order.h"

#include "base/methods.h"
#include "ui/framework/widgets/controls.h"

using platform::Canvas, platform::Component, platform::Ref, platform::Renderer, platform::SceneObject;

static int OrderAbove(int base, int step) {  // clamped to what renderers can have
  // Adds in 64 bits, because the sum of two ints could overflow before it is clamped: 32767 and 1
  // give 32767.
  return int(std::clamp<std::int64_t>(std::int64_t(base) + step, INT16_MIN, INT16_MAX));
}

void UIConstDepth::OnStart() {
  if (!is_init) Init();
}

void UIConstDepth::Init() {
  is_init = true;
  // Looked up before DoUISorting gives this node a canvas, which would otherwise be found as its
  // own base.
  tagerCanvas = object->GetInParents<Canvas>();
  DoUISorting();
}

void UIConstDepth::DoUISorting() {
  if (!isUI) return;
  const Ref<Canvas> own = object->GetOrAdd<Canvas>();
  if (isGraphicRaycaster) object->GetOrAdd<QirGraphicRaycaster>();
  own->overrideSorting = true;
  // With 10 on the canvas above and a step of 1, this canvas gets 11. DoEffectSorting arrives at
  // the same 11 for effects below.
  own->sortingOrder = OrderAbove(tagerCanvas ? tagerCanvas->sortingOrder : 0, sortOrder);
}

void UIConstDepth::DoEffectSorting(UIEffectRenderer& effect) {
  // An effect may be enabled before this component has started and looked for its canvas.
  if (!tagerCanvas) tagerCanvas = object->GetInParents<Canvas>();
  const int base = tagerCanvas ? tagerCanvas->sortingOrder : sortOrder;
  UIEffectRenderer::SortSortingOrderAll(effect.renders, OrderAbove(base, sortOrder));
}

void UIEffectRenderer::OnCreate() {
  // A list that was filled beforehand is kept, so an effect can leave out some of its renderers.
  if (renders.empty()) Save();
}

void UIEffectRenderer::Save() { renders = object->GetInChildren<Renderer>(true); }

void UIEffectRenderer::TrySortDepth() {
  const Ref<Canvas> canvas = enableAutoDepth ? object->GetInParents<Canvas>() : nullptr;
  if (!canvas) return;
  // The search ends at the effect's own canvas, since a UIConstDepth further up counts from
  // another one.
  Ref<UIConstDepth> depth = GetComponentInParentRange<UIConstDepth>(object, canvas->object);
  if (!depth) {
    depth = canvas->object->Add<UIConstDepth>();
    // Called now because the order is needed at once; it also keeps OnStart from doing it again.
    // As `isUI` is false on a new one, the canvas keeps its order and the effect gets the one
    // above it.
    depth->Init();
  }
  depth->DoEffectSorting(*this);
}

void UIEffectRenderer::SortRenderersInChildren(SceneObject& transform, int sortingOrder) {
  const Ref<UIEffectRenderer> effect = transform.Get<UIEffectRenderer>();
  // Prefers the effect's own list, which may hold fewer renderers than the tree below the node.
  SortSortingOrderAll(effect ? effect->renders : transform.GetInChildren<Renderer>(true), sortingOrder);
}

void UIEffectRenderer::SortSortingOrderAll(const Renderers& renderers, int sortingOrder) {
  // Adding to 0 changes nothing but the range: 40000 becomes 32767.
  for (const Ref<Renderer> renderer : renderers)
    if (renderer) renderer->sortingOrder = OrderAbove(0, sortingOrder);
}

void UIEffectRenderer::SortCanvas(SceneObject& transform, int sortingOrder) {
  transform.GetOrAdd<Canvas>()->sortingOrder = OrderAbove(0, sortingOrder);
}

void UIRendererDepth::OnStart() {
  // References that are already set win over the search; with either still missing, the order is
  // left alone.
  if (!_renderer) _renderer = object->Get<Renderer>();
  if (!_canvas) _canvas = object->GetInParents<Canvas>();
  if (_canvas && _renderer) _renderer->sortingOrder = OrderAbove(_canvas->sortingOrder, _addSortingOrder);
}

DESCRIBE(UIConstDepth, Component) {
  FIELDS(isUI, isGraphicRaycaster, sortOrder, tagerCanvas);
  METHODS(Init, DoUISorting, DoEffectSorting);
}
DESCRIBE(UIEffectRenderer, Component) {
  INTERFACES(IComponentRuntimeExpandImpl);
  FIELDS(renders, enableAutoDepth);
  METHODS(TrySortDepth, Save, SortRenderersInChildren, SortSortingOrderAll, SortCanvas, Pause, Resume);
}
DESCRIBE(UIRendererDepth, Component) { FIELDS(_renderer, _canvas, _addSortingOrder); }
DESCRIBE(RendererDepth, Component) { FIELDS(sortingOrder); }
