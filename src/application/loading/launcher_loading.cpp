#include "application/loading/launcher_loading.h"

#include <algorithm>

#include "application/launcher.h"
#include "application/screen_adaptation.h"
#include "application/utility/game_utility.h"
#include "assets/asseter_ex.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/assets/object_archive.h"
#include "platform/canvas/label.h"
#include "platform/canvas/sliders.h"
#include "platform/scene/templates.h"

using platform::AssetAs, platform::BuiltInResources, platform::FrameEnd;
using platform::Ref, platform::Routine, platform::SceneObject, platform::Shared;

Ref<SceneObject> NeedBuiltInTemplate(std::string_view path) {
  const Ref<SceneObject> found = AssetAs<SceneObject>(BuiltInResources().Load(path));
  if (!found) throw std::runtime_error("未找到资源:Resources/" + std::string(path));
  return found;
}

// ---- a step ----

void LaodingStep::SetProgress(float value) {
  progress = value > 0 ? std::min(value, ProgressMax()) : 0;
  if (!launcherLoading) return;
  UseTweenProgress ? launcherLoading->UpdateProgressTween() : launcherLoading->UpdateProgressImmediately();
}

void LaodingStep::SetTips(std::string_view text) {
  if (launcherLoading) launcherLoading->SetTips(text);
}

void LaodingStep::SetProgressStr(std::string_view text) {
  if (launcherLoading) launcherLoading->SetSpeed(text);
}

bool LaodingStep::IsProgressFinish() const { return !launcherLoading || launcherLoading->IsProgressFinish(); }

void LaodingStep::SetResetProgress(bool isreset) {
  if (launcherLoading) launcherLoading->IsResetProgress = isreset;
}

// ---- the screen ----

Ref<LauncherLoading> LauncherLoading::GetOrCreateLoading() {
  if (launcherLoading) return launcherLoading;
  const Ref<SceneObject> original = NeedBuiltInTemplate(GameUtility::launchLoadingPrefabPath);
  const Ref<SceneObject> root = GetLoadingRoot();
  const Ref<SceneObject> place = root->Child("Canvas/loading");
  if (!place) throw std::runtime_error("未找到层级:Canvas/loading");

  const Ref<SceneObject> screen = platform::Instantiate(original, place);
  screen->Child("Background")->Add<BackgroundAdaptation>();
  launcherLoading = screen->Get<LauncherLoading>();
  launcherLoading->camera = root->Child("Camera")->Get<platform::Camera>();
  launcherLoading->loadroot = root;
  launcherLoading->SetActiveLoading(false);
  return launcherLoading;
}

void LauncherLoading::DestroyLoading() {
  if (launcherLoading) AsseterEx::Destroy(launcherLoading->object);
}

void LauncherLoading::LoadAssetUpdateSetpConfig() {
  const std::string path = "Launcher/AssetUpdateSetpConfig_" + Launcher::Instance()->GetCurrLanguageString();
  if (const Shared<StringMapObject> texts = AssetAs<StringMapObject>(BuiltInResources().Load(path)))
    AssetUpdateSetpConfig = texts->ToDictionary();
  else
    platform::LogError("未找到资源" + path);
}

std::string LauncherLoading::LauncherText(std::string_view key) {
  const auto found = AssetUpdateSetpConfig.find(key);
  return found == AssetUpdateSetpConfig.end() ? std::string(key) : found->second;
}

void LauncherLoading::OnCreate() {
  SetDisplayProgress(0);
  SetSpeed("");
}

float LauncherLoading::Progress() const { return slider->value; }
void LauncherLoading::SetDisplayProgress(float value) { slider->SetValue(value); }
std::string LauncherLoading::Tips() const { return tips->text; }
void LauncherLoading::SetTips(std::string_view text) { tips->SetText(text); }
std::string LauncherLoading::Speed() const { return speed->text; }
void LauncherLoading::SetSpeed(std::string_view text) { speed->SetText(text); }

// ---- running the steps ----

void LauncherLoading::AddStep(Shared<LaodingStep> step) {
  if (isExecuting) throw std::logic_error("进度条执行中不允许添加新的步骤");
  if (std::ranges::count(steps, step)) return;
  step->launcherLoading = this;
  steps.push_back(std::move(step));
}

Ref<platform::Running> LauncherLoading::ExecuteSteps(bool autoClose) {
  return Launcher::Instance()->StartRoutine(DoExecuteSteps(autoClose, true));
}

Routine LauncherLoading::DoExecuteSteps(bool autoClose, bool show) { return Run(this, autoClose, show); }

// Static: when a step's screen is destroyed, the step must still be completed.
Routine LauncherLoading::Run(Ref<LauncherLoading> self, bool autoClose, bool show) {
  if (self->isExecuting) {
    co_await platform::Until([self] { return !self || !self->isExecuting; });
    co_return;
  }
  for (std::size_t i = 0; i < self->steps.size(); ++i) self->steps[i]->Initialize();
  self->CalculateProgressMinMax(0);
  self->isExecuting = true;
  self->SetActiveLoading(show);

  while (!self->steps.empty()) {
    const Shared<LaodingStep> step = self->currentExcuteStep = self->steps.front();
    if (step->NewStepGroup) self->CalculateProgressMinMax(0);
    co_await step->Execute();
    step->OnComplete();
    if (!self) co_return;
    self->currentProgress += float(step->Weigth);
    self->steps.erase(self->steps.begin());
  }
  self->currentExcuteStep = nullptr;
  self->isExecuting = false;
  if (autoClose) AsseterEx::Destroy(self->object);
}

// ---- the bar ----

void LauncherLoading::CalculateProgressMinMax(int startIndex) {
  currentProgress = maxProgress = 0;
  if (std::exchange(IsResetProgress, false)) SetDisplayProgress(0);
  SetTips("");
  SetSpeed("");
  for (auto i = std::size_t(startIndex); i < steps.size() && !steps[i]->NewStepGroup; ++i)
    maxProgress += float(steps[i]->Weigth);
}

float LauncherLoading::GetTargetProgress() const {
  if (!currentExcuteStep) return 0;
  const LaodingStep& step = *currentExcuteStep;
  if (step.ProgressMax() != 0 && step.Weigth != 0)
    return step.Progress() / step.ProgressMax() * float(step.Weigth);
  return maxProgress != 0 ? currentProgress / maxProgress : 0;
}

void LauncherLoading::UpdateProgressTween() {
  if (currentExcuteStep && !displayRoutine) displayRoutine = StartRoutine(FollowProgress(), Ends::Destroyed);
}

void LauncherLoading::UpdateProgressImmediately() {
  if (currentExcuteStep) SetDisplayProgress(GetTargetProgress());
}

void LauncherLoading::StopUpdateProgress() { StopRoutine(displayRoutine); }

Routine LauncherLoading::FollowProgress() {
  constexpr float kStride = .015f, kLastStride = .06f, kAsGoodAsFull = .99f;  // of the bar, in a frame
  float display = Progress();
  for (float target; (target = GetTargetProgress()) < kAsGoodAsFull;) {
    while (display < target) {
      SetDisplayProgress(display = std::min(display + kStride, target));
      co_await FrameEnd();
    }
    SetDisplayProgress(display = target);  // back, when the target has fallen
    co_await FrameEnd();
  }
  while (display < 1) {
    SetDisplayProgress(display = std::min(display + kLastStride, 1.f));
    co_await FrameEnd();
  }
}

DESCRIBE(LaodingStep, platform::SharedObject) {
  LOCALS(launcherLoading, Weigth, NewStepGroup, UseTweenProgress);
  PROPERTY(Progress, Progress, SetProgress);
  PROPERTY(ProgressMax, ProgressMax);
  METHODS(SetTips, SetProgressStr, IsProgressFinish, SetResetProgress);
}

DESCRIBE(LauncherLoading, platform::Component) {
  FIELDS(tips, slider, speed);
  LOCALS(camera, loadroot, IsResetProgress);
  PROPERTY(Progress, Progress, SetDisplayProgress);
  PROPERTY(Tips, Tips, SetTips);
  PROPERTY(Speed, Speed, SetSpeed);
  PROPERTY(StepCount, StepCount);
  PROPERTY(IsProgressFinish, IsProgressFinish);
  METHODS(GetOrCreateLoading, DestroyLoading, LoadAssetUpdateSetpConfig, LauncherText, SetActiveLoading,
          Item);
}
