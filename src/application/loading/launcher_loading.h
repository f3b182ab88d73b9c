// The loading screen, a bar and two lines of text, and the steps that it runs one after the other. A step
// reports its own progress; the bar follows it smoothly.
//   const Ref<LauncherLoading> loading = LauncherLoading::GetOrCreateLoading();
//   loading->AddStep<StartAppStep>();
//   co_await loading->ExecuteSteps(false);
#pragma once

#include <cstdint>

#include "application/loading/global_dialog.h"
#include "application/loading/string_map.h"
#include "base/delegate.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"

namespace platform {
class Camera;
class Label;
class Slider;
}  // namespace platform

class LauncherLoading;

// The life of a step: added, Initialize (all steps, when a run begins), Execute, OnComplete, removed.
class LaodingStep : public platform::SharedObject {
 public:
  platform::Ref<LauncherLoading> launcherLoading;
  std::uint32_t Weigth = 1;  // share of its group's bar
  bool NewStepGroup = false;
  bool UseTweenProgress = true;  // else the bar jumps

  virtual float ProgressMax() const { return 1; }
  virtual void Initialize() {}
  virtual platform::Routine Execute() = 0;
  virtual void OnComplete() {}

  float Progress() const { return progress; }
  void SetProgress(float value);  // kept between 0 and ProgressMax
  void SetTips(std::string_view text);  // first line of text
  void SetProgressStr(std::string_view text);  // second line of text
  bool IsProgressFinish() const;  // whether the bar has caught up
  void SetResetProgress(bool isreset);

  template <class... A>
  void ShowDialog(A&&... arguments) {
    GlobalDialog::ShowDialog(std::forward<A>(arguments)...);
  }

 private:
  float progress = 0;
};

class LauncherLoading : public platform::Component {
 public:
  // The object that holds "Canvas/loading" and "Camera"; the start-up object fills this in.
  static inline platform::Delegate<platform::Ref<platform::SceneObject>()> GetLoadingRoot;

  static inline platform::Ref<LauncherLoading> launcherLoading;  // the only one, or null
  static platform::Ref<LauncherLoading> GetOrCreateLoading();  // a new one is hidden
  static void DestroyLoading();

  // The launcher's texts in the current language.
  static inline StringMapObject::Dictionary AssetUpdateSetpConfig;
  static void LoadAssetUpdateSetpConfig();  // logs an error and keeps the old ones when there are none
  static std::string LauncherText(std::string_view key);  // the key itself when it has no text

  platform::Ref<platform::Label> tips, speed;
  platform::Ref<platform::Slider> slider;
  platform::Ref<platform::Camera> camera;
  platform::Ref<platform::SceneObject> loadroot;
  bool IsResetProgress = false;  // the next group begins with an empty bar

  void SetActiveLoading(bool active) { object->SetActive(active); }
  float Progress() const;
  void SetDisplayProgress(float value);
  std::string Tips() const;
  void SetTips(std::string_view text);
  std::string Speed() const;
  void SetSpeed(std::string_view text);

  // Both throw while steps run. A step is listed once.
  void AddStep(platform::Shared<LaodingStep> step);
  template <class T>
  platform::Shared<T> AddStep() {
    const platform::Shared<T> step = platform::Make<T>();
    AddStep(step);
    return step;
  }
  int StepCount() const { return int(steps.size()); }  // those not yet completed
  platform::Shared<LaodingStep> Item(int index) const { return steps.at(std::size_t(index)); }

  // Runs the steps on the launcher. A call during a run only waits for that run's end. A step that throws
  // ends the run, and IsExecuting stays true.
  platform::Ref<platform::Running> ExecuteSteps(bool autoClose);
  platform::Routine DoExecuteSteps(bool autoClose, bool show);
  bool IsExecuting() const { return isExecuting; }

  float GetTargetProgress() const;
  void CalculateProgressMinMax(int startIndex);
  void UpdateProgressTween();
  void UpdateProgressImmediately();
  void StopUpdateProgress();
  bool IsProgressFinish() const { return !displayRoutine || Progress() >= 1; }

  void OnCreate() override;

 private:
  static platform::Routine Run(platform::Ref<LauncherLoading> self, bool autoClose, bool show);
  platform::Routine FollowProgress();

  bool isExecuting = false;
  std::vector<platform::Shared<LaodingStep>> steps;
  float currentProgress = 0, maxProgress = 0;  // summed weights of the group: completed, and all
  platform::Shared<LaodingStep> currentExcuteStep;
  platform::Ref<platform::Running> displayRoutine;
};

// A template of the built-in resources; throws when there is none.
platform::Ref<platform::SceneObject> NeedBuiltInTemplate(std::string_view path);
