// Tools for scenes: finding and making nodes, what lies under the pointer, rectangles and distances, and the
// light.
#pragma once

#include <span>

#include "base/any.h"
#include "platform/canvas/events.h"
#include "platform/script/script_table.h"

class UIConstDepth;

namespace GameUtility {

// ---- nodes ----

// A child of an object, or of a component's object; null when there is none. Throws for anything else.
platform::Ref<platform::SceneObject> FindTransformChild(const platform::Any& obj, std::string_view childPath);
std::string GetPath(const platform::SceneObject& trans);

// The UIConstDepth of the active object at this path, or null. Without such an object, makes the missing
// levels, each filling its parent, and gives the last a UIConstDepth; null when a level has no name.
platform::Ref<UIConstDepth> FindOrCreateGameObject(std::string_view rootPath);
platform::Ref<UIConstDepth> CreateChild(std::span<const std::string_view> arr, std::string_view childName,
                                        platform::Ref<platform::SceneObject> parent, std::size_t index);

// Sets stopCloseAction of the first UIPopBackgroundCloseAction at or below `go`.
void StopBGCloseAction(platform::Ref<platform::SceneObject> go, bool close);

// ---- pointers ----

platform::ScriptTable PointerEventLuaTable();  // paths of the objects there, the uppermost first
platform::ScriptTable PointerEventObjNameLuaTable();  // the names of the same objects

// Pass a drag on to another object.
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

// The distance to the part of the line between the two points. Whether one of them is nearest is judged
// without z.
float PointToSegDist(platform::Vec3 point, platform::Vec3 linePoint1, platform::Vec3 linePoint2);
float DisPoint2Line(platform::Vec3 point, platform::Vec3 linePoint1, platform::Vec3 linePoint2);

// ---- scenes ----

// Applies the lightmaps and fog of the EnvironmentSetting at or below the object, if that has lightmaps.
void LoadEnviromentSetting(const platform::SceneObject& sceneTrans);

// For developers: lets the scripts' DebugHelper go to a tile, and passes on its data about that.
using GetMapTileDataFunc = platform::Delegate<void(int u, int v, platform::Delegate<void()> arrived)>;
void GetMapTileDataByUV(int u, int v, platform::Delegate<void(const std::string& data)> callBack);

}  // namespace GameUtility
