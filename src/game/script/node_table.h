// The nodes of a screen as one table for its script, built when the screen is created, and the clicks of its
// buttons and toggles as one hook that gets that table. In a template, a node that follows the rule of
// node_names.h is listed by its path alone:
//   {"class": "UIGoTable", "uiBtnList": ["bar/@_btn_Close"],
//    "uiNodeArray": ["bar/@_btn_Close", {"KeyName": "title", "Obj": "bar/title#Label"}]}
#pragma once

#include "base/any.h"
#include "platform/canvas/buttons.h"
#include "platform/script/script_table.h"

struct UINodeInfo {
  std::string KeyName;  // "a.b" needs a table under "a"
  platform::Ref<platform::Object> Obj;
  platform::Ref<platform::SceneObject> gameObject;

  std::string ToString() const;
};

class UIGoTable : public platform::Component {
 public:
  using LuaOnBtnClickAction =
      platform::Delegate<void(platform::ScriptTable t, platform::Ref<platform::SceneObject> g, bool isOn)>;
  static inline LuaOnBtnClickAction luaOnBtnClick;  // for all tables; `isOn` is true for buttons
  static void Release();

  std::vector<UINodeInfo> uiNodeArray;
  std::vector<platform::Ref<platform::Button>> uiBtnList;
  std::vector<platform::Ref<platform::Toggle>> uiToggleList;

  platform::ScriptTable CreateLuaGoTable();  // a later call returns the same table
  void PushGoTableObject();  // adds the nodes that exist, "gameObject" and "transform"
  platform::ScriptTable GetLuaGoTable() const { return goTable; }
  void SetLuaGoTable(platform::ScriptTable table) { goTable = table; }
  const std::vector<UINodeInfo>& GetUiNodeArray() const { return uiNodeArray; }

  void BindClick();  // a second call does nothing
  // These four ignore null. Clearing removes all listeners, whoever added them.
  void AddButtonEvent(platform::Ref<platform::Button> btn);
  void AddToggleEvent(platform::Ref<platform::Toggle> toggle);
  void ClearButtonEvent(platform::Ref<platform::Button> btn);
  void ClearToggleEvent(platform::Ref<platform::Toggle> toggle);
  // The hook's error is logged for an animated button, whose animation must go on; else it is thrown.
  void OnBtnClick(platform::Ref<platform::SceneObject> go, platform::Ref<platform::BaseEventData> eventData,
                  bool isOn, bool isAnimation);

  // A copy of a node, or null for anything else. Given a button or a toggle, the copy's clicks go to the
  // table at or above `parent`.
  static platform::Ref<platform::SceneObject> InstancePart(const platform::Any& obj,
                                                           platform::Ref<platform::SceneObject> parent);

  void OnCreate() override { CreateLuaGoTable(); }
  void OnDestroy() override { goTable = {}; }

 private:
  platform::ScriptTable goTable;
  bool isBind = false;
};
