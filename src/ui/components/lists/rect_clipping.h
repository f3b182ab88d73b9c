// Notifies scripts when items of a large list or map come into view and leave it. Items are plain rectangles
// with an id, tested late in each frame in the order of their registration. Callbacks may add and remove
// items; new ones are tested the next time.
#pragma once

#include <memory>
#include <unordered_map>

#include "base/delegate.h"
#include "core/object_pool.h"
#include "platform/scene/scene.h"

class UIRectClipping : public platform::Component {
 public:
  using ViewChangeAction = platform::Delegate<void(int instanceId, std::int64_t objectId, bool inView)>;
  struct ViewObject {
    float xMin = 0, xMax = 0, yMin = 0, yMax = 0;
    bool InView = false, IsReView = false;
    std::uint32_t place = 0;  // in the order of registration
    std::int64_t ObjectId = -1;
  };

  static inline ViewChangeAction _luaViewChangeEvent;
  static inline platform::Delegate<void(int instanceId)> _luaViewUpdateEvent;  // before each test
  static void Release();

  // The visible rectangle, and the object in whose units items are given. Null at creation: this object.
  platform::Ref<platform::SceneObject> _viewRect, _viewContent;
  platform::Delegate<void(std::int64_t objectId, bool inView)> _viewChangeEvent;
  int CurrentNumber = 0, ShowNumber = 0;  // at the last test: all items, and those in view

  int AddLuaEvent();  // changes go to _luaViewChangeEvent, with the id that is returned
  // x and y are the item's centre. A new item begins out of view; one that only touches the view's edge is
  // out.
  void AddViewObjectRect(std::int64_t objectId, float x, float y, float w, float h);
  bool RemoveViewObject(std::int64_t objectId);  // notifies nobody, like ClearAllViewObject
  void ClearAllViewObject();
  void UpdateImmediately();  // does nothing within its own callbacks

  void OnCreate() override;
  void OnLateFrame() override { UpdateImmediately(); }
  void OnDestroy() override { ClearAllViewObject(); }

 private:
  void TellScripts(std::int64_t objectId, bool inView);
  void TestItems();
  void Recycle(std::uint32_t place);
  void CloseGaps();

  static TolvekCore::FreeList<ViewObject> _pool;
  std::unordered_map<std::int64_t, ViewObject*> _viewObjectDic;
  std::vector<std::unique_ptr<ViewObject>> order_;  // with gaps where some were removed
  bool updating_ = false;
};
