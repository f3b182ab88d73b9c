/*
 * Gives scripts access to scene nodes, pointer hits, drag events, distances and the environment of
 * a loaded scene. Most functions stand alone. FindOrCreateGameObject builds missing paths through
 * the recursive CreateChild, the two pointer tables share UnderPointer, and PointToSegDist leaves
 * the middle of a segment to DisPoint2Line. LoadEnviromentSetting writes to the shared
 * `environment`, so its effect outlasts the call.
 */
#include "game/script/utility/scene_utility.h"

#include <cmath>
#include <functional>
#include <limits>

#include "application/utility/delay_frame.h"
#include "base/hotfix.h"
#include "base/script_calls.h"
#include "core/guard.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/rect_measures.h"
#include "platform/input/input.h"
#include "platform/scene/layers.h"
#include "platform/script/scripts.h"
#include "presentation/effects/scene_pieces.h"
#include "presentation/views/environment_setting.h"
#include "ui/components/effects/render_order.h"
#include "ui/components/input/clicks.h"

using namespace platform;

namespace GameUtility {

// ---- nodes ----

std::string GetPath(const SceneObject& trans) {
  HOTFIX(trans);
  return trans.Path();
}

Ref<SceneObject> FindTransformChild(const Any& obj, std::string_view childPath) {
  HOTFIX(obj, childPath);
  if (!obj)  // scripts see only the message
    throw Guard::ArgumentNullException("obj is null", "Value cannot be null. Parameter name: obj is null");
  const Component* component = obj.As<Component>();
  const SceneObject* object = component ? component->object : obj.As<SceneObject>();
  // Reached by a value that is neither a component nor a scene object.
  Guard::AssertException(object, "obj is type err");
  return object->Child(childPath);
}

Ref<UIConstDepth> FindOrCreateGameObject(std::string_view rootPath) {
  HOTFIX(rootPath);
  // An object that exists already is left unchanged, and the result is null when it has no
  // UIConstDepth. Only a missing path is built.
  if (const Ref<SceneObject> found = SceneObject::Find(rootPath)) return found->Get<UIConstDepth>();
  const std::vector<std::string_view> parts = TolvekCore::Split(rootPath, "/");
  return CreateChild(parts, parts[0], nullptr, 0);
}

// Finds or creates one part of the path, then calls itself for the next with this object as
// parent. For "A/B", index 0 handles A, and index 1 handles B below it and returns B's depth
// component.
Ref<UIConstDepth> CreateChild(std::span<const std::string_view> arr, std::string_view childName,
                              Ref<SceneObject> parent, std::size_t index) {
  Ref<SceneObject> object = parent ? parent->Child(childName) : SceneObject::Find(childName);
  if (!object) {
    object = SceneObject::Create(childName, parent);
    // Anchors at opposite corners with no size difference make the new object fill its parent.
    object->SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    object->layer = FindLayer("UI");
  }
  // An empty part ends the walk with null; objects created up to then remain.
  if (++index < arr.size()) return arr[index].empty() ? nullptr : CreateChild(arr, arr[index], object, index);
  const Ref<UIConstDepth> depth = object->GetOrAdd<UIConstDepth>();
  depth->isUI = depth->isGraphicRaycaster = true;
  depth->sortOrder = 0;
  return depth;
}

void StopBGCloseAction(Ref<SceneObject> go, bool close) {
  HOTFIX(go, close);
  if (!go) return;
  const auto actions = go->GetInChildren<UIPopBackgroundCloseAction>();
  const auto first =
      actions.empty() ? go->Get<UIPopBackgroundCloseAction>() : actions[0];  // `go` itself may be inactive
  if (first) first->stopCloseAction = close;
}

// ---- pointers ----

static ScriptTable UnderPointer(auto text) {
  // The first touch goes before the mouse, whose position counts only while nothing touches the
  // screen.
  const Vec2 pointer = Input::Touches().empty() ? Input::MousePosition() : Input::Touches()[0].position;
  const ScriptTable table = ScriptTable::Create();
  int count = 0;
  for (const RaycastHit& hit : EventSystem::Current()->RaycastAll(pointer))
    table.Set(++count, std::invoke(text, *hit.object));
  return table;
}

ScriptTable PointerEventLuaTable() {
  HOTFIX();
  return UnderPointer(&SceneObject::Path);
}
ScriptTable PointerEventObjNameLuaTable() {
  HOTFIX();
  return UnderPointer(&SceneObject::name);
}

void SendExecuteEventsInBeginDrag(Ref<SceneObject> target, PointerEventData& eventData) {
  HOTFIX(target, eventData);
  SendEvent(target, &DragHandler::OnBeginDrag, eventData);
}
void SendExecuteEventsInOnDrag(Ref<SceneObject> target, PointerEventData& eventData) {
  HOTFIX(target, eventData);
  SendEvent(target, &DragHandler::OnDrag, eventData);
}
void SendExecuteEventsOnDragEnd(Ref<SceneObject> target, PointerEventData& eventData) {
  HOTFIX(target, eventData);
  SendEvent(target, &DragHandler::OnEndDrag, eventData);
}

// ---- measures ----

Array<Vec3> GetWorldCorners(const SceneObject& trans) {
  HOTFIX(trans);
  if (!trans.GetRect()) return {};
  const auto [a, b, c, d] = WorldCorners(trans);
  return {a, b, c, d};
}

static Area WorldArea(const SceneObject& object) {
  const std::array<Vec3, 4> corners = WorldCorners(object);
  const Vec3 diagonal = corners[2] - corners[0];
  // Only x and y count, so two objects at different depths can still overlap. The absolute values
  // keep the size positive when the object is mirrored.
  return {corners[0].x, corners[0].y, std::abs(diagonal.x), std::abs(diagonal.y)};
}

bool IsRectTransformOverlap(const SceneObject& rect1, const SceneObject& rect2) {
  HOTFIX(rect1, rect2);
  return WorldArea(rect1).Overlaps(WorldArea(rect2));
}

float PointToSegDist(Vec3 point, Vec3 linePoint1, Vec3 linePoint2) {
  HOTFIX(point, linePoint1, linePoint2);
  const Vec3 line = linePoint2 - linePoint1, way = point - linePoint1;
  // This is the projection on the line times the line's length, so it can be compared with 0 and
  // the squared length without a division. From (0,0) to (10,0), the point (12,0) gives 120, at
  // least 100, so the distance to the end counts: 2. The point (5,3) gives 50 and goes on to
  // DisPoint2Line. A segment without length in x and y ends in one of the first two cases.
  const float along = way.x * line.x + way.y * line.y;
  if (along <= 0) return Length(way);
  if (along >= line.x * line.x + line.y * line.y) return Length(point - linePoint2);
  return DisPoint2Line(point, linePoint1, linePoint2);
}

float DisPoint2Line(Vec3 point, Vec3 linePoint1, Vec3 linePoint2) {
  const Vec3 line = linePoint2 - linePoint1, way = point - linePoint1;
  const float square = Dot(line, line);
  // True only for a square of 0. It prevents the division by zero below, and the result is then
  // the distance to that point.
  const bool isPoint = square < std::numeric_limits<float>::denorm_min();
  // Pythagoras: for (5,3) and the line from (0,0) to (10,0), `whole` squared is 34 and `along` is
  // 5, which leaves the root of 9, so 3.
  const float whole = Length(way), along = isPoint ? 0 : Length(line * (Dot(way, line) / square));
  return std::sqrt(std::max(whole * whole - along * along, 0.f));  // on the line, rounding may go below 0
}

// ---- scenes ----

void LoadEnviromentSetting(const SceneObject& sceneTrans) {
  HOTFIX(sceneTrans);
  using TolvekAmbrel::Scene::EnvironmentSetting;
  const auto below = sceneTrans.GetInChildren<EnvironmentSetting>();
  const Ref<EnvironmentSetting> setting = below.empty() ? sceneTrans.Get<EnvironmentSetting>() : below[0];
  if (!setting) return LogError(sceneTrans.name + " 场景不存在EnvironmentSetting组件");
  // A setting without light maps leaves the whole environment as it was, fog included.
  if (setting->LightMaps.empty()) return;
  environment.lightmaps = setting->LightMaps;
  for (const auto baked : sceneTrans.GetInChildren<PrefabLightmapData>(true)) baked->LoadLightmap();
  environment.fog = setting->Fog;
  environment.fogColor = setting->FogColor;
  environment.fogMode = setting->Fogmode;
  environment.fogDensity = setting->FogDensity;
  environment.fogStart = setting->FogStart;
  environment.fogEnd = setting->FogEnd;
}

void GetMapTileDataByUV(int u, int v, Delegate<void(const std::string&)> callBack) {
  HOTFIX(u, v, callBack);
  // The helper script has to be loaded before its functions are looked up. If either is not found,
  // callBack isn't called.
  RunScript("realRequire('Editor.MyDebug.DebugHelper')", "chunk");
  const GetMapTileDataFunc jump(FindScriptFunction("DebugHelper.AmbrelEditorJumpPoint").Get());
  const auto ask = FindScript<Any(int, int)>("DebugHelper.AmbrelEditorGetTileMapData");
  // The tile is asked for only when the jump reports back. The lambda copies what it needs and so
  // doesn't depend on this call's locals.
  if (jump && ask) jump(u, v, [=] { callBack(ask(u, v).ToString()); });
}

DESCRIBE_NAMESPACE(GameUtility) {
  FUNCTIONS(FindTransformChild, GetPath, FindOrCreateGameObject, StopBGCloseAction, PointerEventLuaTable,
            PointerEventObjNameLuaTable, SendExecuteEventsInBeginDrag, SendExecuteEventsInOnDrag,
            SendExecuteEventsOnDragEnd, GetWorldCorners, IsRectTransformOverlap, PointToSegDist,
            LoadEnviromentSetting, GetMapTileDataByUV);
  LetScriptsCall(Delegate<void()>());
  METHOD("delayFrame", &DelayFrameExcute);  // starts at once, and returns what the script can stop
}

}  // namespace GameUtility
