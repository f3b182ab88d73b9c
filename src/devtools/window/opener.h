// Creates the debug window, once: after a drawn gesture, at the start if the last run had the window, or at
// the first error, when it also opens on the console. While the window is open, a dark mask keeps touches
// from the game. The built-in template "FGCmd" carries this component.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/log.h"
#include "platform/input/point_cloud.h"
#include "platform/scene/scene.h"

namespace Engine::Ambrel::DebugGUI {
class RuntimeDebuger;
}

class PointCloudGestureSample : public platform::Component {
 public:
  // Preference: 1 creates the window at the start.
  static constexpr std::string_view kShowKey = "Debuger.Launcher.isShowDebugder";
  static constexpr std::string_view kWindowPath = "FGCmd(Clone)/Gesture/Debugger";

  std::vector<platform::Ref<platform::PointCloudGestureRenderer>> gestureRenderers;
  bool turnsOnWideScreen = false;  // turns the upright window, which would be stretched there
  platform::Ref<platform::SceneObject> DebugerObj;
  platform::Ref<Engine::Ambrel::DebugGUI::RuntimeDebuger> debuger;
  std::string catch_key;
  bool isShowDebugder = false;  // an earlier run had the window

  void OnCustomGesture(std::string_view /*gesture*/) { CreateOrDestroyDebuger(); }
  void OnFingerDown() {}
  void CreateOrDestroyDebuger();  // it never destroys
  platform::Ref<platform::PointCloudGestureRenderer> FindGestureRenderer(
      platform::Ref<platform::PointCloudGestureTemplate> gestureTemplate) const;

  void OnStart() override;
  void OnDestroy() override { listener_.reset(); }

 private:
  void HandleLog(const platform::LogEntry& entry);
  void ShowMask(bool open);

  std::optional<platform::LogListener> listener_;
};

class FingerDebug : public platform::Component {};  // marks the debug object
