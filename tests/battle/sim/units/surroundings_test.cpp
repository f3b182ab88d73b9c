// A unit among others: whom it sees, whom it fights, how they move it, and its way to them.
#include <gtest/gtest.h>

#include <functional>

#include "battle/arena.h"
#include "battle/sim/grid/map_manager.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/movers.h"

namespace BattleSystem {
namespace {

// The attackers "me" (a fighter at (0, 0) that faces +x and moves 0.1 a frame) and "ally", far behind; the
// defenders "x" and "y", both 5 away, and a pet, 3 away. All have radius 1.
struct Field {
  // All units are declared before the first role is fetched, because fetching builds the battle.
  // Places and names are then overwritten; a speed of 3 at 30 frames a second gives the 0.1 a
  // frame.
  Field() {
    arena.Attacker(Arena::kFighter);
    arena.Attacker(Arena::kPost, 1);
    arena.Defender();
    arena.Defender(Arena::kPost, 1);
    arena.Pet(1, 2);
    const auto place = [](BattleRole& role, const char* name, QNVector2d position) {
      role.Name = name;
      role.Position = position;
      return &role;
    };
    me = place(arena.A(0), "me", {0, 0});
    ally = place(arena.A(1), "ally", {-20, 0});
    x = place(arena.D(0), "x", {5, 0});
    y = place(arena.D(1), "y", {0, 5});
    pet = place(arena.D(2), "pet", {3, 0});
    me->Data->Set(ERoleProperty::MoveSpeed, 3);
  }
  // The direction is set after the behavior has started, so that it holds whatever the start did
  // to it.
  void Attack() {
    me->DoBehavior(me->RoleBehaviors[EBehaviorType::Attack]);
    me->Direction = {1, 0};
  }
  // The first call fills both caches that the other two read, so it has to come first; otherwise
  // they would work on units from an earlier look.
  void LookRound() {
    me->GetAggroOrCollisionAvatars();
    me->Aggro->Update(me->aggroCache);
    me->Collision->Check(me->collisionCache);
  }

  Arena arena;
  BattleRole *me, *ally, *x, *y, *pet;
};

void Flag(BattleRole* role, ERoleStatus status) { role->AddStatusMask(Bits(status)); }

std::string Names(const Roles& roles) {
  std::string names;
  for (const BattleRole* role : roles) names += (names.empty() ? "" : " ") + std::string(role->Name.View());
  return names;
}

TEST(RoleQueries, FindUnitsByHowTheyStandToOne) {
  using enum ERoleRelationType;
  Field field;
  field.x->Data->Set(ERoleProperty::Hp, 0);  // still found without the Death flag
  Flag(field.y, ERoleStatus::Death);
  field.pet->SetEnable(false);
  Flag(field.me, ERoleStatus::Confuse);
  field.arena.battle->DeathHeros = {field.y, field.me, field.ally};
  // Confusion swaps friends and enemies only where the last argument asks for it; Self, All and
  // AllExceptSelf stay as they are. The dead come in the order of DeathHeros, ignore confusion and
  // don't include Self. An unknown type finds nobody.
  const struct {
    ERoleRelationType type;
    const char *sober, *confused, *dead;
  } cases[] = {{Self, "me", "me", ""},
               {Allies, "me ally", "x", "me ally"},
               {AlliesExceptSelf, "ally", "x", "ally"},
               {All, "me ally x", "me ally x", "y me ally"},
               {AllExceptSelf, "ally x", "ally x", "y ally"},
               {Enemy, "x", "ally", "y"},
               {SelfSummon, "", "", ""},
               {ERoleRelationType(9), "", "", ""}};
  for (const auto& c : cases) {
    Roles sober, confused, dead;
    EXPECT_EQ(Names(field.me->GetInteractiveAvatars(c.type, sober, true, false)), c.sober) << int(c.type);
    EXPECT_EQ(Names(field.me->GetInteractiveAvatars(c.type, confused, true, true)), c.confused)
        << int(c.type);
    EXPECT_EQ(Names(field.me->GetDeathInteractives(c.type, dead)), c.dead) << int(c.type);
  }

  Roles found;
  field.y->GetInteractiveAvatars(Self, found, false, false);
  EXPECT_EQ(Names(field.y->GetInteractiveAvatars(Self, found, true, false)), "y");
  auto* summon = field.arena.battle->New<BattleSummonHero>(*field.arena.battle, 0);
  summon->Master = field.me->As<BattleChief>();
  summon->Name = "summon";
  field.arena.battle->AddAttack(*summon);
  // The list is added to and not cleared, which is why y is still in it. The ally's question adds
  // nothing, since the summon's Master is me.
  field.ally->GetInteractiveAvatars(SelfSummon, found, true, false);
  EXPECT_EQ(Names(field.me->GetInteractiveAvatars(SelfSummon, found, true, false)), "y summon");
}

TEST(Aggro, ChoosesItsTarget) {
  // Each case changes one thing in a fresh field, where x and y are equally far away. Higher aggro
  // wins even at distance 50 against 5, and the alert range itself is already too far. A lock may
  // name a pet, which is not chosen otherwise, but a dead unit loses its lock and the normal
  // choice returns.
  const struct {
    const char* what;
    std::function<void(Field&)> arrange;
    std::string_view target;
  } cases[] = {
      {"the first of equals, never a pet", [](Field&) {}, "x"},
      {"the nearer", [](Field& f) { f.y->Position.y = 4.9; }, "y"},
      {"aggro before distance",
       [](Field& f) { f.y->Position.y = 50, f.y->Data->AddFixedValue(ERoleProperty::Aggro, 1); }, "y"},
      {"not the dying", [](Field& f) { f.x->Data->Set(ERoleProperty::Hp, 0); }, "y"},
      {"not at the very range", [](Field& f) { f.me->Aggro->SetAlertRange(5); }, ""},
      {"a lock", [](Field& f) { f.me->Aggro->SetLockTarget(f.pet); }, "pet"},
      {"not a dead lock", [](Field& f) { f.me->Aggro->SetLockTarget(f.y), Flag(f.y, ERoleStatus::Death); },
       "x"},
      {"switched off", [](Field& f) { f.me->Aggro->SetLockTarget(f.y), f.me->Aggro->Enable = false; }, ""},
      {"confused", [](Field& f) { Flag(f.me, ERoleStatus::Confuse); }, "ally"},
      {"confused in an attack", [](Field& f) { f.Attack(), Flag(f.me, ERoleStatus::Confuse); }, "ally"},
  };
  for (const auto& c : cases) {
    Field field;
    c.arrange(field);
    int changes = 0;
    field.me->AddEvent(EBattleRoleEvent::AggroTargetChange, [&](EventArgs) { ++changes; });
    field.LookRound();
    field.LookRound();
    const BattleRole* target = field.me->Aggro->Target();
    EXPECT_EQ(target ? target->Name.View() : "", c.target) << c.what;
    // Two looks raise two events even though the target stays the same; without a target there are
    // none.
    EXPECT_EQ(changes, target ? 2 : 0) << c.what;
  }
}

TEST(Collision, StepsAsideFromItsNearestNeighbour) {
  // The radii add up to 2, so a neighbour at exactly 2 doesn't push. One ahead drives me back by a
  // frame's step of 0.1; one at the side drives it to the other side, as (1, -1), on the right,
  // gives +0.1 in y.
  const struct {
    const char* what;
    QNVector2d neighbour, step;
    std::function<void(Field&)> arrange = [](Field&) {};
  } cases[] = {
      {"ahead", {1, 0}, {-0.1, 0}},
      {"behind", {-1, 0}, {0, 0}},
      {"on the right", {1, -1}, {0, 0.1}},
      {"on the left", {-1, 1}, {0, -0.1}},
      {"just touching", {2, 0}, {0, 0}},
      {"lighter", {1, 0}, {0, 0}, [](Field& f) { f.ally->Data->CollisionWeight = 9; }},
      {"dead since", {1, 0}, {0, 0}, [](Field& f) { f.ally->Data->Set(ERoleProperty::Hp, 0); }},
      {"knocked back", {1, 0}, {0, 0}, [](Field& f) { f.me->Repel->SetHorizontalSpeed(1, 1, {0, 1}); }},
      {"idle again", {1, 0}, {0, 0}, [](Field& f) { f.me->DoStartBehavior(*f.me->defaultBehavior); }},
  };
  for (const auto& c : cases) {
    Field field;
    field.ally->Position = c.neighbour;
    // The pet is nearer than the ally in every case, yet the step is worked out from the ally.
    field.pet->Position = {0, 0.5};
    field.Attack();
    field.LookRound();
    // The change comes after the look round, so the neighbour is already noted and Update itself
    // has to see that it died or that me can no longer step aside.
    c.arrange(field);
    field.me->Collision->Update();
    EXPECT_TRUE(field.me->Position == c.step) << c.what << field.me->Position.ToString();
  }
}

TEST(Collision, ABossKeepsItsPlace) {
  Arena arena;
  arena.Defender(Arena::kBoss);
  BattleRole& boss = arena.D();
  const QNVector2d place = boss.Position;
  // The attacker overlaps the boss from 1.1 away and outweighs it, yet twenty frames of attacking
  // don't shift the boss.
  arena.A().Position = place + QNVector2d(-1, 0.5);
  arena.A().Data->CollisionWeight = 100;
  arena.Step(20);
  EXPECT_TRUE(boss.CurrentBehavior->Is<AttackBehavior>());
  EXPECT_TRUE(boss.Position.Equals(place));
}

TEST(Repel, SlidesStunnedAndIgnoresASecondBlow) {
  Arena arena;
  arena.Start();
  BattleRole& post = arena.A();
  post.Position = {0, 0};
  // At 3 / 30 = 0.1 a frame, 0.25 seconds are 7.5 frames; the eighth still moves in full, which
  // gives 0.8. The faster second blow changes neither the way nor the time.
  post.Repel->SetHorizontalSpeed(3, 0.25, {0, 1});
  post.Repel->SetHorizontalSpeed(30, 5, {1, 0});
  arena.Step(2);
  EXPECT_TRUE(post.CurrentBehavior->Is<UncontrollableBehavior>());
  arena.Step(10);
  EXPECT_TRUE(post.Position == QNVector2d(0, 0.8)) << "also in the frame in which its time runs out";
  EXPECT_TRUE(post.CurrentBehavior->Is<IdleBehavior>());
}

TEST(Force, PullsToWhereItsTargetStoodAndStopsShortOfIt) {
  Field field;
  ForceManager& force = *field.me->OutsideForce;
  // The place of x is taken now, so moving x later has no effect, and the direction (0, 1) gives
  // way to the line towards it. At 7.5 / 30 = 0.25 a frame, the eleventh step reaches 2.75, the
  // first that is within 2.3 of x = 5. The force towards y is ignored while this one lasts.
  force.AddForce({0, 1}, 7.5, 1, *field.x, false);
  force.AddForce({0, 1}, 30, 9, *field.y, true);
  field.x->Position = {50, 50};
  for (int frame = 0; frame < 20; ++frame) force.Update();
  EXPECT_TRUE(field.me->Position == QNVector2d(2.75, 0)) << "the first step to within 2.3";
  // Control shows only after the effects are updated. The last argument of AddForce decides it:
  // false leaves the unit free, true doesn't.
  field.me->EffectManager.Update();
  EXPECT_FALSE(field.me->IsControlled());

  force.ResetForce();
  // 0.05 seconds are 1.5 frames, which makes two steps of 0.1 and ends at -0.2, far short of the
  // target.
  force.AddForce({}, 3, 0.05, QNVector2d(2.75, -9), true);
  for (int frame = 0; frame < 20; ++frame) force.Update();
  EXPECT_TRUE(field.me->Position == QNVector2d(2.75, -0.2));
  field.me->EffectManager.Update();
  EXPECT_TRUE(field.me->IsControlled());
}

TEST(Phalanx, FollowsItsHeroOnceItHasMovedALittle) {
  Field field;
  BattlePhalanx phalanx(*field.me);
  // A move of about 0.07 is too small to follow: with it, point 0 would lie at (-2.65, 1.05).
  field.me->Position = {0.05, 0.05};
  phalanx.Update();
  EXPECT_TRUE(phalanx.GetPhalanxPoint(0) == QNVector2d(-2.7, 1));
  field.me->Position = {0, 1};
  phalanx.Update();
  EXPECT_TRUE(phalanx.GetPhalanxPoint(7) == QNVector2d(-4.2, -1));
}

// Five by five cells of 2 round (0, 0); "me" stands in cell (2, 0) and fights "x" in (2, 4).
struct GridField : Field {
  // Obstacles are pairs of cell indexes, x first. The map has to exist and both units have to
  // stand in their places before pathfinding is enabled, as the way is searched from cell to cell.
  explicit GridField(const Array<Array<std::int32_t>>& obstacles) {
    arena.battle->CreateMap(5, 5, {2, 2}, {-5, -5}, obstacles);
    me->Position = {0, -4};
    x->Position = {0, 4};
    me->Aggro->SetTarget(x);
    for (BattleRole* role : {me, x}) role->EnablePathfinding();
    x->Data->Set(ERoleProperty::MoveSpeed, 3);
  }
};

TEST(PathFollowing, LeadsRoundAWall) {
  GridField field({{1, 2}, {2, 2}, {3, 2}, {4, 2}});
  MapManager& map = *field.arena.battle->Map;
  BattleRole& me = *field.me;
  double farthest = 0;
  me.UpdatePosInfo();
  me.DoBehavior(me.RoleBehaviors[EBehaviorType::GetClose]);
  // The limit of 300 frames ends the loop if the unit gets stuck. Positions are entered into the
  // map after each move, so its cells keep up with the unit.
  for (int frame = 0; frame < 300 && me.CurrentBehavior->Is<GetCloseBehavior>(); ++frame) {
    me.UpdateBehavior();
    me.UpdatePosInfo();
    farthest = std::min(farthest, me.Position.x);
  }
  // Only index 0 is open in the wall, and the centre of that cell is at x = -5 + 1 = -4. The
  // tolerance is one frame's step.
  EXPECT_NEAR(farthest, -4, 0.1) << "through the gap in row 0";
  EXPECT_LT(me.Position.Distance(field.x->Position), 1);
  // A unit that moves on must be taken out of the cell it left.
  EXPECT_TRUE(map.GetMapCell(2, 0)->HoldingItem.empty());
}

TEST(PathFollowing, SearchesAgainWhenTheTargetChangesItsCell) {
  GridField field({});
  field.me->UpdatePosInfo();
  // The next point is the centre of the neighbouring cell (2, 1): -5 + 2 * 1 + 1 = -2 in y.
  EXPECT_TRUE(field.me->TargetPos() == QNVector2d(0, -2));
  field.x->Position = {4, -4};
  // Only x reports its position here, and that alone gives me a new way, through cell (3, 0) with
  // its centre at (2, -4).
  field.x->UpdatePosInfo();
  EXPECT_TRUE(field.me->TargetPos() == QNVector2d(2, -4));
}

TEST(PathFollowing, WithoutAWayItWalksStraight) {
  // The wall spans all five cells, so no way exists and the target's own position serves as the
  // next point.
  GridField field({{0, 2}, {1, 2}, {2, 2}, {3, 2}, {4, 2}});
  field.me->UpdatePosInfo();
  EXPECT_TRUE(field.me->TargetPos() == field.x->Position);
}

}  // namespace
}  // namespace BattleSystem
