/*
 * Collects the layout groups and fitters of the listed nodes at creation, runs them in that order
 * on each layout, and compares the size with the one at creation to decide whether the list hears
 * of it.
 */
#include "ui/components/lists/self_sizing_item.h"

#include "base/methods.h"
#include "platform/canvas/layout.h"

using namespace platform;

void RecyclingListItemEx::OnCreate() {
  initSize = object->Size();
  for (const Ref<SceneObject> node : LayoutList) {
    if (!node) continue;
    if (const Ref<LayoutGroup> group = node->Get<LayoutGroup>()) list.push_back(group);
    if (const Ref<ContentSizeFitter> fitter = node->Get<ContentSizeFitter>()) list.push_back(fitter);
  }
}

void RecyclingListItemEx::CalculateLayout() {
  if (!init) return void(StartRoutine(DelayedLayout()));
  for (const Ref<Component> part : list) {
    if (const Ref<LayoutGroup> group = part.As<LayoutGroup>()) {
      group->CalculateLayoutInputVertical();
      group->CalculateLayoutInputHorizontal();
    } else if (const Ref<ContentSizeFitter> fitter = part.As<ContentSizeFitter>()) {
      fitter->SetLayoutVertical();
      fitter->SetLayoutHorizontal();
    }
  }
}

Routine RecyclingListItemEx::DelayedLayout() {
  co_await NextFrame();
  // Set before the call, or CalculateLayout would start this routine again instead of laying out.
  init = true;
  CalculateLayout();
  const Vec2 change = object->Size() - initSize;
  // Compares squared lengths, so a change shorter than 0.00001 counts as none; growing by 30 in
  // height alone gives 900 and notifies.
  if (View() && change.x * change.x + change.y * change.y >= 1e-10f) View()->OnItemSizeChanged(ItemIndex());
}

DESCRIBE(RecyclingListItemEx, RecyclingItem) {
  FIELDS(LayoutList);
  METHODS(CalculateLayout);
}
