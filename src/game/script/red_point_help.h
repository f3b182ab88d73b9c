// The scripts' short ways to red dots.
#pragma once

#include "platform/scene/scene.h"
#include "ui/components/red_point_tree.h"

struct RedPointHelp {
  static platform::Shared<RedPointNode> GetNodeId(std::string_view key);  // the node itself, or null
  static void AddRedPointNode(const platform::Text& key);
  static void RemoveChildNode(std::string_view key);

  // Both make a missing node. False: the object has no RedPointPref.
  static bool BindDataNode(platform::SceneObject& redPointPref, std::string_view key);  // dependent both ways
  static bool BindDataNodeAndType(platform::SceneObject& redPointPref, std::string_view key, int childType,
                                  int parentType);
};
