#include "ui/components/layout/rich_grid.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"
#include "core/stable_sort.h"
#include "platform/canvas/image.h"
#include "platform/canvas/label.h"

using namespace platform;

// ---- the children ----

RichGrid::Children RichGrid::GetChildList() {
  Children list = object->Children();
  std::erase_if(list, [&](Child child) { return hideInactive && !child->ActiveSelf(); });
  for (const Child& child : list) Prepare(*child);
  Order(list);
  return list;
}

void RichGrid::Prepare(SceneObject& child) const {
  if (!child.Get<ContentSizeFitter>()) {
    const Ref<ContentSizeFitter> fitter = child.Add<ContentSizeFitter>();
    const bool sideways = pivot == RichPivot::LeftRight || pivot == RichPivot::RightLeft;
    (sideways ? fitter->horizontalFit : fitter->verticalFit) = FitMode::PreferredSize;
  }
  const Ref<LayoutElement> element = child.GetOrAdd<LayoutElement>();
  const Vec2 before{element->minWidth, element->minHeight};
  const Ref<Image> image = child.Get<Image>();
  const bool hasPicture =
      image && image->GetLayoutSize(0).preferred > 0 && image->GetLayoutSize(1).preferred > 0;
  if (hasPicture || child.Get<Label>()) {
    element->minWidth = element->minHeight = 0;
  } else {
    if (element->minWidth == 0) element->minWidth = miniWidth;
    if (element->minHeight == 0) element->minHeight = miniHeight;
  }
  if (before != Vec2{element->minWidth, element->minHeight}) MarkLayout(child);
}

void RichGrid::Order(Children& list) {
  const auto sort = [&](auto before) {
    TolvekCore::StableSort(list, [&](Child a, Child b) { return a && b && before(a, b); });
    std::erase(list, nullptr);
  };
  switch (sorting) {
    case Sorting::None:
      return;
    case Sorting::Alphabetic:
      return sort([](Child a, Child b) { return a->name < b->name; });
    case Sorting::Horizontal:
      return sort([](Child a, Child b) { return a->LocalPosition().x < b->LocalPosition().x; });
    case Sorting::Vertical:
      return sort([](Child a, Child b) { return a->LocalPosition().y > b->LocalPosition().y; });
    default:
      if (!onCustomSort) return Sort(list);
      return sort([compare = onCustomSort](Child a, Child b) { return compare(a, b) < 0; });
  }
}

RichGrid::Child RichGrid::GetChild(int index) {
  const Children list = GetChildList();
  return std::size_t(index) < list.size() ? list[std::size_t(index)] : nullptr;
}

int RichGrid::GetIndex(Child transform) {
  const Children list = GetChildList();
  const auto found = std::ranges::find(list, transform);
  return found == list.end() ? -1 : int(found - list.begin());
}

void RichGrid::AddChild(Child transform, bool) {
  if (!transform) return;
  transform->SetParentInPlace(object);
  StartPass(GetChildList());
}

bool RichGrid::RemoveChild(Child transform) {
  Children list = GetChildList();
  if (!std::erase(list, transform)) return false;
  StartPass(std::move(list));
  return true;
}

// ---- when ----

void RichGrid::Initialization() {
  Reposition();
  SetEnabled(mReposition || isForced_);
}

void RichGrid::OnUpdate() {
  SetEnabled(ForceRefresh);
  if (std::exchange(mReposition, false) || ForceRefresh) Reposition();
}

void RichGrid::SetRepositionNow(bool now) {
  if (!now) return;
  mReposition = true;
  SetEnabled(true);
}

void RichGrid::SetIfForceRefresh(bool flag) {
  ForceRefresh = isForced_ = flag;
  if (flag) SetEnabled(true);  // else the next step disables it
}

void RichGrid::Reposition() {
  if (!mInitDone) Init();
  if (std::exchange(sorted, false) && sorting == Sorting::None) sorting = Sorting::Alphabetic;
  Children list = GetChildList();
  if (mReposition) return;  // the frame's step will call again
  StartPass(std::move(list));
  if (NeedAutoUpdateParentSize) UpdateScrollContent();
}

void RichGrid::UpdateScrollContent() {
  const Child target = m_rectTransform ? m_rectTransform : object->Parent();
  if (!target || !target->GetRect()) return;
  Rect rect = *target->GetRect();
  rect.sizeDelta = {object->GetRect() ? object->GetRect()->sizeDelta.x : 0, sumHeight};
  target->SetRect(rect);
}

// ---- where ----

void RichGrid::StartPass(Children list) {
  if (!list.empty()) StartRoutine(Pass(std::move(list)), Ends::Destroyed);
}

Routine RichGrid::Pass(Children list) {
  const int pass = ++passes_;
  co_await FrameEnd();
  while (!object->IsActive()) {  // hidden children have no sizes yet: the latest pass waits for them
    if (pass != passes_) co_return;
    co_await FrameEnd();
  }
  sumHeight = 0;
  int column = 0, line = 0;
  Vec2 stacked;
  for (const Child& child : list) {
    if (!child) continue;
    const Vec2 size = child->GetRect()->sizeDelta, place = PlaceOf(column, line, stacked + size * .5f);
    child->SetLocalPosition({place.x, place.y, child->LocalPosition().z});
    sumHeight = std::fabs(place.y) + std::fabs(size.y / 2);
    if (onReposition) onReposition();
    if (++column >= maxPerLine && maxPerLine > 0) {
      column = 0;
      ++line;
    }
    stacked = stacked + size;
  }
}

// `middle`: the sizes of all children before, and half its own.
Vec2 RichGrid::PlaceOf(int column, int line, Vec2 middle) const {
  const auto along = float(column), across = float(line);
  switch (pivot) {
    case RichPivot::BottomTop:
      return {cellWidth * across, cellHeight * along + middle.y};
    case RichPivot::LeftRight:
      return {cellWidth * along + middle.x, -cellHeight * across};
    case RichPivot::RightLeft:
      return {cellWidth * along - middle.x, -cellHeight * across};
    default:
      return {cellWidth * across, -cellHeight * along - middle.y};
  }
}

DESCRIBE_ENUM(RichGrid::Sorting, None, Alphabetic, Horizontal, Vertical, Custom)
DESCRIBE_ENUM(RichGrid::RichPivot, TopBottom, BottomTop, LeftRight, RightLeft)
DESCRIBE(RichGrid, TolvekAmbrel::App::OvoSwitch) {
  FIELDS(sorting, pivot, ForceRefresh, maxPerLine, cellWidth, cellHeight, miniWidth, miniHeight,
         NeedAutoUpdateParentSize, animateSmoothly, keepWithinPanel, hideInactive, sorted, m_rectTransform);
  LOCALS(onReposition, onCustomSort);
  PROPERTY(repositionNow, RepositionNow, SetRepositionNow);
  METHODS(SetIfForceRefresh, Init, Reposition, UpdateScrollContent, ConstrainWithinPanel, GetSumHeight,
          GetChildList, GetChild, GetIndex, AddChild, RemoveChild);
  METHOD("AddChild", [](RichGrid& self, RichGrid::Child transform) { self.AddChild(transform); });
}
