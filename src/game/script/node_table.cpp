/*
 * Builds the script table of a screen and routes its clicks to one static hook. Reading a template
 * resolves each listed node to a key and an object; creation then makes the table, fills it and
 * adds listeners to the listed buttons and toggles. Each listener ends in OnBtnClick, which passes
 * the current table, the clicked object and its state to the hook. Copies made later by
 * InstancePart can join the same route.
 */
#include "game/script/node_table.h"

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/json.h"
#include "base/methods.h"
#include "game/script/node_names.h"

using namespace platform;
using Engine::Ambrel::Asseter;

std::string UINodeInfo::ToString() const {
  if (KeyName.empty()) return "Null Key";
  return KeyName + " == " + (Obj ? Any(Obj).ToString() : "Null");
}

// Applies the naming rule while a template is read; copies of the template take over the result.
static void ReadNode(JsonReader& in, void* value) {
  UINodeInfo& node = *static_cast<UINodeInfo*>(value);
  // Two forms are accepted. A string is a path, and the naming rule supplies the rest; anything
  // else is read as an object whose members are taken as written, without the rule.
  if (in.Peek() != '"') return in.Object([&](auto name) { in.Member(TypeOf<UINodeInfo>(), name, value); });
  in.Value(TypeOf<Ref<SceneObject>>(), &node.gameObject);
  if (!node.gameObject) in.Fail("a node's path means something only in a template");
  const UINodeSingleton& rule = UINodeSingleton::instance();
  node.KeyName = rule.GetUINodeKey(node.gameObject->name);
  // An unflagged name has an empty key, which leaves Obj unset and so ends in the same failure as
  // a name whose component is missing.
  if (!node.KeyName.empty()) node.Obj = rule.GetUINodeType(*node.gameObject, node.KeyName);
  if (!node.Obj) in.Fail("the name of " + node.gameObject->Path() + " chooses none of its components");
}

ScriptTable UIGoTable::CreateLuaGoTable() {
  HOTFIX(this);
  if (goTable) return goTable;
  // The extra 2 are "gameObject" and "transform". The table must exist before it is filled, and
  // clicks are bound last so that the hook gets a filled table.
  goTable = ScriptTable::Create(int(uiNodeArray.size()) + 2);
  PushGoTableObject();
  BindClick();
  return goTable;
}

void UIGoTable::PushGoTableObject() {
  HOTFIX(this);
  std::vector<ScriptTable::Entry> entries;
  entries.reserve(uiNodeArray.size() + 2);
  for (const UINodeInfo& node : uiNodeArray)
    if (node.Obj && !node.KeyName.empty())
      entries.push_back({ScriptTable::Path(node.KeyName), Pass(node.Obj)});
  const Ref<SceneObject> own = object;
  entries.push_back({"gameObject", Pass(own)});
  entries.push_back({"transform", Pass(own)});
  goTable.SetAll(entries);
}

void UIGoTable::BindClick() {
  HOTFIX(this);
  // The flag is set before any listener is added. Listeners are appended with +=, so without it a
  // second call would make each click report twice.
  if (std::exchange(isBind, true)) return;
  for (const Ref<Button> button : uiBtnList) AddButtonEvent(button);
  for (const Ref<Toggle> toggle : uiToggleList) AddToggleEvent(toggle);
}

void UIGoTable::AddButtonEvent(Ref<Button> btn) {
  HOTFIX(this, btn);
  if (!btn) return;
  // The table is tested at each click, as the button may outlive it. Whether the button is
  // animated is fixed here: a later change of its transition does not alter how errors are
  // handled.
  btn->onClick += [self = Ref<UIGoTable>(this), go = Ref<SceneObject>(btn->object),
                   animated = btn->transition == Transition::Animation] {
    if (self) self->OnBtnClick(go, nullptr, true, animated);
  };
}

void UIGoTable::AddToggleEvent(Ref<Toggle> toggle) {
  HOTFIX(this, toggle);
  if (!toggle) return;
  toggle->onValueChanged += [self = Ref<UIGoTable>(this), go = Ref<SceneObject>(toggle->object)](bool isOn) {
    if (self) self->OnBtnClick(go, nullptr, isOn, false);
  };
}

void UIGoTable::ClearButtonEvent(Ref<Button> btn) {
  HOTFIX(this, btn);
  if (btn) btn->onClick = nullptr;
}

void UIGoTable::ClearToggleEvent(Ref<Toggle> toggle) {
  HOTFIX(this, toggle);
  if (toggle) toggle->onValueChanged = nullptr;
}

void UIGoTable::OnBtnClick(Ref<SceneObject> go, Ref<BaseEventData> eventData, bool isOn, bool isAnimation) {
  HOTFIX(this, go, eventData, isOn, isAnimation);
  if (!luaOnBtnClick) return;
  try {
    // Reads goTable at the time of the click, so a table put in by SetLuaGoTable is used by
    // listeners that were added earlier.
    luaOnBtnClick(goTable, go, isOn);
  } catch (const std::exception& error) {
    // Rethrows the same exception for plain buttons and all toggles. Only exceptions derived from
    // std::exception can be logged instead.
    if (!isAnimation) throw;
    LogError(error.what());
  }
}

Ref<SceneObject> UIGoTable::InstancePart(const Any& obj, Ref<SceneObject> parent) {
  HOTFIX(obj, parent);
  // A scene object is copied without adding any listener, even if it carries a button. Only a
  // Button or Toggle passed as such is hooked up below.
  if (SceneObject* original = obj.As<SceneObject>()) return Asseter::Instantiate(original, parent);
  const Component* part = obj.As<Component>();
  if (!part) return {};
  const bool isButton = obj.As<Button>(), isToggle = obj.As<Toggle>();
  const std::string name = part->object->name;
  const Ref<SceneObject> copy = Asseter::Instantiate(part->object, parent);
  // Gives the copy the original's name, whatever Instantiate called it.
  copy->name = name;
  // The table is searched from `parent` and not from the original, so a copy placed under another
  // screen reports to that screen.
  if (isButton) parent->GetInParents<UIGoTable>()->AddButtonEvent(copy->Get<Button>());
  if (isToggle) parent->GetInParents<UIGoTable>()->AddToggleEvent(copy->Get<Toggle>());
  return copy;
}

void UIGoTable::Release() {
  HOTFIX();
  // Listeners stay on their buttons and toggles; OnBtnClick returns early while the hook is empty.
  luaOnBtnClick = nullptr;
}

DESCRIBE(UINodeInfo) {
  FIELDS(KeyName, Obj, gameObject);
  CONSTRUCTORS((std::string, Ref<Object>, Ref<SceneObject>));
  METHODS(ToString);
  // Replaces the default reading of this type, which lets a template mix bare paths and full
  // objects in one array.
  d.type.readJson = ReadNode;
}
DESCRIBE(UIGoTable, Component) {
  FIELDS(uiNodeArray, uiBtnList, uiToggleList);
  READ_ONLY(uiNodeArray);  // scripts run while the list is walked
  STATICS(luaOnBtnClick);
  METHODS(CreateLuaGoTable, PushGoTableObject, GetLuaGoTable, SetLuaGoTable, GetUiNodeArray, BindClick,
          AddButtonEvent, AddToggleEvent, ClearButtonEvent, ClearToggleEvent, OnBtnClick, InstancePart,
          Release);
}
