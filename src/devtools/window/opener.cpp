#include "devtools/window/opener.h"

#include <cmath>

#include "base/methods.h"
#include "devtools/window/panels/console.h"
#include "devtools/window/panels/parts.h"
#include "devtools/window/runtime_debuger.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/image.h"
#include "platform/device/preferences.h"
#include "platform/scene/layers.h"

using namespace Engine::Ambrel::DebugGUI;
using platform::Ref;
using platform::SceneObject;

namespace {

Ref<SceneObject> CreateInUi(std::string_view name, Ref<SceneObject> parent) {
  const Ref<SceneObject> made = SceneObject::Create(name, parent);
  made->layer = platform::FindLayer("UI");
  return made;
}

// Keeps touches of the closed window's button from the game, as the mask does for the open window.
class ButtonShield : public platform::Raycaster {
 public:
  void Raycast(platform::Vec2 screen, std::vector<platform::RaycastHit>& hits) override {
    if (object->Get<RuntimeDebuger>()->HasButtonAt(screen)) hits.push_back({object, {}});
  }
  std::pair<float, int> Rank() const override { return {INFINITY, 0}; }  // over all canvases
};

}  // namespace

void PointCloudGestureSample::OnStart() {
  isShowDebugder = platform::Preferences::GetInt(kShowKey) == 1;
  if (isShowDebugder) CreateOrDestroyDebuger();
  listener_.emplace([this](const platform::LogEntry& entry) { HandleLog(entry); });
}

void PointCloudGestureSample::CreateOrDestroyDebuger() {
  if (DebugerObj) return;
  DebugerObj = CreateInUi("Debugger", object);
  debuger = DebugerObj->Add<RuntimeDebuger>();
  debuger->DesignWindowSize = {720, 1280};
  debuger->turnsOnWideScreen = turnsOnWideScreen;
  debuger->OnShowStateChanged = {this, &PointCloudGestureSample::ShowMask};
  DebugerObj->Add<ButtonShield>();
  StoreSwitch(kShowKey, true);
}

void PointCloudGestureSample::HandleLog(const platform::LogEntry& entry) {
  if (DebugerObj || entry.kind == platform::LogKind::Warning || entry.kind == platform::LogKind::Log) return;
  CreateOrDestroyDebuger();
  if (!ConsoleDataListener::IsRunning())
    ConsoleDataListener::AddLog(entry.message, entry.stack, ToLogType(entry.kind));
  if (Console* console = debuger->GetPanel<Console>()) console->OpenPanel();
  StoreSwitch(kShowKey, false);
}

void PointCloudGestureSample::ShowMask(bool open) {
  if (open) {
    const Ref<platform::Canvas> canvas = DebugerObj->Add<platform::Canvas>();
    canvas->mode = platform::CanvasMode::Overlay;
    canvas->sortingOrder = 32767;
    DebugerObj->Add<platform::GraphicRaycaster>();
    const Ref<SceneObject> mask = CreateInUi("Mask", DebugerObj);
    mask->SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    mask->Add<platform::Image>()->SetColor({0, 0, 0, .8f});
  } else if (DebugerObj->ChildCount() > 0) {  // destroyed at once: the window may open again in this frame
    platform::DestroyNow(DebugerObj->Child(0));
    platform::DestroyNow(DebugerObj->Get<platform::GraphicRaycaster>());
    platform::DestroyNow(DebugerObj->Get<platform::Canvas>());
  }
}

Ref<platform::PointCloudGestureRenderer> PointCloudGestureSample::FindGestureRenderer(
    Ref<platform::PointCloudGestureTemplate> gestureTemplate) const {
  for (const auto& renderer : gestureRenderers)
    if (renderer && renderer->GestureTemplate == gestureTemplate) return renderer;
  return {};
}

DESCRIBE(PointCloudGestureSample, platform::Component) {
  FIELDS(gestureRenderers, turnsOnWideScreen);
  METHODS(OnCustomGesture, OnFingerDown);
}
DESCRIBE(FingerDebug, platform::Component) {}
