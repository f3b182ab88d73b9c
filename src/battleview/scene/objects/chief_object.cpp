/*
 * Makes a chief and its mount act as one, and runs a repeating timer for archers. Animations and
 * visibility set on the chief are passed on to the mount. Initialize hooks the timer logic to the
 * fixed update; ending the battle or releasing the chief stops it. ShowArmyType must be set before
 * Initialize, which reads it once.
 */
#include "battleview/scene/objects/chief_object.h"

#include "base/log.h"
#include "base/methods.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/timer.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "platform/motion/animation.h"

namespace BattleNew {
DESCRIBE_ENUM(EShowState, Normal, Fighting)
}

namespace BattleNew::Views::SceneObjects {

void ChiefObject::SetMount(Node value) {
  if (value == mount) return;
  mount = value;
  // Stays null for a mount without an Animation, and then only the chief is animated.
  mountAnimation = value ? value->Get<platform::Animation>() : nullptr;
  if (!value) return;
  Node seat = value->Child("zuodian");
  if (!seat) seat = platform::SceneObject::Create("zuodian", value);
  const Node own = object;
  own->SetParentInPlace(seat);
  own->SetLocalPosition({});
  own->SetLocalScale({1, 1, 1});
}

void ChiefObject::AddPropertyListener(EShowProperty showProperty, Action callback) {
  propertyChangedMap[showProperty] += callback;
}

void ChiefObject::RemovePropertyListener(EShowProperty showProperty, Action callback) {
  // The check keeps operator[] from adding an empty entry for an unknown property.
  if (propertyChangedMap.contains(showProperty)) propertyChangedMap[showProperty] -= callback;
}

void ChiefObject::PlayAnimation(std::string_view animName, WrapMode wrapMode, float speed, float startTime) {
  SceneObject::PlayAnimation(animName, wrapMode, speed, startTime);
  // The mount tries the chief's clip first and falls back to "idle" if that can't be played.
  if (mountAnimation && !PlayState(*mountAnimation, animName, wrapMode, speed, startTime))
    PlayState(*mountAnimation, "idle", wrapMode, speed, startTime);
}

void ChiefObject::SetActive(bool active) {
  SceneObject::SetActive(active);
  if (mount) mount->SetActive(active);
}

void ChiefObject::Initialize() {
  propertyChangedMap.clear();
  const auto manager = UnitService->BattleManager;
  timer = manager->Timer;
  PlayAnimation("Idle", WrapMode::Loop, 1, 0);
  hooks_.Add(*manager, manager->OnFixedUpdate, {this, &ChiefObject::TimeVolleys});
  ShowState = EShowState::Normal;
  if (ShowArmyType == EShowArmyType::Archer) registeredArcherLoop = true;
}

// One timer is pending at a time. When it fires, EndVolley zeroes the id and the next fixed update
// starts another, so the period is arrowInterval plus the wait for that update. Going back to
// Normal cancels a pending one.
void ChiefObject::TimeVolleys() {
  if (!registeredArcherLoop) return;
  if (ShowState == EShowState::Normal) CancelVolley();
  if (ShowState == EShowState::Fighting && !archerTimerId)
    archerTimerId = timer->Delay(arrowInterval, Action(this, &ChiefObject::EndVolley));
}

void ChiefObject::CancelVolley() {
  // Zeroing the id first makes repeated calls harmless.
  if (const int id = std::exchange(archerTimerId, 0); id && timer) timer->Cancel(id);
}

void ChiefObject::OnPreBattleEnd() {
  registeredArcherLoop = false;
  CancelVolley();
}

void ChiefObject::Release() {
  // This must come before the timer is dropped, because CancelVolley can't cancel without it.
  ChiefObject::OnPreBattleEnd();
  hooks_.Clear();
  timer = nullptr;
}

platform::Ref<ChiefObject> ArmyObject::ChiefObject() const {
  if (!Roles.empty()) return Roles[0];
  platform::LogError("错误ArmyObject生成,无Chief");
  return nullptr;
}

DESCRIBE(ChiefObject, SceneObject) {
  FIELDS(Sid, ShowArmyType, ViewSid, ArrowEffectPath, arrowInterval);
  LOCALS(ShowState, archerTimerId);
  READ_ONLY(archerTimerId);
  PROPERTY(Mount, Mount, SetMount);
  METHODS(GetProperty, SetProperty, AddPropertyListener, RemovePropertyListener, DoPlayArrow);
  METHOD("Item", &ChiefObject::GetProperty);
  METHOD("Item", [](ChiefObject& self, EShowProperty property, double value) {
    self.SetProperty(property, value, true);
  });
}

DESCRIBE(ArmyObject, SceneObject) {
  FIELDS(Roles, Sid);
  PROPERTY(ChiefObject, ChiefObject);
  METHODS(SetProperty);
}

}  // namespace BattleNew::Views::SceneObjects
