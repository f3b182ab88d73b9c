// The armies that march over the world map. Scripts draw them; the manager moves each along its straight way
// by the real clock, tests whether the map's camera sees it, and reports every result to scripts. Once a
// frame has shown `ReachNumberRunGridClip` armies, the others are tested only every few frames, and those of
// MachType 1 are kept from crowding. Nothing moves without a camera and a callback.
// Armies are tested in the order of adding. The callback may add armies, which wait for the next frame, and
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

// Serves another army after its own was removed: whoever holds it must let go then.
class MachArmyObject : public platform::SharedObject {
 public:
  int MachType = 0;
  std::int64_t MachArmyUId = 0;  // -1 in the pool
  bool InView = false;  // the last test's result
  platform::Vec2 Position, From, To;
  double BeginTime = 0, EndTime = 0;  // Time::Real; phones run for days, too long for a float
  platform::Box Bounds{{-.5f, -1, -.5f}, {.5f, 1, .5f}};

  void UpdatePosition(double time);
  void UpdateBounds();  // centres Bounds on Position
};

class MachArmyManager : public OvoSingleton<MachArmyManager> {
 public:
  using ViewChangeAction = platform::Delegate<void(std::int64_t objectId, bool inViewState)>;
  static inline ViewChangeAction _viewChangeEvent;  // for every tested army, changed or not

  int CheckInViewBoundsFrame = 2, CheckOutViewBoundsFrame = 8;  // frames between tests; below 1 counts as 1
  std::string ViewCameraTag = "MapCamera";
  platform::Vec2 GridClipSizeShow{.3f, .3f};  // no army appears within two cells of this size of a shown one
  platform::Vec2 GridClipSizeHide{.5f, .5f};  // of two armies in a cell of this size, one is hidden
  int GridWidth = 10000, GridHeight = 10000;  // in cells
  int GridOffset = 1000;  // added to keep positions positive
  int ReachNumberRunGridClip = 50;

  // A known army's march begins anew.
  static void AddMachArmyObject(int machType, std::int64_t machArmyUId, float durationn, float fromX,
                                float fromY, float toX, float toY);
  static bool RemoveMachArmyObject(std::int64_t machArmyUId);
  static platform::Shared<MachArmyObject> GetMachArmyObject(std::int64_t objectId);  // null if unknown
  // A position as two numbers, which cost scripts no memory: x, then the same army's y. 0 for an unknown
  // army.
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

  std::vector<Army> armies_;  // removed ones are null until the next frame
  std::unordered_map<std::int64_t, std::size_t> _machArmyDic;  // indices in armies_, by id
  std::size_t _machArmyMaxCount = 0;  // armies at the start of the frame
  int _machArmyShowCount = 0;
  std::uint32_t _selfFrame = 0;
  platform::Ref<platform::Camera> _viewCamera;
  CellSet _showHash, _hideHash;  // the cells in which shown armies stand
};

// Keeps its object on an army.
class MachArmyFollow : public platform::Component {
 public:
  std::int64_t MachArmyId() const { return _machArmyObject ? _machArmyObject->MachArmyUId : -1; }
  void SetMachArmyId(std::int64_t value);  // enables itself if there is such an army, else disables

  void OnLateFrame() override;

 private:
  platform::Shared<MachArmyObject> _machArmyObject;
};
