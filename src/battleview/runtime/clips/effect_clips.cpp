/*
 * Shows effects at a place or in flight, and drives lasting ones. PlayEffect and FlyEffect share
 * one path: SetEffect turns a config row into fields, Execute asks BorrowedEffect for an object,
 * Show places it at once or when it arrives, and OnCompleted gives it back. The remaining clips
 * keep no pool object of their own, but reach theirs through the CacheEffectService by
 * LogicUniqueId, and do nothing visible when it has none.
 */
#include "battleview/runtime/clips/effect_clips.h"

#include <utility>

#include "base/any.h"
#include "base/log.h"
#include "battle/altconfig/effects.h"
#include "battleview/runtime/clips/clip_kind.h"
#include "battleview/scene/camera/line_components.h"
#include "battleview/scene/services/effect_services.h"
#include "config/game_rows.h"
#include "platform/scene/facing.h"
#include "platform/scene/time.h"

namespace BattleNew::Views::Actions {

using platform::Vec3;
using Node = BorrowedEffect::Node;

void BorrowedEffect::Ask(BattleSceneManager& scene, std::string_view path, Node parent,
                         const SpawnCallback& arrived) {
  // Remembered because GiveBack gets no scene and must return the object to the pool that it came
  // from.
  pool_ = scene.PoolService;
  spawns_.Spawn(*pool_, path, parent, arrived);
}

void BorrowedEffect::GiveBack() {
  // Requests still under way are called off first. The exchange then clears instance_ before the
  // despawn, so a second call returns nothing twice.
  spawns_.CallOff();
  if (const Node instance = std::exchange(instance_, nullptr); instance && pool_)
    pool_->BattlePoolDespawn(instance);
}

// ---- PlayEffect ----

namespace {

// Joins the bits of the enum: Parent and LocalPosition give 1 | 4 = 5.
constexpr std::int32_t Mask(auto... bits) { return (std::int32_t(bits) | ...); }

Vec3 OffsetOnParent(const BattleEffectViewConfig& row, const RoleViewConfig* unit) {
  const platform::Array<float>& xyz = row.LocalPosOffset;
  // An array that does not hold exactly three numbers counts as no offset. With a unit of height 2
  // and a highly influenced row, an offset of (0, 0.5, 0) becomes (0, 2.5, 0).
  Vec3 offset = xyz.size() == 3 ? Vec3{xyz[0], xyz[1], xyz[2]} : Vec3{};
  if (unit && row.IsHighlyInfluenced) offset.y += unit->ModelHeight;
  return offset;
}

}  // namespace

void PlayEffect::SetEffect(const BattleEffectViewConfig& row, Node parent,
                           const RoleViewConfig* roleViewConfig, const PlayEffectExtendData* extendData) {
  const Vec3 given = extendData ? extendData->Pos + extendData->Offset : Vec3{};
  switch (row.SpecialEffectType) {
    case EEffectType::ParentAndLocalPos:
      EffectMask = Mask(EPlayEffectType::Parent, EPlayEffectType::LocalPosition);
      EffectParent = parent;
      Postion = OffsetOnParent(row, roleViewConfig) + given;
      break;
    case EEffectType::Pos:
    case EEffectType::PosLimitY:
      // With extendData the parent is not read at all; without it the parent supplies both place
      // and direction, so it must be set.
      Postion = extendData ? given : parent->Position();
      Direction = extendData ? extendData->Direction : platform::Forward(*parent);
      EffectMask = Mask(EPlayEffectType::Position, EPlayEffectType::Direction);
      // Comes after the position is chosen, so it overrides a given height too: (3, 2, 5) becomes
      // (3, 0, 5).
      if (row.SpecialEffectType == EEffectType::PosLimitY) Postion.y = 0;
      break;
    default:
      // Returns before Duration is set. On a new or reset clip it is still 0, so Execute will ask
      // for no object.
      return platform::LogError("未处理的特效类型：" + std::string(platform::NameOf(row.SpecialEffectType)));
  }
  AssetPath = row.EffectPath.View();
  Duration = row.EffectDuration;
}

void PlayEffect::SetEffect(std::string_view assetPath, Node parent, float duration) {
  EffectMask = Mask(EPlayEffectType::Parent, EPlayEffectType::LocalPosition);
  Postion = {};
  AssetPath = assetPath;
  EffectParent = parent;
  Duration = duration;
}

void PlayEffect::SetEffect(const BattleEffectViewConfig& row, Vec3 position) {
  // Without the Direction bit, Show leaves the object's rotation as it came from the pool.
  EffectMask = Mask(EPlayEffectType::Position);
  Postion = position;
  AssetPath = row.EffectPath.View();
  Duration = row.EffectDuration;
}

void PlayEffect::Execute() {
  if (SyncExecute()) return;
  // With effects switched off the clip ends at once, so whatever waits for it is not held up for
  // the Duration.
  if (!BattleManager->IsEffectPlay) return Complete();
  const Node root = Has(EPlayEffectType::Parent) ? EffectParent : SceneManager->SceneRoot;
  effect.Ask(*SceneManager, AssetPath, root, {this, &PlayEffect::Show});
}

void PlayEffect::Show(Node instance) {
  if (!instance) {
    // No object could be had. A Duration of 0 also makes SyncExecute answer true from here on.
    Duration = 0;
    return Complete();
  }
  // Must come before the clip can complete, since OnCompleted gives back only what was kept.
  effect.Keep(instance);
  if (Has(EPlayEffectType::Position)) instance->SetPosition(Postion);
  if (Has(EPlayEffectType::LocalPosition)) instance->SetLocalPosition(Postion);
  if (Has(EPlayEffectType::Direction)) platform::SetForward(*instance, Direction);
  // The time starts when the object arrives, not at Execute, so slow loading does not shorten the
  // effect.
  if (Duration > 0) CompleteAfter(Duration);
}

// EffectMask and AssetPath may stay, as each SetEffect that accepts its input sets both.
void PlayEffect::Reset() {
  Duration = 0;
  Direction = Postion = {};
  EffectParent = nullptr;
}

// ---- FlyEffect ----

void FlyEffect::SetEffect(const BattleSystemConfig::EffectViewConfig& row, Vec3 sourcePos, Vec3 targetPos) {
  FlyType = EFlyType(row.FlyType);
  AssetPath = row.EffectPath.View();
  Duration = row.EffectDuration;
  SourceFlyOffset = {0, row.SourceFlyHeight, 0};
  DestFlyOffset = {0, row.DestFlyHeight, 0};
  // The source height is added once, here. The target's is left to Destination, which adds it at
  // each call because the target may move.
  SourcePosition = sourcePos + SourceFlyOffset;
  DestPostion = targetPos;
}

void FlyEffect::Execute() {
  if (SyncExecute()) return;
  StepEachFrame();
  bullet.Ask(*SceneManager, AssetPath, SceneManager->SceneRoot, {this, &FlyEffect::Show});
}

void FlyEffect::Show(Node instance) {
  // Without an object the steps still run, and OnUpdate completes the clip when its time is up.
  if (!instance) return;
  bullet.Keep(instance);
  instance->SetPosition(SourcePosition);
  platform::SetForward(*instance, Destination() - SourcePosition);
  // Moves the object to where it should be by now: if loading took 0.5 of 2 seconds, it appears a
  // quarter of the way along.
  SyncPositionAndDirection();
}

void FlyEffect::OnUpdate() {
  if (IsPaused()) return;
  temTime += platform::Time::Delta();
  SyncPositionAndDirection();
  // Time equal to Duration still counts as flying, so the clip ends at the first step beyond it.
  // The negated test also ends the clip if either value is not a number.
  if (!(temTime <= Duration)) Complete();
}

Vec3 FlyEffect::Destination() const {
  // Evaluated anew at each step, so a moving target is followed; if the target goes away, the
  // flight bends to DestPostion.
  return (FollowTarget ? FollowTarget->Position() : DestPostion) + DestFlyOffset;
}

void FlyEffect::SyncPositionAndDirection() {
  platform::SceneObject* object = bullet.Get().Get();
  // Covers the steps before the object has arrived, and keeps the division below from a zero
  // Duration.
  if (!object || !(Duration > 0)) return;
  const float t = temTime / Duration;
  const Vec3 destination = Destination();
  if (FlyType == EFlyType::Parabola) {
    // The arc is part of a circle around a point below the chord. From (0, 0, 0) to (10, 0, 0)
    // with HeigthDel 15 the centre is (5, -15, 0) and the radius about 15.81, so the top lies at a
    // height of about 0.81.
    const Vec3 centre = (SourcePosition + destination) * .5f - Vec3{0, HeigthDel, 0};
    const Vec3 point = centre + platform::Slerp(SourcePosition - centre, destination - centre, t);
    // Faces along the step just made, so it must read the old position before SetPosition. At t =
    // 0 there is no step yet, and the direction set by Show stays.
    if (t > 0) platform::SetForward(*object, point - object->Position());
    object->SetPosition(point);
  } else if (FlyType == EFlyType::Line) {
    const Vec3 point = platform::Lerp(SourcePosition, destination, t);
    object->SetPosition(point);
    platform::SetForward(*object, destination - point);
  }
}

void FlyEffect::Reset() {
  SceneObjectAction::Reset();
  FollowTarget = nullptr;
  temTime = 0;
  HeigthDel = kHeigthDel;
}

// ---- lasting effects ----

void MoveEffectAction::Execute() {
  const auto cache = SceneManager->CacheEffectService;
  if (!cache) return Complete();
  effect = cache->GetCache(LogicUniqueId);
  // Steps are asked for even when the id has no effect: the first OnUpdate then completes the
  // clip.
  StepEachFrame();
  if (!effect) return;
  // The direction is worked out once, so TargetPos should not change during the move.
  moveVec = platform::Normalized(TargetPos - effect->Position());
  platform::SetForward(*effect, moveVec);
}

void MoveEffectAction::OnUpdate() {
  if (!effect) return Complete();
  // Stops short of overshooting. With 1.0 to go and a MoveSpeed of 0.3, three steps leave 0.1, and
  // the fourth lands exactly on TargetPos.
  if (MoveSpeed < Length(TargetPos - effect->Position()))
    return effect->SetPosition(effect->Position() + moveVec * MoveSpeed);
  effect->SetPosition(TargetPos);
  Complete();
}

void MoveEffectAction::Reset() {
  LogicUniqueId = 0;
  TargetPos = {};
}

void SpawnEffectAction::Execute() {
  const auto cache = SceneManager->CacheEffectService;
  const Node effect = cache ? cache->Spawn(LogicUniqueId, EffectPath, nullptr) : nullptr;
  // The clip keeps no hold on the object; it stays with the cache until a clip despawns that id.
  if (!effect) return;
  platform::SetForward(*effect, platform::Forward(*Root));
  effect->SetPosition(Pos);
}

void SpawnEffectAction::Reset() {
  LogicUniqueId = 0;
  EffectPath = {};
  Root = nullptr;
  Pos = {};
}

void DespawnEffectAction::Execute() {
  if (const auto cache = SceneManager->CacheEffectService) cache->Despawn(LogicUniqueId);
}

void PlayTransmitEffect::Execute() {
  const auto cache = SceneManager->CacheEffectService;
  if (!cache) return;
  // Stays null for Despawn, which therefore skips the renderer below.
  Node line;
  if (TransmitType == ETransmitType::Despawn) cache->Despawn(LogicUniqueId);
  if (TransmitType == ETransmitType::Change) line = cache->GetCache(LogicUniqueId);
  if (TransmitType == ETransmitType::Spawn) line = cache->Spawn(LogicUniqueId, AssetPath, EffectParent);
  if (const auto renderer = line ? line->Get<Components::BatchLineRenderer>() : nullptr)
    renderer->SetSceneObjects(Recivers);
}

DESCRIBE_ENUM(EPlayEffectType, Parent, Position, LocalPosition, Direction)
DESCRIBE_ENUM(EFlyType, Line, Parabola)
DESCRIBE_ENUM(PlayTransmitEffect::ETransmitType, Spawn, Change, Despawn)

DESCRIBE(PlayEffectExtendData) {
  LOCALS(Pos, Offset, Direction);
  CONSTRUCTORS(());
}

DESCRIBE(PlayEffect, ActionClip) {
  using Row = const BattleEffectViewConfig&;
  LOCALS(EffectMask, AssetPath, Duration, Direction, Postion, EffectParent);
  HIDDEN(effect);
  CLIP_FACTORY(SpawnPlayEffectAction);
  // Each overload gets its own lambda, since default arguments are lost in a method pointer and
  // scripts may pass two, three or four arguments.
  METHOD("SetEffect", [](PlayEffect& clip, Row row, Vec3 position) { clip.SetEffect(row, position); });
  METHOD("SetEffect", [](PlayEffect& clip, Row row, Node parent) { clip.SetEffect(row, parent); });
  METHOD("SetEffect", [](PlayEffect& clip, Row row, Node parent, const RoleViewConfig* unit) {
    clip.SetEffect(row, parent, unit);
  });
  METHOD("SetEffect", [](PlayEffect& clip, Row row, Node parent, const RoleViewConfig* unit,
                         const platform::Any& extendData) {  // which may be nil
    clip.SetEffect(row, parent, unit, extendData.As<const PlayEffectExtendData>());
  });
  METHOD("SetEffect", [](PlayEffect& clip, std::string_view assetPath, Node parent, float duration) {
    clip.SetEffect(assetPath, parent, duration);
  });
}

DESCRIBE(FlyEffect, SceneObjectAction) {
  LOCALS(FlyType, AssetPath, Duration, FollowTarget, HeigthDel, SourcePosition, DestPostion, SourceFlyOffset,
         DestFlyOffset);
  HIDDEN(temTime, bullet);
  CLIP_FACTORY(SpawnFlyEffectAction);
  METHODS(SetEffect);
}

// The last list names private fields, which is why such a class befriends Describe.
CLIP_KIND(SpawnMoveEffectAction, MoveEffectAction, ActionClip, (LogicUniqueId, TargetPos, MoveSpeed),
          (effect, moveVec))
CLIP_KIND(SpawnSpawnEffectAction, SpawnEffectAction, ActionClip, (LogicUniqueId, EffectPath, Root, Pos), ())
CLIP_KIND(SpawnDespawnEffectAction, DespawnEffectAction, ActionClip, (LogicUniqueId), ())
CLIP_KIND(SpawnPlayTransmitEffectAction, PlayTransmitEffect, ActionClip,
          (TransmitType, LogicUniqueId, AssetPath, EffectParent, Recivers), ())

}  // namespace BattleNew::Views::Actions
