#include "battle/effects/damage.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/skills/skill_shapes.h"
#include "battle/sim/zr_battle.h"
#include "battleview/scene/muster.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/skinned_renderer.h"

namespace {

using namespace BattleSystem;
using platform::RunScript, platform::Vec3;
using View = platform::Ref<BattleNew::Views::SceneObjects::UnitObject>;

// Each side has a second hero, so that a death doesn't end the battle.
struct Field : Muster {
  explicit Field(const Rows& rows = {}, int soldiers = 0, int attacker = kPost) : Muster(rows) {
    Attacker(attacker, 0);
    Attacker(kPost, 1);
    Defender(kPost, 0);
    Defender(kPost, 24);
    Start(soldiers);
    Errors();
  }
  View Chief() { return Of(A()).Chief; }
  View Soldier(std::size_t index) { return CrowdOf(A()).GetSoldiers().at(index)->UnitObject; }
  void Hit(std::int64_t damage, bool critical, EAttackType type = EAttackType::Attack) {
    auto* effect = battle->New<DamageEffect>();
    effect->AttackType = type;
    A().Raise(EBattleRoleEvent::RoleDamaged, &A(), effect, damage, 0, critical);
  }
  void Heal(std::int64_t amount) { A().Raise(EBattleRoleEvent::RoleHealed, &A(), nullptr, amount); }
  void SetHp(double hp) { A().Data->Set(ERoleProperty::Hp, hp); }
  std::string Bars(std::initializer_list<std::pair<int, int>> hpOf) {  // as Shown("bar"); -1 is the chief
    std::string text;
    const int uuid = int(A().UUID);
    for (const auto& [who, hp] : hpOf)
      text += (text.empty() ? "" : " ") + std::to_string(who < 0 ? uuid : uuid * 10000 + who) + "=" +
              std::to_string(hp);
    return text;
  }
};

TEST(ArmyController, FollowsItsRoleThroughMarchAndBlows) {
  Field field({{"BattleBehaviorConfig", R"({"id": 1, "Duration": 1, "Cd": 2, "BehaviorAnim": ["Attack"],
                                            "BehaviorEffect": [1, 2, 0], "EffectTimes": [0.5, 0, 0]})"}},
              0, Arena::kFighter);
  field.Chief()->AtkIdleAnim = "Guard";
  field.A().currentAttack_SPEED = 1.25f;
  const auto until = [&](const char* anim) {
    for (int i = 0; i < 200 && field.Chief()->CurrentAnim != anim; ++i) field.Frames(1);
    return field.Chief()->CurrentAnim == anim;
  };
  ASSERT_TRUE(until("Move"));
  ASSERT_TRUE(until("Attack"));
  EXPECT_TRUE(Near(field.Chief()->Position(), {float(field.A().Position.x), 0, float(field.A().Position.y)}));
  EXPECT_TRUE(
      Near(field.Chief()->Forward(), {float(field.A().Direction.x), 0, float(field.A().Direction.y)}));
  EXPECT_EQ(field.Chief()->animation->Playing()->speed, 1.25f);
  EXPECT_EQ(field.Out("fx1") * 10 + field.Out("fx2"), 1);  // only fx2 starts at once
  field.Seconds(0.6);
  EXPECT_EQ(field.Chief()->EffectRoot->ChildCount(), 2);
  EXPECT_TRUE(until("Guard"));
}

TEST(ArmyController, ABehaviourWithoutAnimationsStillShowsItsEffects) {
  Field field(
      {{"BattleBehaviorConfig",
        R"({"id": 1, "Duration": 9, "Cd": 0, "BehaviorEffect": [1], "EffectTimes": [0], "icon": "Cry"})"}},
      0, Arena::kFighter);
  field.Seconds(4);
  EXPECT_EQ(field.Errors(), "错误行为动画,检查配置 : 1\n");
  EXPECT_EQ(field.Out("fx1"), 1);
  RunScript(
      R"(lumo.hotfix(CS.BattleNew.Views.Services.CameraService, "Shake", function(_, time) shaken = time end))");
  field.A().Raise(EBattleRoleEvent::RoleSkillCast, &field.A(), field.A().CurrentBehavior);
  EXPECT_EQ(field.Shown("tip"), "skill:Cry");
  RunScript("assert(shaken == 0.5)");
}

TEST(ArmyController, ShowsNumbersOnlyForPlainBlowsAndHeals) {
  const struct {
    std::int64_t damage;
    bool critical, showsAll;
    EAttackType type;
    const char *alone, *withSoldiers;
  } cases[] = {{7, false, true, EAttackType::Attack, "7/1", "2/1 2/1"},
               {3, true, false, EAttackType::Attack, "3/8", "1/8 1/8"},
               {49382712, true, false, EAttackType::Attack, "49382712/8", "1.234568E+07/8 1.234568E+07/8"},
               {7, false, false, EAttackType::Attack, "", ""},
               {7, true, true, EAttackType(1), "", ""},
               {0, true, true, EAttackType::Attack, "", ""}};
  for (const int soldiers : {0, 4}) {
    Field field({}, soldiers);
    RunScript("CS.BattleNew.BattleAmbrelCallLua.OnRoleHpChange = function() told = told + 1 end");
    for (const auto& one : cases) {
      RunScript("told = 0");
      field.Shown("bar");
      field.manager->IsShowNormalDamageFloating = one.showsAll;
      field.Hit(one.damage, one.critical, one.type);
      EXPECT_EQ(field.Shown("bar"), !one.damage ? ""
                                    : soldiers  ? field.Bars({{-1, 1000}, {0, 1000}, {2, 1000}})
                                                : field.Bars({{-1, 1000}}));
      RunScript(one.damage && !soldiers ? "assert(told == 1)" : "assert(told == 0)");
      field.Seconds(1.1);
      EXPECT_EQ(field.Shown("number"), soldiers ? one.withSoldiers : one.alone);
    }
    field.Heal(0);
    field.Heal(7);
    field.Seconds(1.1);
    EXPECT_EQ(field.Shown("number"), soldiers ? "7/4 1/4 1/4" : "7/4");
  }
}

TEST(ArmyController, AnchorsItsDisplayAboveTheChief) {
  Field field({{"RoleViewConfig", R"({"id": 1, "BuffFlotingOffset": [3, 4], "HpUIOffset": [9]})"}});
  const auto eye = platform::SceneObject::Create("eye");
  eye->tag = "MainCamera";
  eye->SetPosition({0, 0, -20});
  const platform::Vec3 seen = eye->Add<platform::Camera>()->WorldToScreen({-5, 1.5f, 0});
  field.manager->FloatingUIRoot = platform::SceneObject::Create("layer");
  field.manager->UICamera = nullptr;
  field.Frames(1);
  EXPECT_TRUE(Near(field.Of(field.A()).UIPostion, {seen.x, seen.y, 0}, .1f));
  RunScript(R"(local Hud, army = CS.BattleNew.Views.Services.GroupUIService, scene.RoleControllerService
    army = army:GetDrellUnitCtrl(army:GetAtkRoleUUID(0))
    lumo.hotfix(Hud, "PlayExBuffTipByUIPos", function(_, at) above = at.y - army.UIPostion.y end)
    army:PlayExBuffTip("any")
    assert(math.abs(above - 4) < 0.01 and army.BattleRole.Camp == 0))");
}

TEST(ArmyController, TheDeadLieForTwoSecondsUnlessTheyRiseOrAreReleased) {
  enum Fate { Stays, Rises, Restarts };
  for (const Fate fate : {Stays, Rises, Restarts}) {
    Field field({}, 2);
    RunScript(
        "deaths = 0; CS.BattleNew.BattleAmbrelCallLua.OnRoleDeath = function() deaths = deaths + 1 end");
    const View chief = field.Chief(), soldier = field.Soldier(1);
    const Held<BattleRole> role = &field.A();
    field.SetHp(0);
    field.Seconds(1);
    EXPECT_EQ(chief->CurrentAnim + soldier->CurrentAnim, "DeadDead");
    EXPECT_TRUE(chief->object->IsActive() && soldier->object->IsActive());
    if (fate == Rises) {
      field.SetHp(500);
      field.A().ResetDefaultState();
      field.Of(field.A()).Rebirth();
      EXPECT_EQ(field.Shown("tip"), "Resurrect");
    }
    if (fate == Restarts) {
      field.Restart(2);
      EXPECT_FALSE(role->ContainedEvent(EAvatarEvent::BehaviorStart));
    }
    field.Seconds(1.2);
    EXPECT_EQ(chief->object->IsActive(), fate != Stays);
    EXPECT_EQ(soldier->object->IsActive(), fate != Stays);
    EXPECT_EQ(soldier->CurrentAnim == "Dead", fate != Restarts);
    RunScript("assert(deaths == 1)");
  }
}

TEST(ArmyController, OnceReleasedItLeavesItsModelsAlone) {
  Field field({}, 1);
  const View chief = field.Chief();
  field.Of(field.A()).Release();
  chief->PlayAnimation("Move");
  chief->SetActive(false);
  field.Of(field.A()).Rebirth();
  field.Of(field.A()).BattleResult(0);
  EXPECT_EQ(chief->CurrentAnim, "Move");
  EXPECT_FALSE(chief->object->ActiveSelf());
}

TEST(ArmyController, WhoActsBeyondDeathLiesUntilThatIsOver) {
  Field field;
  field.A().AddStatusMask(Bits(ERoleStatus::PassiveSelfDeadEffect));
  field.SetHp(0);
  field.A().SetEnable(true);
  field.battle->Pause = true;
  field.Seconds(3);
  EXPECT_TRUE(field.Chief()->object->IsActive());
  field.A().RemoveStatusMask(Bits(ERoleStatus::PassiveSelfDeadEffect));
  field.A().Raise(EAvatarEvent::StatusChanged);
  EXPECT_FALSE(field.Chief()->object->IsActive());
}

TEST(ArmyController, OnlyVictoriousAttackersCheerAndHeroesNever) {
  const struct {
    int victor;
    EArmsType arms;
    const char *chief, *soldier;
  } cases[] = {{0, EArmsType::Hero, "Idle", "Win"},
               {0, EArmsType(2), "Win", "Win"},
               {1, EArmsType(2), "Idle", "Idle"}};
  for (const auto& one : cases) {
    Field field({}, 1);
    field.A().Data->ArmsType = field.D().Data->ArmsType = one.arms;
    field.scene->RoleControllerService->BattleResult(one.victor);
    EXPECT_EQ(field.Chief()->CurrentAnim, one.chief);
    EXPECT_EQ(field.Soldier(0)->CurrentAnim, one.soldier);
    EXPECT_EQ(field.Of(field.D()).Chief->CurrentAnim, "Idle");
    field.A().Raise(EBattleRoleEvent::RoleDodge);
    EXPECT_EQ(field.Shown("tip"), "");
  }
}

TEST(ArmyViews, EffectsShowTheirTipsAndClips) {
  const struct {
    const char *table, *columns, *tip;
    int started, lasting, ended;  // instances of fx1, of fx2 meanwhile, of fx3 afterwards
  } cases[] = {{"Taunt", R"("StartEffect": 1, "ContinueEffect": 2, "EndEffect": 3)", "Taunt", 1, 1, 1},
               {"Taunt", R"("StartEffect": -1, "ContinueEffect": 2)", "Taunt", 0, 1, 0},
               {"Taunt", R"("StartEffect": 77, "ContinueEffect": 2, "EndEffect": 3)", "", 0, 0, 1},
               {"Taunt", R"("StartEffect": 1, "ContinueEffect": 77)", "", 1, 0, 0},
               {"Dispel", R"("IsShowFloating": true)", "Dispel_2", 0, 0, 0},
               {"Dispel", R"("IsShowFloating": false)", "", 0, 0, 0},
               {"Buff", R"("isShowFloating": true, "Properties": ["Attack", "Hit"], "PropertyValues": [-1, 2],
                  "IsMults": [false, false])",
                "Buff", 0, 0, 0},
               {"Buff", R"("isShowFloating": true, "Properties": ["Attack", "Hit"], "PropertyValues": [-1, 0],
                  "IsMults": [false, false])",
                "Debuff", 0, 0, 0},
               {"Buff", R"("isShowFloating": true)", "", 0, 0, 0}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.columns);
    Field field({{one.table + std::string("EffectConfig"),
                  R"({"id": 7, "Duration": 1, )" + std::string(one.columns) + "}"}});
    field.Give(field.A(), 7, field.D());
    field.Frames(3);
    EXPECT_EQ(field.Shown("tip"), one.tip);
    EXPECT_EQ(field.Out("fx1"), one.started);
    EXPECT_EQ(field.Out("fx2"), one.lasting);
    field.Seconds(1.2);
    EXPECT_EQ(field.Out("fx2"), 0);
    EXPECT_EQ(field.Out("fx3"), one.ended);
  }
}

TEST(ArmyViews, AStatusRepeatsItsTipButStartsItsEffectOnce) {
  const struct {
    const char *flags, *tips;
    int effects;
  } cases[] = {{"", "Dizzy", 1},
               {R"(, "FIsTroop": true)", "Dizzy Dizzy Dizzy", 1},
               {R"(, "EIsTroop": true)", "Dizzy", 4}};
  for (const auto& one : cases) {
    Field field({{"DelayEffectConfig", R"({"id": 7, "Duration": 1, "EffectStatus": ["Stun"]})"},
                 {"BattleStatusEffectConfig",
                  R"({"id": 1, "StatusEnum": "Stun", "FloatingImageName": "Dizzy", "EffectID": 2)" +
                      std::string(one.flags) + "}"}},
                3);
    field.Give(field.A(), 7, field.D());
    field.Frames(3);
    field.Shown("tip");
    field.A().Raise(EAvatarEvent::StatusChanged);
    EXPECT_EQ(field.Shown("tip"), one.tips);
    EXPECT_EQ(field.Out("fx2"), one.effects);
    field.Seconds(1.2);
    EXPECT_EQ(field.Out("fx2"), 0);

    field.Give(field.A(), 7, field.D());
    field.Frames(3);
    field.Of(field.A()).Release();
    field.Of(field.A()).Release();
    EXPECT_EQ(field.Out("fx2"), 0);
  }
}

TEST(ArmyViews, ShowStatusesInTheOrderOfTheirSheet) {
  for (const auto& [first, second] : {std::pair{"Stun", "Freeze"}, {"Freeze", "Stun"}}) {
    const auto row = [](int id, const std::string& status) {
      return R"({"id": )" + std::to_string(id) + R"(, "StatusEnum": ")" + status +
             R"(", "FloatingImageName": ")" + status + R"(", "EffectID": 2})";
    };
    Field field({{"DelayEffectConfig", R"({"id": 7, "Duration": 1, "EffectStatus": ["Stun", "Freeze"]})"},
                 {"BattleStatusEffectConfig", row(1, first) + "," + row(2, second)}},
                1);
    field.Give(field.A(), 7, field.D());
    field.Frames(3);
    field.Shown("tip");
    field.A().Raise(EAvatarEvent::StatusChanged);
    EXPECT_EQ(field.Shown("tip"), std::string(first) + " " + second);
  }
}

TEST(ArmyViews, StoneStopsTheWholeArmyUntilItsEndOrARestart) {
  for (const bool restarts : {false, true}) {
    Field field({{"PetrifyEffectConfig", R"({"id": 7, "Duration": 1, "EffectStatus": ["Petrify"]})"}}, 1);
    const View both[] = {field.Chief(), field.Soldier(0)};
    std::vector<platform::Ref<platform::SkinnedMeshRenderer>> skins;
    for (const View view : both)
      skins.emplace_back(view->SKModelRenderer)->materials = {
          platform::Make<platform::Material>("Sprites/Default")};
    const auto expect = [&](bool stone) {
      for (const auto skin : skins) {
        EXPECT_EQ(skin->materials[0]->Number("_RockifySwitch"), stone);
        EXPECT_EQ(skin->object->Get<platform::Animation>()->IsPlaying(), !stone);
      }
    };
    field.Give(field.A(), 7, field.D());
    field.Frames(3);
    EXPECT_EQ(field.Shown("tip"), "Petrify");
    expect(true);
    restarts ? field.Restart(1) : field.Seconds(1.2);
    expect(false);
  }
}

TEST(ArmyViews, SoldiersWhoFallBeforeOrInAFreezeStayDownAfterIt) {
  for (const bool isFrozen : {false, true}) {
    Field field({{"DelayEffectConfig", R"({"id": 7, "Duration": 1, "EffectStatus": ["Freeze"]})"}}, 2);
    const auto freeze = [&] {
      field.Give(field.A(), 7, field.D());
      field.Frames(3);
    };
    if (isFrozen) freeze();
    field.SetHp(100);
    for (int blow = 0; blow < 999; ++blow) field.CrowdOf(field.A()).SoldierBeHit(1);
    EXPECT_EQ(field.Soldier(1)->CurrentAnim, "Dead");
    if (!isFrozen) freeze();
    field.Seconds(1.2);
    EXPECT_EQ(field.Soldier(0)->CurrentAnim + field.Soldier(1)->CurrentAnim, "IdleDead");
  }
}

TEST(ArmyViews, AThrowLiftsTheHeroesNearItsTarget) {
  for (const int radius : {2, 4}) {  // the nearest other hero stands 3 away
    Field field({{"FloatingEffectConfig",
                  R"({"id": 7, "VerticalHight": 2, "AffectRadius": )" + std::to_string(radius) + "}"}});
    field.Give(field.A(), 7, field.D());
    field.Frames(5);
    EXPECT_EQ(field.Shown("tip"), "Floating_1");
    EXPECT_GT(field.Chief()->Position().y, 0);
    EXPECT_EQ(field.Of(field.A(1)).Chief->Position().y > 0, radius > 3);
  }
}

TEST(ArmyViews, AnAreaEffectPlaysAmidItsTargetsOrAtTheCaster) {
  for (const bool hits : {true, false}) {
    Field field;
    auto* skill = field.battle->New<CircleSkill>();
    auto* hit = field.battle->New<TargetList>();
    skill->AoeEffectId = 4;
    skill->EffectDelayTime = .5f;
    if (hits) hit->Targets = {&field.D(0), &field.D(1), &field.D(1)};
    field.A().Raise(EActionEvent::SkillChooseTarget, skill, &field.A(), hit);
    field.Seconds(.4);
    EXPECT_EQ(field.Out("fx1"), 0);
    field.Seconds(.2);
    ASSERT_EQ(field.Out("fx1"), 1);
    EXPECT_TRUE(Near(field.pool->GetPrefabPool("fx1")->prefabs[0]->Position(),
                     hits ? Vec3{11, 0, 6} : Vec3{-5, 0, 0}));
  }
}

// ---- crowds ----

TEST(Crowd, MarchesWithItsChiefThenRunsAtTheEnemyAndShoots) {
  Field field(
      {{"RoleViewConfig", R"({"id": 9})"},
       {"DummySoldierViewConfig", R"({"id": 9, "StartEffectID": 1, "DelayTime": 0.2, "BulletEffect": 2,
                                              "BulletSpeed": 1, "GetCloseDistance": 2, "AttackIdleAnim": "Guard"})"},
       {"DamageEffectConfig", R"({"id": 1, "ExFactor": 0.001})"}},
      1, Arena::kFighter);
  RunScript(
      "blows = 0; CS.BattleNew.BattleAmbrelCallLua.OnRoleAtk = function(_, sid) blows = blows + (sid == 9 "
      "and 1 or 0) end");
  const View soldier = field.Soldier(0);
  field.A().Data->Set(ERoleProperty::ChargeSpeedFactor, 1);
  field.Seconds(1);
  EXPECT_GT(field.Chief()->Position().x, -3);
  EXPECT_TRUE(Near(soldier->Position() - field.Chief()->Position(), {1, 0, -1}));
  EXPECT_EQ(soldier->CurrentAnim, "Move");

  for (int i = 0; i < 100 && soldier->CurrentAnim != "Attack"; ++i) field.Frames(1);
  ASSERT_EQ(soldier->CurrentAnim, "Attack");
  EXPECT_EQ(soldier->EffectRoot->ChildCount(), 0);
  const auto bullets = field.units->BulletRoot();
  EXPECT_NEAR(bullets->Child(bullets->ChildCount() - 1)->Position().y, 2, .05);
  field.Seconds(2);
  EXPECT_EQ(soldier->EffectRoot->ChildCount(), 1);
  EXPECT_EQ(soldier->CurrentAnim, "Guard");
  RunScript("assert(blows > 0)");
}

TEST(Crowd, ThinsOutOnlyBelowHalfHealthByItsSize) {
  const struct {
    int soldiers;
    double hp, chance;
  } cases[] = {{4, 500, 0}, {4, 499, .39}, {8, 499, .51}, {25, 499, 1}};
  for (const auto& one : cases) {
    Field field({}, one.soldiers);
    field.SetHp(one.hp);
    Muster::Crowd& crowd = field.CrowdOf(field.A());
    int fallen = 0;
    for (int i = 0; i < 3000; ++i) {
      crowd.SoldierBeHit(0);
      fallen += std::exchange(crowd.GetSoldiers()[0]->IsDead, false);
    }
    EXPECT_NEAR(fallen / 3000.0, one.chance, one.chance == 0 || one.chance == 1 ? 0 : .025);
  }
}

TEST(Crowd, TheFallenAreNeitherTargetsNorShownAndVanish) {
  Field field({}, 25);
  Muster::Crowd& crowd = field.CrowdOf(field.A());
  field.SetHp(1);
  for (const int index : {-1, 25, 2, 2}) crowd.SoldierBeHit(index);
  EXPECT_EQ(field.Shown("bar"), field.Bars({{2, 0}}));
  for (int index = 0; index < 25; index += 2) crowd.SoldierBeHit(index);
  field.Hit(100, true);
  field.Seconds(2.1);
  EXPECT_EQ(field.Shown("number"), "");
  EXPECT_TRUE(!field.Soldier(2)->object->IsActive() && field.Soldier(1)->object->IsActive());
  ASSERT_EQ(crowd.AggroTargets.size(), 13u);
  EXPECT_EQ(crowd.AggroTargets.front().TargetIndex * 100 + crowd.AggroTargets.back().TargetIndex, 125);
  EXPECT_EQ(crowd.GetModelNum(), 26);
}

TEST(Crowd, ScriptsMayLeaveTheBattleFromAnyOfItsEvents) {
  for (const std::string event : {"OnRoleAtk", "OnRoleDeath", "OnRoleHpChange"}) {
    Field field({{"DamageEffectConfig", R"({"id": 1, "ExFactor": 3})"}}, event == "OnRoleHpChange" ? 0 : 3,
                Arena::kFighter);
    RunScript("CS.BattleNew.BattleAmbrelCallLua." + event + " = function() manager:Exit() end");
    for (int i = 0; i < 600 && field.manager->IsStart; ++i) field.Frames(1);
    field.Frames(2);
    EXPECT_FALSE(field.manager->IsStart) << event;
    EXPECT_EQ(field.Errors(), "") << event;
    EXPECT_EQ(field.Out(), 0) << event;
  }
}

}  // namespace
