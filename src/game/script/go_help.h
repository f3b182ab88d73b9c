// Short calls on objects for scripts: places, switches, scales, numbers of children, colours, and the
// developers' switches. A target is an object or any of its components; null is an error. The operations that
// only scripts call are rows of the descriptions, in go_help.cpp.
#pragma once

#include "game/script/target.h"

// Templates for the children of its object: where there is no child, GoHelp copies the first.
class GoArray : public platform::Component {
 public:
  std::vector<platform::Ref<platform::SceneObject>> value;
};

struct GoHelp {
  static platform::SceneObject& GetTrans(const Target& target) { return ObjectOf(target, "GoHelp.GetTrans"); }
  static platform::SceneObject& GetGo(const Target& target) { return GetTrans(target); }

  // Shows the first `count` children and hides the others; those that are missing are copies of the first.
  // Returns whether the number of children has changed; false when there is neither a child nor a GoArray.
  static constexpr int kMostChildren = 10'000;
  static bool SetChildrenActiveNumber(const Target& target, int count, bool useTemplateGoArray);
  static bool SetChildrenScaleNumber(const Target& target, int count, bool useTemplateGoArray);  // by scale

  using ConnectAction = platform::Delegate<void(bool connected)>;
  static void OpenDebugger(bool isOpen);  // true: all of the log, and the monitors; false: no log
  static void ConnectServer(std::string_view ip, ConnectAction action);  // needs Launcher::isOpenDebugger
  static bool IsConnectServer();
  static void CloseClient();
};
