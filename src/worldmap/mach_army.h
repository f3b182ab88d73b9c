// The armies that march over the world map. Scripts draw them; the manager moves each along its straight way
// by the real clock, and tells scripts of every test whether the map's camera sees it. Once a frame has shown
// `ReachNumberRunGridClip` armies, the others are tested only every few frames, and those of kind 1 are kept
// from crowding. Nothing moves without a camera and a callback.
// Armies are walked in the order of adding. The callback may add armies, which wait for the next frame, and
// remove any.
#pragma once

#include <array>
#include <unordered_map>
#include <vector>

#include "base/delegate.h"
#include "core/object_pool.h"
#include "platform/gpu/shapes.h"
#include "platform/scene/singleton.h"
#include "worldmap/cell_set.h"

namespace platform {
class Camera;
}

// Serves another army after its own was removed: whoever follows it must let go then.
class MachArmyObject : public platform::SharedObject {
 public:
  int MachType = 0;
  std::int64_t MachArmyUId = 0;  // -1 in the pool
  bool InView = false;  // the last verdict
  platform::Vec2 Position, From, To;
  double BeginTime = 0, EndTime = 0;  // real seconds since the start: days, on a phone
  platform::Box Bounds{{-.5f, -1, -.5f}, {.5f, 1, .5f}};

  void UpdatePosition(double time);
  void UpdateBounds();  // centres them on the position
};

class MachArmyManager : public OvoSingleton<MachArmyManager> {
 public:
  using ViewChangeAction = platform::Delegate<void(std::int64_t objectId, bool inViewState)>;
  static inline ViewChangeAction _viewChangeEvent;  // for every tested army, changed or not

  int CheckInViewBoundsFrame = 2, CheckOutViewBoundsFrame = 8;  // frames between tests; below 1 counts as 1
  std::string ViewCameraTag = "MapCamera";
  platform::Vec2 GridClipSizeShow{.3f, .3f};  // an army does not appear within two such cells of a shown one,
  platform::Vec2 GridClipSizeHide{.5f, .5f};  // and is hidden when it shares one of these
  int GridWidth = 10000, GridHeight = 10000;  // in cells
  int GridOffset = 1000;  // keeps positions positive
  int ReachNumberRunGridClip = 50;

  // For a known id, its march begins anew.
  static void AddMachArmyObject(int machType, std::int64_t machArmyUId, float durationn, float fromX,
                                float fromY, float toX, float toY);
  static bool RemoveMachArmyObject(std::int64_t machArmyUId);
  static platform::Shared<MachArmyObject> GetMachArmyObject(std::int64_t objectId);  // none for 0
  // A position without a value for scripts to collect: x, then the same army's y. 0 for an unknown one.
  static float GetMachArmyPostionX(std::int64_t objectId);
  static float GetLastMachArmyPostionY();
  static void ReSetCamera(platform::Ref<platform::Camera> camera);
  static void Release();  // drops the callback

  void Dispose() override;
  void OnFrame() override;

 private:
  using Army = platform::Shared<MachArmyObject>;
  using Frustum = std::array<platform::Plane, 6>;

  MachArmyObject* Find(std::int64_t id) const;
  void CloseHoles();
  bool FindCamera();
  void MoveAll();
  void TestAll(const Frustum& frustum);
  bool IsDue(const MachArmyObject& army) const;
  bool FindsRoom(const MachArmyObject& army);
  bool IsNearShown(std::uint32_t key) const;
  std::uint32_t KeyOf(const MachArmyObject& army, platform::Vec2 cellSize) const;

  static inline TolvekCore::FreeList<MachArmyObject> _pool;
  static inline platform::Ref<MachArmyObject> _lastMachArmyObjectXY;

  std::vector<Army> armies_;  // those that were removed leave holes until the next frame
  std::unordered_map<std::int64_t, std::size_t> _machArmyDic;  // their places, by id
  std::size_t _machArmyMaxCount = 0;  // at the start of the frame
  int _machArmyShowCount = 0;
  std::uint32_t _selfFrame = 0;
  platform::Ref<platform::Camera> _viewCamera;
  CellSet _showHash, _hideHash;  // the cells in which shown armies stand
};

// Keeps its object on an army.
class MachArmyFollow : public platform::Component {
 public:
  std::int64_t MachArmyId() const { return _machArmyObject ? _machArmyObject->MachArmyUId : -1; }
  void SetMachArmyId(std::int64_t value);  // enabled exactly when there is such an army

  void OnLateFrame() override;

 private:
  platform::Shared<MachArmyObject> _machArmyObject;
};
