// One soldier of a crowd as he is seen: his animations, his blow with its flash and missile, the effects of
// statuses, his death and his place on the heads-up display. What he does is decided in soldier_ai.h. Scripts
// make both for a replay, where there is no role to lead him.
#pragma once

#include "battleview/scene/effect_rows.h"
#include "battleview/scene/objects/battle_physics.h"
#include "battleview/scene/objects/unit_object.h"
#include "battleview/scene/units/delayed_calls.h"

struct DummySoldierViewConfig;

namespace BattleNew::Views {
class UiProjection;
}

namespace BattleNew::Views::Units {

namespace Armys {
struct SoldierAttackParameter {
  std::int64_t StartEffectID = 0;  // on the soldier who strikes
  platform::Vec3 StartEffectOffset;
  float DelayPlayStartTime = 0;
  std::int64_t BulletEffectID = 0;  // flown to the target
  float BulletSpeed = 0;
  platform::Vec3 BulletInitOffset;
};
SoldierAttackParameter ParameterOf(const DummySoldierViewConfig& row);
}  // namespace Armys

class SoldierController : public platform::SharedObject {
 public:
  using Vec3 = platform::Vec3;
  using AttackCallback = platform::Delegate<void(std::uint64_t targetUUID, int targetIndex)>;

  const platform::Ref<SceneObjects::UnitObject> UnitObject;
  bool IsDead = false;
  bool PositionChangeFlag = false;  // set by OnPositionChange, cleared by RefreshUIPos
  std::int32_t UUID = 0;  // key of his health bar
  Vec3 UIPostion;
  const platform::Ref<BattleNew::BattleManager> BattleManager;
  const platform::Shared<SceneObjects::BattlePhysics> Physics;  // nobody updates it
  Armys::SoldierAttackParameter parameter;
  AttackCallback OnSoldierAttack;

  SoldierController(BattleNew::BattleManager& battleManager, platform::Ref<SceneObjects::UnitObject> unit,
                    const RoleViewConfig* roleViewConfig);  // the row may be null

  virtual void Initialize() { isReleased_ = false; }
  virtual void Release();
  bool IsReleased() const { return isReleased_; }
  void BattleResult() { StartEffect.Complete(); }

  std::int64_t Sid() const;  // id of his row; 0 without one
  void SetAttackCallback(AttackCallback callback) { OnSoldierAttack = std::move(callback); }
  void SetUUID(std::int32_t uuid) { UUID = uuid; }
  void SetSoldierAttackParameter(const Armys::SoldierAttackParameter& value) { parameter = value; }

  void PlayAnim(std::string_view animName, platform::WrapMode wrap, float speed, float randomBasisTime);
  void Attack(Vec3 targetPos, std::uint64_t targetUUID, int targetIndex,
              float cdDelay);  // delays only the start effect
  void Dead();

  Actions::ClipHandle PlayEffect(std::int64_t effectID, Vec3 offset);
  void PlayContinueEffect(std::int64_t effectID, std::int64_t effectFlag);  // one for each flag
  void StopContinueEffect(std::int64_t effectFlag) { continuedEffects.Stop(effectFlag); }

  void RefreshUIPos();
  void RefreshUIPos(const UiProjection& project, Services::GroupUIService& hud);  // quicker, for a crowd
  void OnPositionChange() { PositionChangeFlag = true; }

 private:
  void Shoot(Vec3 targetPos);

  bool isReleased_ = false;
  Vec3 HpUIOffset;
  const platform::Ref<const RoleViewConfig> roleViewConfig;
  LastingEffects continuedEffects;
  Actions::ClipHandle StartEffect;
  DelayedCalls delays_;
};

using Soldiers = std::vector<platform::Shared<SoldierController>>;

}  // namespace BattleNew::Views::Units
