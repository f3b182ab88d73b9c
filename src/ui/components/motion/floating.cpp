/*
 * Advances timelines and tells their actions when to begin, update and end. Play registers a
 * controller through FloatingExtension; the manager then calls its OnUpdate, which turns elapsed
 * time into a stretch of the timeline, folds it for loops and hands it to Change to pick the
 * hooks. Past the end, OnEnd rewinds, unregisters and runs the callbacks. Hooks may alter the
 * lists during a walk, so those walks go by index and the manager blanks entries instead of
 * erasing them.
 */
#include "ui/components/motion/floating.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "core/stable_sort.h"
#include "platform/scene/time.h"

using namespace platform;

namespace Floating {

// With Delay 0.5 and Duration 2, time 1.5 gives the ease (1.5 - 0.5) / 2 = 0.5. A Duration of 0
// counts as finished.
float UActionBase::Evaluate(Ease ease, float currentTime) const {
  return Duration > 0 ? Eased(ease, (currentTime - Delay) / Duration, 1) : 1;
}

// ---- controllers ----

void UControllerBase::Init() {
  pause = playing_ = false;
  currentTime = 0;
}

void UControllerBase::Play() {
  isEnd = false;
  if (!FloatingExtension::AddFloating) return;
  ++registrations_;
  FloatingExtension::AddFloating(this);
}

// RemoveFloating clears one entry per call, hence the loop over the counted Plays. One removal is
// tried even at a count of 0, for a controller added without Play.
void UControllerBase::Unregister() {
  for (int left = std::max(std::exchange(registrations_, 0), 1); left > 0; --left)
    if (FloatingExtension::RemoveFloating) FloatingExtension::RemoveFloating(this);
}

void UControllerBase::Rewind() {
  UControllerBase::Init();
  Speed = 1;
  OnFloatingReset();
}

void UControllerBase::FloatingReset() { Rewind(); }

void UControllerBase::Stop() {
  Rewind();
  Unregister();
}

void UControllerBase::OnEnd() {
  if (std::exchange(isEnd, true)) return;
  Rewind();
  Unregister();
  // Taken out before the call and run after Unregister, so a callback that calls Play or adds
  // another callback sets up the next run without this one undoing it.
  const OverCallBack callback = std::exchange(overCallBack, nullptr);
  if (callback) Guarded([&] { callback(*object); });
}

void UControllerBase::OnUpdate(float deltaTime) {
  if (pause) return;
  if (LoopType != LoopType::YoYo) {
    usedStartTime = currentTime;
    usedEndTime = currentTime += Speed * deltaTime;
  }
  // A tick of zero length on a loop's border would look like a change of loop and cause a reset.
  if (LoopType == LoopType::ReStart && Duration > 0 && usedStartTime != usedEndTime) FoldIntoLoop();
  Change(usedStartTime, usedEndTime);
  // Comes after Change so that actions ending in this tick get their OnEnd before the rewind.
  if (LoopType == LoopType::None && usedEndTime > Duration) OnEnd();
}

// A tick that ends exactly with a loop still belongs to it; one that goes further skips the rest of the old
// loop.
void UControllerBase::FoldIntoLoop() {
  // With Duration 2, a tick from 1.5 to 2 has an end count of 1 - 1 = 0 and stays as it is. One
  // from 1.5 to 2.5 enters loop 1 and becomes 0 to 0.5.
  const double startLoopCount = std::trunc(usedStartTime / Duration);
  const double endLoopCount = std::trunc(usedEndTime / Duration) - (std::fmod(usedEndTime, Duration) == 0);
  usedEndTime -= Duration * endLoopCount;
  if (startLoopCount == endLoopCount) {
    usedStartTime -= Duration * startLoopCount;
  } else {
    usedStartTime = 0;
    OnFloatingReset();
  }
}

// For an action from 1 to 2, a tick from 0.9 to 1.1 calls OnBegin, then OnUpdate(1.1); one from 0
// to 3 calls OnBegin and OnEnd with no update. Each hook may destroy the action, so the handle is
// tested again.
void UControllerBase::Change(double start, double end) {
  if (!(start < end)) return;
  for (std::size_t i = 0; i < floatingActions.size(); ++i) {
    const Action action = floatingActions[i];
    if (!action) continue;
    const float from = action->StartTime(), to = action->EndTime();
    if (start <= from && end > from) action->OnBegin();
    if (action && end < to && end > from) action->OnUpdate(float(end));
    if (action && start <= to && end >= to) action->OnEnd();
  }
}

void UControllerBase::OnFloatingReset() {
  for (std::size_t i = 0; i < floatingActions.size(); ++i)
    if (const Action action = floatingActions[i]) action->FloatingReset();
}

void UControllerBase::AddFloatingAction(Action action) {
  // Init runs on adding, so the starting values are those of this moment. The action must not be
  // null.
  action->Init();
  floatingActions.push_back(action);
}

void UControllerBase::RemoveFloatingAction(std::string_view actionName) {
  std::erase_if(floatingActions, [&](Action action) { return !action || action->GetName() == actionName; });
}

void UDataController::OnCreate() {
  Init();
  for (const Ref<UActionBase>& action : UFloatingActions)
    if (action) AddFloatingAction(action);
}

void UDataController::AutoGetDuration() {
  Duration = 0;
  for (const Ref<UActionBase>& action : UFloatingActions)
    if (action) Duration = std::max(Duration, action->EndTime());
}

void UDataController::OnFloatingReset() {
  // Empty handles go first because the sort's comparison dereferences both sides.
  std::erase(UFloatingActions, nullptr);
  const auto later = [](Ref<UActionBase> a, Ref<UActionBase> b) { return a->Delay > b->Delay; };
  TolvekCore::StableSort(UFloatingActions, later);
  for (std::size_t i = 0; i < UFloatingActions.size(); ++i)
    if (const Ref<UActionBase> action = UFloatingActions[i]) action->FloatingReset();
}

// ---- the container ----

void FloatingContainer::SetFloatingController(std::string_view name) {
  // Switching neither stops the previous controller nor plays the new one; an unknown name leaves
  // the current one in place.
  for (const Ref<UControllerBase>& controller : FloatingControllers) {
    if (!controller || controller->Name != name) continue;
    CurrentFloatingController = controller;
    return;
  }
  LogError("未找到对应的控制器:" + std::string(name));
}

void FloatingContainer::Play() {
  if (!CurrentFloatingController && !FloatingControllers.empty())
    CurrentFloatingController = FloatingControllers[0];
  Forward(&IController::Play);
}

void FloatingContainer::OnStart() {
  if (PlayOnAwake) Play();
}

void FloatingContainer::OnDestroy() {
  if (CurrentFloatingController) CurrentFloatingController->Unregister();
}

// ---- the manager ----

void FloatingManager::RemoveFloating(Ref<IController> controller) {
  const auto found = std::ranges::find(floatingControllers, controller);
  if (found != floatingControllers.end()) *found = nullptr;
}

void FloatingManager::RemoveAllFloating() { std::ranges::fill(floatingControllers, Ref<IController>()); }

void FloatingManager::OnFixedUpdate() { FloatingUpdate(Time::Delta() * Speed); }

void FloatingManager::FloatingUpdate(float deltaTime) {
  // Holds the manager in case a callback drops the last other reference to it.
  const Shared<FloatingManager> kept(this);
  ++walks_;
  for (std::size_t i = 0, count = floatingControllers.size(); i < count; ++i)
    if (const Ref<IController> one = floatingControllers[i]) Guarded([&] { one->OnUpdate(deltaTime); });
  // Updates can nest; compacting in an inner one would shift the entries under the outer walk.
  if (--walks_ == 0) std::erase(floatingControllers, nullptr);
}

template <class T>
static void DescribeController(Describer<T> d) {
  INTERFACES(IController);
  PROPERTY(IsPlaying, IsPlaying);
  METHODS(OnUpdate, OnEnd, Play, Stop, Pause, Resume, Init, FloatingReset, AddFloatingAction, AddOverCallBack,
          RemoveOverCallBack);
  METHOD("OnStart", &T::OnBegin);
  // The overloads share a name, so a lambda for each picks the one meant.
  METHOD("RemoveFloatingAction", [](T& self, std::string_view name) { self.RemoveFloatingAction(name); });
  METHOD("RemoveFloatingAction", [](T& self, Ref<IAction> action) { self.RemoveFloatingAction(action); });
}

DESCRIBE_ENUM(LoopType, None, ReStart, YoYo)
DESCRIBE(IAction) {}
DESCRIBE(IController) {}
DESCRIBE(UActionBase, Component) {
  FIELDS(Name, Delay, Duration);
  INTERFACES(IAction);
  PROPERTY(StartTime, StartTime);
  PROPERTY(EndTime, EndTime);
  METHODS(Evaluate);
  METHOD("Init", [](UActionBase& self) { self.Init(); });
  METHOD("OnStart", [](UActionBase& self) { self.OnBegin(); });
  METHOD("OnUpdate", [](UActionBase& self, float currentTime) { self.OnUpdate(currentTime); });
  METHOD("OnEnd", [](UActionBase& self) { self.OnEnd(); });
  METHOD("FloatingReset", [](UActionBase& self) { self.FloatingReset(); });
}
DESCRIBE(UControllerBase, Component) {
  FIELDS(Name, Duration, Speed, LoopType);
  DescribeController(d);
  METHODS(AutoGetDuration, OnRemoveComponent, OnFloatingReset);
}
DESCRIBE(UDataController, UControllerBase) { FIELDS(IsAutoSetDuration, UFloatingActions, IsOverReset); }
DESCRIBE(FloatingContainer, Component) {
  FIELDS(PlayOnAwake, FloatingControllers, CurrentFloatingController);
  DescribeController(d);
  PROPERTY(Speed, GetSpeed, SetSpeed);
  PROPERTY(Duration, Duration);
  PROPERTY(IsOverReset, IsOverReset);
  METHODS(SetFloatingController);
}
DESCRIBE(FloatingExtension) { STATICS(AddFloating, RemoveFloating); }
DESCRIBE(FloatingManager, SharedObject) {
  LOCALS(Speed);
  HIDDEN(floatingControllers, walks_);
  CONSTRUCTORS(());
  METHODS(AddFloating, RemoveFloating, RemoveAllFloating, OnFixedUpdate, FloatingUpdate);
}

}  // namespace Floating
