#include "ui/framework/dormant/gui_tree.h"

#include <algorithm>
#include <cstdio>

#include "core/log.h"
#include "ui/framework/dormant/game.h"
#include "ui/framework/manager/game_event.h"

using TolvekCore::Split;

namespace TolvekGame {

using Node = GUITreeComponent::Node;

// ---- nodes ----

void GUITreeComponent::SetActive(bool active) {
  if (active == IsActive) return;
  if (active) {
    OnNodeActive();
  } else {
    CurrentParent = nullptr;
    OnNodeRelease();
  }
  IsActive = active;
}

void GUITreeComponent::OnNodeRelease() { std::printf("%s Release!\n", _name.c_str()); }
void GUITreeComponent::OnNodeActive() { std::printf("%s Active!\n", _name.c_str()); }

void GUITreeComponent::AttachChild(const std::vector<Node>& nodes) {
  for (const Node& node : nodes) {
    DetachChild(node);
    _children.push_back(node);
  }
}

void GUITreeComponent::DetachChild(const Node& node) { std::erase(_children, node); }

Node GUITreeComponent::GetChild(std::string_view name) const {
  const auto found =
      std::ranges::find_if(_children, [&](const Node& child) { return child->Name() == name; });
  return found == _children.end() ? nullptr : *found;
}

// ---- both managers ----

void GUIManager::ResetRoot(Node root) {
  _currentPath = root->Name();
  _navBackStack.clear();
  _nodeCache = {root};
  RootComponent = CurrentComponent = root;
}

void GUIManager::SetCurrentPath(std::string path) {
  _navBackStack.push_back(std::exchange(_currentPath, std::move(path)));
}

void GUIManager::SetComponentActive(Node node, bool active) {
  node->SetActive(active);
  std::erase_if(messageDic, [&](const NodeChange& change) { return change.node == node; });
  messageDic.push_back({node, active});
}

GUIManager::Nodes GUIManager::GetTreeNodes(const std::vector<std::string_view>& parts) const {
  if (parts.empty() || parts[0] != RootComponent->Name()) return {};
  Nodes way{RootComponent};
  for (std::size_t i = 1; i < parts.size(); ++i) {
    way.push_back(way.back()->GetChild(parts[i]));
    if (!way.back()) return {};
  }
  return way;
}

GUIManager::Nodes GUIManager::Resolve(const std::string& path) const {
  Nodes way = GetTreeNodes(Split(path, "/"));
  if (way.empty()) TolvekCore::Log::Error("没有找到节点路径:", path);
  return way;
}

void GUIManager::OpenFrom(const Nodes& way, std::size_t start) {
  for (std::size_t i = start; i < way.size(); ++i) {
    _nodeCache.push_back(way[i]);
    way[i]->CurrentParent = i ? way[i - 1].Get() : nullptr;
    SetComponentActive(way[i], true);
  }
  OpenCurrent();
}

void GUIManager::OpenCurrent() {
  if (!CurrentComponent->IsActive) SetComponentActive(CurrentComponent, true);
}

Node GUIManager::Tell() {
  Raise(GameEvent::GameTreeNodeChange, messageDic);
  return CurrentComponent;
}

// ---- the tree ----

void GUITreeManager::ResetRoot(Node root) {
  GUIManager::ResetRoot(std::move(root));
  _navForwardStack.clear();
}

void GUITreeManager::SetCurrentPath(std::string path) {
  GUIManager::SetCurrentPath(std::move(path));
  _navForwardStack.clear();
}

Node GUITreeManager::GotoParent() {
  const std::size_t last = _currentPath.rfind('/');
  return last == std::string::npos ? nullptr : Goto(_currentPath.substr(0, last));
}

Node GUITreeManager::Retrace(std::vector<std::string>& from, std::vector<std::string>& to) {
  if (from.empty()) return {};
  to.push_back(_currentPath);
  std::string path = std::move(from.back());
  from.pop_back();
  return Navigate(std::move(path), false);
}

static std::size_t SharedParts(std::string_view a, std::string_view b) {
  const auto first = Split(a, "/"), second = Split(b, "/");
  return std::size_t(std::ranges::mismatch(first, second).in1 - first.begin());
}

Node GUITreeManager::Navigate(std::string path, bool withHistory) {
  messageDic.clear();
  if (path == _currentPath) {
    OpenCurrent();
    return Tell();
  }
  const Nodes way = Resolve(path);
  if (way.empty()) return {};
  const std::size_t shared = SharedParts(path, _currentPath);
  CurrentComponent = way.back();
  if (withHistory)
    SetCurrentPath(std::move(path));
  else
    _currentPath = std::move(path);

  while (_nodeCache.size() > shared) {
    const Node left = _nodeCache.back();
    _nodeCache.pop_back();
    SetComponentActive(left, false);
  }
  std::size_t start = way.size() - 1;
  while (start > 0 && !way[start]->CloseParentWhenActive) --start;
  for (std::size_t i = 0; i < start; ++i) SetComponentActive(way[i], false);
  OpenFrom(way, start);
  return Tell();
}

// ---- the stack ----

GUIStackManager::GUIStackManager(Node root) : GUIManager(root) { root->CurrentParent = nullptr; }

void GUIStackManager::ResetRoot(Node root) {
  GUIManager::ResetRoot(root);
  root->CurrentParent = nullptr;
}

Node GUIStackManager::Goto(std::string path, const Nodes& nodes, bool sendMsg) {
  messageDic.clear();
  for (const Node& node : nodes) messageDic.push_back({node, false});
  const Nodes way = Resolve(path);
  if (way.empty()) return {};
  CurrentComponent = way.back();
  SetCurrentPath(std::move(path));
  OpenFrom(way, 0);
  return sendMsg ? Tell() : CurrentComponent;
}

const std::string& GUIStackManager::GetLastComponent() const {
  if (_navBackStack.empty()) throw std::out_of_range("there is no earlier path");
  return _navBackStack.back();
}

Node GUIStackManager::GetNode(std::string_view name) const {
  Node node = RootComponent;
  while (node && node->Name() != name) {
    const Nodes children = node->GetChildren();
    node = children.empty() ? nullptr : children[0];
  }
  return node;
}

}  // namespace TolvekGame
