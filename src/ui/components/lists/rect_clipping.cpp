/*
 * Keeps a map from id to item beside an ordered list that owns the items, and compares each
 * rectangle with the view in the content's units. An item that changes side is reported through
 * _viewChangeEvent, which AddLuaEvent leads on to a delegate shared by all instances. Removal
 * leaves a null entry, so the other items keep their places until CloseGaps runs.
 */
#include "ui/components/lists/rect_clipping.h"

#include "base/methods.h"
#include "base/scoped_value.h"
#include "platform/canvas/rects.h"

using namespace platform;

TolvekCore::FreeList<UIRectClipping::ViewObject> UIRectClipping::_pool;

void UIRectClipping::Release() {
  _luaViewChangeEvent = nullptr;
  _luaViewUpdateEvent = nullptr;
}

void UIRectClipping::OnCreate() {
  if (!_viewRect) _viewRect = object;
  if (!_viewContent) _viewContent = object;
}

int UIRectClipping::AddLuaEvent() {
  _viewChangeEvent = {this, &UIRectClipping::TellScripts};
  return Id();
}

void UIRectClipping::TellScripts(std::int64_t objectId, bool inView) {
  if (const ViewChangeAction tell = _luaViewChangeEvent) tell(Id(), objectId, inView);
}

// ---- items ----

void UIRectClipping::AddViewObjectRect(std::int64_t objectId, float x, float y, float w, float h) {
  // A known id gets its new rectangle but keeps InView, so moving an item within the view notifies
  // nobody. With x 50 and w 20 it spans 40 to 60.
  ViewObject*& item = _viewObjectDic[objectId];
  if (!item) {
    item = order_.emplace_back(_pool.TakeOrMake()).get();
    item->place = std::uint32_t(order_.size() - 1);
  }
  *item = {x - w / 2, x + w / 2, y - h / 2, y + h / 2, item->InView, true, item->place, objectId};
}

bool UIRectClipping::RemoveViewObject(std::int64_t objectId) {
  const auto entry = _viewObjectDic.extract(objectId);
  if (!entry) return false;
  Recycle(entry.mapped()->place);
  CloseGaps();
  return true;
}

void UIRectClipping::ClearAllViewObject() {
  for (const auto& [id, item] : _viewObjectDic) Recycle(item->place);
  _viewObjectDic.clear();
  CloseGaps();
}

void UIRectClipping::Recycle(std::uint32_t place) {
  *order_[place] = {};
  _pool.Give(std::move(order_[place]));
}

// Waits until half of all entries are gaps, so that removing stays cheap; never runs during a test.
void UIRectClipping::CloseGaps() {
  // With 10 entries, 5 remaining items leave the list alone, while 4 close it up. During a test
  // this would shift entries under the loop's index.
  if (updating_ || order_.size() <= 2 * _viewObjectDic.size()) return;
  std::erase(order_, nullptr);
  for (std::uint32_t place = 0; place < order_.size(); ++place) order_[place]->place = place;
}

// ---- the test ----

void UIRectClipping::UpdateImmediately() {
  if (updating_) return;
  CloseGaps();
  const platform::ScopedValue updating(updating_, true);
  if (const auto tell = _luaViewUpdateEvent) tell(Id());
  CurrentNumber = int(_viewObjectDic.size());
  ShowNumber = 0;
  if (_viewRect && _viewContent) TestItems();
}

void UIRectClipping::TestItems() {
  const Area area = LocalArea(*_viewRect);
  const auto inContent = [&](Vec2 corner) {
    return InversePoint(_viewContent->World(), _viewRect->World() * Vec3{corner.x, corner.y});
  };
  const Vec3 min = inContent(area.Min()), max = inContent(area.Max());
  // The count is fixed before the loop and entries are reached by index, since a callback may
  // append to the list and make it reallocate.
  for (std::size_t place = 0, count = order_.size(); place < count; ++place) {
    ViewObject* const item = order_[place].get();
    if (!item) continue;
    const bool inView = max.x > item->xMin && min.x < item->xMax && max.y > item->yMin && min.y < item->yMax;
    if (inView != item->InView) {
      // Stored before the call: the callback may remove this item, and its object then belongs to
      // the pool, so nothing after the call touches it.
      item->InView = inView;
      if (const auto tell = _viewChangeEvent) tell(item->ObjectId, inView);
    }
    if (inView) ++ShowNumber;
  }
}

DESCRIBE(UIRectClipping, Component) {
  STATICS(_luaViewChangeEvent, _luaViewUpdateEvent);
  FIELDS(_viewRect, _viewContent);
  LOCALS(_viewChangeEvent, CurrentNumber, ShowNumber);
  METHODS(Release, AddLuaEvent, AddViewObjectRect, RemoveViewObject, ClearAllViewObject, UpdateImmediately);
}
