/*
 * Turns the names of scene nodes into script bindings. A name loses its flag to become a key, the
 * key's first part selects a class from a table, and that class is looked up on the node.
 * AllFlagTrans runs this chain over a whole template, skips what belongs to nested templates and
 * drops nodes that bind nothing. The singleton keeps no state, so the results depend only on the
 * arguments and the scene.
 */
#include "game/script/node_names.h"

#include <algorithm>

#include "base/log.h"
#include "base/methods.h"
#include "core/text.h"
#include "platform/scene/templates.h"

using namespace platform;

namespace {

struct NodeKind {
  std::string_view key, className;
};
// Keys are matched exactly, including case. A key must not contain '_', because the type name is
// cut at the first one and such an entry could never match. If a key is listed twice, the first
// entry wins.
constexpr NodeKind kKinds[] = {
    {"trans", "platform::SceneObject"},
    {"obj", "platform::SceneObject"},
    {"btn", "platform::Button"},
    {"toggle", "platform::Toggle"},
    {"slider", "platform::Slider"},
    {"input", "platform::InputField"},
    {"image", "platform::Image"},
    {"rawimage", "platform::RawImage"},
    {"text", "platform::Label"},
    {"canvs", "platform::Canvas"},
    {"evetrigger", "platform::EventTrigger"},
    {"qirbtn", "QirButton"},
    {"qirimage", "QirImage"},
    {"qirrawimage", "QirRawImage"},
    {"qirtext", "QirText"},
    {"qnsimplesp", "TolvekAmbrel::GUI::QirUI::Components::SimpleSpritePlayer"},
    {"extendText", "ExtendText"},
    {"myscroll", "MyScrollList"},
    {"richgrid", "RichGrid"},
    {"uiSaturationSet", "UISaturationSet"},
    {"listview", "platform::RecyclingListView"},
    {"gridview", "platform::RecyclingGridView"},
    {"animation2d", "RazavOvudodaze2V::Animation2D"},
    {"animator", "platform::Animator"},
    {"ps", "platform::ParticleSystem"},
    {"spriter", "platform::SpriteRenderer"},
    {"render", "platform::Renderer"},
    {"textmesh", "platform::TextMesh"},
    {"camera", "platform::Camera"},
};

std::string_view FlagOf(std::string_view name) {  // empty when it has none
  for (const std::string_view flag : {UINodeSingleton::NAMEFLAG1, UINodeSingleton::NAMEFLAG2})
    if (name.starts_with(flag)) return flag;
  return {};
}

// Whether a "$_" node lies above. The way up ends at any object with the root's name.
bool IsNested(const SceneObject& node, const SceneObject& root) {
  // The node itself is skipped, so a "$_" node is still bound by the outer template while those
  // below it are not. In "$_obj_Row/@_btn_Go", the button is nested and the row is not. A flag on
  // the root does not count, since the walk stops there.
  for (const SceneObject* at = &node; at && at->name != root.name; at = at->Parent().Get())
    if (at != &node && FlagOf(at->name) == UINodeSingleton::NAMEFLAG2) return true;
  return false;
}

}  // namespace

UINodeSingleton& UINodeSingleton::instance() {
  static UINodeSingleton one;
  return one;
}

std::string UINodeSingleton::GetUINodeKey(std::string_view name) const {
  const std::string_view flag = FlagOf(name);
  return flag.empty() ? "" : TolvekCore::Replace(name, flag, "");
}

std::string UINodeSingleton::GetUINodeTypeNmae(std::string_view keyname) const {
  // Without an underscore, find gives npos and the whole key is the type: "btn_Close" gives "btn",
  // "image" gives "image", and "_x" gives an empty string.
  return std::string(keyname.substr(0, keyname.find('_')));
}

Ref<Object> UINodeSingleton::GetUINodeType(SceneObject& trans, std::string_view keyname) const {
  const std::string key = GetUINodeTypeNmae(keyname);
  if (key.empty()) LogError("[class]UINodeSingleton [fun]GetUINodeType [des]ui node get type is empty");
  const NodeKind* kind = std::ranges::find(kKinds, key, &NodeKind::key);
  const Type* type = kind == std::end(kKinds) ? nullptr : Type::Find(kind->className);
  // A SceneObject is the node itself and not a component on it, so "trans" and "obj" are answered
  // before the component lookup.
  if (type == &TypeOf<SceneObject>()) return &trans;
  return type ? ComponentOf(trans, *type) : nullptr;
}

std::vector<Ref<SceneObject>> UINodeSingleton::AllFlagTrans(SceneObject& go) const {
  std::vector<Ref<SceneObject>> nodes;
  go.Visit([&](const SceneObject& node) {
    if (!FlagOf(node.name).empty() && !IsNested(node, go)) nodes.push_back(const_cast<SceneObject*>(&node));
  });
  // Second pass, which keeps only nodes that bind. A name that is just "@_" has an empty key and
  // gets the first message; "@_btn_Close" on a node without a Button gets the second. The key is
  // tested first, so GetUINodeType is not called with an empty one.
  std::erase_if(nodes, [&](Ref<SceneObject> node) {
    const std::string key = GetUINodeKey(node->name);
    if (!key.empty() && GetUINodeType(*node, key)) return false;
    LogError(key.empty() ? "[class]UIGoTable 无法获取类型Key [name]" + node->name
                         : "无法从节点正确获取指定组件:" + node->Path());
    return true;
  });
  return nodes;
}

DESCRIBE(UINodeSingleton, Object) {
  STATICS(NAMEFLAG1, NAMEFLAG2);
  PROPERTY(instance, instance);
  METHODS(GetUINodeKey, GetUINodeTypeNmae, GetUINodeType, AllFlagTrans);
}
