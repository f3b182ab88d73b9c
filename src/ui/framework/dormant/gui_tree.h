// A model of moving between screens: named nodes form a tree, and a path such as "Root/City/Shop" names one.
// A manager opens the nodes along a path and then raises GameEvent::GameTreeNodeChange on itself, with the
// NodeChanges that it made.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/event.h"

namespace TolvekGame {

class GUIManager;

class GUITreeComponent : public platform::SharedObject {
 public:
  using Node = platform::Shared<GUITreeComponent>;
  explicit GUITreeComponent(std::string name, platform::Ref<GUIManager> manager = {})
      : Manager(manager), _name(std::move(name)) {}

  platform::Ref<GUIManager> Manager;
  bool CloseParentWhenActive = false;  // opening this node closes all its parents
  bool IsActive = false;  // changes after OnNodeActive or OnNodeRelease
  platform::Ref<GUITreeComponent> CurrentParent;  // the node before it in the path that opened it

  const std::string& Name() const { return _name; }
  virtual std::string ToString() const { return _name; }
  void SetActive(bool active);

  void AttachChild(const std::vector<Node>& nodes);  // a node that is already a child moves to the end
  void DetachChild(const Node& node);
  void DetachChildren() { _children.clear(); }
  Node GetChild(std::string_view name) const;  // null when there is none
  std::vector<Node> GetChildren() const { return _children; }

 protected:
  virtual void OnNodeRelease();
  virtual void OnNodeActive();

 private:
  std::string _name;
  std::vector<Node> _children;
};

struct NodeChange {
  GUITreeComponent::Node node;
  bool active = false;
};
using NodeChanges = std::vector<NodeChange>;

class GUIManager : public TolvekCore::QNEvent {
 public:
  using Node = GUITreeComponent::Node;
  using Nodes = std::vector<Node>;

  Node RootComponent, CurrentComponent;
  NodeChanges messageDic;  // changes of the last move: each node once, ordered by its last change

  virtual void ResetRoot(Node root);  // forgets the history; opens and closes nothing
  const std::string& CurrentPath() const { return _currentPath; }
  virtual void SetCurrentPath(std::string path);  // puts the old path into the history
  void SetComponentActive(Node node, bool active);
  Nodes GetTreeNodes(const std::vector<std::string_view>& parts) const;  // from the root; empty if unknown

 protected:
  explicit GUIManager(Node root) { GUIManager::ResetRoot(std::move(root)); }
  Nodes Resolve(const std::string& path) const;  // as GetTreeNodes; logs an unknown path
  void OpenFrom(const Nodes& way, std::size_t start);
  void OpenCurrent();
  Node Tell();

  Nodes _nodeCache;  // opened nodes, the latest last; a node may be in it more than once
  std::vector<std::string> _navBackStack;
  std::string _currentPath;
};

// Closes the nodes that it leaves, and can go back and forward again. Each move returns the node that it
// reached, or null.
class GUITreeManager : public GUIManager {
 public:
  explicit GUITreeManager(Node root) : GUIManager(std::move(root)) {}
  void ResetRoot(Node root) override;
  void SetCurrentPath(std::string path) override;

  Node Goto(std::string path) { return Navigate(std::move(path), true); }
  Node GotoChild(const std::string& name) { return Goto(_currentPath + "/" + name); }
  Node GotoParent();
  Node GotoBack() { return Retrace(_navBackStack, _navForwardStack); }
  Node GotoForward() { return Retrace(_navForwardStack, _navBackStack); }

 private:
  Node Navigate(std::string path, bool withHistory);
  Node Retrace(std::vector<std::string>& from, std::vector<std::string>& to);
  std::vector<std::string> _navForwardStack;
};

// Opens nodes and never closes one.
class GUIStackManager : public GUIManager {
 public:
  explicit GUIStackManager(Node root);
  void ResetRoot(Node root) override;

  // Reports `nodes` as closed without closing them; raises the event only with `sendMsg`.
  Node Goto(std::string path, const Nodes& nodes, bool sendMsg);
  Node GotoChild(const std::string& name, bool sendMsg) {
    return Goto(_currentPath + "/" + name, {}, sendMsg);
  }
  const std::string& GetLastComponent() const;  // the previous path; throws when there is none
  Node GetNode(std::string_view name) const;  // looks only down the chain of first children
};

}  // namespace TolvekGame
