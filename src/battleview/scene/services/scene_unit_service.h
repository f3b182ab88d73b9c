// Makes the models of a battle or a formation screen. An army is the chief and soldiers at one place of a
// camp and wave, each a model in a pooled box. It is stored at once and fills as its models arrive; with the
// last one the scripts' OnPointArmyCreate is raised, perhaps inside the request. Models that arrive for a
// replaced or released army go back to the pool.
#pragma once

#include <map>

#include "battleview/scene/objects/unit_object.h"
#include "battleview/scene/services/pool_service.h"
#include "core/script_map.h"

namespace BattleNew {
struct RoleModelInfo;
}

namespace BattleNew::Views::Services {

enum class EPointArmyType : std::int32_t { Hero, Soldier };

// Requested views that have not arrived yet.
struct UnitOrders {
  PendingSpawns spawns;
  std::vector<platform::Ref<platform::SceneObject>> emptyBoxes;  // their models are still to come
  platform::Ref<PoolService> pool;

  void CallOff();
};

class PointArmy : public platform::SharedObject {
 public:
  using Unit = platform::Ref<SceneObjects::UnitObject>;

  int Type = 0;  // an EPointArmyType
  platform::Text AssetPath;  // of the chief's model
  std::vector<Unit> Objects;  // the chief, then the soldiers as they came

  Unit GetChiefObject() const { return Objects.empty() ? nullptr : Objects[0]; }
  std::vector<Unit> GetSoldierObject() const;
  const std::vector<Unit>& GetUnitObjects() const { return Objects; }
  int GetModelCount() const { return int(Objects.size()); }

  void InternalRelease();  // Objects keeps the released views
  void DragModel(platform::Vec3 pos);
  void ResetDragModel();

 private:
  friend class SceneUnitService;
  friend void Describe(platform::Describer<PointArmy>);
  UnitOrders orders_;
  int missing_ = 0;
};

struct SceneObjectMap : TolvekCore::ScriptMap<std::uint64_t, platform::Ref<SceneObjects::SceneObject>> {};
struct RoleViewsMap : TolvekCore::ScriptMap<int, std::vector<platform::Ref<platform::SceneObject>>> {};

class SceneUnitService : public SceneService {
 public:
  using PointArmy = Services::PointArmy;
  using Army = platform::Shared<PointArmy>;
  using Info = platform::Shared<RoleModelInfo>;
  using Unit = PointArmy::Unit;
  using Node = PoolService::Node;
  using Vec3 = platform::Vec3;

  // By UUID. Scripts fill it; the camera and the labels read it.
  const platform::Shared<SceneObjectMap> Units = platform::Make<SceneObjectMap>();
  platform::Delegate<void(int camp, double, double)> CampHPChanged, CampDeathChanged;  // for scripts to raise

  platform::Ref<SceneObjects::SceneObject> GetObject(std::uint64_t uuid) const { return Units->Find(uuid); }
  void Remove(std::uint64_t uuid);  // hides and releases the view; its entry stays

  Node BulletRoot() const { return _bulletRoot; }
  platform::Ref<SceneObjects::BulletObject> CreateBulletObject();  // not pooled: end it with Asseter::Destroy

  // Both replace the army at that place. A place that the battle's row doesn't have throws.
  Army CreateReadyUnit(const Info& modelInfo);
  Army CreatePreReadyUnit(const Info& roleModelInfo);  // a preview; there is only one
  void RemoveAtkReadyUnit(int posID);
  void RemoveDefReadyUnit(int round, int posID);
  void RemovePreReadyUnit();
  Army GetSceneObjects(int camp, int posID, int round) const;  // may be null
  platform::Shared<RoleViewsMap> GetRoleViewsTrans() const;  // the chiefs' nodes, by camp

  // Only for an army's baked models. SoldierPlayAnim takes the attackers' army at `posIndex`.
  void SoldierPlayAnimByPointArmy(PointArmy& army, std::string_view animName, platform::WrapMode animMode,
                                  float speed);
  void SoldierPlayAnim(int posIndex, std::string_view AnimName, platform::WrapMode AnimMode);

  Vec3 GetBattlePointPos(int camp, int round, int posID) const;
  Vec3 GetPreparationForward(int camp) const { return {0, 0, camp == 1 ? -1.f : 1.f}; }

  // The steps of building. The callback gets null if there is no box, and a view without a model if that
  // can't be loaded.
  void CreateBase();
  Army CreatePointArmy(const Info& info);
  void CreateUnitObject(platform::Text modelPath, float scale, platform::Delegate<void(Unit)> callback,
                        platform::Text name);
  void CreateMainUnitObjectCallback(Unit unit, PointArmy& army, const Info& info);
  void CreateSubUnitObjectCallback(Unit soldier, PointArmy& army, const Info& roleModelInfo, Vec3 basePos,
                                   Vec3 forward, int index);

  void Prepare() override;
  void Prepared() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<SceneUnitService>);
  struct UnitOrder;
  using Slot = std::pair<int, int>;  // wave and place; attackers are all of wave 0
  using Armies = std::vector<std::pair<Slot, Army>>;  // in order of creation

  Army NewArmy(const Info& info) const;
  void OnArrived(PointArmy& army, const Info& info);
  void Fill(const Army& army, const Info& info);
  void Order(UnitOrders& orders, UnitOrder order);
  void OnBoxSpawned(UnitOrders& orders, const UnitOrder& order, Node box);
  void PutModel(Unit view, Node model, float scale);
  void Place(Unit unit, PointArmy& army, const Info& info, Vec3 point, Vec3 offset, Vec3 forward);
  Vec3 PointOf(const Info& info) const;

  Node _roleRoot, _bulletRoot;
  Armies readyAtkUnits, readyDefUnits;
  Army preUnit;
  std::vector<Army> unplaced_;  // built by scripts with CreatePointArmy
  UnitOrders orders_;  // for CreateUnitObject
};

}  // namespace BattleNew::Views::Services
