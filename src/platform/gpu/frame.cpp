/*
 * Keeps a registry of Visible objects and runs each frame from it: the running ones prepare, then
 * add their draws to a list, from which shadows and cameras are rendered. Construction appends to
 * the registry, while destruction only blanks the entry, so objects may come and go during a walk.
 * DrawFrame and DrawCameraNow share the collecting step.
 */
#include "platform/gpu/frame.h"

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "base/type.h"
#include "platform/gpu/environment.h"
#include "platform/gpu/font.h"
#include "platform/gpu/footprint.h"
#include "platform/gpu/painting.h"
#include "platform/gpu/screen.h"
#include "platform/gpu/screen_copy.h"
#include "platform/gpu/shadows.h"
#include "platform/scene/time.h"

namespace platform {
namespace {

struct Entry {
  std::size_t serial;
  Visible* visible;  // null once it has ended
};
std::vector<Entry> visibles;  // in the order in which they were made
std::size_t made = 0, ended = 0;
bool walking = false;

// Whole scenes end at once, so the gaps are closed for many together.
void CloseGaps() {
  // Erasing during a walk would shift entries under its index. Otherwise gaps close once they are
  // more than half: of 10 entries, at the sixth end.
  if (walking || ended * 2 <= visibles.size()) return;
  std::erase_if(visibles, [](const Entry& entry) { return !entry.visible; });
  ended = 0;
}

template <class F>
void EachRunning(F call) {
  const bool outer = std::exchange(walking, true);
  // Goes by index because a call may make visibles and move the vector's storage; those are then
  // visited too.
  for (std::size_t i = 0; i < visibles.size(); ++i) {
    Visible* visible = visibles[i].visible;
    if (visible && visible->IsRunning()) Guarded([&] { call(*visible); }, visible->object->name);
  }
  walking = outer;
}

}  // namespace

Visible::Visible() : serial_(++made) { visibles.push_back({serial_, this}); }

Visible::~Visible() {
  // Serials only grow and erasing keeps their order, so the list stays sorted for this search.
  std::ranges::lower_bound(visibles, serial_, {}, &Entry::serial)->visible = nullptr;
  ++ended;
  CloseGaps();
}

DrawList& FrameDraws() {
  static DrawList draws;
  static int frame = 0;
  if (std::exchange(frame, Time::Frame()) != Time::Frame()) draws.Reset();  // left by an undrawn frame
  return draws;
}

static const DrawList& CollectInto(DrawList& draws) {
  Font::CountFrame();
  unsigned before;
  do {  // again when a font's picture has changed meanwhile, a few times at most
    before = Font::Restarts();
    EachRunning([](Visible& visible) { visible.Prepare(); });
  } while (before != Font::Restarts());
  EachRunning([&](Visible& visible) { visible.Draw(draws); });
  return draws;
}

const DrawList& CollectDraws() { return CollectInto(FrameDraws()); }

void DrawCameraNow(Camera& camera) {
  if (!HasScreen()) return;
  const Ref<Camera> eye = &camera;
  DrawList draws;
  SendEnvironment();
  CollectInto(draws);
  if (eye) RenderCamera(*eye, draws);
}

static int framesDrawn = 0;
int FramesDrawn() { return framesDrawn; }

void DrawFrame(const Shared<Texture>& output) {
  ++framesDrawn;
  // The destructor also runs when a step below throws, so the list is emptied and the screen size
  // restored either way.
  struct Finish {
    Vec2 size = ScreenSize();
    ~Finish() {
      FrameDraws().Reset();
      SetScreenSize(size);
    }
  } finish;
  if (output) SetScreenSize(output->Size());
  static const Name kTime = "_Time";
  const auto now = float(Time::Now());
  globals.Set(kTime, Vec4{now / 20, now, now * 2, now * 3});
  SendEnvironment();
  const DrawList& draws = CollectDraws();
  CastShadows(draws);
  RenderCameras(draws, output);
  ScreenCopy::TakeAll(output);
}

DESCRIBE(Visible, Component) {}

}  // namespace platform
