#include "presentation/views/effects.h"

#include <fmt/core.h>

#include "assets/asseter.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/gpu/collider.h"
#include "platform/gpu/ribbon.h"
#include "platform/motion/animation.h"
#include "platform/scene/time.h"
#include "presentation/views/resources_manager.h"

namespace TolvekAmbrel::View {

using platform::Animator, platform::Ref, platform::SceneObject, platform::Vec3;

// ---- life ----

void EffectDescript::OnAwake() {
  if (SurvivalTime <= 0) _BaseAnimator = true;
  if (_BaseAnimator) FindAnimator();
}

void EffectDescript::SetBaseAnimator(bool value) {
  if (value && !_BaseAnimator) FindAnimator();
  _BaseAnimator = value;
}

void EffectDescript::FindAnimator() {
  if (!_effectAnimator) _effectAnimator = object->Get<Animator>();
  if (_effectAnimator) return;
  const auto below = object->GetInChildren<Animator>(!object->IsActive());
  if (below.empty()) return platform::LogWarning("the effect " + object->name + " has no animator");
  _effectAnimator = below[0];
}

void EffectDescript::OnEnable() {
  isRun = true;
  for (const auto trail : trails)
    if (trail) trail->Clear();
  _currentRunTime = 0;
  const Ref<Animator> animator = _BaseAnimator ? _effectAnimator : nullptr;
  if (!animator || animator->states.empty() || !(animator->NormalizedTime() > 0)) return;
  animator->Play(animator->states[0].name);  // it stands where the last run ended
  if (animator) animator->Advance(0);
}

bool EffectDescript::IsOver() {
  if (!_BaseAnimator) return SurvivalTime < (_currentRunTime += platform::Time::Delta());
  return _effectAnimator && !_effectAnimator->Loops() && _effectAnimator->NormalizedTime() >= 1;
}

void EffectDescript::OnUpdate() {
  if (isRun && IsOver()) EffectDispose();
}

void EffectDescript::EffectDispose() {
  if (!isRun) return;
  if (OnDispose) {
    isRun = false;  // first: the hook may throw, or start the effect anew
    return OnDispose(object, DespawnPoolName);
  }
  const Ref<EffectDescript> self = this;
  if (const auto tell = std::exchange(OnDisposeCallback, nullptr)) tell(object);
  if (self) EffectUtil::EffectDispose(*this, DespawnPoolName);
}

void EffectUtil::EffectDispose(EffectDescript& ed, std::string poolName) {
  const Ref<SceneObject> effect = ed.object;
  if (ed.effectDisposeType == EffectDisposeType::hidden) return effect->SetActive(false);
  if (ed.effectDisposeType == EffectDisposeType::destroy) return Engine::Ambrel::Asseter::Destroy(effect);
  if (ed.effectDisposeType != EffectDisposeType::Despawn) return;

  const auto manager = Resource::ResourcesManager::Registered();
  const auto pools = manager ? manager->PoolMg : nullptr;
  if (pools && pools->hasPool(poolName)) return pools->PutInPool(effect, poolName);
  effect->SetActive(false);  // else it would be disposed of again in every frame
  if (!pools) platform::ThrowNull(typeid(Resource::PoolManager));
}

// ---- place ----

void EffectHandler::OnAwake() {
  EffectDescript::OnAwake();
  DriveTarget = object;
}

void EffectHandler::OnUpdate() {
  EffectDescript::OnUpdate();
  if (IsRunning() && effectPivotType == EffectPivotType::FollowGround && Pivot)
    EffectUtil::SetEffectGroundPos(*this, *Pivot);
}

void EffectHandler::InitEffectPos(Node pivot, Vec3 offset) {
  pivotOffest = offset;
  Pivot = pivot;
  EffectUtil::InitEffectPos(*this);
}

void EffectUtil::InitEffectPos(EffectHandler& effectObjT) {
  const Ref<SceneObject> placed = effectObjT.DriveTarget, pivot = effectObjT.Pivot;
  switch (effectObjT.effectPivotType) {
    case EffectPivotType::Follow:
      placed->SetLocalRotation({});
      placed->SetLocalPosition(effectObjT.pivotOffest);
      return placed->SetParent(pivot);
    case EffectPivotType::World:
      placed->SetRotation(pivot->Rotation());
      [[fallthrough]];
    case EffectPivotType::WorldPos:
      return placed->SetPosition(pivot->Position() + effectObjT.pivotOffest);
    case EffectPivotType::FollowGround:
    case EffectPivotType::WorldGround:
      return SetEffectGroundPos(effectObjT, *pivot);
  }
}

void EffectUtil::SetEffectGroundPos(EffectHandler& effectObjT, SceneObject& pivot) {
  effectObjT.DriveTarget->SetRotation(pivot.Rotation());
  const Vec3 above = pivot.Position();
  const auto hit = platform::Raycast({above, {0, -1, 0}}, effectObjT.Ray2GroundDistance);
  if (hit && hit->collider->object->tag != "FollowGround") return;
  const Vec3 ground = hit ? hit->point : Vec3{above.x, effectObjT.GroundY, above.z};
  effectObjT.DriveTarget->SetPosition(ground + effectObjT.pivotOffest);
}

// ---- pivots ----

PivotPointData::Pivot PivotPointData::GetPivot(int PivotId) const {
  if (PivotId >= 0 && PivotId < std::ssize(_dataList)) return _dataList[std::size_t(PivotId)];
  platform::LogInfo(
      fmt::format("*** PivotPointData.getPivot Error : PivotId overflowed the dataList. PivotId = {} , "
                  "dataList.Count = {}",
                  PivotId, _dataList.size()));
  return object;
}

PivotPointData::Pivot PivotPointData::FindPivot(std::string_view name) const {
  for (std::size_t i = name.empty() ? 0 : _pivotNameList.size(); i-- > 0;)
    if (_pivotNameList[i] == name) return i < _dataList.size() ? _dataList[i] : nullptr;
  return {};
}

DESCRIBE_ENUM(EffectPivotType, Follow, World, WorldPos, FollowGround, WorldGround)
DESCRIBE_ENUM(EffectDisposeType, Despawn, destroy, hidden)
DESCRIBE(EffectDescript, App::OvoSwitch) {
  FIELDS(EffectPivot, effectPivotType, effectDisposeType, DespawnPoolName, SurvivalTime, trails,
         _BaseAnimator);
  LOCALS(isRun, _currentRunTime, OnDisposeCallback, _effectAnimator);
  STATICS(OnDispose);
  PROPERTY(BaseAnimator, BaseAnimator, SetBaseAnimator);
  METHODS(EffectDispose, Release);
}
DESCRIBE(EffectHandler, EffectDescript) {
  FIELDS(pivotOffest, Pivot, DriveTarget, GroundY, Ray2GroundDistance);
  METHODS(InitEffectPos);
  METHOD("InitEffectPos", [](EffectHandler& self, Ref<SceneObject> pivot) { self.InitEffectPos(pivot); });
}
DESCRIBE(EffectUtil) { METHODS(InitEffectPos, SetEffectGroundPos, EffectDispose); }
DESCRIBE(PivotPointData, App::OvoSwitch) {
  FIELDS(_pivotNameList, _dataList);
  METHOD("GetPivot", [](PivotPointData& self, int PivotId) { return self.GetPivot(PivotId); });
  METHOD("GetPivot",
         [](PivotPointData& self, platform::Text pName) { return self.GetPivot<platform::Object>(pName); });
}

}  // namespace TolvekAmbrel::View
