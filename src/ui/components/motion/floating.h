// Authored timelines for floating numbers, tips and small effects. A controller holds actions, each with its
// delay and duration; a container holds controllers by name. Nothing here ticks itself: Play passes the
// controller to FloatingExtension, which the battle's display connects to a FloatingManager.
// For scripts OnBegin is named OnStart; here every component has a hook of that name.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/motion/tween.h"
#include "platform/scene/scene.h"

namespace Floating {

enum class LoopType : int {
  None,
  ReStart,
  YoYo  // stands still
};

class IAction {
 public:
  virtual ~IAction() = default;
  virtual std::string GetName() const = 0;
  virtual float StartTime() const = 0;
  virtual float EndTime() const = 0;
  virtual void Init() = 0;  // stores the starting values
  virtual void OnBegin() = 0;
  virtual void OnUpdate(float currentTime) = 0;  // the controller's time, between start and end
  virtual void OnEnd() = 0;
  virtual void FloatingReset() = 0;
};

class IController {
 public:
  using Action = platform::Ref<IAction>;
  using OverCallBack = platform::Delegate<void(platform::SceneObject& controller)>;
  virtual ~IController() = default;

  virtual float GetSpeed() const = 0;
  virtual void SetSpeed(float speed) = 0;  // until the end, Stop or a reset
  virtual bool IsPlaying() const = 0;  // from OnBegin on, which Play does not call
  virtual bool IsOverReset() const = 0;

  virtual void OnBegin() = 0;
  virtual void OnUpdate(float deltaTime) = 0;
  virtual void OnEnd() = 0;
  virtual void Play() = 0;  // from where it stands; a second Play makes it advance twice a tick
  virtual void Stop() = 0;  // resets it, without the end's callbacks
  virtual void Pause() = 0;
  virtual void Resume() = 0;
  virtual void Init() = 0;
  virtual void FloatingReset() = 0;

  virtual void AddFloatingAction(Action action) = 0;
  virtual void RemoveFloatingAction(std::string_view actionName) = 0;
  virtual void RemoveFloatingAction(Action action) = 0;
  virtual void AddOverCallBack(OverCallBack callback) = 0;  // called once, at the end; it may call Play
  virtual void RemoveOverCallBack(OverCallBack callback) = 0;
};

class UActionBase : public platform::Component, public IAction {
 public:
  std::string Name;
  float Delay = 0, Duration = 0;

  std::string GetName() const override { return Name; }
  float StartTime() const override { return Delay; }
  float EndTime() const override { return Delay + Duration; }
  float Evaluate(platform::Ease ease, float currentTime) const;  // eased progress, from 0 to 1
};

class UControllerBase : public platform::Component, public IController {
 public:
  std::string Name;
  float Duration = 0, Speed = 1;
  Floating::LoopType LoopType = LoopType::None;

  float GetSpeed() const override { return Speed; }
  void SetSpeed(float speed) override { Speed = speed; }
  bool IsPlaying() const override { return playing_; }
  bool IsOverReset() const override { return true; }

  void OnBegin() override { playing_ = true; }
  void OnUpdate(float deltaTime) override;
  void OnEnd() override;
  void Play() override;
  void Stop() override;
  void Pause() override { pause = true; }
  void Resume() override { pause = false; }
  void Init() override;
  void FloatingReset() override;

  void AddFloatingAction(Action action) override;
  void RemoveFloatingAction(std::string_view actionName) override;
  void RemoveFloatingAction(Action action) override { std::erase(floatingActions, action); }
  void AddOverCallBack(OverCallBack callback) override { overCallBack += callback; }
  void RemoveOverCallBack(OverCallBack callback) override { overCallBack -= callback; }

  virtual void AutoGetDuration() = 0;
  virtual void OnRemoveComponent() {}
  virtual void OnFloatingReset();

  void Unregister();  // from the manager, once for every Play
  void OnDestroy() override { Unregister(); }

 private:
  void Rewind();
  void FoldIntoLoop();
  void Change(double start, double end);

  std::vector<Action> floatingActions;
  OverCallBack overCallBack;
  bool pause = false, isEnd = false, playing_ = false;
  double currentTime = 0;
  double usedStartTime = 0, usedEndTime = 0;  // the last tick's stretch of the timeline
  int registrations_ = 0;
};

// A controller whose actions are listed in its template.
class UDataController : public UControllerBase {
 public:
  bool IsAutoSetDuration = true, IsOverReset = true;  // never read
  std::vector<platform::Ref<UActionBase>> UFloatingActions;

  void OnCreate() override;
  void AutoGetDuration() override;
  void OnFloatingReset() override;  // the latest action first, so that the values of the earliest stay
};

// Forwards everything to its current controller. Without one it does nothing, but speed and IsPlaying throw.
class FloatingContainer : public platform::Component, public IController {
 public:
  bool PlayOnAwake = false;
  std::vector<platform::Ref<UControllerBase>> FloatingControllers;
  platform::Ref<UControllerBase> CurrentFloatingController;

  void SetFloatingController(std::string_view name);
  float Duration() const { return CurrentFloatingController ? CurrentFloatingController->Duration : 0; }
  float GetSpeed() const override { return CurrentFloatingController->GetSpeed(); }
  void SetSpeed(float speed) override { CurrentFloatingController->SetSpeed(speed); }
  bool IsPlaying() const override { return CurrentFloatingController->IsPlaying(); }
  bool IsOverReset() const override { return true; }

  void OnBegin() override { Forward(&IController::OnBegin); }
  void OnUpdate(float deltaTime) override { Forward(&IController::OnUpdate, deltaTime); }
  void OnEnd() override { Forward(&IController::OnEnd); }
  void Play() override;  // if no controller is current, takes the first
  void Stop() override { Forward(&IController::Stop); }
  void Pause() override { Forward(&IController::Pause); }
  void Resume() override { Forward(&IController::Resume); }
  void Init() override { Forward(&IController::Init); }
  void FloatingReset() override { Forward(&IController::FloatingReset); }

  void AddFloatingAction(Action action) override { Forward(&IController::AddFloatingAction, action); }
  void RemoveFloatingAction(std::string_view name) override {
    Forward(&IController::RemoveFloatingAction, name);
  }
  void RemoveFloatingAction(Action action) override { Forward(&IController::RemoveFloatingAction, action); }
  void AddOverCallBack(OverCallBack callback) override { Forward(&IController::AddOverCallBack, callback); }
  void RemoveOverCallBack(OverCallBack callback) override {
    Forward(&IController::RemoveOverCallBack, callback);
  }

  void OnStart() override;
  void OnDestroy() override;

 private:
  template <class... A>
  void Forward(void (IController::*operation)(A...), A... arguments) {
    if (CurrentFloatingController) (*CurrentFloatingController.*operation)(arguments...);
  }
};

struct FloatingExtension {
  static inline platform::Delegate<void(platform::Ref<IController>)> AddFloating, RemoveFloating;
};

// Updates controllers in the order in which they were added. During an update any may be removed or
// destroyed; new ones begin with the next.
class FloatingManager : public platform::SharedObject {
 public:
  float Speed = 1;

  void AddFloating(platform::Ref<IController> controller) { floatingControllers.push_back(controller); }
  void RemoveFloating(platform::Ref<IController> controller);  // only one entry, if it was added twice
  void RemoveAllFloating();
  void OnFixedUpdate();  // for its owner to call in each fixed step
  void FloatingUpdate(float deltaTime);

 private:
  friend void Describe(platform::Describer<FloatingManager>);
  std::vector<platform::Ref<IController>> floatingControllers;  // removed ones are null until an update ends
  int walks_ = 0;
};

}  // namespace Floating
