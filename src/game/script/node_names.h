// The rule by which authors name the nodes that scripts are to get. "@_btn_Close" has the key "btn_Close",
// whose first part says what is bound: the node's button. "$_" binds in the same way, and leaves all nodes
// below it to a nested template.
#pragma once

#include <string>
#include <vector>

#include "platform/scene/scene.h"

class UINodeSingleton : public platform::Object {
 public:
  static constexpr std::string_view NAMEFLAG1 = "@_", NAMEFLAG2 = "$_";
  static UINodeSingleton& instance();

  std::string GetUINodeKey(std::string_view name) const;  // empty unless `name` begins with "@_" or "$_"
  std::string GetUINodeTypeNmae(std::string_view keyname) const;
  // Null for an unknown kind, and for one that the node lacks.
  platform::Ref<platform::Object> GetUINodeType(platform::SceneObject& trans, std::string_view keyname) const;
  // The bound nodes of a template, depth first. Those that are flagged but bind nothing are logged.
  std::vector<platform::Ref<platform::SceneObject>> AllFlagTrans(platform::SceneObject& go) const;
};
