/*
 * Scrolls content by fingers, wheel and scrollbars, and lets it glide, spring back or stop at its
 * edges. Input handlers place the content at once; OnLateFrame then settles it or, during a drag,
 * measures its speed, and afterwards updates the bars and reports a changed position. Both rest on
 * Measure, which gives view and content in the view's units, and on WayBack, the correction that
 * brings content back within its edges. `velocity` carries the speed of a drag over into the glide
 * after it.
 */
#include "platform/canvas/scroll_rect.h"

#include <cmath>

#include "base/methods.h"
#include "platform/scene/time.h"

namespace platform {
namespace {

// Pulls a value towards its target like a damped spring, reaching it after about `time` seconds.
float SmoothDamp(float now, float target, float& speed, float time, float seconds) {
  const float omega = 2 / std::max(.0001f, time), x = omega * seconds;
  const float decay = 1 / (1 + x + .48f * x * x + .235f * x * x * x);
  const float apart = now - target, pull = (speed + omega * apart) * seconds;
  speed = (speed - omega * pull) * decay;
  const float next = target + (apart + pull) * decay;
  // Returns the new value while it is still on the starting side of the target. A step that would
  // overshoot ends on the target with no speed left, so the spring does not swing.
  if ((target > now) != (next > target)) return next;
  speed = 0;
  return target;
}

// How far content follows a finger that has pulled it beyond its edge.
float Stretched(float beyond, float room) {
  const float size = std::fabs(beyond);
  // The result grows ever more slowly and stays below `room`: a pull of 100 in a room of 200 moves
  // the content by about 43.
  return room <= 0 ? 0 : std::copysign((1 - 1 / (size * .55f / room + 1)) * room, beyond);
}

}  // namespace

bool ScrollRect::IsActive() const { return IsRunning() && content; }

// ---- where the content is ----

ScrollRect::Areas ScrollRect::Measure() const {
  const SceneObject& view = View();
  Areas areas{LocalArea(view), AreaIn(Inverse(view.World()) * content->World(), LocalArea(*content))};
  const Vec2 pivot = content->GetRect() ? content->GetRect()->pivot : Vec2{};
  // Content smaller than the view is treated as if it filled it, growing round its pivot: 40
  // missing at a pivot of .5 adds 20 on each side. So small content has one resting place, and
  // WayBack never finds gaps at both ends.
  const Vec2 missing = areas.view.Size() - areas.content.Size();
  if (missing.x > 0)
    areas.content = {areas.content.x - missing.x * pivot.x, areas.content.y, areas.view.width,
                     areas.content.height};
  if (missing.y > 0)
    areas.content = {areas.content.x, areas.content.y - missing.y * pivot.y, areas.content.width,
                     areas.view.height};
  return areas;
}

Vec2 ScrollRect::WayBack(Vec2 moved) const {
  Vec2 way;
  if (movementType == MovementType::Unrestricted) return way;
  const auto [view, inner] = Measure();
  // `low` is negative when there is a gap at the left or bottom, `high` is positive when there is
  // one at the right or top. Content from 10 to 300 in a view from 0 to 100 gives low.x = -10, the
  // way back.
  const Vec2 low = view.Min() - inner.Min() - moved, high = view.Max() - inner.Max() - moved;
  if (horizontal) way.x = low.x < 0 ? low.x : std::max(high.x, 0.f);
  if (vertical) way.y = high.y > 0 ? high.y : std::min(low.y, 0.f);
  return way;
}

void ScrollRect::Place(Vec2 position) {
  const Vec3 now = content->LocalPosition();
  const Vec3 next{horizontal ? position.x : now.x, vertical ? position.y : now.y, now.z};
  if (next != now) content->SetLocalPosition(next);
}

// Moves the content without it counting as scrolling: the start of the drag and the last position
// move along, so a running drag goes on smoothly and the measured speed has no jump. The content
// must have a rectangle.
void ScrollRect::Shift(Vec2 way) {
  Rect rect = *content->GetRect();
  rect.position = rect.position + way;
  content->SetRect(rect);
  contentStart_ = contentStart_ + way;
  lastPosition_ = lastPosition_ + way;
}

Vec2 ScrollRect::NormalizedPosition() const {
  if (!content) return {};
  const auto [view, inner] = Measure();
  const Vec2 hidden = inner.Size() - view.Size(), before = view.Min() - inner.Min();
  // With 300 hidden and 75 of it before the view, the position is .25. When nothing is hidden
  // there is nothing to divide by, and the result is 0 or 1.
  const auto part = [](float at, float whole) { return whole > .001f ? at / whole : float(at > 0); };
  return {part(before.x, hidden.x), part(before.y, hidden.y)};
}

void ScrollRect::SetNormalizedPosition(int axis, float position) {
  if (!content) return;
  const auto [view, inner] = Measure();
  const float hidden = At(inner.Size() - view.Size(), axis);
  Vec3 place = content->LocalPosition();
  (axis ? place.y : place.x) += At(view.Min() - inner.Min(), axis) - position * hidden;
  // Too small a change leaves everything as it is, a running glide included. A real one stops the
  // glide on this axis, which would otherwise carry the content away from the place just set.
  if (Length(place - content->LocalPosition()) < .01f) return;
  content->SetLocalPosition(place);
  At(velocity, axis) = 0;
}

void ScrollRect::SetNormalizedPosition(Vec2 position) {
  SetNormalizedPosition(0, position.x);
  SetNormalizedPosition(1, position.y);
}

// ---- fingers and wheel ----

void ScrollRect::OnInitializePotentialDrag(PointerEventData& data) {
  if (data.button == PointerButton::Left) velocity = {};
}

void ScrollRect::OnBeginDrag(PointerEventData& data) {
  if (data.button != PointerButton::Left || !IsActive()) return;
  // The point is taken in the view and not in the content, which moves under the finger. If the
  // view's plane gives no point, no drag begins.
  const auto point = ScreenToLocal(View(), data.position, data.PressCamera());
  if (!point) return;
  pointerStart_ = *point;
  const Vec3 place = content->LocalPosition();
  contentStart_ = {place.x, place.y};
  dragging_ = true;
}

void ScrollRect::OnDrag(PointerEventData& data) {
  if (!dragging_ || data.button != PointerButton::Left || !IsActive()) return;
  const auto point = ScreenToLocal(View(), data.position, data.PressCamera());
  if (!point) return;
  const Vec3 now = content->LocalPosition();
  // Reckoned from the start of the drag and not from the last place, so what the edges hold back
  // does not add up: the content follows again once the finger is back where the edge was passed.
  const Vec2 wanted = contentStart_ + *point - pointerStart_, back = WayBack(wanted - Vec2{now.x, now.y});
  Vec2 place = wanted + back;
  if (movementType == MovementType::Elastic) {
    const Vec2 room = View().Size();
    // `back` points inwards, so subtracting its stretched part from the edge leaves the content
    // somewhat outside.
    place = place - Vec2{Stretched(back.x, room.x), Stretched(back.y, room.y)};
  }
  Place(place);
}

void ScrollRect::OnEndDrag(PointerEventData& data) {
  if (data.button == PointerButton::Left) dragging_ = false;
}

void ScrollRect::OnScroll(PointerEventData& data) {
  if (!IsActive()) return;
  Vec2 way{data.scrollDelta.x, -data.scrollDelta.y};
  if (vertical != horizontal) {  // both axes of the wheel scroll the only direction
    const float most = std::fabs(way.x) > std::fabs(way.y) ? way.x : way.y;
    way = vertical ? Vec2{0, most} : Vec2{most, 0};
  }
  const Vec3 now = content->LocalPosition();
  way = way * scrollSensitivity;
  // The wheel stops at the edges even when movement is elastic; only a drag pulls beyond them.
  if (movementType != MovementType::Unrestricted) way = way + WayBack(way);
  Place(Vec2{now.x, now.y} + way);
}

// ---- frames ----

void ScrollRect::ListenTo(Ref<Scrollbar> horizontalBar, Ref<Scrollbar> verticalBar) {
  for (const int axis : {0, 1}) {
    const Ref<Scrollbar> bar = axis ? verticalBar : horizontalBar;
    // `heard_` remembers which bar is subscribed to, since the bar fields can change at any time.
    // Without this test a bar would be subscribed to twice; without the removal below, an old bar
    // would go on scrolling.
    if (bar == heard_[axis]) continue;
    const Delegate<void(float)> follow{this,
                                       axis ? &ScrollRect::OnVerticalBar : &ScrollRect::OnHorizontalBar};
    if (heard_[axis]) heard_[axis]->onValueChanged -= follow;
    if (bar) bar->onValueChanged += follow;
    heard_[axis] = bar;
    contentPlacements_ = 0;  // the next frame shows the position on the new bar
  }
}

void ScrollRect::SetScrollbars(Ref<Scrollbar> horizontalBar, Ref<Scrollbar> verticalBar) {
  horizontalScrollbar = horizontalBar;
  verticalScrollbar = verticalBar;
  // While the view is not running this does nothing, and OnEnable subscribes later.
  ScrollRect::OnAnimated();
}

void ScrollRect::OnAnimated() {
  if (IsRunning()) ListenTo(horizontalScrollbar, verticalScrollbar);
}

void ScrollRect::OnEnable() {
  ListenTo(horizontalScrollbar, verticalScrollbar);
  contentPlacements_ = 0;
}
void ScrollRect::OnDisable() {
  ListenTo(nullptr, nullptr);
  dragging_ = false;
  velocity = {};
}

void ScrollRect::Settle(float seconds) {
  const Vec2 back = WayBack();
  const Vec3 now = content->LocalPosition();
  Vec2 place{now.x, now.y};
  settled_ = true;
  for (const int axis : {0, 1}) {
    float& speed = At(velocity, axis);
    // Close to its place and almost still, an axis snaps to rest. Only when both axes rest does
    // `settled_` stay true, which lets OnLateFrame skip idle frames.
    if (std::fabs(At(back, axis)) < .01f && std::fabs(speed) < 1) {
      At(place, axis) += At(back, axis);
      speed = 0;
      continue;
    }
    settled_ = false;
    if (movementType == MovementType::Elastic && At(back, axis) != 0) {
      At(place, axis) =
          SmoothDamp(At(place, axis), At(place, axis) + At(back, axis), speed, elasticity, seconds);
    } else {
      // The power makes the slowdown independent of the frame rate: at a rate of .25, a speed of
      // 400 falls to 200 after half a second, in however many steps.
      speed = inertia ? speed * std::pow(decelerationRate, seconds) : 0;
      At(place, axis) += speed * seconds;
    }
  }
  if (movementType == MovementType::Clamped) place = place + WayBack(place - Vec2{now.x, now.y});
  Place(place);
}

void ScrollRect::OnLateFrame() {
  const float seconds = Time::UnscaledDelta();
  // A frame without time is skipped, as the speed below is divided by it.
  if (!IsActive() || seconds <= 0) return;
  const bool moved = contentPlacements_ != content->Placements() || viewPlacements_ != View().Placements();
  if (settled_ && !moved && !dragging_ && velocity == Vec2{}) return;

  if (!dragging_) {
    Settle(seconds);
  } else {
    settled_ = false;  // the content may be held beyond an edge
    const Vec3 now = content->LocalPosition();
    const Vec2 speed = (Vec2{now.x, now.y} - lastPosition_) * (1 / seconds);
    // Blends towards the finger's speed, by a sixth in a frame of 1/60 second, so one jerky frame
    // hardly counts and a finger held still drains the speed before release. The cap keeps long
    // frames from overshooting.
    if (inertia) velocity = velocity + (speed - velocity) * std::min(seconds * 10, 1.f);
  }
  const Vec3 now = content->LocalPosition();
  const Vec2 place{now.x, now.y};
  const bool changed = place != lastPosition_;
  lastPosition_ = place;
  ShowScrollbars();
  // Read after the content and the bars are updated, so this frame's own placements do not count
  // as movement in the next. The handler runs last, so content that it moves is noticed then.
  contentPlacements_ = content->Placements();
  viewPlacements_ = View().Placements();
  if (changed && onValueChanged) onValueChanged(NormalizedPosition());
}

void ScrollRect::ShowScrollbars() {
  const auto [view, inner] = Measure();
  const Vec2 position = NormalizedPosition(), back = WayBack();
  for (const int axis : {0, 1}) {
    const Ref<Scrollbar> bar = axis ? verticalScrollbar : horizontalScrollbar;
    if (!bar) continue;
    const float whole = At(inner.Size(), axis), seen = At(view.Size(), axis);
    const bool needed = whole > seen + .01f;
    if (hideScrollbars && bar->object->ActiveSelf() != needed) bar->object->SetActive(needed);
    // With 100 of 400 in view the size is .25; pulled 20 beyond an edge, it is .2.
    bar->SetSize(whole > 0 ? (seen - std::fabs(At(back, axis))) / whole : 1);  // shorter while stretched
    bar->SetValue(At(position, axis), false);
  }
}

DESCRIBE_ENUM(MovementType, Unrestricted, Elastic, Clamped)
DESCRIBE(ScrollRect, Component) {
  FIELDS(content, viewport, horizontal, vertical, movementType, elasticity, inertia, decelerationRate,
         scrollSensitivity, horizontalScrollbar, verticalScrollbar, hideScrollbars);
  LOCALS(onValueChanged, velocity);
  INTERFACES(DragHandler, ScrollHandler);
  METHODS(NormalizedPosition, StopMovement);
  // The name is overloaded, so each version gets a lambda that selects it by its arguments.
  METHOD("SetNormalizedPosition",
         [](ScrollRect& self, Vec2 position) { self.SetNormalizedPosition(position); });
  METHOD("SetNormalizedPosition",
         [](ScrollRect& self, int axis, float position) { self.SetNormalizedPosition(axis, position); });
}

}  // namespace platform
