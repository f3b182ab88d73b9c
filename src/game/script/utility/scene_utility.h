// Of GameUtility: finding and making nodes, what lies under the pointer, rectangles and distances, and the
// light of a scene.
#pragma once

#include <span>

#include "base/any.h"
#include "platform/canvas/events.h"
#include "platform/script/script_table.h"

class UIConstDepth;

namespace GameUtility {

// ---- nodes ----

// Below an object, or a component's; none when there is no such child. Throws for anything else.
platform::Ref<platform::SceneObject> FindTransformChild(const platform::Any& obj, std::string_view childPath);
std::string GetPath(const platform::SceneObject& trans);

// The depth of the active object at this path, which may have none. Else what is missing of the path is made,
// each level filling its parent, and the last gets a depth; none when a level has no name.
platform::Ref<UIConstDepth> FindOrCreateGameObject(std::string_view rootPath);
platform::Ref<UIConstDepth> CreateChild(std::span<const std::string_view> arr, std::string_view childName,
                                        platform::Ref<platform::SceneObject> parent, std::size_t index);

void StopBGCloseAction(platform::Ref<platform::SceneObject> go, bool close);  // of the first at or below it

// ---- pointers ----

platform::ScriptTable PointerEventLuaTable();  // the paths of what it is over, the uppermost first
platform::ScriptTable PointerEventObjNameLuaTable();  // their names

// Hand a drag on to another object.
void SendExecuteEventsInBeginDrag(platform::Ref<platform::SceneObject> target,
                                  platform::PointerEventData& eventData);
void SendExecuteEventsInOnDrag(platform::Ref<platform::SceneObject> target,
                               platform::PointerEventData& eventData);
void SendExecuteEventsOnDragEnd(platform::Ref<platform::SceneObject> target,
                                platform::PointerEventData& eventData);

// ---- measures ----

// Clockwise from the lower left; absent without a rectangle.
platform::Array<platform::Vec3> GetWorldCorners(const platform::SceneObject& trans);
// Touching is no overlap.
bool IsRectTransformOverlap(const platform::SceneObject& rect1, const platform::SceneObject& rect2);

// x and y alone decide whether an end is nearest.
float PointToSegDist(platform::Vec3 point, platform::Vec3 linePoint1, platform::Vec3 linePoint2);
float DisPoint2Line(platform::Vec3 point, platform::Vec3 linePoint1, platform::Vec3 linePoint2);

// ---- scenes ----

// Lightmaps and fog of the EnvironmentSetting at or below it; nothing at all when that has no lightmaps.
void LoadEnviromentSetting(const platform::SceneObject& sceneTrans);

// For developers: lets the scripts' DebugHelper go to a tile, and hands on what it says about it.
using GetMapTileDataFunc = platform::Delegate<void(int u, int v, platform::Delegate<void()> arrived)>;
void GetMapTileDataByUV(int u, int v, platform::Delegate<void(const std::string& data)> callBack);

}  // namespace GameUtility
