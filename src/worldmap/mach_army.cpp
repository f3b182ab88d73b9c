/*
 * Holds the marching armies in a list, with a map from id to list index, and works through them
 * once a frame. Removal only empties a slot, so indices stay valid while a frame runs; the next
 * frame closes the holes first. Then all armies move, those still shown note their cells, and the
 * tests decide one by one who is in view. The two cell sets and the count of shown armies carry
 * what earlier tests decided to later ones.
 */
#include "worldmap/mach_army.h"

#include "base/hotfix.h"
#include "core/math.h"
#include "platform/gpu/camera.h"
#include "platform/scene/scripted_singleton.h"
#include "platform/scene/tags.h"
#include "platform/scene/time.h"

using namespace platform;

void MachArmyObject::UpdatePosition(double time) {
  // A march from 100 to 104 is a quarter done at 101. A duration of zero or less puts the army at
  // its goal at once, without a division by zero.
  const bool arrived = time > EndTime || EndTime == BeginTime;
  Position = From + (To - From) * float(arrived ? 1 : (time - BeginTime) / (EndTime - BeginTime));
}

void MachArmyObject::UpdateBounds() {
  const Vec3 center{Position.x, Position.y, 0}, half = Bounds.Size() * .5f;
  Bounds = {center - half, center + half};
}

// ---- the list ----

MachArmyObject* MachArmyManager::Find(std::int64_t id) const {
  const auto found = _machArmyDic.find(id);
  return found == _machArmyDic.end() ? nullptr : armies_[found->second].Get();
}

void MachArmyManager::AddMachArmyObject(int machType, std::int64_t machArmyUId, float durationn, float fromX,
                                        float fromY, float toX, float toY) {
  HOTFIX(machType, machArmyUId, durationn, fromX, fromY, toX, toY);
  MachArmyManager& self = *Instance();
  MachArmyObject* army = self.Find(machArmyUId);
  if (!army) {
    // The index is the size before the army is appended. A known army skips this block and keeps
    // its slot and its InView.
    self._machArmyDic[machArmyUId] = self.armies_.size();
    army = self.armies_.emplace_back(_pool.TakeOrMake()).Get();
    army->MachArmyUId = machArmyUId;
    army->InView = false;
  }
  army->MachType = machType;
  army->From = {fromX, fromY};
  army->To = {toX, toY};
  army->BeginTime = Time::Real();
  army->EndTime = army->BeginTime + durationn;
  army->UpdatePosition(army->BeginTime);
}

bool MachArmyManager::RemoveMachArmyObject(std::int64_t machArmyUId) {
  HOTFIX(machArmyUId);
  MachArmyManager& self = *Instance();
  const auto entry = self._machArmyDic.extract(machArmyUId);
  if (!entry) return false;
  Army& army = self.armies_[entry.mapped()];
  // Whoever still holds the object sees it out of view with id -1, and TestAll doesn't count an
  // army that its own callback removed.
  army->InView = false;
  army->MachArmyUId = -1;
  _pool.Give(std::exchange(army, nullptr));
  return true;
}

void MachArmyManager::CloseHoles() {
  // Each army in the list has one entry in the map, so equal sizes mean that there are no holes.
  if (armies_.size() == _machArmyDic.size()) return;
  std::vector<std::size_t> newPlaces;
  newPlaces.reserve(armies_.size());
  // For an army, a hole and an army, the new places are 0, 0 and 1, so the last one's index goes
  // from 2 to 1. No id points to the hole, so its 0 is never read.
  for (std::size_t kept = 0; const Army& army : armies_) newPlaces.push_back(army ? kept++ : 0);
  for (auto& [id, place] : _machArmyDic) place = newPlaces[place];
  std::erase(armies_, nullptr);
}

Shared<MachArmyObject> MachArmyManager::GetMachArmyObject(std::int64_t objectId) {
  HOTFIX(objectId);
  const MachArmyManager& self = *Instance();
  return Army(objectId ? self.Find(objectId) : nullptr);
}

float MachArmyManager::GetMachArmyPostionX(std::int64_t objectId) {
  HOTFIX(objectId);
  // Remembered for GetLastMachArmyPostionY, which spares a second lookup but needs this call
  // first.
  _lastMachArmyObjectXY = Instance()->Find(objectId);
  return _lastMachArmyObjectXY ? _lastMachArmyObjectXY->Position.x : 0;
}

float MachArmyManager::GetLastMachArmyPostionY() {
  HOTFIX();
  return _lastMachArmyObjectXY ? _lastMachArmyObjectXY->Position.y : 0;
}

void MachArmyManager::ReSetCamera(Ref<Camera> camera) {
  HOTFIX(camera);
  Instance()->_viewCamera = camera;
}

void MachArmyManager::Release() {
  HOTFIX();
  _viewChangeEvent = nullptr;
}

void MachArmyManager::Dispose() {
  HOTFIX(this);
  OvoSingleton::Dispose();
  _machArmyDic.clear();
  for (Army& army : armies_) army = nullptr;  // not cleared: OnFrame may be walking the list
  Release();
}

// ---- a frame ----

void MachArmyManager::OnFrame() {
  // Must come first: MoveAll takes every slot as filled, and the count below becomes the bound of
  // TestAll's loop.
  CloseHoles();
  if (!FindCamera() || !_viewChangeEvent) return;
  _machArmyMaxCount = armies_.size();
  _machArmyShowCount = 0;
  ++_selfFrame;
  _showHash.Clear(2 * _machArmyMaxCount);  // an army may be added twice, if the callback changes InView
  _hideHash.Clear(_machArmyMaxCount);
  MoveAll();
  TestAll(_viewCamera->Frustum());
}

bool MachArmyManager::FindCamera() {
  // Searches by tag again in every frame until a camera is found.
  if (_viewCamera) return true;
  if (const Ref<SceneObject> tagged = FindWithTag(ViewCameraTag)) _viewCamera = tagged->Get<Camera>();
  return bool(_viewCamera);
}

void MachArmyManager::MoveAll() {
  const double now = Time::Real();
  // All armies move before any is tested, so that one about to appear is compared with this
  // frame's cells, including those of armies later in the list.
  for (const Army& held : armies_) {
    MachArmyObject& army = *held;
    army.UpdatePosition(now);
    if (army.InView) _showHash.Add(KeyOf(army, GridClipSizeShow));
  }
}

void MachArmyManager::TestAll(const Frustum& frustum) {
  constexpr int kThinnedType = 1;
  // Goes by index because the callback may add armies, and a growing vector would invalidate
  // iterators.
  for (std::size_t i = 0; i < _machArmyMaxCount; ++i) {
    MachArmyObject* army = armies_[i].Get();  // valid to the frame's end, even if removed
    if (!army) continue;
    if (_machArmyShowCount < ReachNumberRunGridClip || IsDue(*army)) {
      army->UpdateBounds();
      // FindsRoom comes last because it takes cells, which an army out of sight must not do. It
      // still reads the previous InView, as the assignment follows it.
      army->InView = Sees(frustum, army->Bounds) && (army->MachType != kThinnedType || FindsRoom(*army));
      // An earlier callback in this loop may have called Release.
      if (!_viewChangeEvent) return;
      _viewChangeEvent(army->MachArmyUId, army->InView);
    } else if (army->InView) {
      // Not tested this time, but a shown army still takes its cell, so that later ones find it
      // crowded.
      _hideHash.Add(KeyOf(*army, GridClipSizeHide));
    }
    _machArmyShowCount += army->InView;
  }
}

bool MachArmyManager::IsDue(const MachArmyObject& army) const {
  const int interval = std::max(army.InView ? CheckInViewBoundsFrame : CheckOutViewBoundsFrame, 1);
  // Adding the id spreads the tests over the frames: with an interval of 8, id 13 is due in frames
  // 3, 11 and 19. The sum is unsigned because signed overflow is undefined.
  const auto turn = std::int64_t(std::uint64_t(army.MachArmyUId) + _selfFrame);
  const bool powerOfTwo = (interval & (interval - 1)) == 0;  // the usual intervals need no division
  return (powerOfTwo ? turn & (interval - 1) : turn % interval) == 0;
}

bool MachArmyManager::FindsRoom(const MachArmyObject& army) {
  const bool appears = !army.InView;
  const std::uint32_t showKey = appears ? KeyOf(army, GridClipSizeShow) : 0;
  // An army that is already shown skips this test, since its own cell is in _showHash and would
  // always match.
  if (appears && _machArmyShowCount >= ReachNumberRunGridClip && IsNearShown(showKey)) return false;
  // Add stands first so that the cell is noted even while the count is too low to hide anything.
  if (!_hideHash.Add(KeyOf(army, GridClipSizeHide)) && _machArmyShowCount > ReachNumberRunGridClip)
    return false;
  // Keeps armies that appear later in this frame at a distance from this one.
  if (appears) _showHash.Add(showKey);
  return true;
}

// Two armies crowd when the three by three cells round them overlap. Many are shown and few appear, so a
// shown one notes just its own cell, and one that appears looks two cells far.
bool MachArmyManager::IsNearShown(std::uint32_t key) const {
  // Shown in column 10, an army blocks columns 8 to 12. Negative steps become huge unsigned
  // numbers, but the sum wraps back: key 5 with a dx of -2 gives 3.
  for (int dy = -2; dy <= 2; ++dy) {
    for (int dx = -2; dx <= 2; ++dx)
      if (_showHash.Has(key + std::uint32_t(dx) + std::uint32_t(GridWidth) * std::uint32_t(dy))) return true;
  }
  return false;
}

std::uint32_t MachArmyManager::KeyOf(const MachArmyObject& army, Vec2 cellSize) const {
  const auto cell = [&](float at, float size) {
    return std::uint32_t(TolvekCore::QNMath::ToInteger<int>((at + float(GridOffset)) / size));
  };
  // With cells of .5, position (2, 0) is in column 2004 and row 2000, so its key is 20002004.
  // Columns must stay below GridWidth, or they run into the next row's keys.
  return cell(army.Position.x, cellSize.x) + std::uint32_t(GridWidth) * cell(army.Position.y, cellSize.y);
}

// ---- following ----

void MachArmyFollow::SetMachArmyId(std::int64_t value) {
  // Holds the army itself, so following needs no lookup by id in each frame.
  _machArmyObject = MachArmyManager::GetMachArmyObject(value);
  SetEnabled(bool(_machArmyObject));
}

void MachArmyFollow::OnLateFrame() {
  if (!_machArmyObject) return SetEnabled(false);
  object->SetPosition({_machArmyObject->Position.x, _machArmyObject->Position.y, 0});
}

DESCRIBE(MachArmyObject, SharedObject) {
  LOCALS(MachType, MachArmyUId, InView, Position, From, To, BeginTime, EndTime, Bounds);
  CONSTRUCTORS(());
  METHODS(UpdatePosition, UpdateBounds);
}
DESCRIBE(MachArmyManager, Component) {
  DescribeSingleton(d);
  FIELDS(CheckInViewBoundsFrame, CheckOutViewBoundsFrame, ViewCameraTag, GridClipSizeShow, GridClipSizeHide,
         GridWidth, GridHeight, GridOffset, ReachNumberRunGridClip);
  STATICS(_viewChangeEvent);
  METHODS(AddMachArmyObject, RemoveMachArmyObject, GetMachArmyObject, GetMachArmyPostionX,
          GetLastMachArmyPostionY, ReSetCamera, Release);
}
DESCRIBE(MachArmyFollow, Component) { PROPERTY(MachArmyId, MachArmyId, SetMachArmyId); }
