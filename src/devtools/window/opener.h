// What creates the debug window, once: a drawn gesture, the memory of an earlier run that had the window, or
// the first error, which also opens it on the console. While the window is open a dark mask keeps touches
// from the game. The built-in template "FGCmd" carries it.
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
  static constexpr std::string_view kShowKey = "Debuger.Launcher.isShowDebugder";  // 1: at the next start
  static constexpr std::string_view kWindowPath = "FGCmd(Clone)/Gesture/Debugger";

  std::vector<platform::Ref<platform::PointCloudGestureRenderer>> gestureRenderers;
  bool turnsOnWideScreen = false;  // the window is designed upright, and would be stretched there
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
