/*
 * Gives scripts static functions over the single RedPointManager, so they need not reach it
 * themselves. Most calls pass straight through; binding also makes the node when needed and
 * connects a view to it.
 */
#include "game/script/red_point_help.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "core/log.h"
#include "ui/components/red_point_view.h"

using namespace platform;

Shared<RedPointNode> RedPointHelp::GetNodeId(std::string_view key) {
  HOTFIX(key);
  return RedPointManager::Instance().GetNode(key);
}

void RedPointHelp::AddRedPointNode(const Text& key) {
  HOTFIX(key);
  RedPointManager::Instance().AddRedPointNode(key);
}

void RedPointHelp::RemoveChildNode(std::string_view key) {
  HOTFIX(key);
  RedPointManager::Instance().RemoveChildNode(key);
}

bool RedPointHelp::BindDataNode(SceneObject& redPointPref, std::string_view key) {
  HOTFIX(redPointPref, key);
  return BindDataNodeAndType(redPointPref, key, 1, 1);
}

bool RedPointHelp::BindDataNodeAndType(SceneObject& redPointPref, std::string_view key, int childType,
                                       int parentType) {
  HOTFIX(redPointPref, key, childType, parentType);
  // Checked before the tree is touched, so a failed call adds no node.
  const Ref<RedPointPref> view = redPointPref.Get<RedPointPref>();
  if (!view) {
    TolvekCore::Log::Error("传入的红点预制, 未发现红点组件<RedPointPref>");
    return false;
  }
  RedPointManager& tree = RedPointManager::Instance();
  // The node must exist before the view is bound to its key. An existing node is kept as it is.
  if (!tree.GetNode(key)) tree.AddRedPointNode(key);
  // Made anew for each call, so no two bindings share their rules.
  const Shared<RedType> rules = Make<RedType>();
  rules->ChildType = eRedPointType(childType);
  rules->ParentType = eRedPointType(parentType);
  view->DynamicBind(key, rules);
  return true;
}

DESCRIBE(RedPointHelp) {
  METHODS(GetNodeId, AddRedPointNode, RemoveChildNode, BindDataNode, BindDataNodeAndType);
}
