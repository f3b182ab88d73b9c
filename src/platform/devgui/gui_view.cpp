#include "platform/devgui/gui_view.h"

#include <cmath>

#include "base/log.h"
#include "base/type.h"
#include "platform/canvas/canvas.h"
#include "platform/devgui/gui_layout.h"
#include "platform/devgui/gui_pass.h"
#include "platform/gpu/screen.h"

namespace platform {
namespace {

constexpr double kDoubleClickSeconds = .3;
constexpr float kStillPixels = 12;  // the most between a double click's presses; a longer move scrolls
constexpr int kOrder = 1 << 20;  // over all canvases

std::vector<GuiView*> views;  // the uppermost is the last

struct Pointer {
  Vec2 position{-1e6f, -1e6f}, pressedAt;
  int button = -1;  // held; -1: none
  int finger = -1;  // followed; -1: the mouse
  int clicks = 0;
  double time = 0;  // of the last press
} pointer;

// ---- input ----

bool IsNear(Vec2 a, Vec2 b) { return std::hypot(a.x - b.x, a.y - b.y) < kStillPixels; }

void Press(const InputEvent& input, int button, std::vector<GuiEvent>& events) {
  const bool again = IsNear(input.position, pointer.pressedAt) && pointer.time > 0 &&
                     input.time - pointer.time < kDoubleClickSeconds;
  pointer = {input.position,
             input.position,
             button,
             input.kind == InputEvent::FingerDown ? input.id : -1,
             again ? pointer.clicks + 1 : 1,
             input.time};
  events.push_back(
      {.type = GuiEvent::MouseDown, .position = input.position, .button = button, .clicks = pointer.clicks});
}

void Move(const InputEvent& input, std::vector<GuiEvent>& events) {
  const Vec2 way = input.position - std::exchange(pointer.position, input.position);
  if (pointer.button < 0) return;  // hovering is no event: the next picture shows it
  if (events.empty() || events.back().type != GuiEvent::MouseDrag)
    events.push_back({.type = GuiEvent::MouseDrag, .button = pointer.button, .clicks = pointer.clicks});
  events.back().position = input.position;
  events.back().delta = events.back().delta + way;
}

void Release(const InputEvent& input, std::vector<GuiEvent>& events) {
  events.push_back({.type = GuiEvent::MouseUp,
                    .position = input.position,
                    .button = pointer.button,
                    .clicks = pointer.clicks});
  pointer.button = -1;
  if (std::exchange(pointer.finger, -1) >= 0)
    pointer.position = Pointer().position;  // a finger does not hover
}

bool IsHeld() {
  if (pointer.finger < 0) return Input::MouseHeld(pointer.button);
  return std::ranges::any_of(Input::Touches(),
                             [](const Touch& touch) { return touch.finger == pointer.finger; });
}

std::vector<GuiEvent> TakeInput() {
  std::vector<GuiEvent> events;
  for (const InputEvent& input : Input::Events()) {
    const bool follows = pointer.button >= 0 && pointer.finger == input.id;
    switch (input.kind) {
      case InputEvent::FingerDown:
        if (pointer.button < 0) Press(input, 0, events);
        break;
      case InputEvent::FingerMove:
        if (follows) Move(input, events);
        break;
      case InputEvent::FingerUp:
      case InputEvent::FingerCancel:
        if (follows) Release(input, events);
        break;
      case InputEvent::MouseMove:
        if (pointer.finger < 0) Move(input, events);
        break;
      case InputEvent::MouseDown:
        if (pointer.button < 0) Press(input, input.id, events);
        break;
      case InputEvent::MouseUp:
        if (pointer.finger < 0 && pointer.button == input.id) Release(input, events);
        break;
      case InputEvent::Wheel:
        events.push_back(
            {.type = GuiEvent::Wheel, .position = pointer.position, .delta = {input.value.x, input.value.y}});
        break;
      case InputEvent::KeyDown:
      case InputEvent::Text:
        events.push_back({.type = input.kind == InputEvent::Text ? GuiEvent::Text : GuiEvent::KeyDown,
                          .position = pointer.position,
                          .key = input.key,
                          .input = &input});
        break;
      default:
        break;
    }
  }
  if (pointer.button >= 0 && !IsHeld()) {  // let go while the program slept
    pointer = {};
    Gui::hotControl = 0;
  }
  return events;
}

void Raise(GuiView* view) {
  const auto place = std::ranges::find(views, view);
  std::rotate(place, place + 1, views.end());
}

}  // namespace

// ---- windows ----

GuiPass* GuiPass::current = nullptr;

GuiView::GuiView() : painter_(std::make_unique<GuiPainter>()) { views.push_back(this); }

GuiView::~GuiView() {
  std::erase(views, this);
  for (const std::vector<int>& ids : ids_) GuiControls::Forget(ids);
}

void GuiView::Run(GuiEvent& event) {
  GuiPass pass(*this, *painter_, event);
  const auto draw = [&] {
    try {
      OnGui();
    } catch (const GuiExit&) {
    }
  };
  GuiLayout::Begin(event.type == GuiEvent::Layout);
  const bool whole = Guarded(draw, object->name);
  if (event.type == GuiEvent::Layout && whole) GuiLayout::Solve();
  if (pass.event.type == GuiEvent::Used) event.type = GuiEvent::Used;
}

// Once a frame, before the first picture of a window: each event goes through the windows from the top down.
void GuiView::HandleInput() {
  static int handled = 0;
  if (std::exchange(handled, Input::Frames()) == Input::Frames()) return;
  for (GuiEvent event : TakeInput()) {
    const GuiEvent::Type type = event.type;
    const int keyboard = Gui::keyboardControl;
    std::vector<Ref<GuiView>> asked(views.rbegin(), views.rend());
    Ref<GuiView> taker;
    for (const Ref<GuiView>& view : asked) {
      if (!view || !view->IsRunning()) continue;
      GuiEvent layout{.type = GuiEvent::Layout};
      view->Run(layout);
      view->Run(event);
      if (event.type != GuiEvent::Used) continue;
      if (!taker) taker = view;
      event.type = GuiEvent::Ignored;
    }
    if (type == GuiEvent::MouseUp) Gui::hotControl = 0;
    if (type != GuiEvent::MouseDown) continue;
    if (Gui::keyboardControl == keyboard && Gui::hotControl != keyboard) Gui::keyboardControl = 0;
    if (taker) Raise(taker.Get());
  }
  UpdateTextEntry();
}

void GuiView::Prepare() {
  HandleInput();
  GuiEvent layout{.type = GuiEvent::Layout}, repaint{.type = GuiEvent::Repaint, .position = pointer.position};
  Run(layout);
  painter_->Reset();
  Run(repaint);
}

void GuiView::Draw(DrawList& draws) {
  const int above = int(std::ranges::find(views, this) - views.begin());
  painter_->Draw(draws, OverlayShowing(kOrder + above));
}

// ---- one event ----

GuiPass::GuiPass(GuiView& of, GuiPainter& with, const GuiEvent& from)
    : view(of), painter(with), event(from), whole(from) {
  current = this;
  if (from.type == GuiEvent::Layout) GuiControls::FreeReplaced();
  Gui::changed = false;
  Gui::enabled = true;
  Gui::color = Gui::backgroundColor = Gui::contentColor = {};
  Gui::skin = DefaultGuiSkin();
  const Vec2 screen = ScreenSize();
  groups.assign(1, {.clip = {0, 0, screen.x, screen.y}});
  Locate();
}

GuiPass& GuiPass::Get() {
  if (!current) throw std::logic_error("controls of windows belong into OnGui");
  return *current;
}

// Adapts event and painter to the innermost group.
void GuiPass::Locate() {
  const Group& group = groups.back();
  const Matrix down{{1, 0, 0, 0}, {0, -1, 0, 0}, {0, 0, 1, 0}, {0, ScreenSize().y, 0, 1}};
  painter.space = {Placed(down * transform, {group.corner.x, group.corner.y, 0}, {}, {1, 1, 1}), group.clip};
  if (event.type == GuiEvent::Used) whole.type = GuiEvent::Used;
  event = whole;
  const Matrix back = Inverse(painter.space.place);
  const Vec3 at = back * Vec3{whole.position.x, whole.position.y, 0},
             way = back.Direction({whole.delta.x, whole.delta.y, 0});
  event.position = {at.x, at.y};
  event.delta = {way.x, -way.y};
  const bool points = event.type >= GuiEvent::MouseDown && event.type <= GuiEvent::Wheel;
  if (points && !group.clip.Contains(event.position)) event.type = GuiEvent::Ignored;
}

void GuiPass::SetTransform(const Matrix& next) {
  // What is seen of the group stays the same part of the screen.
  Area& clip = groups.back().clip;
  const Vec2 min = clip.Min(), max = clip.Max();
  const Matrix before = painter.space.place;
  transform = next;
  Locate();
  const platform::Box seen =
      Moved({{min.x, min.y, 0}, {max.x, max.y, 0}}, Inverse(painter.space.place) * before);
  clip = AreaBetween({seen.min.x, seen.min.y}, {seen.max.x, seen.max.y});
  Locate();
}

bool GuiPass::MovedFar() const { return !IsNear(whole.position, pointer.pressedAt); }

void GuiPass::Open(const Group& group) {
  groups.push_back(group);
  Locate();
}

void GuiPass::Close() {
  if (groups.size() < 2) throw std::logic_error("a group is closed that was not opened");
  groups.pop_back();
  Locate();
}

bool GuiPass::IsScrolled() const {
  return std::ranges::any_of(groups, [](const Group& group) { return group.scroller != 0; });
}

DESCRIBE(GuiView, Visible) {}

}  // namespace platform
