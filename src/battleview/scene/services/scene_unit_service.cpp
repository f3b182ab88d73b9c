#include "battleview/scene/services/scene_unit_service.h"

#include <fmt/core.h>

#include <algorithm>

#include "application/launcher.h"
#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "battle/config/tables.h"
#include "battle/config/units.h"
#include "battle/sim/skills/battle_utils.h"
#include "battleview/runtime/battle_env.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/preload_names.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/services/global_assets_service.h"
#include "config/registry.h"

using namespace platform;
using Engine::Ambrel::Asseter;

namespace BattleNew::Views::Services {
namespace {

using SceneObjects::ECamp, SceneObjects::UnitObject;

constexpr Vec3 kOutOfSight{10000, 10000, 10000};  // for an army without a place

// Rows give the attackers' offsets; the defenders stand the other way round.
Vec3 OffsetFor(int camp, float x, float z) {
  return camp == ECamp::Defender ? Vec3{-x, 0, -z} : Vec3{x, 0, z};
}

Vec3 ChiefOffset(const RoleModelInfo& info) {
  using namespace BattleSystem;
  const auto* row = TolvekCore::ConfigManager2::GetConfigFromDic<BattleRoleConfig>(info.Sid);
  if (!row) return {};
  const auto [x, z] = info.IsSLG == 1 ? BattleUtils::GetSLGCheifOffsetByLevel(*row, info.Level)
                                      : BattleUtils::GetChiefOffsetByLevel(*row, info.Level);
  return OffsetFor(info.Camp, x, z);
}

Vec3 SoldierOffset(const RoleModelInfo& info, int index) {
  return OffsetFor(info.Camp, info.ModelIdlePos[index][0], info.ModelIdlePos[index][1]);
}

bool CastsShadows() {
  return !Launcher::Exists() || !Launcher::Instance()->RunsOn(Launcher::eTargetPlatform::WebGl);
}

template <class Armies>
auto FindSlot(Armies& armies, int round, int posID) {
  return std::ranges::find(armies, std::pair(round, posID), [](const auto& entry) { return entry.first; });
}

template <class Armies>
void ReleaseSlot(Armies& armies, int round, int posID) {
  const auto found = FindSlot(armies, round, posID);
  if (found == armies.end()) return;
  const Shared<PointArmy> army = found->second;
  armies.erase(found);
  army->InternalRelease();
}

}  // namespace

// ---- an army ----

void UnitOrders::CallOff() {
  spawns.CallOff();
  for (const Ref<SceneObject> box : std::exchange(emptyBoxes, {}))
    if (box && pool) pool->BattlePoolDespawn(box);
}

std::vector<PointArmy::Unit> PointArmy::GetSoldierObject() const {
  return {Objects.begin() + !Objects.empty(), Objects.end()};
}

void PointArmy::InternalRelease() {
  missing_ = 0;
  orders_.CallOff();
  for (const Unit unit : std::vector(Objects))
    if (unit && unit->Owner.Get() == this) unit->InternalRelease();  // released ones may serve another army
}

void PointArmy::DragModel(Vec3 pos) {
  for (const Unit unit : std::vector(Objects)) unit->SetPosition(pos + unit->CacheLocalIdlePos);
}

void PointArmy::ResetDragModel() {
  for (const Unit unit : std::vector(Objects)) unit->ResetPos();
}

// ---- armies by place ----

SceneUnitService::Army SceneUnitService::CreateReadyUnit(const Info& modelInfo) {
  HOTFIX(this, modelInfo);
  const bool attacks = modelInfo->Camp == ECamp::Attacker;
  const Slot slot{attacks ? 0 : modelInfo->Round, modelInfo->PosIndex};
  if (!_roleRoot) CreateBase();
  attacks ? RemoveAtkReadyUnit(slot.second) : RemoveDefReadyUnit(slot.first, slot.second);
  const Army army = NewArmy(modelInfo);
  (attacks ? readyAtkUnits : readyDefUnits).emplace_back(slot, army);
  Fill(army, modelInfo);
  return army;
}

SceneUnitService::Army SceneUnitService::CreatePreReadyUnit(const Info& roleModelInfo) {
  HOTFIX(this, roleModelInfo);
  if (!_roleRoot) CreateBase();
  RemovePreReadyUnit();
  const Army army = preUnit = NewArmy(roleModelInfo);
  Fill(army, roleModelInfo);
  return army;
}

void SceneUnitService::RemoveAtkReadyUnit(int posID) {
  HOTFIX(this, posID);
  ReleaseSlot(readyAtkUnits, 0, posID);
}

void SceneUnitService::RemoveDefReadyUnit(int round, int posID) {
  HOTFIX(this, round, posID);
  ReleaseSlot(readyDefUnits, round, posID);
}

void SceneUnitService::RemovePreReadyUnit() {
  HOTFIX(this);
  if (const Army army = std::exchange(preUnit, nullptr)) army->InternalRelease();
}

SceneUnitService::Army SceneUnitService::GetSceneObjects(int camp, int posID, int round) const {
  HOTFIX(this, camp, posID, round);
  if (camp != ECamp::Attacker && camp != ECamp::Defender) {
    LogError(fmt::format("SceneUnitServer 错误阵营获取 : {}", camp));
    return nullptr;
  }
  const Armies& armies = camp == ECamp::Attacker ? readyAtkUnits : readyDefUnits;
  const auto found = FindSlot(armies, camp == ECamp::Attacker ? 0 : round, posID);
  return found == armies.end() ? nullptr : found->second;
}

Shared<RoleViewsMap> SceneUnitService::GetRoleViewsTrans() const {
  HOTFIX(this);
  const auto byCamp = Make<RoleViewsMap>();
  for (const Armies* armies : {&readyAtkUnits, &readyDefUnits}) {
    std::vector<Node> chiefs;
    for (const auto& [slot, army] : *armies)
      if (const Unit chief = army->GetChiefObject()) chiefs.push_back(chief->object);
    byCamp->Add(byCamp->Count(), chiefs);
  }
  return byCamp;
}

void SceneUnitService::SoldierPlayAnimByPointArmy(PointArmy& army, std::string_view animName,
                                                  WrapMode animMode, float speed) {
  HOTFIX(this, army, animName, animMode, speed);
  for (const Unit unit : std::vector(army.Objects))
    if (unit && unit->GPU_animation && unit->ModelTrans()) unit->PlayAnimation(animName, animMode, speed, 0);
}

void SceneUnitService::SoldierPlayAnim(int posIndex, std::string_view AnimName, WrapMode AnimMode) {
  HOTFIX(this, posIndex, AnimName, AnimMode);
  if (const Army army = GetSceneObjects(ECamp::Attacker, posIndex, 0))
    SoldierPlayAnimByPointArmy(*army, AnimName, AnimMode, 1);
}

Vec3 SceneUnitService::GetBattlePointPos(int camp, int round, int posID) const {
  HOTFIX(this, camp, round, posID);
  if (camp != ECamp::Attacker && camp != ECamp::Defender) return {};
  const BattleSystem::BattleConfig* battle = BattleManager->BattleConfig;
  if (!battle || !battle->BattlePoints) throw NullReference("null reference: the battle's points");
  const TolvekCore::QNVector2d point = battle->BattlePoints->GetPoint(camp, round, posID);
  return {float(point.x), 0, float(point.y)};
}

Vec3 SceneUnitService::PointOf(const Info& info) const {
  return info->PosIndex < 0 ? kOutOfSight : GetBattlePointPos(info->Camp, info->Round, info->PosIndex);
}

// ---- building an army ----

struct SceneUnitService::UnitOrder {
  Text modelPath;
  float scale;
  Delegate<void(Unit)> callback;
  Text name = {};
};

void SceneUnitService::CreateBase() {
  HOTFIX(this);
  _roleRoot = SceneObject::Create("RoleRoot", BattleManager->Root);
  _bulletRoot = SceneObject::Create("BulletRoot", BattleManager->Root);
}

SceneUnitService::Army SceneUnitService::CreatePointArmy(const Info& info) {
  HOTFIX(this, info);
  const Army army = NewArmy(info);
  unplaced_.push_back(army);
  Fill(army, info);
  return army;
}

SceneUnitService::Army SceneUnitService::NewArmy(const Info& info) const {
  // Called for their exceptions: a faulty `info` throws before anything is taken from the pool.
  PointOf(info);
  for (int i = 0; i < info->ModelIdlePos.size(); ++i) SoldierOffset(*info, i);

  const Army army = Make<PointArmy>();
  army->Type = info->ModelType;
  army->AssetPath = info->ModelPath;
  return army;
}

void SceneUnitService::Fill(const Army& army, const Info& info) {
  const int soldiers = info->ModelIdlePos.size();
  const Vec3 point = PointOf(info), forward = GetPreparationForward(info->Camp);
  army->missing_ = 1 + soldiers;

  const Ref<SceneUnitService> self = this;
  for (int index = -1; index < soldiers && army->missing_ > 0; ++index) {  // the chief first
    const auto arrived = [=, home = Ref<PointArmy>(army)](Unit unit) {
      const Army kept(home.Get());
      if (unit && index < 0) self->CreateMainUnitObjectCallback(unit, *kept, info);
      if (unit && index >= 0) self->CreateSubUnitObjectCallback(unit, *kept, info, point, forward, index);
      self->OnArrived(*kept, info);
    };
    Order(army->orders_, index < 0 ? UnitOrder{info->ModelPath, info->ModelScale, arrived}
                                   : UnitOrder{info->ExModelPath, info->ExModelScale, arrived});
  }
}

void SceneUnitService::OnArrived(PointArmy& army, const Info& info) {
  if (army.missing_ == 0 || --army.missing_ > 0) return;
  const auto& tell = BattleAmbrelCallLua::OnPointArmyCreate;
  if (tell) tell(info->Camp, info->PosIndex, &army, info->Round);
}

void SceneUnitService::CreateMainUnitObjectCallback(Unit unit, PointArmy& army, const Info& info) {
  HOTFIX(this, unit, army, info);
  const Vec3 point = PointOf(info);
  unit->Sid = info->Sid;
  unit->IsEntity = unit->HasFollowUI = !info->ModelPath.empty();
  army.Objects.insert(army.Objects.begin(), unit);
  Place(unit, army, info, point, ChiefOffset(*info), GetPreparationForward(info->Camp));
}

void SceneUnitService::CreateSubUnitObjectCallback(Unit soldier, PointArmy& army, const Info& roleModelInfo,
                                                   Vec3 basePos, Vec3 forward, int index) {
  HOTFIX(this, soldier, army, roleModelInfo, basePos, forward, index);
  const Vec3 offset = SoldierOffset(*roleModelInfo, index);
  soldier->Sid = roleModelInfo->SubSid;
  soldier->IsEntity = true;
  soldier->HasFollowUI = roleModelInfo->IsSLG != 1;
  army.Objects.push_back(soldier);
  Place(soldier, army, roleModelInfo, basePos, offset, forward);
}

void SceneUnitService::Place(Unit unit, PointArmy& army, const Info& info, Vec3 point, Vec3 offset,
                             Vec3 forward) {
  unit->Owner = &army;
  unit->BattleManager = BattleManager;
  unit->Camp = info->Camp;
  unit->AtkIdleAnim = info->AttackAnimName.View();
  unit->CachaPos(offset);
  unit->SetPosition(point + offset);
  unit->SetForward(forward);
  unit->InternalInitialize();
}

// ---- building one view ----

void SceneUnitService::CreateUnitObject(Text modelPath, float scale, Delegate<void(Unit)> callback,
                                        Text name) {
  HOTFIX(this, modelPath, scale, callback, name);
  Order(orders_, {modelPath, scale, callback, name});
}

void SceneUnitService::Order(UnitOrders& orders, UnitOrder order) {
  orders.pool = SceneManager->PoolService;
  const auto spawned = [self = Ref<SceneUnitService>(this), &orders, order](Node box) {
    self->OnBoxSpawned(orders, order, box);
  };
  orders.spawns.Spawn(*orders.pool, SceneManager->GlobalAssetsService->GetAsset(PreloadNames::RoleBox),
                      _roleRoot, spawned);
}

void SceneUnitService::OnBoxSpawned(UnitOrders& orders, const UnitOrder& order, Node box) {
  const Unit view = box ? box->GetOrAdd<UnitObject>() : nullptr;
  if (view) {
    view->UUID = view->AggroTargetUUID = 0;  // left from its last use
    if (!order.name.empty()) box->name = order.name.View();
    if (const Node effectRoot = box->Child("EffectRoot")) view->EffectRoot = effectRoot;
  }
  if (!view || order.modelPath.empty()) {
    if (order.callback) order.callback(view);
    return;
  }
  orders.emptyBoxes.push_back(box);
  orders.spawns.Spawn(*orders.pool, order.modelPath, box,
                      [self = Ref<SceneUnitService>(this), &orders, order, box, view](Node model) {
                        std::erase(orders.emptyBoxes, box);
                        if (model) self->PutModel(view, model, order.scale);
                        if (order.callback) order.callback(view);
                      });
}

void SceneUnitService::PutModel(Unit view, Node model, float scale) {
  if (!view || view->Dead) return SceneManager->PoolService->BattlePoolDespawn(model);
  model->SetLocalScale({scale, scale, scale});
  view->SetModelTrans(model);
  view->InitAnim();
  const Node shadow = model->ChildCount() > 0 ? model->Child(0)->Child("ShadowPlan") : nullptr;
  if (shadow && CastsShadows()) shadow->SetActive(true);
}

Ref<SceneObjects::BulletObject> SceneUnitService::CreateBulletObject() {
  HOTFIX(this);
  const Node original = SceneManager->GlobalAssetsService->GetUObjAsset<SceneObject>(PreloadNames::BulletBox);
  if (!original) LogError("错误加载资源 path : BulletBox");
  const Node box =
      original ? Asseter::Instantiate(original, _bulletRoot) : SceneObject::Create("BulletBox", _bulletRoot);
  return box->GetOrAdd<SceneObjects::BulletObject>();
}

void SceneUnitService::Remove(std::uint64_t uuid) {
  HOTFIX(this, uuid);
  const Ref<SceneObjects::SceneObject> view = GetObject(uuid);
  if (view) view->SetActive(false);
  if (view) view->InternalRelease();
}

// ---- stages ----

void SceneUnitService::Prepare() {
  if (!_roleRoot) CreateBase();
  if (OnPrepare) OnPrepare();
}

void SceneUnitService::Prepared() {
  if (OnPrepared) OnPrepared();
}

void SceneUnitService::Release() {
  SceneService::Release();
  orders_.CallOff();
  for (const auto view : std::vector(Units->Values()))
    if (view) view->InternalRelease();
  Units->Clear();
  for (Armies* armies : {&readyAtkUnits, &readyDefUnits})
    for (const auto& [slot, army] : std::exchange(*armies, {})) army->InternalRelease();
  RemovePreReadyUnit();
  for (const Army& army : std::exchange(unplaced_, {})) army->InternalRelease();
  Asseter::Destroy(std::exchange(_roleRoot, nullptr));
}

void SceneUnitService::Reset() { Release(); }

DESCRIBE_ENUM(EPointArmyType, Hero, Soldier)
DESCRIBE(SceneObjectMap, SharedObject) { SceneObjectMap::DescribeMap(d); }
DESCRIBE(RoleViewsMap, SharedObject) { RoleViewsMap::DescribeMap(d); }

DESCRIBE(PointArmy, SharedObject) {
  LOCALS(Type, AssetPath, Objects);
  HIDDEN(orders_, missing_);
  METHODS(GetChiefObject, GetSoldierObject, GetUnitObjects, GetModelCount, InternalRelease, DragModel,
          ResetDragModel);
}

DESCRIBE(SceneUnitService, SceneService) {
  LOCALS(Units, CampHPChanged, CampDeathChanged);
  READ_ONLY(Units);
  HIDDEN(_roleRoot, _bulletRoot, readyAtkUnits, readyDefUnits, preUnit, unplaced_, orders_);
  CONSTRUCTORS(());
  PROPERTY(BulletRoot, BulletRoot);
  METHODS(GetObject, Remove, CreateBulletObject, CreateReadyUnit, CreatePreReadyUnit, RemoveAtkReadyUnit,
          RemoveDefReadyUnit, RemovePreReadyUnit, GetSceneObjects, GetRoleViewsTrans,
          SoldierPlayAnimByPointArmy, SoldierPlayAnim, GetBattlePointPos, GetPreparationForward, CreateBase,
          CreatePointArmy, CreateUnitObject, CreateMainUnitObjectCallback, CreateSubUnitObjectCallback);
}

}  // namespace BattleNew::Views::Services
