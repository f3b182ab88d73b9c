/*
 * Plays a person's part against the running scene: it finds active objects by path or label text,
 * works out where they are on the screen, and feeds input events there. Waits and touches all move
 * the game on through the one frame_ callback, so when a call returns the game has already run the
 * frames it needed. The named touches go through TapOneOf, which looks for candidates again before
 * each frame and then hands a settled place to TapAt and Stroke. Feed is the single way out for
 * input and follows each event with a frame of its own.
 */
#include "standins/finger.h"

#include <algorithm>
#include <stdexcept>
#include <thread>
#include <utility>

#include "base/clock.h"
#include "base/scoped_value.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/label.h"
#include "platform/devgui/drawn_text.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/frame.h"

using namespace platform;

namespace {

using Things = std::vector<Finger::Thing>;

constexpr double kTouchSeconds = 1 / 60.0;

// Collecting the draws is what lays things out and calls onTextDrawn; the draws themselves are not
// wanted here and are dropped again.
void LayOut() {
  CollectDraws();
  FrameDraws().Reset();
}

// What `pick` returns for each active object, if that is active too.
template <class F>
Things Shown(F pick) {
  // The order is that of the scenes and of their visits, and Find relies on it by taking the
  // first. An object can appear twice, for instance the parent of two labels that both match.
  Things found;
  const auto visit = [&](const SceneObject& object) {
    if (!object.IsActive()) return;
    if (const Finger::Thing one = pick(object); one && one->IsActive()) found.push_back(one);
  };
  for (const auto& scene : LoadedScenes()) scene->Visit(visit);
  return found;
}

Things AllAt(std::string_view path) {
  // For "Shop/List/Row" the object must be named "Shop", and its Child is asked for "List/Row".
  // Without a slash the whole path is the name, and the object itself is the result.
  const std::size_t slash = path.find('/');
  return Shown([&](const SceneObject& object) -> Finger::Thing {
    if (object.name != path.substr(0, slash)) return {};
    return slash == path.npos ? Finger::Thing(const_cast<SceneObject*>(&object))
                              : object.Child(path.substr(slash + 1));
  });
}

// The parents of labels with this text, such as buttons and rows.
Things AllSaying(std::string_view part) {
  return Shown([&](const SceneObject& object) -> Finger::Thing {
    const Ref<Label> label = object.Get<Label>();
    if (!label || label->text.find(part) == std::string::npos) return {};
    return object.Parent();
  });
}

// Climbs from `inner` to the root. A thing holds itself, and a null `inner` is held by nothing.
bool Holds(Finger::Thing outer, Finger::Thing inner) {
  while (inner && inner != outer) inner = inner->Parent();
  return bool(inner);
}

// Whether a touch on its middle would reach the thing, or a part of it.
bool IsUncovered(Finger::Thing thing) {
  // Without an event system nothing counts as reachable, so a tap goes on waiting. The first hit
  // is the one that decides; a hit on a child, such as a button's label, counts for the button.
  const Ref<EventSystem> events = EventSystem::Current();
  if (!events) return false;
  const std::vector<RaycastHit> hits = events->RaycastAll(Finger::PlaceOf(*thing));
  return !hits.empty() && Holds(thing, hits[0].object);
}

}  // namespace

// ---- seeing ----

Finger::Thing Finger::Find(std::string_view path) {
  const Things all = AllAt(path);
  return all.empty() ? Thing() : all[0];
}

std::string Finger::TextOf(std::string_view path) {
  const Thing label = Find(path);
  return label ? label->Get<Label>()->text : "";
}

bool Finger::Reads(std::string_view part) { return !AllSaying(part).empty(); }

std::optional<Vec2> Finger::FindInWindows(std::string_view part) {
  std::optional<Vec2> place;
  // The hook refers to a local variable, so it has to be taken away again before the return. Only
  // the first matching text sets the place.
  onTextDrawn = [&](const DrawnText& drawn) {
    if (!place && drawn.text.find(part) != std::string::npos) place = drawn.middle;
  };
  LayOut();
  onTextDrawn = nullptr;
  return place;
}

Vec2 Finger::PlaceOf(SceneObject& object) {
  const Area area = AreaIn(object.World(), LocalArea(object));
  const Vec3 middle{area.x + area.width / 2, area.y + area.height / 2, object.Position().z};
  // A canvas without an event camera has world positions that already are screen positions.
  // Otherwise the camera converts the middle, for which it needs the object's depth too.
  const Ref<Camera> camera = object.GetInParents<Canvas>()->EventCamera();
  const Vec3 place = camera ? camera->WorldToScreen(middle) : middle;
  return {place.x, place.y};
}

// ---- waiting ----

void Finger::Wait(std::string_view what, const Condition& holds, const std::function<double()>& nextFrame) {
  const double end = SteadySeconds() + patienceSeconds;
  // The condition is tested before the first frame, so a wait for what already holds runs no frame
  // at all.
  for (int frames = 0; !holds(); ++frames) {
    if (frames > patienceFrames && SteadySeconds() > end)
      throw std::runtime_error("waited in vain for " + std::string(what));
    frame_(nextFrame());
    // When `meanwhile` itself taps or waits, it comes through here again; the flag keeps it from
    // being called inside itself.
    if (!meanwhile || inMeanwhile_) continue;
    const ScopedValue inMeanwhile(inMeanwhile_, true);
    meanwhile();
  }
}

void Finger::Await(std::string_view what, const Condition& holds) {
  constexpr double kShortest = .002;  // the threads that are waited for need the processor too
  double last = SteadySeconds();
  Wait(what, holds, [&] {
    // Sleeps only for what is left of the 2 ms: if the last frame began 0.5 ms ago, 1.5 ms remain.
    // After a slow frame the duration is negative and sleep_for returns at once.
    std::this_thread::sleep_for(std::chrono::duration<double>(last + kShortest - SteadySeconds()));
    const double before = std::exchange(last, SteadySeconds());
    // The game gets the real time since the last frame, but at most one stride: after a hang of
    // 0.5 s it is told 0.1 s.
    return std::min(last - before, stride);
  });
}

void Finger::Hurry(std::string_view what, const Condition& holds) {
  Wait(what, holds, [&] { return stride; });
}

void Finger::Pass(double seconds) {
  // Rounds to whole strides. With a stride of 0.1, 0.24 seconds become two frames and 0.26 become
  // three.
  for (; seconds > stride / 2; seconds -= stride) frame_(stride);
}

// ---- touching ----

void Finger::TapOneOf(std::string_view what, const std::function<Things()>& candidates) {
  std::optional<Vec2> place;
  Await(std::string(what) + " to be touched", [&] {
    // Takes the place of the previous round and clears it, so a round without a free candidate
    // makes the standing still begin anew. The tap thus needs two rounds in a row with the same
    // place, and so at least one frame between them.
    const std::optional<Vec2> before = std::exchange(place, std::nullopt);
    const Things things = candidates();
    if (things.empty()) return false;
    LayOut();
    const auto free = std::ranges::find_if(things, [](Thing one) { return one && IsUncovered(one); });
    if (free != things.end()) place = PlaceOf(**free);
    return place && place == before;
  });
  // Await either returns with a place set or throws, so there is a value here.
  TapAt(*place);
}

void Finger::Tap(std::string_view path) {
  TapOneOf(path, [&] { return AllAt(path); });
}

void Finger::TapCaption(std::string_view part) {
  TapOneOf(part, [&] { return AllSaying(part); });
}

void Finger::Type(std::string_view field, std::string text) {
  // The text event names no field, so the tap that selects one has to come first.
  Tap(field);
  Feed({.kind = InputEvent::Text, .text = std::move(text)});
}

void Finger::TapAt(Vec2 place) { Stroke({place}); }

void Finger::Stroke(const std::vector<Vec2>& corners, int framesPerLine) {
  // With no corners, at() throws before any event is fed. A single corner gives down and up at one
  // place, which is a tap.
  Feed({.kind = InputEvent::FingerDown, .position = corners.at(0)});
  for (std::size_t i = 1; i < corners.size(); ++i) {
    // From (0,0) to (100,0) in 5 frames the finger moves to 20, 40, 60, 80 and 100, so each line
    // ends exactly on its corner.
    const Vec2 step = (corners[i] - corners[i - 1]) * (1.f / float(framesPerLine));
    for (int done = 1; done <= framesPerLine; ++done)
      Feed({.kind = InputEvent::FingerMove, .position = corners[i - 1] + step * float(done)});
  }
  Feed({.kind = InputEvent::FingerUp, .position = corners.back()});
}

void Finger::Strike(Key key) {
  for (const auto kind : {InputEvent::KeyDown, InputEvent::KeyUp}) Feed({.kind = kind, .key = key});
}

void Finger::Feed(InputEvent event) {
  if (event.kind == InputEvent::FingerDown) LayOut();  // frames that nobody sees may not have been laid out
  Input::Feed(std::move(event));
  frame_(kTouchSeconds);
}
