#include "platform/canvas/event_system.h"

#include <cmath>

#include "base/methods.h"
#include "platform/canvas/canvas_content.h"
#include "platform/input/input.h"
#include "platform/scene/time.h"

namespace platform {
namespace {

constexpr double kDoubleClickSeconds = .3;

std::vector<Raycaster*> raycasters;  // all there are
std::vector<EventSystem*> systems;  // those that run

}  // namespace

// ---- what is hit ----

Raycaster::Raycaster() { raycasters.push_back(this); }
Raycaster::~Raycaster() { std::erase(raycasters, this); }

void GraphicRaycaster::Raycast(Vec2 screen, std::vector<RaycastHit>& hits) {
  const Ref<Canvas> canvas = object->Get<Canvas>();
  if (!canvas || !canvas->IsRunning()) return;
  const Ref<Camera> camera = canvas->EventCamera();
  constexpr Vec3 kForward{0, 0, 1};
  const Vec3 view = camera ? camera->object->Rotation() * kForward : kForward;
  canvas->Root()->Content().Raycast(*canvas, screen, [&](const Graphic& graphic) {
    if (ignoreReversedGraphics && Dot(view, graphic.object->Rotation() * kForward) <= 0) return;
    hits.push_back({graphic.object, camera});
  });
}

std::pair<float, int> GraphicRaycaster::Rank() const {
  const Ref<Canvas> canvas = object->Get<Canvas>();
  if (!canvas) return {};
  const Ref<Camera> camera = canvas->EventCamera();
  return {camera ? camera->depth : 1e9f, canvas->sortingOrder};
}

std::vector<RaycastHit> EventSystem::RaycastAll(Vec2 screen) const {
  std::vector<Raycaster*> asked;
  std::ranges::copy_if(raycasters, std::back_inserter(asked), &Raycaster::IsRunning);
  std::ranges::sort(asked, std::greater{},
                    [](const Raycaster* one) { return std::pair(one->Rank(), one->Id()); });
  std::vector<RaycastHit> hits;
  for (Raycaster* raycaster : asked) raycaster->Raycast(screen, hits);
  return hits;
}

// ---- the frame ----

Ref<EventSystem> EventSystem::Current() { return systems.empty() ? nullptr : systems.front(); }
void EventSystem::OnEnable() { systems.push_back(this); }
void EventSystem::OnDisable() { std::erase(systems, this); }

void EventSystem::OnFrame() {
  if (Current().Get() != this) return;
  FollowKeys();
  FollowFingers();
  if (Input::Touches().empty()) FollowMouse();
}

void EventSystem::OnFocus(bool focused) {  // without the focus, a release would go unnoticed
  if (focused) return;
  for (const Shared<PointerEventData>& data : std::exchange(pointers_, {})) {
    Release(*data, true);
    Hover(*data, {});
  }
}

PointerEventData& EventSystem::Find(int pointerId) {
  const auto known =
      std::ranges::find(pointers_, pointerId, [](const auto& data) { return data->pointerId; });
  if (known != pointers_.end()) return **known;
  pointers_.push_back(Make<PointerEventData>());
  PointerEventData& data = *pointers_.back();
  data.pointerId = pointerId;
  if (pointerId < 0) data.button = PointerButton(-1 - pointerId);
  return data;
}

bool EventSystem::IsPointerOverObject(int pointerId) const {
  return std::ranges::any_of(
      pointers_, [&](const auto& data) { return data->pointerId == pointerId && data->hit.object; });
}

void EventSystem::FollowFingers() {
  for (const Touch& touch : Input::Touches()) {
    const bool ended = touch.phase == TouchPhase::Ended, canceled = touch.phase == TouchPhase::Canceled;
    const Shared<PointerEventData> data(&Find(touch.finger));
    Follow(*data, touch.position, {touch.phase == TouchPhase::Began, ended, canceled});
    if (!ended && !canceled) continue;
    Hover(*data, {});
    std::erase(pointers_, data);  // the next touch is another pointer
  }
}

void EventSystem::FollowMouse() {
  if (Input::MousePosition() == Vec2{}) return;  // there is no mouse
  for (int button = 0; button < 3; ++button) {
    const Change change{Input::MousePressed(button), Input::MouseReleased(button)};
    const bool busy = change.down || change.up || Input::MouseHeld(button);
    if (button == 0 || busy) Follow(Find(-1 - button), Input::MousePosition(), change);
  }
  PointerEventData& data = Find(-1);
  data.scrollDelta = Input::Wheel();
  if (data.scrollDelta != Vec2{}) SendEventUp(data.hit.object, &ScrollHandler::OnScroll, data);
}

// ---- pointers ----

void EventSystem::Follow(PointerEventData& data, Vec2 position, Change change) {
  const bool isNew = change.down && data.pointerId >= 0;
  data.used = false;
  data.delta = isNew ? Vec2{} : position - data.position;
  data.position = position;
  const std::vector<RaycastHit> hits = RaycastAll(position);
  data.hit = hits.empty() ? RaycastHit{} : hits.front();
  if (data.button == PointerButton::Left) Hover(data, data.hit.object);
  if (change.down) Press(data);
  if (data.delta != Vec2{}) Drag(data);
  if (change.up || change.canceled) Release(data, change.canceled);
}

void EventSystem::Hover(PointerEventData& data, Ref<SceneObject> object) {
  if (data.hovered.empty() ? !object : data.hovered.front() == object) return;
  std::vector<Ref<SceneObject>> now;
  for (; object; object = object->Parent()) now.push_back(object);
  const std::vector<Ref<SceneObject>> before = std::exchange(data.hovered, now);
  const auto in = [](const auto& list, Ref<SceneObject> one) {
    return std::ranges::find(list, one) != list.end();
  };
  for (const Ref<SceneObject>& one : before)
    if (!in(now, one)) SendEvent(one, &HoverHandler::OnPointerExit, data);
  for (const Ref<SceneObject>& one : now)
    if (!in(before, one)) SendEvent(one, &HoverHandler::OnPointerEnter, data);
}

void EventSystem::Press(PointerEventData& data) {
  const Ref<SceneObject> object = data.hit.object;
  data.canClick = data.useDragThreshold = true;
  data.dragging = false;
  data.pressPosition = data.position;
  data.pressHit = data.hit;
  if (FindHandler<SelectionHandler>(object) != selected_) SetSelected({});

  const Ref<SceneObject> last = data.clickObject;
  data.clickObject = FindHandler<ClickHandler>(object);
  const bool again = last == data.clickObject && Time::Real() - data.clickTime < kDoubleClickSeconds;
  data.clickCount = again ? data.clickCount + 1 : 1;
  data.clickTime = Time::Real();

  data.draggedObject = FindHandler<DragHandler>(object);
  data.pressedObject = FindHandler<PressHandler>(object);
  SendEvent(data.pressedObject, &PressHandler::OnPointerDown, data);
  SendEvent(data.draggedObject, &DragHandler::OnInitializePotentialDrag, data);
}

void EventSystem::Drag(PointerEventData& data) {
  if (!data.draggedObject) return;
  const Vec2 way = data.position - data.pressPosition;
  if (!data.dragging && data.useDragThreshold && std::hypot(way.x, way.y) < dragThreshold) return;
  if (!std::exchange(data.dragging, true)) {
    SendEvent(data.draggedObject, &DragHandler::OnBeginDrag, data);
    if (data.pressedObject != data.draggedObject) {  // a button on a list is let go when the list moves
      SendEvent(std::exchange(data.pressedObject, {}), &PressHandler::OnPointerUp, data);
      data.canClick = false;
    }
  }
  SendEvent(data.draggedObject, &DragHandler::OnDrag, data);
}

void EventSystem::Release(PointerEventData& data, bool canceled) {
  SendEvent(std::exchange(data.pressedObject, {}), &PressHandler::OnPointerUp, data);
  if (!canceled) {
    const Ref<SceneObject> under = FindHandler<ClickHandler>(data.hit.object);
    const bool same = under && under == data.clickObject;
    if (same && data.canClick) SendEvent(under, &ClickHandler::OnPointerClick, data);
    if (data.dragging) SendEventUp(data.hit.object, &DropHandler::OnDrop, data);
  }
  data.canClick = false;
  const Ref<SceneObject> dragged = std::exchange(data.draggedObject, {});
  if (std::exchange(data.dragging, false)) SendEvent(dragged, &DragHandler::OnEndDrag, data);
}

// ---- keys ----

void EventSystem::SetSelected(Ref<SceneObject> object) {
  if (object == selected_) return;
  const Shared<BaseEventData> data = Make<BaseEventData>();
  SendEvent(std::exchange(selected_, object), &SelectionHandler::OnDeselect, *data);
  if (selected_ == object) SendEvent(object, &SelectionHandler::OnSelect, *data);
}

void EventSystem::FollowKeys() {
  if (selected_ && !selected_->IsActive()) SetSelected({});
  if (!selected_) return;
  const Shared<BaseEventData> data = Make<BaseEventData>();
  SendEvent(selected_, &SelectionHandler::OnUpdateSelected, *data);
  if (data->used) return;
  if (Input::Pressed(Key::Return)) SendEvent(selected_, &SelectionHandler::OnSubmit, *data);
  if (Input::Pressed(Key::Back)) SendEvent(selected_, &SelectionHandler::OnCancel, *data);

  static constexpr struct {
    Key key;
    MoveDirection direction;
    Vec2 move;
  } kArrows[] = {{Key::Left, MoveDirection::Left, {-1, 0}},
                 {Key::Up, MoveDirection::Up, {0, 1}},
                 {Key::Right, MoveDirection::Right, {1, 0}},
                 {Key::Down, MoveDirection::Down, {0, -1}}};
  for (const auto& arrow : kArrows) {
    if (!Input::Pressed(arrow.key)) continue;
    const Shared<AxisEventData> move = Make<AxisEventData>();
    move->direction = arrow.direction;
    move->move = arrow.move;
    SendEvent(selected_, &SelectionHandler::OnMove, *move);
  }
}

DESCRIBE(Raycaster, Component) {}
DESCRIBE(GraphicRaycaster, Raycaster) { FIELDS(ignoreReversedGraphics); }
DESCRIBE(EventSystem, Component) {
  FIELDS(dragThreshold);
  METHODS(Current, Selected, SetSelected, IsPointerOverObject);
}

}  // namespace platform
