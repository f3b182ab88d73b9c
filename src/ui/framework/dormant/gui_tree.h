// A model of moving between screens, without any picture: named nodes form a tree, and a path such as
// "Root/City/Shop" names one. A manager opens the nodes along a path and then raises
// GameEvent::GameTreeNodeChange on itself, with the NodeChanges that it made. No screen is a part of such a
// tree yet.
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
  bool CloseParentWhenActive = false;  // opening it closes all above it
  bool IsActive = false;  // changes after the hook
  platform::Ref<GUITreeComponent> CurrentParent;  // under which it was opened

  const std::string& Name() const { return _name; }
  virtual std::string ToString() const { return _name; }
  void SetActive(bool active);

  void AttachChild(const std::vector<Node>& nodes);  // one that it has already moves to the end
  void DetachChild(const Node& node);
  void DetachChildren() { _children.clear(); }
  Node GetChild(std::string_view name) const;  // may be none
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
  NodeChanges messageDic;  // of the last move: each node once, in the order of their last changes

  virtual void ResetRoot(Node root);  // forgets the history; opens and closes nothing
  const std::string& CurrentPath() const { return _currentPath; }
  virtual void SetCurrentPath(std::string path);  // the old one goes into the history
  void SetComponentActive(Node node, bool active);
  Nodes GetTreeNodes(const std::vector<std::string_view>& parts) const;  // from the root; empty: no such path

 protected:
  explicit GUIManager(Node root) { GUIManager::ResetRoot(std::move(root)); }
  Nodes Resolve(const std::string& path) const;  // logs one that there is not
  void OpenFrom(const Nodes& way, std::size_t start);
  void OpenCurrent();
  Node Tell();

  Nodes _nodeCache;  // what was opened, the latest last; a node is there as often as a path led through it
  std::vector<std::string> _navBackStack;
  std::string _currentPath;
};

// Closes what it leaves, and can go back and forward again. Each move gives the node that it reached, or
// none.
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

// Only opens.
class GUIStackManager : public GUIManager {
 public:
  explicit GUIStackManager(Node root);
  void ResetRoot(Node root) override;

  // `nodes` are told as closed, and left alone.
  Node Goto(std::string path, const Nodes& nodes, bool sendMsg);
  Node GotoChild(const std::string& name, bool sendMsg) {
    return Goto(_currentPath + "/" + name, {}, sendMsg);
  }
  const std::string& GetLastComponent() const;  // the path before this one; throws when there is none
  Node GetNode(std::string_view name) const;  // looks only down the chain of first children
};

}  // namespace TolvekGame
