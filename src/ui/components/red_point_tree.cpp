// Views switch objects, whose hooks may be scripts that change the tree: so lists are walked by index, and
// each node is kept alive while it is used.
#include "ui/components/red_point_tree.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/scoped_value.h"
#include "core/text.h"
#include "ui/components/red_point_view.h"

using namespace platform;
using Node = Shared<RedPointNode>;
using enum eRedPointType;

namespace {

[[noreturn]] void ThrowTooDeep() { throw std::invalid_argument("red dots: the tree would be too deep"); }

// Counts the levels from `first` on, along the links that `next` returns. Throws at `other`: a cycle.
int Levels(const Node& first, std::vector<Node> (RedPointNode::*next)() const, const Node& other) {
  int levels = 0;
  for (std::vector<Node> level{first}; !level.empty(); ++levels) {
    for (const Node& node : std::exchange(level, {})) {
      if (node == other)
        throw std::invalid_argument(fmt::format("red dots: {} would lie below itself", other->key));
      for (const Node& linked : (*node.*next)())
        if (!std::ranges::count(level, linked)) level.push_back(linked);
    }
  }
  return levels;
}

}  // namespace

// ---- a node's links ----

void RedPointNode::AddChild(Node node) {
  HOTFIX(this, node);
  if (!node) ThrowNull(typeid(RedPointNode));
  if (std::ranges::count(childNode_list, node)) return;
  const Node self(this);
  const int above = Levels(self, &RedPointNode::GetParentNodeList, node);
  if (above + Levels(node, &RedPointNode::GetChildNodeList, self) > kDeepest) ThrowTooDeep();
  childNode_list.push_back(node);
  if (!std::ranges::count(node->parentNode_list, Ref<RedPointNode>(this)))
    node->parentNode_list.push_back(this);
}

void RedPointNode::RemoveChild(Node node) {
  HOTFIX(this, node);
  if (std::erase(childNode_list, node)) std::erase(node->parentNode_list, Ref<RedPointNode>(this));
}

std::vector<Node> RedPointNode::GetParentNodeList() const {
  HOTFIX(this);
  std::vector<Node> parents;
  for (const Ref<RedPointNode> parent : parentNode_list)
    if (parent) parents.emplace_back(parent.Get());
  return parents;
}

// ---- the two passes ----

void RedPointNode::SetValue(bool vals, int tipNum) {
  HOTFIX(this, vals, tipNum);
  localState = vals;
  localNum = tipNum;
  CheckState();
  CalculationNum();
}

void RedPointNode::CheckState() {
  HOTFIX(this);
  if (parentNode_list.empty()) return;
  const bool before = nodeValue;
  const eRedPointType down = redType->ChildType, up = redType->ParentType;
  if (down == Single || down == Dependency || up == Single || up == Dependency) nodeValue = localState;
  if (down == Dependency && !localState) SwitchChildrenOff();
  if (up == Dependency) SwitchParentsOn();
  if (nodeValue != before) nodeValue ? RefreshPoints() : RecycleAllPointsGameObject();
}

void RedPointNode::SwitchChildrenOff() {
  // Else the children that are still on would turn this node on again.
  const platform::ScopedValue switchingOff(switchingOff_, true);
  for (std::size_t i = 0; i < childNode_list.size(); ++i) {
    const Node child = childNode_list[i];
    if (child->localState) child->SetValue(false, 0);
  }
}

void RedPointNode::SwitchParentsOn() {
  for (std::size_t i = 0; i < parentNode_list.size(); ++i) {
    const Node parent(parentNode_list[i].Get());
    if (!parent || parent->switchingOff_) continue;
    parent->localState =
        parent->localState ||
        std::ranges::any_of(parent->childNode_list, [](const Node& child) { return child->nodeValue; });
    if (parent->localState != parent->nodeValue) parent->CheckState();
  }
}

int RedPointNode::SumOfChildren() const {
  std::int64_t sum = 0;
  for (const Node& child : childNode_list)
    if (child->redType->ParentType == Dependency) sum += child->localNum;
  return int(std::clamp<std::int64_t>(sum, INT32_MIN, INT32_MAX));
}

void RedPointNode::SumUp() {
  localNum = SumOfChildren();
  if (localNum == 0) {
    nodeValue = false;
    RefreshPoints();
  }
  CalculationNum();
}

void RedPointNode::CalculationNum() {
  HOTFIX(this);
  if (parentNode_list.empty()) return;
  const std::size_t parents = redType->ParentType == Dependency ? parentNode_list.size() : 0;
  for (std::size_t i = 0; i < std::min(parents, parentNode_list.size()); ++i)
    if (const Node parent{parentNode_list[i].Get()}) parent->SumUp();
  RefreshPoints();
}

// ---- a node's views ----

void RedPointNode::Adopt(Shared<RedType> rules, View obj) {
  if (!rules) ThrowNull(typeid(RedType));
  if (!std::ranges::count(RedPointObj, obj)) RedPointObj.push_back(obj);
  redType = std::move(rules);
}

void RedPointNode::BindUI(Shared<RedType> rules, View obj) {
  HOTFIX(this, rules, obj);
  Adopt(std::move(rules), obj);
  RefreshPoints();
}

void RedPointNode::Register(View obj) {
  HOTFIX(this, obj);
  if (!obj) return;
  Adopt(obj->redType, obj);
  obj->DisplayView(nodeValue, localNum);
}

void RedPointNode::Unregister(View obj) {
  HOTFIX(this, obj);
  std::erase(RedPointObj, obj);
}

void RedPointNode::ForEachView(void (*tell)(RedPointPref&, const RedPointNode&)) {
  for (std::size_t i = RedPointObj.size(); (i = std::min(i, RedPointObj.size())) > 0;)
    if (const View view = RedPointObj[--i])
      tell(*view, *this);
    else
      RedPointObj.erase(RedPointObj.begin() + std::ptrdiff_t(i));
}

void RedPointNode::RefreshPoints() {
  HOTFIX(this);
  ForEachView(
      [](RedPointPref& view, const RedPointNode& node) { view.DisplayView(node.nodeValue, node.localNum); });
}

void RedPointNode::RecycleAllPointsGameObject() {
  HOTFIX(this);
  ForEachView([](RedPointPref& view, const RedPointNode&) { view.DisplayView(false, 0); });
}

// ---- the manager ----

std::vector<std::string> RedPointManager::GetSplitPath(std::string_view path) {
  std::vector<std::string> keys;
  for (const std::string_view piece : TolvekCore::Split(path, PathSplit)) {
    if (piece.empty()) continue;
    if (std::ssize(keys) + 1 >= RedPointNode::kDeepest) ThrowTooDeep();
    keys.push_back(keys.empty() ? std::string(piece) : fmt::format("{}{}{}", keys.back(), PathSplit, piece));
  }
  return keys;
}

Node RedPointManager::GetNode(std::string_view nkey) const {
  HOTFIX(this, nkey);
  const auto found = basNode_Dic.find(nkey);
  return found == basNode_Dic.end() ? nullptr : found->second;
}

void RedPointManager::AddRedPointNode(std::string_view fullPath) {
  HOTFIX(this, fullPath);
  std::string parentKey;
  for (const std::string& key : GetSplitPath(fullPath)) CreateNode(key, std::exchange(parentKey, key));
}

void RedPointManager::CreateNode(const std::string& nkey, std::string_view parentKey) {
  if (GetNode(nkey)) return;
  const Node parent = parentKey.empty() ? Root : GetNode(parentKey);
  if (!parent) return LogError(fmt::format("子红点数据:{0} 找不到父红点: {1}  ", nkey, parentKey));
  const Node node = Make<RedPointNode>(nkey);
  parent->AddChild(node);
  basNode_Dic.insert_or_assign(nkey, node);
}

void RedPointManager::RemoveNode(std::string_view nkey) {
  HOTFIX(this, nkey);
  const auto found = basNode_Dic.find(nkey);
  if (found == basNode_Dic.end()) return;
  const Node node = basNode_Dic.extract(found).mapped();
  const std::vector<Node> children = std::exchange(node->childNode_list, {});
  for (const Node& parent : node->GetParentNodeList()) {
    const int sum = parent->SumOfChildren();
    std::erase(parent->childNode_list, node);
    // Any other count has been set by scripts.
    if (parent->localNum == sum && parent->SumOfChildren() != sum) parent->SumUp();
  }
  for (auto child = children.rbegin(); child != children.rend(); ++child) RemoveNode((*child)->key);
}

void RedPointManager::RemoveChildNode(std::string_view nkey) {
  HOTFIX(this, nkey);
  const Node node = GetNode(nkey);
  if (!node) return;
  const std::vector<Node> children = node->GetChildNodeList();
  for (auto child = children.rbegin(); child != children.rend(); ++child)
    (*child)->GetParentNodeList().size() == 1 ? RemoveNode((*child)->key) : node->RemoveChild(*child);
  node->SetValue(false, 0);
}

Node RedPointManager::NodeToBind(std::string_view key) const {
  const Node node = GetNode(key);
  if (!node) LogError(fmt::format("未找到相关红点标记{0}  无法实施ui绑定", key));
  return node;
}

Node RedPointManager::BindUI(Shared<RedType> redType, std::string_view key, View obj) {
  HOTFIX(this, redType, key, obj);
  const Node node = NodeToBind(key);
  if (node) node->BindUI(redType, obj);
  return node;
}

Node RedPointManager::Register(View obj) {
  HOTFIX(this, obj);
  const Node node = obj ? NodeToBind(obj->key) : nullptr;
  if (node) node->Register(obj);
  return node;
}

void RedPointManager::Unregister(View obj) {
  HOTFIX(this, obj);
  if (obj && obj->dataNode) std::exchange(obj->dataNode, nullptr)->Unregister(obj);
}

void RedPointManager::InitRedPointNumberView(int limitNum, std::string limitShowStr) {
  HOTFIX(this, limitNum, limitShowStr);
  m_limitNum = limitNum;
  m_limitShowStr = std::move(limitShowStr);
}

void RedPointNode::Dispose() { HOTFIX(this); }

void RedPointManager::Dispose() {
  HOTFIX(this);
  basNode_Dic.clear();
}

// ---- for scripts ----

// Gives scripts read access to basNode_Dic.
struct RedPointNodeTable {
  static Node Find(std::string_view key) { return RedPointManager::Instance().GetNode(key); }
  int Count() const { return int(RedPointManager::basNode_Dic.size()); }
  Node Item(std::string_view key) const { return Find(key); }
  bool ContainsKey(std::string_view key) const { return bool(Find(key)); }
  bool TryGetValue(std::string_view key, Out<Node> node) const { return bool(node.value = Find(key)); }
  std::vector<std::string> Keys() const {
    std::vector<std::string> keys;
    for (const auto& [key, node] : RedPointManager::basNode_Dic) keys.push_back(key);
    return keys;
  }
};
DESCRIBE(RedPointNodeTable) {
  PROPERTY(Count, Count);
  PROPERTY(Keys, Keys);
  METHODS(Item, ContainsKey, TryGetValue);
}

DESCRIBE_ENUM(eRedPointType, Dependency, Single)
DESCRIBE(RedType, PlainRecord) {
  FIELDS(ChildType, ParentType);
  CONSTRUCTORS(());
}
DESCRIBE(RedPointNode, SharedObject) {
  LOCALS(redType, key, RedPointObj, parentNode_list, childNode_list, nodeValue, localState, localNum);
  READ_ONLY(key, RedPointObj, parentNode_list, childNode_list);
  HIDDEN(switchingOff_);
  METHODS(AddChild, RemoveChild, GetParentNodeList, GetChildNodeList, SetValue, CheckState, CalculationNum,
          BindUI, Register, Unregister, RefreshPoints, RecycleAllPointsGameObject, Dispose);
}
DESCRIBE(Singleton<RedPointManager>) {}
DESCRIBE(RedPointManager, SharedObject) {
  using Self = RedPointManager;
  INTERFACES(Singleton<RedPointManager>);
  READ_ONLY_LOCALS(Root);
  HIDDEN(m_limitNum, m_limitShowStr);
  PROPERTY(Instance, Instance);
  PROPERTY(LimitNum, LimitNum);
  PROPERTY(LimitShowStr, LimitShowStr);
  PROPERTY(basNode_Dic, ([] { return RedPointNodeTable(); }));
  METHODS(GetNode, RemoveNode, RemoveChildNode, BindUI, Register, Unregister, InitRedPointNumberView,
          Dispose);
  METHOD("AddRedPointNode", [](Self& self, Text fullPath) { self.AddRedPointNode(fullPath); });
  METHOD("Init", [](Self& self) { self.Init(); });
  METHOD("DestroySelf", [](Self& self) { self.DestroySelf(); });
}
