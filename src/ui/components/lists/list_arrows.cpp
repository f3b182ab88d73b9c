#include "ui/components/lists/list_arrows.h"

#include "base/methods.h"

using namespace platform;

void UICalAllItemShow::OnStart() {
  listView = object->Get<RecyclingListView>();
  if (!TargetScrollRect) return;
  mViewPortRectTransform = TargetScrollRect->object;
  mViewPortRectLocalCorners = LocalArea(*mViewPortRectTransform);
}

Area UICalAllItemShow::InView(const RecyclingItem& item) const {
  return AreaIn(Inverse(mViewPortRectTransform->World()) * item.object->World(), LocalArea(*item.object));
}

void UICalAllItemShow::OnLateFrame() {
  if (!mViewPortRectTransform || !listView) return;
  const Ref<RecyclingItem> first = listView->ShownItemAt(0),
                           last = listView->ShownItemAt(listView->ShownCount() - 1);
  if (!first || !last) return;
  const Area& view = mViewPortRectLocalCorners;
  const bool moreLeft = first->ItemIndex() != 0 || InView(*first).MaxX() + first->padding < view.x;
  const bool moreRight =
      last->ItemIndex() + 1 != listView->ItemCount() || view.MaxX() < InView(*last).x - last->padding;
  if (LeftArrow) LeftArrow->SetActive(moreLeft);
  if (RightArrow) RightArrow->SetActive(moreRight);
}

DESCRIBE(UICalAllItemShow, Component) { FIELDS(LeftArrow, RightArrow, TargetScrollRect); }
