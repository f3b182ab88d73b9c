#include "platform/scene/world.h"

#include <algorithm>
#include <cassert>

#include "base/type.h"
#include "platform/scene/fixed_clock.h"
#include "platform/scene/messages.h"
#include "platform/scene/time.h"

namespace platform {

World* world = nullptr;

namespace {

// Hooks may add and remove components: then the walk starts again. `visit` does nothing for a component that
// it has already seen.
template <class F>
void EachComponent(const std::vector<Component*>& components, F visit) {
  for (std::size_t i = 0; i < components.size();) {
    Component* component = components[i];
    visit(component);
    i = i < components.size() && components[i] == component ? i + 1 : 0;
  }
}

}  // namespace

World::World(App* owner) : app(owner) {
  assert(!world);
  world = this;
  gravedigger = [](Object* object) { world->buried.push_back(object); };
  AddScene("kept", true);
  AddScene("templates", false);
  AddScene("first", true);
}

World::~World() {
  for (std::size_t i = scenes.size(); i--;) End(scenes[i]);
  FreeBuried();
  DropMessages();
  gravedigger = nullptr;
  world = nullptr;
}

void World::Report(const Component& who) {
  const Type* type = FindType(who);
  LogException(who.object->Path() + ":" + (type ? std::string(type->Name()) : ReadableName(typeid(who))));
}

void World::AddScene(std::string_view name, bool active) {
  auto* scene = new SceneObject(name, nullptr);
  scene->active_ = active;
  scene->dirty_ = false;
  scenes.push_back(scene);
}

SceneObject* World::NewestScene() {
  if (scenes.size() == kLastingScenes) AddScene("first", true);
  return scenes.back();
}

void World::Settle(Component* c) {
  const SceneObject* object = c->object;
  if (object->active_ && !c->created_ && !c->dying_) {
    c->created_ = true;
    Guard(*c, [&] { c->OnCreate(); });
  }
  const bool wanted = object->active_ && c->enabled_ && !c->dying_ && !object->dying_;
  if (wanted == c->running_) return;
  c->running_ = wanted;
  object->NoteArrangement();
  if (!wanted) {
    Leave(c);
    Guard(*c, [&] { c->OnDisable(); });
    return;
  }
  Guard(*c, [&] { c->OnEnable(); });
  if (!c->running_) return;  // its own hook has switched it off
  if (c->started_)
    Join(c);
  else
    starting.push_back(c);
}

void World::SetActive(SceneObject* top, bool parentActive) {
  static auto& spare = *new std::vector<SceneObject*>;  // moved out while in use: hooks may call this
  std::vector<SceneObject*> changed = std::move(spare);
  const auto mark = [&](auto& self, SceneObject* object, bool above) -> void {
    const bool active = above && object->activeSelf_ && !object->dying_;
    if (active == object->active_) return;
    object->active_ = active;
    object->NoteArrangement();
    changed.push_back(object);
    for (SceneObject* child : object->Kids()) self(self, child, active);
  };
  mark(mark, top, parentActive);
  for (SceneObject* object : changed) {
    EachComponent(object->components_, [&](Component* component) {
      Settle(component);
      if (!object->active_ && component->routines_) StopRoutines(component, false);
    });
  }
  changed.clear();
  spare = std::move(changed);
}

void World::End(Component* c) {
  if (c->dying_) return;
  c->dying_ = true;
  Settle(c);
  if (c->routines_) StopRoutines(c);
  if (c->created_) Guard(*c, [&] { c->OnDestroy(); });
  if (std::erase(c->object->components_, c)) Bury(c);  // missing when its hook has destroyed the whole object
}

void World::End(SceneObject* top) {
  if (top->dying_) return;
  std::vector<SceneObject*> all;
  const auto collect = [&](auto& self, SceneObject* object) -> void {
    all.push_back(object);
    for (SceneObject* child : object->Kids())
      if (!child->dying_) self(self, child);
  };
  collect(collect, top);
  for (SceneObject* object : all) object->dying_ = true;

  SetActive(top, false);
  for (SceneObject* object : all) {
    EachComponent(object->components_, [&](Component* c) {
      Settle(c);  // an outer SetActive may not have reached it yet
      if (std::exchange(c->dying_, true)) return;
      if (c->routines_) StopRoutines(c);
      if (c->created_) Guard(*c, [&] { c->OnDestroy(); });
    });
  }

  if (top->parent_) top->Detach();
  for (SceneObject* object : all) {
    for (std::size_t i = 0; i < object->Kids().size();) {  // children that came by a hook meanwhile
      SceneObject* late = object->Kids()[i];
      if (late->dying_) {
        ++i;
      } else {
        End(late);
        i = 0;
      }
    }
    for (Component* component : std::exchange(object->components_, {})) Bury(component);
    Bury(object);
  }
}

void World::FreeBuried() {
  for (std::size_t i = 0; i < buried.size(); ++i) delete buried[i];  // destructors may bury more
  buried.clear();
}

// ---- steps ----

void World::Join(Component* c) {
  const std::uint32_t hooks = c->hooks_ & ~kParentChanged;  // SetParent calls that one
  if (!hooks || c->stepIndex_ != ~0u) return;
  c->stepIndex_ = std::uint32_t(steppers.size());
  steppers.push_back({c, hooks});
}

void World::Leave(Component* c) {
  if (c->stepIndex_ == ~0u) return;
  steppers[c->stepIndex_] = {};
  c->stepIndex_ = ~0u;
  stepperHoles = true;
}

void World::Starts() {
  for (std::size_t i = 0; i < starting.size(); ++i) {
    Component* c = starting[i].Get();
    if (!c || !c->running_ || c->started_) continue;
    c->started_ = true;
    Guard(*c, [&] { c->OnStart(); });
    if (c->running_) Join(c);
  }
  starting.clear();
}

template <class F>
void World::CallHook(Hook hook, F call) {
  Starts();
  const std::size_t count = steppers.size();  // those joining now begin with the next pass
  for (std::size_t i = 0; i < count; ++i) {
    const Stepper stepper = steppers[i];
    if (stepper.hooks & hook) Guard(*stepper.component, [&] { call(*stepper.component); });
  }
}

void World::CloseHoles() {
  if (std::exchange(stepperHoles, false)) {
    std::uint32_t count = 0;
    for (const Stepper& stepper : steppers) {
      if (!stepper.component) continue;
      stepper.component->stepIndex_ = count;
      steppers[count++] = stepper;
    }
    steppers.resize(count);
  }
  if (std::exchange(sleeperHoles, false)) {
    std::uint32_t count = 0;
    for (const Sleeper& sleeper : sleepers) {
      if (!sleeper.running) continue;
      sleeper.running->index_ = count;
      sleepers[count++] = sleeper;
    }
    sleepers.resize(count);
  }
}

void World::Step(double seconds) {
  DeliverMessages();
  CloseHoles();
  ++frame;
  real += seconds;
  unscaled = std::min(seconds, longestDelta);
  frameDelta = unscaled * scale;
  smoothDelta += (frameDelta - smoothDelta) * (smoothDelta > 0 && frameDelta > 0 ? .2 : 1);
  now += frameDelta;
  fixedRest += frameDelta;

  delta = Time::kFixedDelta;
  for (; fixedRest >= Time::kFixedDelta; fixedRest -= Time::kFixedDelta) {
    CallHook(kFixedStep, [](Component& c) { c.OnFixedStep(); });
    Wake(Moment::FixedStep);
  }
  delta = frameDelta;
  CallHook(kFrame, [](Component& c) { c.OnFrame(); });
  Wake(Moment::Frame);
  CallHook(kLateFrame, [](Component& c) { c.OnLateFrame(); });

  DestroyDoomed();  // before the picture, which would show them beside what replaces them
  Starts();
  if (app->render) Guarded(app->render, "render");
  Wake(Moment::FrameEnd);
  DestroyDoomed();
  FreeBuried();
}

void World::DestroyDoomed() {
  for (std::size_t i = 0; i < doomed.size(); ++i) Guarded([&] { DestroyNow(doomed[i]); });
  doomed.clear();
}

// ---- routines ----

void World::Wake(Moment moment) {
  ++pass;
  const std::uint32_t present = moment == Moment::Frame ? std::uint32_t(frame) : pass;
  const std::size_t count = sleepers.size();
  for (std::size_t i = 0; i < count; ++i) {
    const Sleeper& sleeper = sleepers[i];
    const bool due = sleeper.running && sleeper.moment == moment && sleeper.at <= now;
    if (due && sleeper.since != present) sleeper.running->Resume();  // not one that began to wait just now
  }
}

void World::StopRoutines(Component* component, bool all) {
  for (std::size_t i = 0; component->routines_ && i < sleepers.size(); ++i) {
    Running* running = sleepers[i].running;
    if (running && running->owner == component && (all || !running->whileInactive_)) Stop(running);
  }
}

void World::Stop(Running* running) {
  if (running->stopped_) return;
  running->stopped_ = true;
  running->Retire();
  --running->owner->routines_;
  sleepers[running->index_].running = nullptr;
  sleeperHoles = true;
  if (!running->stepping_) delete running;  // else Resume deletes it
}

Wait Seconds(double gameTime) { return {Moment::Frame, world->now + gameTime}; }

void Wait::Suspend(RoutinePromise& promise) {
  Running* running = promise.running;
  running->wait_ = this;
  const std::uint32_t since = moment == Moment::Frame ? std::uint32_t(world->frame) : world->pass;
  world->sleepers[running->index_] = {at, since, moment, running->stopped_ ? nullptr : running};
}

void Routine::Child::await_suspend(std::coroutine_handle<RoutinePromise> parent) {
  promise.parent = &parent.promise();
  promise.running = parent.promise().running;
  promise.running->leaf_ = &promise;
}

void Routine::Child::await_resume() {
  if (promise.error) std::rethrow_exception(promise.error);
}

Running::Running(Routine routine, Component* component)
    : owner(component), root_(std::move(routine)), leaf_(root_.promise_) {
  leaf_->running = this;
}
Running::~Running() = default;

bool Running::Ready() {
  if (!wait_ || !wait_->ready) return true;
  try {
    return wait_->ready(wait_);
  } catch (...) {  // the condition failed: so has the routine
    World::Report(*owner);
    leaf_ = nullptr;
    return true;
  }
}

// Runs the innermost routine, then those awaiting it, in a loop: nested calls never grow the stack.
void Running::Resume() {
  stepping_ = true;
  if (!Ready() || stopped_) {
    stepping_ = false;
    if (stopped_) delete this;
    return;
  }
  wait_ = nullptr;
  while (leaf_ && !wait_) {
    RoutinePromise* routine = leaf_;
    if (!routine->hasSelf || routine->self) {
      routine->Handle().resume();
    } else if (routine->parent) {
      routine->error =
          std::make_exception_ptr(NullReference("null reference: the awaited routine's object is gone"));
    } else {
      break;
    }
    if (wait_ || leaf_ != routine) continue;  // `routine` waits, or has called another
    leaf_ = routine->parent;  // `routine` is done
    if (!leaf_ && routine->error) World::Guard(*owner, [&] { std::rethrow_exception(routine->error); });
  }
  stepping_ = false;
  if (stopped_)
    delete this;
  else if (!wait_)
    world->Stop(this);
}

Ref<Running> Component::StartRoutine(Routine routine, Ends ends) {
  if (dying_ || (ends == Ends::Inactive && !object->IsActive())) {
    LogError(object->Path() + ": a routine cannot start on an inactive object");
    return {};
  }
  auto* running = new Running(std::move(routine), this);
  const Ref<Running> ref = running;
  running->whileInactive_ = ends == Ends::Destroyed;
  ++routines_;
  running->index_ = std::uint32_t(world->sleepers.size());
  world->sleepers.push_back({0, 0, Moment::Frame, running});
  running->Resume();
  return ref;
}

void Component::StopRoutine(Ref<Running> running) {
  if (running) world->Stop(running.Get());
}
void Component::StopRoutines() { world->StopRoutines(this); }

// ---- the application ----

App::App() { new World(this); }
App::~App() { delete world; }
void App::Step(double seconds) { world->Step(seconds); }
void App::Pause(bool paused) {
  world->CallHook(kPause, [&](Component& c) { c.OnPause(paused); });
}
void App::Focus(bool focused) {
  world->CallHook(kFocus, [&](Component& c) { c.OnFocus(focused); });
}
void App::Quit() {
  world->CallHook(kQuit, [](Component& c) { c.OnQuit(); });
}

float Time::Delta() { return float(world->delta); }
double FixedTime() { return world->now - world->fixedRest; }
bool InFixedStep() { return world->fixedRest >= Time::kFixedDelta; }

float Time::SmoothDelta() { return float(world->smoothDelta); }
float Time::UnscaledDelta() { return float(world->unscaled); }
double Time::Now() { return world->now; }
double Time::Real() { return world->real; }
int Time::Frame() { return world->frame; }
float Time::Scale() { return float(world->scale); }
void Time::SetScale(float scale) { world->scale = InRange(scale, {0, 100}, "the time scale"); }

double Time::LongestDelta() { return world->longestDelta; }
void Time::SetLongestDelta(double seconds) { world->longestDelta = seconds; }

}  // namespace platform
