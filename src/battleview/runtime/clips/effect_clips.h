// Clips that put effects into the battle scene. Their objects come from the battle's pool and go back when
// the clip completes; lasting ones are kept by the CacheEffectService under a logic id.
#pragma once

#include <cstdint>
#include <vector>

#include "base/vector.h"
#include "battleview/runtime/clips/action_clip.h"
#include "battleview/scene/services/pool_service.h"

struct BattleEffectViewConfig;
struct RoleViewConfig;
namespace BattleSystemConfig {
struct EffectViewConfig;
}

namespace BattleNew::Views::Actions {

enum class EPlayEffectType : std::int32_t { Parent = 1, Position = 2, LocalPosition = 4, Direction = 8 };
enum class EFlyType : std::int32_t { Line, Parabola };

struct PlayEffectExtendData {
  platform::Vec3 Pos, Offset, Direction;
};

// The object that a clip has borrowed from the battle's pool, or awaits.
class BorrowedEffect {
 public:
  using Node = platform::Ref<platform::SceneObject>;

  // `arrived` gets the object at once or later, or null when it can't be had, and must pass it to Keep.
  void Ask(BattleSceneManager& scene, std::string_view path, Node parent, const SpawnCallback& arrived);
  void Keep(Node instance) { instance_ = instance; }
  Node Get() const { return instance_; }
  void GiveBack();  // also what is still on its way

 private:
  platform::Ref<Services::PoolService> pool_;
  Services::PendingSpawns spawns_;
  Node instance_;
};

// Shows an effect for a time. Without a positive `Duration` it shows nothing.
class PlayEffect : public ActionClip {
 public:
  std::int32_t EffectMask = 0;  // bits of EPlayEffectType
  std::string AssetPath;
  float Duration = 0;
  platform::Vec3 Direction, Postion;
  platform::Ref<platform::SceneObject> EffectParent;

  // Placed as the row's type says; a row of type Fly is refused with an error line.
  void SetEffect(const BattleEffectViewConfig& effectViewConfig, platform::Ref<platform::SceneObject> parent,
                 const RoleViewConfig* roleViewConfig = nullptr,
                 const PlayEffectExtendData* extendData = nullptr);
  void SetEffect(std::string_view assetPath, platform::Ref<platform::SceneObject> parent, float duration);
  void SetEffect(const BattleEffectViewConfig& effectViewConfig, platform::Vec3 position);

  bool SyncExecute() const override { return !(Duration > 0); }

 private:
  friend void Describe(platform::Describer<PlayEffect>);
  void Execute() override;
  void OnCompleted() override { effect.GiveBack(); }
  void Reset() override;
  void Show(platform::Ref<platform::SceneObject> instance);
  bool Has(EPlayEffectType bit) const { return EffectMask & std::int32_t(bit); }

  BorrowedEffect effect;
};

// Sends an object from a source to a destination, on a line or an arc. Its time runs from the start, also
// while the object is still loading.
class FlyEffect : public SceneObjectAction {
 public:
  static constexpr float kHeigthDel = 15;

  EFlyType FlyType = EFlyType::Line;
  std::string AssetPath;
  float Duration = 0;
  platform::Ref<platform::SceneObject> FollowTarget;  // while it exists, it is the destination
  // How far the arc's centre lies below the chord: the less, the higher the arc.
  float HeigthDel = kHeigthDel;
  platform::Vec3 SourcePosition, DestPostion, SourceFlyOffset, DestFlyOffset;

  void SetEffect(const BattleSystemConfig::EffectViewConfig& effectViewConfig, platform::Vec3 sourcePos,
                 platform::Vec3 targetPos);

  bool SyncExecute() const override { return !(Duration > 0); }

 private:
  friend void Describe(platform::Describer<FlyEffect>);
  void Execute() override;
  void OnUpdate() override;
  void OnCompleted() override { bullet.GiveBack(); }
  void Reset() override;
  void Show(platform::Ref<platform::SceneObject> instance);
  platform::Vec3 Destination() const;
  void SyncPositionAndDirection();

  float temTime = 0;
  BorrowedEffect bullet;
};

// Slides a lasting effect to a point; a pause does not stop it.
class MoveEffectAction : public ActionClip {
 public:
  std::int64_t LogicUniqueId = 0;
  platform::Vec3 TargetPos;
  float MoveSpeed = 0;  // distance for each frame step, whatever time that takes

  bool SyncExecute() const override { return false; }

 private:
  friend void Describe(platform::Describer<MoveEffectAction>);
  void Execute() override;
  void OnUpdate() override;
  void Reset() override;

  platform::Ref<platform::SceneObject> effect;
  platform::Vec3 moveVec;
};

class SpawnEffectAction : public ActionClip {
 public:
  std::int64_t LogicUniqueId = 0;
  platform::Text EffectPath;
  platform::Ref<platform::SceneObject> Root;  // gives the effect its direction
  platform::Vec3 Pos;

 private:
  void Execute() override;
  void Reset() override;
};

class DespawnEffectAction : public ActionClip {
 public:
  std::int64_t LogicUniqueId = 0;

 private:
  void Execute() override;
  void Reset() override { LogicUniqueId = 0; }
};

// Makes, re-aims or ends a lasting line through units.
class PlayTransmitEffect : public ActionClip {
 public:
  enum class ETransmitType : std::int32_t { Spawn, Change, Despawn };

  ETransmitType TransmitType = ETransmitType::Spawn;
  std::int64_t LogicUniqueId = 0;
  std::string AssetPath;
  platform::Ref<platform::SceneObject> EffectParent;
  std::vector<platform::Ref<SceneObjects::SceneObject>> Recivers;

 private:
  void Execute() override;
};

}  // namespace BattleNew::Views::Actions
