// Armies of models, and which of them get a controller.
#include "battleview/scene/muster.h"
#include "battleview/scene/services/army_services.h"
#include "platform/script/script_table.h"

namespace {

using namespace BattleNew;
using namespace BattleNew::Views::Services;
using platform::Ref, platform::RunScript, platform::Vec3, platform::WrapMode;

struct Announced {  // replaces the role controller service
  Announced() {
    BattleAmbrelCallLua::OnPointArmyCreate = [this](int camp, int place, Ref<platform::Object> army,
                                                    int wave) {
      text += std::to_string(camp * 1000 + wave * 100 + place) + ":" +
              std::to_string(army.As<PointArmy>()->GetModelCount()) + " ";
    };
  }
  std::string text;
};

TEST(UnitService, PlacesAnArmyByItsCamp) {
  const struct {
    int camp, wave, place, slg;
    Vec3 chief, soldier, facing;
  } cases[] = {{0, 0, 1, 0, {-4, 0, 5}, {-4, 0, 2}, {0, 0, 1}},
               {1, 1, 1, 0, {44, 0, 1}, {44, 0, 4}, {0, 0, -1}},
               {0, 0, 1, 1, {6, 0, 5}, {-4, 0, 2}, {0, 0, 1}},
               {0, 0, -1, 0, {10001, 10000, 10002}, {10001, 10000, 9999}, {0, 0, 1}}};
  for (const auto& one : cases) {
    Muster muster({{"BattleRoleConfig", R"({"id": 1, "ChiefOffset": [[1, 2]], "SLGExOffset": [10, 0]})"}});
    muster.Open();
    Announced announced;
    muster.scene->PoolService->PreLoad("soldier", 0, DespawnMode::Deactivate);  // loads before the chief
    muster.Load();
    const auto info = Muster::Request(one.camp, one.place, 2, one.wave);
    info->IsSLG = one.slg;
    info->ExModelScale = 3;
    const auto army = muster.units->CreateReadyUnit(info);
    muster.loader->Answer();
    EXPECT_EQ(announced.text, "");
    muster.Load();

    EXPECT_EQ(announced.text, std::to_string(one.camp * 1000 + one.wave * 100 + one.place) + ":3 ");
    EXPECT_EQ(muster.units->GetSceneObjects(one.camp, one.place, one.wave), army);
    const auto chief = army->GetChiefObject(), soldier = army->GetSoldierObject().at(0);
    EXPECT_TRUE(Near(chief->Position(), one.chief) && Near(chief->Forward(), one.facing));
    EXPECT_TRUE(Near(soldier->Position(), one.soldier) && Near(soldier->Forward(), one.facing));
    EXPECT_TRUE(Near(soldier->AimPoint(), one.soldier + Vec3{0, 3, 0}));
    EXPECT_EQ(soldier->HasFollowUI, !one.slg);
    EXPECT_EQ(soldier->Sid, Muster::kSoldier);
    EXPECT_TRUE(chief->EffectRoot && chief->ModelTrans()->Child("Body/ShadowPlan")->IsActive());

    army->DragModel({0, 0, 50});
    EXPECT_TRUE(Near(soldier->Position(), Vec3{0, 0, 50} + Vec3{1, 0, -1} * one.facing.z));
    army->ResetDragModel();
    EXPECT_TRUE(Near(soldier->Position(), one.soldier));
  }
}

TEST(UnitService, AnArmyThatIsDroppedWhileItLoadsLeavesNothing) {
  const std::function<void(Muster&)> drops[] = {[](Muster& muster) { muster.units->RemoveAtkReadyUnit(0); },
                                                [](Muster& muster) { muster.units->Reset(); },
                                                [](Muster& muster) { muster.manager->Exit(); }};
  for (const auto& drop : drops) {
    for (const int answers : {0, 1, 2}) {  // 0: before the boxes, 1: before the models, 2: when complete
      Muster muster;
      muster.Open();
      Announced announced;
      muster.units->CreateReadyUnit(Muster::Request(0, 0, 2));
      for (int i = 0; i < answers; ++i) muster.loader->Answer();
      drop(muster);
      muster.Load();
      EXPECT_EQ(announced.text, answers == 2 ? "0:3 " : "");
      EXPECT_EQ(muster.Out("box") + muster.Out("hero") + muster.Out("soldier"), 0);
    }
  }
}

TEST(UnitService, TheNextUserFindsAUnitAsNew) {
  Muster muster;
  muster.Open();
  Announced announced;
  const auto first = muster.units->CreateReadyUnit(Muster::Request(0, 0));
  muster.Load();
  const auto unit = first->GetChiefObject();
  unit->PlayAnimation("Dead");
  unit->PauseAnim();
  platform::ScriptTable::Globals().Set("unit", unit);
  RunScript(R"(local service = scene.UnitService
    service.Units[7] = unit
    service:Remove(7)
    assert(service:GetObject(7) == unit and service.Units.Count == 1 and service.Units[8] == nil))");

  EXPECT_EQ(muster.units->CreateReadyUnit(Muster::Request(0, 1))->GetChiefObject(), unit);
  EXPECT_EQ(unit->animation->Playing()->Name(), "Idle");
  EXPECT_EQ(unit->animation->Playing()->wrap, WrapMode::Loop);
  muster.units->RemoveAtkReadyUnit(0);  // the army that `unit` was taken from
  EXPECT_TRUE(unit->object->IsActive());
}

TEST(UnitService, ThePreviewEndsWithTheRest) {
  Muster muster;
  muster.Open();
  Announced announced;
  muster.units->CreatePreReadyUnit(Muster::Request(0, -1, 1));
  muster.Load();
  muster.units->CreatePreReadyUnit(Muster::Request(0, -1, 2));
  EXPECT_EQ(muster.Out("box"), 3);
  muster.units->Reset();
  EXPECT_EQ(muster.Out("box"), 0);
  muster.units->CreateReadyUnit(Muster::Request(0, 0, 2));
  muster.units->RemovePreReadyUnit();
  EXPECT_EQ(muster.Out("box"), 3);
}

TEST(UnitService, FaultyRequestsCostALineOrThrow) {
  Muster muster;
  muster.Open();
  RunScript(R"(local service = scene.UnitService
    army = service:CreateReadyUnit{Sid = 1, ModelPath = "lost", ModelIdlePos = {{0, 1}}, ExModelPath = "soldier"}
    assert(not pcall(service.CreateReadyUnit, service, {PosIndex = 25, ModelPath = "hero"}))
    assert(not pcall(service.CreateReadyUnit, service, {PosIndex = 1, ModelPath = "hero", ModelIdlePos = {{0}}}))
    assert(service:GetSceneObjects(2, 0, 0) == nil))");
  EXPECT_EQ(muster.Errors(), "SceneUnitServer 错误阵营获取 : 2\n");
  muster.Load();
  EXPECT_EQ(muster.log.entries.size(), 1u);
  EXPECT_EQ(muster.Out("box"), 2);
  EXPECT_EQ(muster.CrowdOf(muster.A()).GetModelNum(), 2);
  RunScript(R"(local chiefs = scene.UnitService:GetRoleViewsTrans()
    assert(#chiefs[0] == 1 and #chiefs[1] == 0 and army:GetChiefObject().ModelTrans == nil))");
}

TEST(RoleControllers, GoByTheRolesClassAndLife) {
  Muster muster;
  muster.Attacker(Arena::kPost, 0);
  muster.Attacker(Arena::kPost, 1);
  muster.Pet(0, 2);
  muster.Defender(Arena::kPost, 0);
  muster.Defender(Arena::kBoss, 3, 1);
  muster.A(1).Data->Set(BattleSystem::ERoleProperty::Hp, 0);
  muster.Start(2);
  RoleControllerService& service = *muster.scene->RoleControllerService;
  EXPECT_EQ(service.roleControllerMap->Count(), 3);
  EXPECT_EQ(muster.Of(muster.A()).GetModelNum(), 3);
  EXPECT_EQ(muster.Of(muster.D(0, 1)).GetModelNum(), 1);
  EXPECT_EQ(service.GetDefRoleUUID(3, 2), int(muster.D(0, 1).UUID));
  EXPECT_EQ(service.GetDefRoleUUID(3, 1), -1);
  EXPECT_EQ(service.GetAtkRoleUUID(1), int(muster.A(1).UUID));

  muster.Errors();
  const auto army = muster.units->GetSceneObjects(0, 0, 0);
  service.CreateRoleController(1, 0, 2, army);
  service.CreateRoleController(0, 0, 0, nullptr);
  EXPECT_EQ(muster.Errors(),
            "create role controller error ! role is null ! \ncreate role controller error ! pointArmy is "
            "null ! \n");
  EXPECT_THROW(service.CreateRoleController(0, 0, 0, army), std::invalid_argument);
  muster.A().Raise(BattleSystem::EBattleRoleEvent::RoleDodge);
  RunScript("scene.RoleControllerService:GroupPlayBuffTip(0, 1, 'Rally', 0)");
  EXPECT_EQ(muster.Shown("tip"), "Dodge ex:Rally");
}

TEST(RoleControllers, TakeOverOnlyTheArmiesThatWereAskedFor) {
  Muster muster;
  muster.Open();
  const auto hook = std::exchange(BattleAmbrelCallLua::OnPointArmyCreate, nullptr);  // as in a formation
  const auto same = muster.units->CreateReadyUnit(Muster::Request(0, 0, 2));
  const auto smaller = muster.units->CreateReadyUnit(Muster::Request(1, 0, 1));
  muster.Load();
  BattleAmbrelCallLua::OnPointArmyCreate = hook;
  muster.Start(2);
  EXPECT_EQ(muster.units->GetSceneObjects(0, 0, 0), same);
  EXPECT_NE(muster.units->GetSceneObjects(1, 0, 0), smaller);
  EXPECT_EQ(muster.scene->RoleControllerService->roleControllerMap->Count(), 2);
  EXPECT_EQ(muster.Out("box"), 6);
}

TEST(RoleControllers, AreUpdatedOnceAFrameAfterEveryRestart) {
  Muster muster;
  muster.Start();
  for (int restarts = 0; restarts < 3; ++restarts) {
    int updates = 0;
    muster.Of(muster.A()).Chief->OnRotationChanged = [&] { ++updates; };
    muster.Frames(2);
    EXPECT_EQ(updates, 2);
    muster.Of(muster.A()).Chief->OnRotationChanged = nullptr;
    muster.Restart();
    EXPECT_TRUE(muster.scene->RoleControllerService->IsBattlePrepared);
    EXPECT_EQ(muster.Out("box"), 2);
  }
}

TEST(ScriptedServices, StepMoversAndReleaseControllers) {
  Muster muster;
  muster.Start(2);
  platform::ScriptTable::Globals().Set("controller", muster.Of(muster.A()));
  RunScript(R"(local Services = CS.BattleNew.Views.Services
    moves, armies, x = Services.MoveService(), Services.ArmyService(), controller.Chief.Position.x
    scene:AddService(moves); scene:AddService(armies)
    moves:Prepare(); moves:Prepare(); armies:Prepare()
    local mover = CS.BattleNew.Views.SceneObjects.MoveObject(controller.Chief, 30, 30, 0)
    moves.moveObjects[3], armies.armyControllerMap[4] = mover, controller
    mover:StartMove(); mover:UpdateDirection(CS.platform.Vec3(1, 0, 0))
    assert(moves:GetMoveObject(3) == mover and armies:GetController(5) == nil))");
  BattleAmbrelCallLua::OnAnalysisOver();
  RunScript(R"(assert(math.abs(controller.Chief.Position.x - x - 1) < 1e-4)
    armies:Reset(); assert(armies:GetController(4) == controller)
    armies:Release(); assert(armies:GetController(4) == nil)
    moves:Release())");
  EXPECT_FALSE(BattleAmbrelCallLua::OnAnalysisOver);
  EXPECT_FALSE(muster.A().ContainedEvent(BattleSystem::EBattleRoleEvent::RoleDodge));
}

}  // namespace
