// Short calls on objects, which would else take a script several crossings: places, switches, scales, numbers
// of children, colours, and the developers' switches. A target is an object or any of its components; none is
// an error. The operations that only scripts call are rows of the descriptions, in go_help.cpp.
#pragma once

#include "game/script/target.h"

// Holds templates for the object that it stands on: the first becomes its first child.
class GoArray : public platform::Component {
 public:
  std::vector<platform::Ref<platform::SceneObject>> value;
};

struct GoHelp {
  static platform::SceneObject& GetTrans(const Target& target) { return ObjectOf(target, "GoHelp.GetTrans"); }
  static platform::SceneObject& GetGo(const Target& target) { return GetTrans(target); }

  // Shows the first `count` children and hides the others; those that are missing are copies of the first.
  // False when there were just so many, and when there is neither a child nor a GoArray to begin with.
  static constexpr int kMostChildren = 10'000;
  static bool SetChildrenActiveNumber(const Target& target, int count, bool useTemplateGoArray);
  static bool SetChildrenScaleNumber(const Target& target, int count, bool useTemplateGoArray);  // by scale

  using ConnectAction = platform::Delegate<void(bool connected)>;
  static void OpenDebugger(bool isOpen);  // with all of the log and the monitors, or with no log
  static void ConnectServer(std::string_view ip, ConnectAction action);  // only logs unless it is open
  static bool IsConnectServer();
  static void CloseClient();
};
