#include "ui/components/motion/tween_groups.h"

#include <algorithm>

#include "base/methods.h"
#include "core/log.h"
#include "platform/canvas/lists/recycling_view.h"
#include "ui/components/lists/my_scroll_list.h"

using namespace platform;

static void Each(std::vector<Ref<UITweenItem>> items, auto act) {  // a copy: clips may call scripts
  for (const Ref<UITweenItem>& item : items)
    if (item) act(*item);
}

void UITweenBase::OpenTween() {
  Each(tweenItemList, [](UITweenItem& item) { item.PlayAnimation(true); });
}
void UITweenBase::CloseTween() {
  Each(tweenItemList, [](UITweenItem& item) { item.PlayAnimation(false); });
}
void UITweenBase::PlayOneFrame() {
  Each(tweenItemList, [](UITweenItem& item) { item.PlayOneFrame(); });
}

void UITweenAnimation::OpenTween() {
  if (!std::exchange(addTweenList, true)) tweenItemList.push_back(anim);
  UITweenBase::OpenTween();
}

// ---- containers ----

// Items from a pool started earlier and do not report again. If not collected here, they would keep their
// closing pose.
void ContainerTween::OpenTween() {
  if (!addTweenList && HoldsUsedItem()) Collect();
  UITweenBase::OpenTween();
}

bool ContainerTween::HoldsUsedItem() const {
  const Item first = Container() && startNum < endNum ? FindItem(startNum) : nullptr;
  const Ref<UITweenItem> tween = first ? first->Get<UITweenItem>() : nullptr;
  return tween && tween->HasStarted();
}

bool ContainerTween::OnLoopListItemStart(Item item) {
  const Item container = Container();
  for (Item above = item->Parent(); above && !addTweenList; above = above->Parent())
    if (above == container) Collect();
  const Ref<UITweenItem> tween = item->Get<UITweenItem>();
  if (!tween || std::ranges::find(tweenItemList, tween) == tweenItemList.end()) return false;
  tween->PlayOneFrame();
  return true;
}

void ContainerTween::Collect() {
  addTweenList = true;
  for (int index = startNum; index < endNum; ++index) {
    const Item item = FindItem(index);
    if (!item) continue;
    if (const Ref<UITweenItem> tween = item->Get<UITweenItem>())
      tweenItemList.push_back(tween);
    else
      TolvekCore::Log::Info("节点上没有挂载Animation：", GetRoute(item));
  }
}

std::string ContainerTween::GetRoute(Item trans, std::string_view splitter) {
  const Item parent = trans->Parent();
  return parent ? GetRoute(parent, splitter).append(splitter) + trans->name : trans->name;
}

ContainerTween::Item UITweenLoopListView::Container() const { return listView ? listView->object : nullptr; }
ContainerTween::Item UITweenLoopListView::FindItem(int index) const {
  const Ref<RecyclingItem> item = listView->ShownItem(index);
  return item ? item->object : nullptr;
}

ContainerTween::Item UITweenMyScrollList::Container() const {
  return scrollList ? scrollList->object : nullptr;
}
ContainerTween::Item UITweenMyScrollList::FindItem(int index) const { return scrollList->GetViewItem(index); }

DESCRIBE(UITweenBase, Component) {
  FIELDS(tweenKey, tweenItemList);
  METHODS(OpenTween, CloseTween, PlayOneFrame);
}
DESCRIBE(UITweenAnimation, UITweenBase) { FIELDS(anim); }
DESCRIBE(ContainerTween, UITweenBase) {
  FIELDS(startNum, endNum);
  RANGE(startNum, 0, 1e6);
  RANGE(endNum, 0, 1e6);
  INTERFACES(ILoopListItemStart);
  METHODS(OnLoopListItemStart, GetRoute);
}
DESCRIBE(UITweenChildAnimation, ContainerTween) { FIELDS(root); }
DESCRIBE(UITweenLoopListView, ContainerTween) { FIELDS(listView); }
DESCRIBE(UITweenMyScrollList, ContainerTween) { FIELDS(scrollList); }
