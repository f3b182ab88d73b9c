// The tree behind the red dots that tell the player where something waits. Scripts set its leaves; state and
// count flow up, so that a menu's button shows the sum of what lies below it. Views (red_point_view.h) follow
// a node each. Nothing is saved, and a soft restart begins a new tree.
//   manager.AddRedPointNode("Mail_Reports");  // and "Mail" above it
//   manager.GetNode("Mail_Reports")->SetValue(true, 3);
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/record.h"
#include "core/singleton.h"

class RedPointPref;

enum class eRedPointType : int { Dependency = 1, Single = 2 };

struct RedType : platform::PlainRecord {
  eRedPointType ChildType = eRedPointType::Single;  // Dependency: switching it off switches its children off
  eRedPointType ParentType = eRedPointType::Dependency;  // Single: its parents ignore it
};

class RedPointNode : public platform::SharedObject {
 public:
  using View = platform::Ref<RedPointPref>;
  static constexpr int kDeepest = 200;  // levels of a tree, so that the passes may recurse

  platform::Shared<RedType> redType = platform::Make<RedType>();
  std::string key;
  bool nodeValue = false;  // what is shown
  bool localState = false;
  int localNum = 0;

  RedPointNode() = default;
  explicit RedPointNode(std::string fullKey) : key(std::move(fullKey)) {}

  void AddChild(platform::Shared<RedPointNode> node);  // throws for a cycle, and beyond kDeepest
  void RemoveChild(platform::Shared<RedPointNode> node);
  std::vector<platform::Shared<RedPointNode>> GetParentNodeList() const;
  std::vector<platform::Shared<RedPointNode>> GetChildNodeList() const { return childNode_list; }

  void SetValue(bool vals, int tipNum);  // then CheckState and CalculationNum
  void CheckState();  // turns ancestors on, never off
  void CalculationNum();  // sums the ancestors up, and turns those off that come to 0

  // Both give the node new rules: those passed, or the view's.
  void BindUI(platform::Shared<RedType> rules, View obj);
  void Register(View obj);
  void Unregister(View obj);
  void RefreshPoints();
  void RecycleAllPointsGameObject();  // hides all views
  void Dispose();

 private:
  friend class RedPointManager;
  friend void Describe(platform::Describer<RedPointNode>);
  void SwitchChildrenOff();
  void SwitchParentsOn();
  int SumOfChildren() const;
  void SumUp();  // after a change among the children
  void Adopt(platform::Shared<RedType> rules, View obj);
  void ForEachView(void (*tell)(RedPointPref& view, const RedPointNode& node));

  std::vector<View> RedPointObj;
  std::vector<platform::Ref<RedPointNode>> parentNode_list;  // a removed node keeps its old ones here
  std::vector<platform::Shared<RedPointNode>> childNode_list;
  bool switchingOff_ = false;
};

class RedPointManager : public platform::SharedObject, public Singleton<RedPointManager> {
 public:
  using Node = platform::Shared<RedPointNode>;
  using View = RedPointNode::View;
  static constexpr std::string_view PathSplit = "_";

  static inline std::map<std::string, Node, std::less<>> basNode_Dic;  // all nodes but the root
  Node Root = platform::Make<RedPointNode>("<Root>");

  static std::vector<std::string> GetSplitPath(std::string_view path);  // "A__B_C": A, A_B, A_B_C

  Node GetNode(std::string_view nkey) const;  // may be null
  void AddRedPointNode(std::string_view fullPath);
  void RemoveNode(std::string_view nkey);  // with all below it; their views keep what they show
  void RemoveChildNode(std::string_view nkey);  // also clears the node; shared children are only detached

  // Both log an error and return null for a key without a node.
  Node BindUI(platform::Shared<RedType> redType, std::string_view key, View obj);
  Node Register(View obj);
  void Unregister(View obj);

  int LimitNum() const { return m_limitNum; }  // larger counts are shown as LimitShowStr
  const std::string& LimitShowStr() const { return m_limitShowStr; }
  void InitRedPointNumberView(int limitNum, std::string limitShowStr);

  void Dispose() override;

 private:
  friend void Describe(platform::Describer<RedPointManager>);
  void CreateNode(const std::string& nkey, std::string_view parentKey);
  Node NodeToBind(std::string_view key) const;

  int m_limitNum = 99;
  std::string m_limitShowStr = "99+";
};
