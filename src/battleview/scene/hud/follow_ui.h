// Pieces of UI that stay over a unit, and the optional service that gives one to each army's chief. A follow
// UI is placed again only in frames after its unit or the camera has moved.
#pragma once

#include <map>

#include "battleview/runtime/scene_service.h"
#include "battleview/scene/services/pool_service.h"
#include "platform/canvas/sliders.h"

namespace BattleNew::Views::SceneObjects {
class SceneObject;
}
namespace BattleNew::Views::Units::Armys {
class ArmyController;
}

namespace BattleNew::Views::Components {

class SceneObjectFollowUI : public platform::Component {
 public:
  static constexpr platform::Vec3 addPos{0, 7, 0};  // the anchor, from the unit's feet
  platform::Vec2 Offset;  // from the anchor, in UI units

  virtual void Bind(BattleManager& battleManager, SceneObjects::SceneObject& sceneObject);
  virtual void Unbind();  // leaves the unit's FollowUI as it is
  std::uint64_t UUID() const { return uuid_; }

  void MarkPositionDirty() { updatePosition = true; }
  void AddDirtyMarkListener();  // marks at every camera move
  void RemoveDirtyMarkListener();

  void OnDestroy() override { hooks_.Clear(); }

 protected:
  virtual void OnUpdate();

  platform::Ref<BattleManager> battleManager;
  platform::Ref<SceneObjects::SceneObject> sceneObject;
  platform::Ref<Services::CameraService> cameraService;

 private:
  std::uint64_t uuid_ = 0;
  bool updatePosition = false, hasDirtyMarkListener = false;
  Hooks hooks_;
};

// Has parent nodes for the FloatingService's tips. Each frame hides its slider.
class ChiefFollowUI : public SceneObjectFollowUI {
 public:
  platform::Ref<platform::Slider> hpSlider;
  platform::Ref<platform::SceneObject> buffRoot, hpTipRoot, skillRoot, tipRoot;

  platform::Ref<platform::SceneObject> SkillRoot() const { return skillRoot; }
  platform::Ref<platform::SceneObject> TipRoot() const { return tipRoot; }
  void Unbind() override;

 protected:
  void OnUpdate() override;

 private:
  void HideSlider() const;
  float curTime = 0, hideTime = 0;
};

class UnitFollowUI : public SceneObjectFollowUI {
 public:
  platform::Ref<platform::Slider> hpSlider;  // for scripts to set
};

}  // namespace BattleNew::Views::Components

namespace BattleNew::Views::Services {

class SceneFollowUIService : public SceneService {
 public:
  using FollowUI = platform::Ref<Components::SceneObjectFollowUI>;

  // It comes from the battle's pool, perhaps in a later frame. A unit that has one gets no second.
  void CreateFollowUI(Units::Armys::ArmyController& controller);
  void CreateFollowUI(SceneObjects::SceneObject& unit);  // for replays, which have no controllers
  FollowUI GetFollowUI(std::uint64_t uuid);  // may be null
  const std::map<std::uint64_t, FollowUI>& Follows() const { return follows; }
  void SetFollowUIOffset(float x, float y);  // for follow UIs that arrive later
  void OnUnitDeath(std::uint64_t uuid);
  void ClearAllFollowUI();

  void Prepared() override {}
  void BattlePrepared() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<SceneFollowUIService>);
  void Adopt(platform::Ref<platform::SceneObject> instance, platform::Ref<SceneObjects::SceneObject> unit);
  void Recycle(FollowUI follow);

  std::map<std::uint64_t, FollowUI> follows;
  std::map<std::uint64_t, PendingSpawns> coming_;  // by unit
  platform::Vec2 followUIOffset;
  platform::Text attackerUnitTemplate, defenderUnitTemplate;
};

}  // namespace BattleNew::Views::Services
