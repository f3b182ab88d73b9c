// The state behind App: scenes, running components, routines. For platform/scene alone.
#pragma once

#include <limits>
#include <vector>

#include "base/log.h"
#include "platform/scene/app.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"

namespace platform {

struct World {
  struct Stepper {  // a running component with hooks to call; emptied when it stops, removed before a frame
    Component* component;
    std::uint32_t hooks;
  };
  struct Sleeper {  // a started routine
    double at;
    std::uint32_t since;  // `frame` or `pass` when it began to wait
    Moment moment;
    Running* running;
  };

  static constexpr std::size_t kLastingScenes = 2;

  App* app;
  std::vector<SceneObject*> scenes;  // 0: kept across loads, 1: templates (inactive), 2...: loaded scenes
  std::vector<Stepper> steppers;  // in the order in which they began running
  std::vector<Ref<Component>> starting;  // enabled, OnStart still due
  std::vector<Sleeper> sleepers;  // in starting order
  std::vector<Ref<Object>> doomed;  // to destroy before the picture
  std::vector<Object*> buried;  // destroyed, their memory kept until the frame's end
  bool stepperHoles = false, sleeperHoles = false;
  double now = 0, real = 0, unscaled = 0, delta = 0, frameDelta = 0, smoothDelta = 0, scale = 1,
         fixedRest = 0, longestDelta = std::numeric_limits<double>::infinity();
  int frame = 0;
  std::uint32_t pass = 0, componentsAdded = 0;

  explicit World(App* owner);
  ~World();

  void AddScene(std::string_view name, bool active);
  SceneObject* NewestScene();  // where new objects go; one is opened when all were closed
  void SetActive(SceneObject* top, bool parentActive);
  void Settle(Component* component);  // creates, enables or disables it, as its switch and its object require
  void End(Component* component);
  void End(SceneObject* top);

  void Step(double seconds);
  template <class F>
  void CallHook(Hook hook, F call);  // on every running component that overrides it
  void Wake(Moment moment);
  void Stop(Running* running);
  void StopRoutines(Component* component, bool all = true);

  template <class F>
  static void Guard(const Component& who, F&& call) {
    try {
      call();
    } catch (...) {
      Report(who);
    }
  }
  [[gnu::cold]] static void Report(const Component& who);  // logs the exception being handled

 private:
  void Join(Component* component);
  void Leave(Component* component);
  void Starts();
  void CloseHoles();
  void DestroyDoomed();
  void FreeBuried();
};

extern World* world;

}  // namespace platform
