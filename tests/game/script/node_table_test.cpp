#include "game/script/node_table.h"

#include "game/script/node_names.h"
#include "scripted_screen.h"

using namespace platform;

namespace {

class NodeTables : public ScriptedScreen {
 protected:
  const Node panel = Show(R"({"name": "panel", "rect": {}, "components": [{"class": "UIGoTable",
    "uiNodeArray": ["@_btn_Go", "bar/@_toggle_Sound", {"KeyName": "title", "Obj": "bar#Label"},
                    {"KeyName": "", "Obj": "bar"}, {"KeyName": "lost"}],
    "uiBtnList": ["@_btn_Go", null], "uiToggleList": ["bar/@_toggle_Sound"]}],
    "children": [
      {"name": "@_btn_Go", "rect": {"position": [-100, 0]}, "components": [{"class": "Image"}, {"class": "Button"}]},
      {"name": "bar", "components": [{"class": "Label", "text": "Town", "raycastTarget": false}], "children": [
        {"name": "@_toggle_Sound", "rect": {"position": [100, 0]}, "components": [{"class": "Image"}, {"class": "Toggle"}]}]}]})");
  NodeTables() { Lua("nodes = panel:GetComponent 'UIGoTable' t = nodes:GetLuaGoTable()"); }
  void Listen() {
    Lua("function CS.UIGoTable.luaOnBtnClick(table, go, on) note(table == t, go.name, on) end");
  }
};

TEST_F(NodeTables, HoldTheCopysNodesAndComeWithEveryClick) {
  EXPECT_EQ(Lua(R"(
    local keys = {} for key in pairs(t) do keys[#keys + 1] = key end table.sort(keys) note(table.unpack(keys))
    note(t.title.text, t.btn_Go == panel:Child '@_btn_Go':GetComponent 'Button', t.gameObject == panel)
    note(nodes:CreateLuaGoTable() == t) nodes:BindClick()
    local list = nodes:GetUiNodeArray() note(list[0]:ToString(), list[3]:ToString(), list[4]:ToString()))"),
            "btn_Go,gameObject,title,toggle_Sound,transform Town,true,true true "
            "btn_Go == platform::Button,Null Key,lost == Null");
  Tap(-100, 0);
  Listen();
  for (const float x : {-100.f, 100.f, 100.f}) Tap(x, 0);
  EXPECT_EQ(Lua("nodes:ClearButtonEvent(t.btn_Go) nodes:ClearToggleEvent(t.toggle_Sound)"),
            "true,@_btn_Go,true true,@_toggle_Sound,true true,@_toggle_Sound,false");
  for (const float x : {-100.f, 100.f}) Tap(x, 0);
  EXPECT_EQ(Lua(), "");
}

TEST_F(NodeTables, DottedKeysNeedTheirTables) {
  panel->Get<UIGoTable>()->uiNodeArray[2].KeyName = "head.title";
  EXPECT_TRUE(Refuses("nodes:PushGoTableObject()", "head"));
  EXPECT_EQ(Lua("t = {head = {}} nodes:SetLuaGoTable(t) nodes:PushGoTableObject() note(t.head.title.text)"),
            "Town");
}

TEST_F(NodeTables, OnlyAnAnimatedButtonSwallowsTheHooksError) {
  const Ref<Button> button = panel->Child("@_btn_Go")->Get<Button>();
  Lua("function CS.UIGoTable.luaOnBtnClick() error 'broken' end");
  EXPECT_THROW(button->onClick(), ScriptError);
  button->transition = Transition::Animation;
  Lua("nodes:ClearButtonEvent(t.btn_Go) nodes:AddButtonEvent(t.btn_Go)");
  button->onClick();
  EXPECT_EQ(log.Count(LogKind::Error), 1);
}

TEST_F(NodeTables, CopiesOfControlsReportToTheTableAbove) {
  Listen();
  EXPECT_EQ(Lua(R"(
    local Part, bar = CS.UIGoTable.InstancePart, panel:Child 'bar'
    note(Part(t.btn_Go, bar):Path(), Part(t.btn_Go:Object(), bar).name, Part(5, bar))
    Part(t.toggle_Sound, panel):GetComponent 'Toggle':SetIsOn(true, true))"),
            "Canvas/panel/bar/@_btn_Go,@_btn_Go(Clone),nil true,@_toggle_Sound,true");
  panel->Child("bar/@_btn_Go")->Get<Button>()->onClick();
  EXPECT_EQ(Lua(), "true,@_btn_Go,true");
  EXPECT_FALSE(panel->Child("bar/@_btn_Go(Clone)")->Get<Button>()->onClick);
}

TEST_F(NodeTables, TheNamingRuleStopsAtNestedTemplates) {
  Show(R"({"name": "$_obj_Root", "active": false, "children": [
    {"name": "plain", "children": [{"name": "@_trans_@_Deep"}]},
    {"name": "$_obj_Row", "children": [{"name": "@_obj_Inner"}]},
    {"name": "$_item"}, {"name": "@_"}, {"name": "@__x"}, {"name": "@_btn_Bare"}]})");
  EXPECT_EQ(Lua("local rule = CS.UINodeSingleton.instance "
                "for _, node in pairs(rule:AllFlagTrans(_G['$_obj_Root'])) do "
                "note(rule:GetUINodeKey(node.name)) end"),
            "obj_Root trans_Deep obj_Row");
  EXPECT_EQ(TakeLog(),
            "无法从节点正确获取指定组件:Canvas/$_obj_Root/$_item\n"
            "[class]UIGoTable 无法获取类型Key [name]@_\n"
            "[class]UINodeSingleton [fun]GetUINodeType [des]ui node get type is empty\n"
            "无法从节点正确获取指定组件:Canvas/$_obj_Root/@__x\n"
            "无法从节点正确获取指定组件:Canvas/$_obj_Root/@_btn_Bare\n");
  EXPECT_ANY_THROW(LoadTemplate(
      R"({"components": [{"class": "UIGoTable", "uiNodeArray": ["@_btn_A"]}], "children": [{"name": "@_btn_A"}]})"));
}

// The kinds name their classes in strings, which no compiler checks.
TEST_F(NodeTables, EveryKindFindsItsComponent) {
  const std::pair<const char*, const char*> kinds[] = {{"btn", "QirButton"},
                                                       {"toggle", "Toggle"},
                                                       {"slider", "Slider"},
                                                       {"input", "InputField"},
                                                       {"image", "Image"},
                                                       {"rawimage", "RawImage"},
                                                       {"text", "Label"},
                                                       {"canvs", "Canvas"},
                                                       {"evetrigger", "EventTrigger"},
                                                       {"qirbtn", "QirButton"},
                                                       {"qirimage", "QirImage"},
                                                       {"qirrawimage", "QirRawImage"},
                                                       {"qirtext", "QirText"},
                                                       {"qnsimplesp", "SimpleSpritePlayer"},
                                                       {"extendText", "ExtendText"},
                                                       {"myscroll", "MyScrollList"},
                                                       {"richgrid", "RichGrid"},
                                                       {"uiSaturationSet", "UISaturationSet"},
                                                       {"listview", "RecyclingListView"},
                                                       {"gridview", "RecyclingGridView"},
                                                       {"animation2d", "Animation2D"},
                                                       {"animator", "Animator"},
                                                       {"ps", "ParticleSystem"},
                                                       {"spriter", "SpriteRenderer"},
                                                       {"render", "MeshRenderer"},
                                                       {"textmesh", "TextMesh"},
                                                       {"camera", "Camera"}};
  for (const auto& [key, className] : kinds) {
    const Node node = SceneObject::Create("node", TemplateRoot());
    const Ref<Object> component = AddComponent(node, className);
    EXPECT_EQ(UINodeSingleton::instance().GetUINodeType(*node, key), component) << key;
  }
}

}  // namespace
